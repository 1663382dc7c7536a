import type { ResultColumn } from '@/analysis/results/ResultTable';
import { TwoLines } from '@/analysis/results/TwoLines';
import type { useRowEditor } from '@/analysis/results/useRowEditor';
import type { TermCandidateRow } from './records';

/** The column of the marks that are set by hand. */
export const MARK_WIDTH = '0 0 5.5rem';

/** Where a row comes from: its model, where there are several, its entity and its attribute. */
export const originColumns = <Row extends TermCandidateRow>(
  hasModels: boolean,
  entity = '엔터티명',
  attribute = '속성명',
): ResultColumn<Row>[] => [
  ...(hasModels
    ? [{ key: 'modelName', header: '모델명', cell: modelNameOf<Row>, value: modelNameOf<Row> }]
    : []),
  {
    key: 'entityLogicalName',
    header: entity,
    cell: (row) => <TwoLines top={row.entityLogicalName} bottom={row.entityPhysicalName} />,
    value: (row) => row.entityLogicalName,
  },
  {
    key: 'attrLogicalName',
    header: attribute,
    cell: (row) => <TwoLines top={row.attrLogicalName} bottom={row.attrPhysicalName} />,
    value: (row) => row.attrLogicalName,
  },
];

function modelNameOf<Row extends TermCandidateRow>(row: Row) {
  return row.modelName;
}

/** Names that a step has changed or chosen, and names that come to nothing. */
type NameLook = 'name-strong' | 'name-faint';

/** The two names that a step arrives at, to be corrected in place. */
export function nameColumns<Row extends TermCandidateRow>(
  [logicalHeader, physicalHeader]: [string, string],
  [logicalKey, physicalKey]: [keyof Row & string, keyof Row & string],
  editor: ReturnType<typeof useRowEditor<'logical' | 'physical'>>,
  { isEditable = true, lookOf }: { isEditable?: boolean; lookOf?: (row: Row) => NameLook | undefined } = {},
): ResultColumn<Row>[] {
  const logicalOf = (row: Row) => String(row[logicalKey]);
  const physicalOf = (row: Row) => String(row[physicalKey]);
  const shown = (row: Row, name: string) => <span className={lookOf?.(row)}>{name || '-'}</span>;
  return [
    {
      key: logicalKey,
      header: logicalHeader,
      cell: (row) => editor.cell(row.id, 'logical', '논리명', shown(row, logicalOf(row))),
      value: logicalOf,
    },
    {
      key: physicalKey,
      header: physicalHeader,
      cell: (row) => (
        <div className="result-editable">
          <div>{editor.cell(row.id, 'physical', '물리명', shown(row, physicalOf(row)))}</div>
          {isEditable && editor.buttons(row.id, { logical: logicalOf(row), physical: physicalOf(row) })}
        </div>
      ),
      value: physicalOf,
    },
  ];
}

/** The first values of a row in every file. */
export const originOf = (row: TermCandidateRow): string[] => [
  row.modelName,
  row.entityLogicalName,
  row.entityPhysicalName,
  row.attrLogicalName,
  row.attrPhysicalName,
];
