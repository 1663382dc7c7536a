/*
 * Shows how well names fit and lets the user overrule the verdict. A click on the mark goes
 * through `useAlike`, which either turns that row or first asks whether its like should follow;
 * the turned rows then go back to the owner through `onChange`. The hook keeps no rows of its own,
 * so the owner must pass the new ones in again.
 */
import { Check, X } from 'lucide-react';
import { useAlike } from '@/analysis/results/useAlike';
import { Button, ConfirmDialog } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import { isPassing } from './fitness';
import type { NameRow } from './records';

export const isUnfit = ({ isValid }: NameRow): boolean => !isValid;
export const FITNESS_FILTERS = { 부적합만: isUnfit };

export const scoreColumn: ResultColumn<NameRow> = {
  key: 'score',
  header: '점수',
  value: ({ score }) => score,
  cell: (row) => (
    <span className={isPassing(row) ? 'mark-met' : 'name-faint'} title={row.issues.join('\n')}>
      {row.score}
    </span>
  ),
  width: '0 0 5rem',
};

/** Rows that may be judged together: an attribute often stands in many entities, an entity is judged for itself. */
const alikeIn = <Row extends NameRow>(rows: Row[], row: Row): Row[] =>
  row.attrId === undefined
    ? [row]
    : rows.filter(
        (other) =>
          other.name === row.name &&
          other.physicalName === row.physicalName &&
          isUnfit(other) === isUnfit(row),
      );

/** Lets the user say whether a name fits. `onChange` gets all rows as he wants them. */
export function useFitness<Row extends NameRow>(rows: Row[], onChange: (rows: Row[]) => void) {
  const { asked, press, pressOne, asking } = useAlike<Row>(
    (row) => alikeIn(rows, row),
    (chosen) => {
      // The set compares by identity, so the chosen rows must be the very objects in `rows`. Rows
      // alike share their verdict, so all of them turn the same way; the score stays as it was.
      const turned = new Set(chosen);
      onChange(rows.map((row) => (turned.has(row) ? { ...row, isValid: !row.isValid } : row)));
    },
  );

  const column: ResultColumn<Row> = {
    key: 'isValid',
    header: '상태',
    // Sorting upwards brings the unfit names, as 0, before the fitting ones.
    value: (row) => (isUnfit(row) ? 0 : 1),
    cell: (row) => (
      <Button
        size="xs"
        variant="plain"
        title="클릭하여 적합 여부 변경"
        aria-label={isUnfit(row) ? '부적합' : '적합'}
        className={isUnfit(row) ? 'mark-unmet' : 'mark-met'}
        icon={isUnfit(row) ? <X /> : <Check />}
        onClick={() => press(row)}
      />
    ),
    width: '0 0 5rem',
  };
  // Cancelling here doesn't call the change off: it turns the one row that was clicked.
  const dialog = (
    <ConfirmDialog
      {...asking}
      type="warning"
      confirmText="일괄 변경"
      cancelText="현재 항목만"
      onCancel={pressOne}
    >
      <p>
        동일한 속성명 <strong>{asked?.row.name || '(없음)'}</strong> (물리명: {asked?.row.physicalName || '-'}
        )
      </p>
      <p>총 {asked?.alike.length}개 항목을 일괄 변경하시겠습니까?</p>
    </ConfirmDialog>
  );
  // The owner has to render both, or the question about rows alike would never be seen.
  return { column, dialog };
}
