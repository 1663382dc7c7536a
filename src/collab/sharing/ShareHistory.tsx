/*
 * Lists the shares of a group and lets one be picked, with the radio button or by pressing its
 * row. The rows are derived from the shares by the assignment and the latest-only switch. It keeps
 * no state of its own: the chosen row and the switch belong to the caller, which hears of changes
 * through the callbacks and passes the new values back in.
 */
import { useMemo } from 'react';
import type { AssignmentModel } from '@/account/client/shareGroups';
import { formatCompactDateTime } from '@/core/support/formatCompactDateTime';
import { Checkbox, Radio } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import { ResultTable } from '@/ui/table/ResultTable';
import { listHistory } from './listHistory';

interface Props {
  shares: AssignmentModel[];
  /** Shows only what was shared into this assignment; empty for the whole group. */
  assignment: string;
  /** Who manages the group. */
  manager: string;
  /**
   * Worded by the caller, which knows whether no group is chosen or the loading has failed.
   */
  emptyText: string;
  chosen: AssignmentModel | undefined;
  isLatestOnly: boolean;
  onLatestOnly: (isLatestOnly: boolean) => void;
  onChoose: (share: AssignmentModel) => void;
}

/**
 * The same model can be shared into several assignments, so its id alone wouldn't tell rows apart:
 * 'M1 A' and 'M1 B' are two shares. The group is left out, because the rows are those of one
 * group.
 */
const keyOf = ({ shrgrpAsmtNm, mdlrmdlId }: AssignmentModel): string => `${mdlrmdlId} ${shrgrpAsmtNm}`;

/** What was shared into a group so far, to be taken up again. */
export function ShareHistory(props: Props) {
  const { shares, assignment, manager, emptyText, chosen, isLatestOnly, onLatestOnly, onChoose } = props;
  const rows = useMemo(
    () => listHistory(shares, { assignment, isLatestOnly }),
    [shares, assignment, isLatestOnly],
  );
  // Rows are compared by key and not as objects, so the mark stays when a reload brings new
  // objects for the same shares. Without a choice this is undefined, which equals no key.
  const chosenKey = chosen && keyOf(chosen);
  // Built at each render, because the cells depend on the chosen key, the manager and the
  // callback.
  const columns: ResultColumn<AssignmentModel>[] = [
    {
      key: 'choose',
      header: '선택',
      width: '0 0 3rem',
      cell: (row) => (
        <Radio
          aria-label={`${row.modelNm ?? row.mdlrmdlId} 선택`}
          checked={keyOf(row) === chosenKey}
          onChange={() => onChoose(row)}
        />
      ),
    },
    { key: 'assignment', header: '과제명', width: 15, text: ({ shrgrpAsmtNm }) => shrgrpAsmtNm },
    { key: 'model', header: '모델명', width: 17, text: ({ modelNm = '' }) => modelNm },
    { key: 'type', header: '공유유형', width: 12, text: ({ shareTcd = '' }) => shareTcd },
    { key: 'user', header: '작성자', width: 11, text: ({ userKnme = '' }) => userKnme },
    { key: 'manager', header: '그룹관리자', width: 13, text: () => manager },
    {
      key: 'saved',
      header: '최종저장',
      width: 32,
      // The default covers a missing time only.
      text: ({ lastChgDtChar = '' }) => formatCompactDateTime(lastChgDtChar),
    },
  ];
  return (
    <section
      aria-label="그룹 공유 내역"
      className="mt-4 flex h-[min(14rem,100vh-33.5rem)] min-h-36 flex-col gap-2"
    >
      <header className="flex items-center gap-2">
        <h6>그룹 공유 내역</h6>
        <span className="me-auto text-xs text-quiet">({rows.length}건, 최신순)</span>
        <Checkbox checked={isLatestOnly} onChange={onLatestOnly}>
          최신만 (사용자 × 모델 기준)
        </Checkbox>
      </header>
      <ResultTable
        label="그룹 공유 내역"
        rows={rows}
        columns={columns}
        rowKey={keyOf}
        emptyText={emptyText}
        classOf={(row) => keyOf(row) === chosenKey && 'bg-blue-50 dark:bg-blue-500/15'}
        onPress={onChoose}
      />
    </section>
  );
}
