/*
 * Shows the left-hand list of the summary dialog, in which the user ticks the entities to be
 * summed up. The entities come from the model in the store, while the choice belongs to the
 * caller: a press on a row, a tick or the header's button hands a new set to `onChoose`, and the
 * list changes once that set comes back as `chosen`. Earlier results only mark rows as done; such
 * an entity can be chosen again.
 */
import { useMemo } from 'react';
import { nameOf, readEntities } from '@/analysis/structure/readEntities';
import { useAppSelector } from '@/core/state/store';
import { Button, classNames } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import { ResultTable } from '@/ui/table/ResultTable';
import { turnId } from '@/ui/table/turnId';
import { SUMMARY_MARK } from './buildSummaryEntity';
import type { EntitySummaryItem } from './summarizeEntities';

interface Row {
  entityId: string;
  entityName: string;
  attributeCount: number;
  isSummarised: boolean;
}

const COLUMNS: ResultColumn<Row>[] = [
  {
    key: 'entityName',
    header: '엔터티명',
    text: ({ entityName }) => entityName,
    cell: ({ entityName, isSummarised }) => (
      <span className={classNames(isSummarised && 'text-emerald-700 dark:text-emerald-400')}>
        {entityName}
      </span>
    ),
  },
  {
    key: 'attributeCount',
    header: '속성수',
    width: '0 0 4rem',
    cell: ({ attributeCount }) => attributeCount,
  },
  {
    key: 'isSummarised',
    header: '요약',
    width: '0 0 3.5rem',
    cell: ({ isSummarised }) => isSummarised && <span title="이전 요약 완료">✓</span>,
  },
];

interface Props {
  summaries: EntitySummaryItem[];
  chosen: ReadonlySet<string>;
  onChoose: (chosen: ReadonlySet<string>) => void;
}

/** The entities that can be summed up: all but those that are summaries themselves. */
export function EntityChoice({ summaries, chosen, onChoose }: Props) {
  const nodes = useAppSelector((state) => state.base.common.modelInfo.nodes);
  const attrs = useAppSelector((state) => state.base.common.modelInfo.attrs);
  // The mark is looked for at the start of the name, where `buildSummaryEntity` puts it: "[요약] 고객"
  // is left out, "고객" stays. An entity renamed without its mark would be listed again.
  const entities = useMemo(
    () => readEntities({ nodes, attrs }).filter(({ name }) => !name.startsWith(SUMMARY_MARK)),
    [nodes, attrs],
  );
  const rows = useMemo(() => {
    const summarised = new Set(summaries.map(({ entityId }) => entityId));
    return entities.map((entity) => ({
      entityId: entity.id,
      entityName: nameOf(entity),
      attributeCount: entity.attributes.length,
      isSummarised: summarised.has(entity.id),
    }));
  }, [entities, summaries]);
  const ids = rows.map(({ entityId }) => entityId);
  // Without the check for rows, an empty list would count as fully chosen, since 0 equals 0, and
  // the button would offer to clear it.
  const hasAll = rows.length > 0 && chosen.size === rows.length;
  return (
    <div>
      <header className="flex items-center gap-2">
        <h5 className="grow">
          엔터티 선택 ({chosen.size}/{rows.length})
        </h5>
        <Button size="xs" onClick={() => onChoose(new Set(hasAll ? [] : ids))}>
          {hasAll ? '전체 해제' : '전체 선택'}
        </Button>
      </header>
      <ResultTable
        label="요약할 엔터티"
        rows={rows}
        columns={COLUMNS}
        ticks={{ ticked: chosen, onTick: onChoose }}
        rowKey={({ entityId }) => entityId}
        emptyText="요약할 엔터티가 없습니다."
        onPress={({ entityId }) => onChoose(turnId(chosen, entityId))}
        isMarked={({ entityId }) => chosen.has(entityId)}
      />
    </div>
  );
}
