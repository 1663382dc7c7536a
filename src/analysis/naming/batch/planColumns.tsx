/*
 * Turns a plan into the columns of its result table: first the keys that rows are found by, then
 * the state, then one group for each field that changes in some row. The values come from the
 * compared rows; the stored file is asked only for its header names. Column widths and their total
 * are made from the same constants, so they have to be changed together.
 */
import type { ResultColumn } from '@/ui/table/columns';
import { ATTRIBUTE_BATCH_COLUMNS, type BatchField, columnOf, textOfValue } from './batchColumns';
import type { BatchPlan } from './batchPlans';
import { uploadIn } from './batchUpload';
import type { AttributeCompareRow } from './compareAttributes';
import { type BatchSetup, mappingOf } from './records';

export const CHANGE_TYPES: Record<AttributeCompareRow['changeType'], string> = {
  modify: '수정',
  unchanged: '유지',
  skipped: '스킵',
  error: '오류',
};

const MODES = { replace: '대체', add: '병합' };
const KEY_REM = 10;
/** How many columns stay while the others scroll: more would leave no room for these in a small window. */
const MOST_STAYING = 3;
const GROUP_REM = { text: 22, number: 13, flag: 11 };
const STATE_REM = 12;

/** The model's value, or the file's where the row can't be used. */
export function valueIn(row: AttributeCompareRow, setup: BatchSetup, field: BatchField): string {
  const own = row.original?.[field];
  // A field without a column reads place -1 and gets undefined, as does a row that ends early.
  // Only then does the other side stand in; an empty cell stays empty.
  const given = row.cells[mappingOf(setup, field).csvColumn ?? -1];
  return textOfValue(row.changeType === 'error' ? (given ?? own) : (own ?? given));
}

const widthOf = (field: BatchField): number => GROUP_REM[columnOf(field).kind];

function groupColumn(setup: BatchSetup, field: BatchField): ResultColumn<AttributeCompareRow> {
  const { label, source } = columnOf(field);
  const { csvColumn = -1 } = mappingOf(setup, field);
  const csvName = (setup.file && uploadIn(setup.file).columns[csvColumn]) ?? '';
  return {
    key: field,
    width: `${widthOf(field)} 0 ${widthOf(field)}rem`,
    header: (
      <div className="plan-head">
        <div title={`모델 필드: ${source}\nCSV 컬럼: ${csvName}`}>{label}</div>
        <div className="plan-cells">
          <span>CSV</span>
          <span>모델</span>
          <span>반영</span>
        </div>
      </div>
    ),
    cell(row) {
      const change = row.fieldChanges[field];
      const own = textOfValue(row.original?.[field]);
      // The new value need not be in this field's cell: "VARCHAR2(20)" given as the type changes
      // the length to 20, and a merged text shows as "A[B]".
      const given = change
        ? textOfValue(change.newValue)
        : (row.cells[mappingOf(setup, field).csvColumn ?? -1] ?? '');
      return (
        <div className={change ? 'plan-cells plan-changed' : 'plan-cells'}>
          <span title={given}>{given || '-'}</span>
          <span title={own}>{own || '-'}</span>
          <span>{change ? MODES[change.mode] : row.changeType === 'error' ? '-' : '유지'}</span>
        </div>
      );
    },
  };
}

/** What the rows are found by, and each field in which something changes: the file's value beside the model's. */
export function planColumns({ setup, rows }: BatchPlan) {
  // Models get a column of their own only when the rows show more than one name; empty names don't
  // count.
  const models = new Set(rows.map((row) => valueIn(row, setup, 'modelName')).filter(Boolean));
  const keys = ATTRIBUTE_BATCH_COLUMNS.filter(
    ({ key }) => setup.keyFields.includes(key) || (key === 'modelName' && models.size > 1),
  );
  // Rows with an error hold no field changes, so they bring in no column.
  const fields = ATTRIBUTE_BATCH_COLUMNS.map(({ key }) => key).filter((field) =>
    rows.some((row) => row.fieldChanges[field]),
  );
  // Of five keys the first two scroll away, and the others stay at 0, 10 and 20rem.
  const firstStaying = Math.max(0, keys.length - MOST_STAYING);
  const columns: ResultColumn<AttributeCompareRow>[] = [
    ...keys.map(({ key, label, instead = key }, i) => ({
      key,
      header: label,
      width: `${KEY_REM} 0 ${KEY_REM}rem`,
      stayAt: i < firstStaying ? undefined : `${(i - firstStaying) * KEY_REM}rem`,
      // An attribute without the key's value shows that of its `instead` field, by which it may
      // have been found.
      text: (row: AttributeCompareRow) => valueIn(row, setup, key) || valueIn(row, setup, instead),
    })),
    {
      key: 'changeType',
      header: '상태',
      width: `${fields.length > 0 ? 0 : STATE_REM} 0 ${STATE_REM}rem`,
      text: ({ changeType, errorMessage }) => errorMessage ?? CHANGE_TYPES[changeType],
    },
    ...fields.map((field) => groupColumn(setup, field)),
  ];
  // Two keys, the state, a text field and a flag take 20 + 12 + 22 + 11 = 65rem.
  const width = fields.reduce((sum, field) => sum + widthOf(field), keys.length * KEY_REM + STATE_REM);
  return { columns, width: `${width}rem` };
}
