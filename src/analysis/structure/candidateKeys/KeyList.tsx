/*
 * Lists the analysed entities in a table and shows the full analysis of an entity beside its row
 * data. Sorting and ticks belong to the caller and come back through callbacks, so the table keeps
 * neither. The details mix two sources: the verdict, the candidates and the recommendations come
 * from the stored analysis, while the applied keys are read from the store as the model stands
 * now. Removing an applied key therefore changes the model and leaves the analysis alone.
 */
import { Check, CircleCheck, Trash2, TriangleAlert } from 'lucide-react';
import { Chip, type Tone } from '@/analysis/structure/frame/Chip';
import { RowsWithDetails } from '@/analysis/structure/frame/RowsWithDetails';
import { useAppSelector } from '@/core/state/store';
import { dropUnique } from '@/editing/attributes';
import { uniqueKeysOf } from '@/model/attributes/uniqueKeys';
import { findAttrGroup } from '@/model/records/lookups';
import { Button } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import type { Sorting } from '@/ui/table/useSorted';
import type { CandidateKey, KeyAnalysisEntry } from './findCandidateKeys';

/**
 * Looks at the recommended alternate keys only: an entity with candidates but no recommendation
 * shows 없음 and cannot be ticked.
 */
const hasKeys = ({ analysis }: KeyAnalysisEntry): boolean => analysis.alternateKeys.length > 0;

const COLUMNS: ResultColumn<KeyAnalysisEntry>[] = [
  {
    key: 'entityName',
    header: '엔터티명',
    text: ({ entityName }) => entityName,
  },
  {
    key: 'hasAlternateKey',
    header: '대체키',
    width: '0 0 5.5rem',
    cell: (entry) =>
      hasKeys(entry) ? (
        <span className="text-emerald-700 dark:text-emerald-400">
          <Check size={14} className="inline" aria-hidden /> 있음
        </span>
      ) : (
        <span className="text-quiet">없음</span>
      ),
    // The cell draws markup, so this gives a plain number for the same condition: 1 with alternate
    // keys, 0 without.
    value: (entry) => Number(hasKeys(entry)),
  },
];

interface Props {
  results: KeyAnalysisEntry[];
  sorting: Sorting;
  onSort: (sorting: Sorting) => void;
  /** Entities whose alternate keys are to be unique. */
  ticked: ReadonlySet<string>;
  /**
   * Receives the whole set of ticked entity ids, not just the one that changed.
   */
  onTick: (ticked: ReadonlySet<string>) => void;
}

/**
 * Rows are told apart by entity id, the same id that the ticks hold, so a new name or another
 * sorting does not move a tick to a different entity.
 */
export function KeyList({ results, sorting, onSort, ticked, onTick }: Props) {
  return (
    <RowsWithDetails
      label="후보키를 분석한 엔터티"
      rows={results}
      columns={COLUMNS}
      ticks={{ ticked, onTick, canTick: hasKeys }}
      rowKey={({ entityId }) => entityId}
      sorting={sorting}
      onSort={onSort}
      areDetailsWide
      details={(entry) => <Details entry={entry} />}
      blankText="엔터티를 선택하면 상세 분석 결과가 표시됩니다."
    />
  );
}

function Details({ entry: { entityId, entityName, analysis } }: { entry: KeyAnalysisEntry }) {
  // The two lists are read separately from an answer, so there may be recommendations without any
  // candidate, and the sections below check each list by itself.
  const { currentPKAnalysis, candidateKeys, alternateKeys } = analysis;
  return (
    <>
      <header>
        <h4>{entityName}</h4>
        <p className="text-quiet">{analysis.summary}</p>
      </header>
      <section>
        <h5>현재 PK 분석</h5>
        <p className="flex items-center gap-2">
          {currentPKAnalysis.isAppropriate ? (
            <>
              <CircleCheck size={16} className="text-emerald-600 dark:text-emerald-400" aria-hidden />
              적절함
            </>
          ) : (
            <>
              <TriangleAlert size={16} className="text-amber-600 dark:text-amber-400" aria-hidden />
              검토 필요
            </>
          )}
          <span className="text-quiet">{currentPKAnalysis.reason}</span>
        </p>
      </section>
      <AppliedKeys entityId={entityId} />
      <section>
        <h5>후보키 목록 ({candidateKeys.length}개)</h5>
        {candidateKeys.length === 0 && <p className="text-quiet">도출된 후보키가 없습니다.</p>}
        <ul className="flex flex-col gap-2">
          {candidateKeys.map((key, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the list of one analysis never changes
            <KeyCard key={index} candidate={key} />
          ))}
        </ul>
      </section>
      {alternateKeys.length > 0 && (
        <section className="analysis-proposal">
          <h5>대체키(Alternate Key) 추천</h5>
          {analysis.alternateKeySummary && <p>{analysis.alternateKeySummary}</p>}
          <p className="text-xs text-quiet">
            대체키는 PK로 선택되지 않은 후보키입니다. UNIQUE 제약조건으로 활용할 수 있습니다.
          </p>
          <ul className="flex flex-col gap-1">
            {alternateKeys.map(({ attributes, reason }, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: as above
              <li key={index}>
                <strong>{attributes.join(', ')}</strong> <span className="text-quiet">{reason}</span>
              </li>
            ))}
          </ul>
        </section>
      )}
      {analysis.isLocalAnalysis && (
        <p className="text-xs text-quiet">* 언어 모델 없이 규칙으로 분석한 결과입니다.</p>
      )}
    </>
  );
}

/** The unique keys that the entity has by now, from here or from a file. */
function AppliedKeys({ entityId }: { entityId: string }) {
  // Selects just the group and works out its keys afterwards: a list built inside the selector
  // would be a new object at each store update and cause needless renders.
  const group = useAppSelector(({ base }) => findAttrGroup(base.common.modelInfo.attrs, entityId));
  const keys = group ? uniqueKeysOf(group) : [];
  // An entity without an attribute group or without unique keys gets no section, not even a
  // heading.
  if (keys.length === 0) return null;
  return (
    <section>
      <h5>적용된 대체키 ({keys.length}개)</h5>
      <ul className="flex flex-col gap-1">
        {keys.map((items) => {
          // The attribute ids together identify the key, both for React and for dropUnique, so the
          // displayed name may change freely.
          const ids = items.map(({ id }) => id);
          // The fallback works per attribute: one with an empty text and the physical name EMAIL
          // shows as EMAIL, even beside others that have a text.
          const name = items.map(({ text, physicalName }) => text || physicalName).join(', ');
          return (
            <li key={ids.join()} className="flex items-center gap-2">
              <strong>{name}</strong>
              <Button
                size="xs"
                variant="plain"
                title={`대체키 제거: ${name}`}
                icon={<Trash2 />}
                onClick={() => dropUnique(entityId, ids)}
              />
            </li>
          );
        })}
      </ul>
    </section>
  );
}

// A map, since a language model may answer with any word, also with one that every object has.
const TYPES = new Map([
  ['natural', '자연키'],
  ['surrogate', '대체키'],
]);
/**
 * Holds only the two ends of the scale. "medium" has no entry, as it shares the fallback in
 * KeyCard with words that are not known.
 */
const CONFIDENCES = new Map<string, [Tone, string]>([
  ['high', ['green', '높음']],
  ['low', ['gray', '낮음']],
]);

/**
 * Draws one candidate from whatever the answer held. Reading turns missing parts into empty texts
 * and lists, so empty attributes show as 알 수 없음, and empty pros, cons or recommendation leave out
 * their line. A type outside the map, "composite" included, shows as 복합키.
 */
function KeyCard({ candidate }: { candidate: CandidateKey }) {
  const { attributes, type, confidence, pros, cons, recommendation } = candidate;
  // An answer without a confidence has an empty text here and shows as 중간 in amber, just as
  // "medium" does.
  const [tone, label] = CONFIDENCES.get(confidence) ?? ['amber', '중간'];
  return (
    <li className="analysis-card">
      <p className="flex flex-wrap items-center gap-2">
        <strong>{attributes.join(', ') || '알 수 없음'}</strong>
        <Chip tone="blue">{TYPES.get(type) ?? '복합키'}</Chip>
        <Chip tone={tone}>{label}</Chip>
      </p>
      {pros.length > 0 && <p>장점: {pros.join(', ')}</p>}
      {cons.length > 0 && <p>단점: {cons.join(', ')}</p>}
      {recommendation && <p className="text-quiet">{recommendation}</p>}
    </li>
  );
}
