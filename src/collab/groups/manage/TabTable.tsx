/*
 * Puts a save button, a notice of unsaved changes and the caller's own buttons above a table of
 * pending rows. It holds no state: whether there is something to save follows from the marks on
 * `rows`, and saving is left to `onSave`.
 */
import type { ReactNode } from 'react';
import { Alert, Button } from '@/ui/kit';
import { ResultTable, type ResultTableProps } from '@/ui/table/ResultTable';
import { isPending, type Pending } from './pendingRows';

interface Props<Row>
  extends Pick<ResultTableProps<Row>, 'label' | 'rows' | 'columns' | 'rowKey' | 'emptyText'> {
  isLocked: boolean;
  /**
   * Only shows the warning and disables nothing: where saving must be barred, the caller sets
   * `isLocked` as well.
   */
  isStopped: boolean;
  onSave: () => void;
  /** Buttons before the one that saves. */
  actions?: ReactNode;
  /** Stands above the rows. */
  children?: ReactNode;
}

/**
 * The order decides: a saved row that was changed and then marked for deletion carries both marks,
 * and is struck through, not amber.
 */
const lookOf = ({ isNew, isChanged, isDeleted }: Pending) => {
  if (isDeleted) return 'line-through opacity-50';
  if (isNew) return 'bg-blue-50 dark:bg-blue-500/15';
  return isChanged && 'bg-amber-50 dark:bg-amber-500/10';
};

/** Rows of a group, with what is yet to be saved of them. */
export function TabTable<Row extends Pending>({
  rows,
  isLocked,
  isStopped,
  onSave,
  actions,
  children,
  ...table
}: Props<Row>) {
  const hasChanges = rows.some(isPending);
  return (
    <div className="mt-3 flex h-[min(22rem,100vh-29rem)] min-h-40 flex-col gap-2">
      {isStopped && (
        <Alert className="py-2">사용중지 상태의 그룹입니다. 사용중 상태로 변경 후 작업해주세요.</Alert>
      )}
      <div className="flex items-center gap-2">
        <span className="me-auto text-xs text-amber-700 dark:text-amber-400" role="status">
          {hasChanges && '* 변경사항이 있습니다'}
        </span>
        {actions}
        <Button size="xs" variant="solid" disabled={isLocked || !hasChanges} onClick={onSave}>
          전체 저장
        </Button>
      </div>
      {children}
      <ResultTable {...table} rows={rows} rowHeight={40} classOf={lookOf} />
    </div>
  );
}
