/*
 * Shows the outcome of a classification run as a table with details, and lets the suggested names
 * be applied. Stored results first pass through useRows, which sets them against the names that
 * entities bear now; table, figures, details and statistics all work on these rows. Rows that
 * still carry a suggestion are the candidates for ticking, and both rename buttons end in
 * applyNames. Ticks and sorting belong to the caller, so this component hands back new values
 * instead of keeping its own. After a rename, the rows follow from the current names while the
 * stored result stays as it was.
 */
import { ArrowRight } from 'lucide-react';
import { useMemo } from 'react';
import { Chip, ConfidenceChip } from '@/analysis/structure/frame/Chip';
import { Figures } from '@/analysis/structure/frame/Figures';
import { FindButton } from '@/analysis/structure/frame/FindButton';
import { RowsWithDetails } from '@/analysis/structure/frame/RowsWithDetails';
import { useEntityNames } from '@/analysis/structure/frame/useEntityNames';
import { tellUser } from '@/core/bus/tellUser';
import { renameEntities } from '@/editing/entities';
import { Button } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import type { Sorting } from '@/ui/table/useSorted';
import type {
  ClassificationCriteria,
  ClassificationEntry,
  EntityClassificationResult,
} from './classifyEntities';

interface Props {
  result: EntityClassificationResult;
  criteria: ClassificationCriteria;
  sorting: Sorting;
  onSort: (sorting: Sorting) => void;
  /** Entities that are to get their suggested names. */
  ticked: ReadonlySet<string>;
  onTick: (ticked: ReadonlySet<string>) => void;
  onClose: () => void;
}

/** An entity as it is called now, with the name that is still to be had for it. */
interface Row extends ClassificationEntry {
  /** Why the entity can't have that name now. */
  obstacle: string;
}

/**
 * Yields one row per entry, in the same order. The stored result isn't changed: current name,
 * remaining suggestion and obstacle are worked out again whenever the names or the results change.
 */
function useRows(results: ClassificationEntry[]): Row[] {
  const names = useEntityNames();
  return useMemo(() => {
    // Holds the names of all entities, including the row's own one, which is why isNamed has to be
    // ruled out before a name counts as taken.
    const taken = new Set(names.values());
    return results.map((given) => {
      // Earlier versions have stored names from keywords, too.
      const entry = given.classification.isLocalClassification ? { ...given, namingSuggestion: '' } : given;
      const { entityId, namingSuggestion } = entry;
      const name = names.get(entityId);
      // A deleted entity keeps the name stored with the result, as there is no current one. Its
      // suggestion stays as well, so the row can still be ticked; the obstacle tells why a rename
      // won't reach it.
      if (name === undefined) return { ...entry, obstacle: '삭제된 엔터티' };
      // An entity stored as 고객주소 with the suggestion 고객 is done once it is called 고객: the
      // suggestion becomes empty, and its own name isn't reported as a duplicate. If another
      // entity is called 고객 instead, the suggestion stays and gets the obstacle.
      const isNamed = name === namingSuggestion;
      return {
        ...entry,
        entityName: name,
        namingSuggestion: isNamed ? '' : namingSuggestion,
        obstacle: !isNamed && taken.has(namingSuggestion) ? '이미 있는 이름' : '',
      };
    });
  }, [names, results]);
}

/** Gives entities their suggested names in one step, and tells what came of it. */
function applyNames(entries: ClassificationEntry[], subject = ''): boolean {
  // All names go into a single call, keyed by entity id. Expects at least one entry: with none,
  // both sentences below drop out and the message would be empty.
  const answer = renameEntities(new Map(entries.map((entry) => [entry.entityId, entry.namingSuggestion])));
  // A rename that wasn't done counts as zero, so all entries are then told as left out. With 5
  // entries of which 3 were renamed, count is 3 and left is 2, and the message has both sentences.
  const count = answer.isDone ? answer.renamed.size : 0;
  const left = entries.length - count;
  // A condition that fails leaves false in the list, which the filter below removes. The subject
  // stands in for the count, so that a single entity isn't told as a number.
  const texts = [
    count > 0 && `${subject || `${count}개 엔터티`} 이름이 변경되었습니다.`,
    left > 0 && `${left}개는 이름이 겹치거나 엔터티가 없어 제외되었습니다.`,
  ];
  tellUser(texts.filter(Boolean).join(' '));
  // Partial success counts as success; callers learn only whether at least one name has changed.
  return count > 0;
}

export function ClassificationList({ result, criteria, sorting, onSort, ticked, onTick, onClose }: Props) {
  const { usedLLM } = result;
  const results = useRows(result.results);
  // An obstacle doesn't take a row out of the candidates. This test must agree with canTick below,
  // or "select all" would tick rows that can't be ticked by hand.
  const candidates = useMemo(() => results.filter((entry) => entry.namingSuggestion), [results]);

  const columns = useMemo(() => columnsFor(results), [results]);

  const ids = candidates.map(({ entityId }) => entityId);
  /** Ticks may outlive their rows: an entity that has got its suggested name since is no candidate any more. */
  const chosen = candidates.filter(({ entityId }) => ticked.has(entityId));
  // Comparing counts is enough because chosen is a subset of candidates. With no candidates it is
  // true as well, but then the bar with the button isn't shown.
  const isAllChosen = chosen.length === candidates.length;
  const apply = () => {
    // Clears all ticks once something was renamed, including those of entries that were left out.
    // If nothing was renamed, the ticks stay for another try.
    if (applyNames(chosen)) onTick(new Set());
  };

  return (
    <>
      <RowsWithDetails
        label="분류된 엔터티"
        rows={results}
        columns={columns}
        ticks={{ ticked, onTick, canTick: ({ namingSuggestion }) => !!namingSuggestion }}
        rowKey={({ entityId }) => entityId}
        rowHeight={44}
        emptyText="분류 결과가 없습니다."
        sorting={sorting}
        onSort={onSort}
        details={(entry) => <Details entry={entry} onClose={onClose} />}
      >
        <Figures
          figures={{
            '총 엔터티': `${results.length}개`,
            '분류 완료': `${results.length}개`,
            '명명 후보': `${candidates.length}개`,
            '분류 방식': usedLLM ? 'LLM' : '키워드',
          }}
        />
        {candidates.length > 0 && (
          <div className="flex items-center gap-2">
            <span className="min-w-0 grow text-quiet">{chosen.length}개 선택됨</span>
            <Button size="xs" onClick={() => onTick(new Set(isAllChosen ? [] : ids))}>
              {isAllChosen ? '모두 해제' : '모두 선택'}
            </Button>
            <Button size="xs" variant="solid" disabled={chosen.length === 0} onClick={apply}>
              이름 변경 적용
            </Button>
          </div>
        )}
      </RowsWithDetails>
      <Statistics results={results} criteria={criteria} />
    </>
  );
}

/** A column as wide as its longest class: the classes are what the window is for, so the names of entities give way. */
function classColumn(results: Row[], key: 'domainName' | 'typeName', header: string): ResultColumn<Row> {
  // The 3 is a lower bound and also keeps an empty result from yielding -Infinity.
  const longest = Math.max(3, ...results.map(({ classification }) => classification[key].length));
  // Text length is capped at 10 for the width: a longest class of 5 characters gives 5 * 0.875 +
  // 1.5 = 5.875rem, and the range runs from 4.125rem to 10.25rem.
  return {
    key,
    header,
    width: `0 0 ${Math.min(longest, 10) * 0.875 + 1.5}rem`,
    text: ({ classification }) => classification[key],
  };
}

/**
 * Built from the rows because the two class columns take their widths from them; the caller
 * memoizes the result on the same rows.
 */
const columnsFor = (results: Row[]): ResultColumn<Row>[] => [
  {
    key: 'entityName',
    header: '엔터티명',
    width: 2,
    text: ({ entityName }) => entityName,
  },
  {
    key: 'namingSuggestion',
    header: '새 이름',
    width: 2,
    text: ({ namingSuggestion, obstacle }) => [namingSuggestion, obstacle],
    // Suggestion and obstacle are shown independently: a deleted entity without a suggestion has
    // "-" with the obstacle below it.
    cell: ({ namingSuggestion, obstacle }) => (
      <>
        <div className="truncate" title={namingSuggestion}>
          {namingSuggestion || '-'}
        </div>
        {obstacle && (
          <div className="truncate text-amber-700 text-xs dark:text-amber-400" title={obstacle}>
            {obstacle}
          </div>
        )}
      </>
    ),
  },
  classColumn(results, 'domainName', '영역'),
  classColumn(results, 'typeName', '유형'),
  {
    key: 'confidence',
    header: '신뢰도',
    width: '0 0 4.5rem',
    cell: ({ classification }) => <ConfidenceChip confidence={classification.confidence} />,
  },
];

/**
 * Business word, reason and suggestion are left out when empty. The rename button passes just this
 * entry to applyNames and leaves the ticks alone; once the entity bears the suggested name,
 * useRows empties the suggestion and the section goes away.
 */
function Details({ entry, onClose }: { entry: Row; onClose: () => void }) {
  const { entityId, entityName, classification, namingSuggestion, obstacle } = entry;
  return (
    <>
      <header className="flex items-center gap-2">
        <h4 className="min-w-0 grow truncate" title={entityName}>
          {entityName}
        </h4>
        <FindButton entityId={entityId} onClose={onClose} />
      </header>
      <section>
        <h5>분류 결과</h5>
        <dl className="analysis-facts">
          <dt>영역</dt>
          <dd>{classification.domainName}</dd>
          {classification.businessName && (
            <>
              <dt>업무</dt>
              <dd>{classification.businessName}</dd>
            </>
          )}
          <dt>유형</dt>
          <dd>{classification.typeName}</dd>
          <dt>신뢰도</dt>
          <dd>
            <ConfidenceChip confidence={classification.confidence} />
          </dd>
        </dl>
      </section>
      {classification.reason && (
        <section>
          <h5>분류 근거</h5>
          <p>{classification.reason}</p>
        </section>
      )}
      {namingSuggestion && (
        <section className="analysis-proposal">
          <h5>명명 변경 제안</h5>
          <p className="flex flex-wrap items-center gap-2">
            <del>{entityName}</del>
            <ArrowRight size={14} aria-hidden />
            <strong>{namingSuggestion}</strong>
          </p>
          {obstacle && <p className="text-amber-700 dark:text-amber-400">{obstacle}</p>}
          <Button size="xs" className="self-start" onClick={() => applyNames([entry], '엔터티')}>
            이 엔터티 이름 변경
          </Button>
        </section>
      )}
      {classification.isLocalClassification && (
        <p className="text-xs text-quiet">
          이 엔터티는 키워드 기반으로 분류되었습니다. LLM을 사용하면 더 정확한 분류가 가능합니다.
        </p>
      )}
    </>
  );
}

/** How many entities fall into each class, by the class's name in the criteria. */
function Statistics({ results, criteria }: Pick<Props, 'criteria'> & { results: ClassificationEntry[] }) {
  // The const assertion keeps the keys as literal types, so that they can index a classification
  // below.
  const lines = [
    { label: '영역별:', key: 'domainKey', categories: criteria.domainClassification.categories },
    { label: '유형별:', key: 'typeKey', categories: criteria.typeClassification.categories },
  ] as const;
  return (
    <div className="flex shrink-0 flex-col gap-1">
      {lines.map(({ label, key, categories }) => {
        // Counts go by key, not by the name in the classification, since answers may word the name
        // of one class differently. The map keeps insertion order, so chips follow the first
        // appearance of their class in the results.
        const counts = new Map<string, number>();
        for (const { classification } of results) {
          counts.set(classification[key], (counts.get(classification[key]) ?? 0) + 1);
        }
        // A key that the criteria don't have, say after they were changed, is shown as it is
        // instead of a name.
        return (
          <div key={key} className="chip-row">
            <strong>{label}</strong>
            {[...counts].map(([each, count]) => (
              <Chip
                key={each}
              >{`${categories.find((category) => category.key === each)?.name ?? each}: ${count}`}</Chip>
            ))}
          </div>
        );
      })}
    </div>
  );
}
