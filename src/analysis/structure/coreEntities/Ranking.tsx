/*
 * Shows a finished analysis as a sortable table with summary figures, and for a row the points
 * behind its score. `Ranking` puts the entities' names from `useEntityNames` into the rows, the
 * columns draw them, and `Details` goes through the same `GROUPS` as the score bars, so tabs and
 * bars keep one order. Nothing is scored here: the numbers come from the result, and the sort
 * order belongs to the caller.
 */
import { useMemo } from 'react';
import { defaultCoreEntityCriteria } from '@/analysis/criteria/coreEntityCriteria';
import { Figures } from '@/analysis/structure/frame/Figures';
import { FindButton } from '@/analysis/structure/frame/FindButton';
import { RowsWithDetails } from '@/analysis/structure/frame/RowsWithDetails';
import { useEntityNames } from '@/analysis/structure/frame/useEntityNames';
import { Tabs } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import type { Sorting } from '@/ui/table/useSorted';
import type { CoreEntityRanking, CoreEntityResult } from './analyzeCoreEntities';
import { GROUPS } from './RulesetPanel';
import type { RuleScore } from './scoreEntity';

/**
 * Turns a rule's key into the description to show. The groups share one flat map, so rule keys
 * must differ between groups, or the later group's description would replace the earlier one. The
 * texts come from the default criteria, not from the ruleset that was used.
 */
const RULE_NAMES = new Map(
  GROUPS.flatMap(({ name }) =>
    Object.entries(defaultCoreEntityCriteria[name].rules).map(([rule, { description }]) => [
      rule,
      description,
    ]),
  ),
);

/**
 * Must run from the highest bound to the lowest, since `find` takes the first that the score
 * reaches: 7 is green, 6.35 fails the first bound and is amber, 3.99 falls through to red. The
 * infinite bound catches whatever is left.
 */
const BANDS: [least: number, className: string][] = [
  [7, 'text-emerald-700 dark:text-emerald-400'],
  [4, 'text-amber-700 dark:text-amber-400'],
  [Number.NEGATIVE_INFINITY, 'text-red-600 dark:text-red-400'],
];

const Score = ({ score }: { score: number }) => (
  <strong className={`tabular-nums ${BANDS.find(([least]) => score >= least)?.[1]}`}>
    {score.toFixed(2)}
  </strong>
);

const COLUMNS: ResultColumn<CoreEntityRanking>[] = [
  {
    key: 'rank',
    header: '순위',
    width: '0 0 4.5rem',
    cell: ({ rank }) => <span className={`core-rank core-rank-${rank}`}>{rank}</span>,
    value: ({ rank }) => rank,
  },
  { key: 'name', header: '엔터티명', width: 2, text: ({ name }) => name },
  {
    key: 'totalScore',
    header: '총점',
    width: '0 0 4.5rem',
    cell: ({ scores }) => <Score score={scores.total} />,
    value: ({ scores }) => scores.total,
  },
  {
    key: 'scores',
    header: '점수 분포',
    // Each group gets at most 33% of the width, so three full bars take 99% and fit side by side.
    // A score of 5 gives (5 / 10) * 33 = 16.5%. The bars ignore the weights, so their joint length
    // need not follow the total.
    cell: ({ scores }) => (
      <span className="flex h-2">
        {GROUPS.map(({ name, label }) => (
          <span
            key={name}
            className={`core-bar core-${name}`}
            style={{ width: `${(Math.min(scores[name], 10) / 10) * 33}%` }}
            title={`${label}: ${scores[name].toFixed(2)}`}
          />
        ))}
      </span>
    ),
  },
];

interface Props {
  result: CoreEntityResult;
  sorting: Sorting;
  onSort: (sorting: Sorting) => void;
  onClose: () => void;
}

/**
 * `entities` may be a selection, while `summary` covers the whole model; the top and average
 * scores therefore don't change with the number of rows shown.
 */
export function Ranking({ result: { entities, summary }, sorting, onSort, onClose }: Props) {
  const names = useEntityNames();
  // A name found by id wins over the one stored in the result, so a rename can show without a new
  // run. An id that the map lacks, such as that of an entity deleted since, keeps the stored name.
  const rows = useMemo(
    () => entities.map((ranking) => ({ ...ranking, name: names.get(ranking.id) ?? ranking.name })),
    [entities, names],
  );
  return (
    <RowsWithDetails
      label="핵심엔터티 순위"
      rows={rows}
      columns={COLUMNS}
      rowKey={({ id }) => id}
      emptyText={`분석 결과가 없습니다.${
        summary.totalEntities > 0 ? ' 분석 룰셋 설정에서 최소 점수를 낮춰 보세요.' : ''
      }`}
      sorting={sorting}
      onSort={onSort}
      details={(ranking) => <Details ranking={ranking} onClose={onClose} />}
    >
      <Figures
        figures={{
          '총 엔터티': `${summary.totalEntities}개`,
          '분석 결과': `${entities.length}개`,
          '최고 점수': summary.topScore.toFixed(2),
          '평균 점수': summary.averageScore.toFixed(2),
        }}
      />
    </RowsWithDetails>
  );
}

function Details({
  ranking: { id, name, description, scores },
  onClose,
}: {
  ranking: CoreEntityRanking;
  onClose: () => void;
}) {
  // A group that was switched off still has its tab, with a score of 0.00 and no rules, because
  // `judge` returns empty details for it. The bar turns 0 to 10 into a percentage: 7.9 fills 79%.
  return (
    <>
      <header className="flex items-center gap-2">
        <h4 className="min-w-0 grow truncate" title={name}>
          {name}
        </h4>
        <FindButton entityId={id} onClose={onClose} />
      </header>
      {description && <p className="text-quiet">{description}</p>}
      <p className="text-lg">
        <Score score={scores.total} /> <span className="text-sm text-quiet">/ 10점</span>
      </p>
      <Tabs defaultValue={GROUPS[0].name}>
        <Tabs.TabList>
          {GROUPS.map((group) => (
            <Tabs.TabNav key={group.name} value={group.name}>
              {group.title}
            </Tabs.TabNav>
          ))}
        </Tabs.TabList>
        {GROUPS.map((group) => (
          <Tabs.TabContent key={group.name} value={group.name} className="pt-3">
            <p className="flex justify-between">
              {group.title} 점수 <Score score={scores[group.name]} />
            </p>
            <div className="core-track">
              <div
                className={`core-bar core-${group.name}`}
                style={{ width: `${Math.min(scores[group.name], 10) * 10}%` }}
              />
            </div>
            <ul>
              {Object.entries(scores.details[group.name]).map(([rule, given]) => (
                <li key={rule} className="core-rule">
                  <span className="grow">{RULE_NAMES.get(rule) ?? rule}</span>
                  <span className="text-quiet">{findingsOf(given)}</span>
                  <Score score={given.score} />
                </li>
              ))}
            </ul>
          </Tabs.TabContent>
        ))}
      </Tabs>
    </>
  );
}

/**
 * Words what a rule found: a count of 2 gives "개수: 2", an empty list of patterns "매칭: 없음", and a
 * rule with neither an empty string. The checks are against undefined so that a count or match of
 * 0 is still shown.
 */
function findingsOf({ count, matched }: RuleScore): string {
  const found = Array.isArray(matched) ? matched.join(', ') || '없음' : matched;
  return [count !== undefined && `개수: ${count}`, found !== undefined && `매칭: ${found}`]
    .filter(Boolean)
    .join(' ');
}
