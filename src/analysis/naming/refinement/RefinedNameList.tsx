/*
 * Two tables for picking refined names: a flat one for entities and a folding one for attributes
 * grouped by entity. Neither holds the choice: both get it as a set of keys and hand back a new
 * set, so the caller can keep one set for both tables. Only the unfolded groups are local to the
 * attribute table. The keys come from refinedNameKey, which the caller has to use as well.
 */
import { ChevronDown, ChevronRight } from 'lucide-react';
import { useMemo, useState } from 'react';
import type { RefinedName } from '@/core/state/daExtensionSlice';
import { groupBy } from '@/model/records/groupBy';
import { Checkbox } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import { ResultTable } from '@/ui/table/ResultTable';
import { turnId } from '@/ui/table/turnId';
import { arrowColumn } from './columns';

/**
 * An entity's name has no attrId and ends in the blank: entity E1 gives 'E1 ' and its attribute A1
 * gives 'E1 A1'. So both kinds fit into one set without clashing.
 */
export const refinedNameKey = ({ entityId, attrId = '' }: RefinedName): string => `${entityId} ${attrId}`;

interface Group {
  entityId: string;
  entityName: string;
  names: RefinedName[];
}

/**
 * The attribute table mixes heading rows and name rows in one flat list; isGroup tells them apart
 * by the names field, which a RefinedName must therefore not get.
 */
type Row = Group | RefinedName;

const isGroup = (row: Row): row is Group => 'names' in row;

interface Props {
  names: RefinedName[];
  chosen: ReadonlySet<string>;
  onChoose: (chosen: ReadonlySet<string>) => void;
}

/**
 * Partial, since the attribute table also puts its heading rows through this column type, and
 * these have none of the fields. Hence the empty defaults.
 */
const columnsFor = (noun: string): ResultColumn<Partial<RefinedName>>[] => [
  { key: 'physicalName', header: '물리명', text: ({ physicalName = '' }) => physicalName },
  { key: 'originalName', header: `원본 ${noun}명`, text: ({ originalName = '' }) => originalName },
  arrowColumn,
  {
    key: 'refinedName',
    header: `정제된 ${noun}명`,
    cell: ({ refinedName }) => <span className="name-strong">{refinedName}</span>,
  },
];

const ENTITY_COLUMNS = columnsFor('엔터티');
const ATTRIBUTE_COLUMNS = columnsFor('속성');

/** Refined names of entities, to be picked one by one. */
export const RefinedEntityList = ({ names, chosen, onChoose }: Props) => (
  <ResultTable
    label="정제된 엔터티명"
    rows={names}
    columns={ENTITY_COLUMNS}
    rowKey={refinedNameKey}
    ticks={{ ticked: chosen, onTick: onChoose }}
    onPress={(name) => onChoose(turnId(chosen, refinedNameKey(name)))}
    isMarked={(name) => chosen.has(refinedNameKey(name))}
  />
);

/** Refined names of attributes under their entities, to be picked one by one or entity by entity. */
export function RefinedAttributeList({ names, chosen, onChoose }: Props) {
  // Holds entity ids, so a group stays unfolded when new names come in. At first the groups are
  // folded.
  const [unfolded, setUnfolded] = useState<ReadonlySet<string>>(new Set());
  // A group arises from at least one name, so list[0] exists, and the heading takes the entity's
  // name from it.
  const groups = useMemo(
    () =>
      [...groupBy(names, ({ entityId }) => entityId)].map(
        ([entityId, list]): Group => ({
          entityId,
          entityName: list[0].entityName,
          names: list,
        }),
      ),
    [names],
  );
  // Folded names are left out of the rows but not out of the choice: ticking a heading still
  // reaches them through group.names.
  const rows = useMemo(
    () => groups.flatMap((group): Row[] => [group, ...(unfolded.has(group.entityId) ? group.names : [])]),
    [groups, unfolded],
  );
  const hasAll = (list: RefinedName[]) => list.every((name) => chosen.has(refinedNameKey(name)));
  // Whether to add or remove is settled before the loop, for the whole list. With one of three
  // names ticked, the first press ticks all three and the next one clears them. A single name is
  // passed as a list of one.
  const turn = (list: RefinedName[]) => {
    const next = new Set(chosen);
    const isChosen = hasAll(list);
    for (const key of list.map(refinedNameKey)) isChosen ? next.delete(key) : next.add(key);
    onChoose(next);
  };
  const fold = ({ entityId }: Group) => setUnfolded(turnId(unfolded, entityId));

  const columns: ResultColumn<Row>[] = [
    {
      key: 'tick',
      header: '',
      width: '0 0 3rem',
      // Heading rows get their own checkbox in the wide row, so this cell stays empty for them.
      cell: (row) =>
        !isGroup(row) && (
          <Checkbox
            aria-label={`${row.originalName} 선택`}
            checked={hasAll([row])}
            onChange={() => turn([row])}
          />
        ),
    },
    ...ATTRIBUTE_COLUMNS,
  ];
  // A heading is keyed by the bare entity id and a name by refinedNameKey, whose blank keeps the
  // two apart. Pressing a heading folds it, while pressing a name ticks it.
  return (
    <ResultTable
      label="정제된 속성명"
      rows={rows}
      columns={columns}
      rowKey={(row) => (isGroup(row) ? row.entityId : refinedNameKey(row))}
      onPress={(row) => (isGroup(row) ? fold(row) : turn([row]))}
      isMarked={(row) => !isGroup(row) && hasAll([row])}
      wideRow={(row) => {
        // A name row has no wide content and is left to the columns above.
        if (!isGroup(row)) return undefined;
        const isUnfolded = unfolded.has(row.entityId);
        const Chevron = isUnfolded ? ChevronDown : ChevronRight;
        return (
          <>
            <button
              type="button"
              aria-label={`${row.entityName} 펼치기`}
              aria-expanded={isUnfolded}
              onClick={() => fold(row)}
            >
              <Chevron size={16} />
            </button>
            <Checkbox
              aria-label={`${row.entityName} 모두 선택`}
              checked={hasAll(row.names)}
              indeterminate={!hasAll(row.names) && row.names.some((name) => hasAll([name]))}
              onChange={() => turn(row.names)}
            />
            <strong className="truncate">{row.entityName || '-'}</strong>
            <span>{row.names.length}개 변경</span>
          </>
        );
      }}
    />
  );
}
