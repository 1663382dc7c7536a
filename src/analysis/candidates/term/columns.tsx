import type { RowEditor } from '@/analysis/results/useRowEditor';
import type { ResultColumn } from '@/ui/table/columns';
import type { TermCandidateRow } from './records';

export const rowKey = ({ id }: TermCandidateRow): string => id;

/** The column of the marks that are set by hand. */
export const MARK_WIDTH = '0 0 5.5rem';

/** Where a row comes from: its model, where there are several, its entity and its attribute. */
export const originColumns = <Row extends TermCandidateRow>(
  hasModels: boolean,
  entity = '엔터티명',
  attribute = '속성명',
): ResultColumn<Row>[] => [
  ...(hasModels ? [{ key: 'modelName', header: '모델명', text: ({ modelName }: Row) => modelName }] : []),
  {
    key: 'entityLogicalName',
    header: entity,
    text: (row) => [row.entityLogicalName, row.entityPhysicalName],
  },
  {
    key: 'attrLogicalName',
    header: attribute,
    text: (row) => [row.attrLogicalName, row.attrPhysicalName],
  },
];

/** Names that a step has changed or chosen, and names that come to nothing. */
type NameLook = 'name-strong' | 'name-faint';

/** The two names that a step arrives at, to be corrected in place. */
export function nameColumns<Row extends TermCandidateRow, Field extends keyof Row & string>(
  editor: RowEditor<Row, Field>,
  [logical, physical]: { field: Field; header: string }[],
  { isEditable, lookOf }: { isEditable?: boolean; lookOf?: (row: Row) => NameLook | undefined } = {},
): ResultColumn<Row>[] {
  const column = ({ field, header }: { field: Field; header: string }, label: string) =>
    editor.column(field, header, {
      label,
      isEditable,
      cell: (row) => <span className={lookOf?.(row)}>{String(row[field]) || '-'}</span>,
    });
  return [column(logical, '논리명'), column(physical, '물리명')];
}

/** The first values of a row in every file. */
export const originOf = (row: TermCandidateRow): string[] => [
  row.modelName,
  row.entityLogicalName,
  row.entityPhysicalName,
  row.attrLogicalName,
  row.attrPhysicalName,
];
