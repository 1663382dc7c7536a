/*
 * Edits a share group's assignments as a local list of rows that carry pending marks, and sends
 * the differences to the server when the user saves. Adding, changing a status and deleting each
 * go through `change` with a function of the rows before, so the list stays in `assignments` and
 * not in the tab. Deleting a stored row first fetches its models for the question, and confirming
 * merely marks the row. Saving posts what `changesIn` finds, settles the marks with `savedRows`
 * and then reloads, in that order. What is typed for the next assignment belongs to the caller and
 * comes back through `onAdded`.
 */
import { useState } from 'react';
import {
  type AssignmentModel,
  getAssignmentModels,
  type ShareGroupAssignment,
  saveShareGroupAssignments,
} from '@/account/client/shareGroups';
import { ASSIGNMENT_STATUSES } from '@/collab/groups/codes';
import type { useAnswer } from '@/collab/useAnswer';
import { useRequest } from '@/collab/useRequest';
import { tellUser } from '@/core/bus/tellUser';
import type { ShareGroup } from '@/core/state/userSlice';
import { listFirst } from '@/model/records/names';
import { Button, DangerQuestion, Input, Loading } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import { CodeSelect } from './CodeSelect';
import { type KeptChoices, NO_ASSIGNMENT } from './keptChoices';
import { changeRow, changesIn, type Pending, savedRows, turnDeleted } from './pendingRows';
import { TabTable } from './TabTable';

/**
 * A row as the server sends it, together with the marks that say what saving has to do with it.
 */
type Assignment = ShareGroupAssignment & Pending;

interface Props {
  group: ShareGroup | undefined;
  rows: Assignment[];
  /**
   * `change` takes a function from the present rows to the next ones; `reload` asks the server
   * again.
   */
  assignments: Pick<ReturnType<typeof useAnswer<Assignment[]>>, 'change' | 'reload'>;
  isLocked: boolean;
  isStopped: boolean;
  /** What is typed for the next assignment. */
  added: KeptChoices['newAssignment'];
  /**
   * Takes the whole next entry and not a part of it, so callers spread `added` when they change
   * one field.
   */
  onAdded: (added: KeptChoices['newAssignment']) => void;
}

/** Asks whether an assignment may go with the models in it; without `models` nobody knows them. */
export function deletionText(name: string, models?: AssignmentModel[]): string {
  const question = `과제 [${name}]을(를) 삭제하시겠습니까?`;
  if (!models) return `${question}\n(하위 모델 수를 확인할 수 없습니다)`;
  if (models.length === 0) return question;
  // A model without a name, or with an empty one, is listed by its id.
  const names = models.map(({ modelNm, mdlrmdlId }) => modelNm || mdlrmdlId);
  const list = listFirst(names, { counter: '건' });
  return `${question}\n\n하위 공유 모델 ${models.length}건이 함께 삭제됩니다:\n  • ${list}`;
}

/** What the members of a group are to share models for. */
export function AssignmentsTab(props: Props) {
  const { group, rows, assignments, isLocked, isStopped, added, onAdded } = props;
  // Text and row are kept together, so confirming marks the very row that the question was about.
  const [question, setQuestion] = useState<{ text: string; row: Assignment }>();
  const [isBusy, run] = useRequest();
  const { change } = assignments;
  const groupId = group?.mdlrmdlShrgrpId ?? '';

  const add = () => {
    // The trimmed name is what is compared and stored, so " A " collides with an existing "A".
    const name = added.name.trim();
    // Enter in the input gets here without the button, which is disabled for a blank name, so the
    // same check is needed again.
    if (!name || isLocked) return;
    // The name is the row's key in the table and must be unique. The comparison is exact, and rows
    // marked as deleted count too.
    if (rows.some(({ shrgrpAsmtNm }) => shrgrpAsmtNm === name)) {
      return tellUser('이미 있는 과제명입니다.', 'warning');
    }
    // `isNew` marks a row that the server doesn't have yet; its count of 0 is shown as "-" in the
    // table.
    const row = { shrgrpAsmtNm: name, shrgrpAsmtScd: added.status, asmtModelCnt: 0, isNew: true };
    change((before) => [...before, row]);
    onAdded(NO_ASSIGNMENT);
  };

  const askToDelete = (row: Assignment) => {
    // Neither case needs a question: a new row has nothing on the server to lose, and a deleted
    // one is being restored.
    if (row.isNew || row.isDeleted) return change((before) => turnDeleted(before, row));
    return run(async () => {
      // A failed lookup becomes `undefined` instead of an error, so the user can still delete; the
      // question then says that the number of models is unknown. An empty list means that there
      // are none, and adds no warning.
      const models = await getAssignmentModels(groupId, row.shrgrpAsmtNm, '').catch(() => undefined);
      setQuestion({ text: deletionText(row.shrgrpAsmtNm, models), row });
    }, '');
  };

  const save = () =>
    run(async () => {
      // If this throws, the lines below don't run, and the rows keep their marks for another
      // attempt.
      await saveShareGroupAssignments(groupId, changesIn(rows));
      // Settles the marks before the reload, so the list no longer counts as changed while the
      // fresh rows are on their way.
      change(savedRows);
      tellUser('과제 저장 완료');
      await assignments.reload();
    }, '과제 저장 중 오류가 발생했습니다.');

  const columns: ResultColumn<Assignment>[] = [
    { key: 'name', header: '그룹 과제명', text: ({ shrgrpAsmtNm }) => shrgrpAsmtNm, width: 40 },
    {
      key: 'status',
      header: '상태',
      width: 22,
      // A row marked as deleted has to be restored before its status can be changed.
      cell: (row) => (
        <CodeSelect
          label={`${row.shrgrpAsmtNm} 상태`}
          codes={ASSIGNMENT_STATUSES}
          value={row.shrgrpAsmtScd}
          isDisabled={isLocked || row.isDeleted}
          onChange={(shrgrpAsmtScd) => change((before) => changeRow(before, row, { shrgrpAsmtScd }))}
        />
      ),
    },
    {
      key: 'models',
      header: '모델 수',
      // A stored row without a count shows "0", while a new row shows "-" whatever its count is.
      text: ({ isNew, asmtModelCnt = 0 }) => (isNew ? '-' : String(asmtModelCnt)),
      width: 18,
    },
    {
      key: 'delete',
      header: '삭제',
      width: 20,
      cell: (row) => (
        <Button size="xs" disabled={isLocked} onClick={() => askToDelete(row)}>
          {row.isDeleted ? '복원' : '삭제'}
        </Button>
      ),
    },
  ];

  // Confirming the question at the end only changes the local rows; the server hears of the
  // deletion when the table is saved.
  return (
    <Loading isCover loading={isBusy}>
      <TabTable
        label="그룹 과제"
        rows={rows}
        columns={columns}
        rowKey={({ shrgrpAsmtNm }) => shrgrpAsmtNm}
        emptyText="등록된 과제가 없습니다"
        isLocked={isLocked}
        isStopped={isStopped}
        onSave={save}
      >
        <div className="flex items-center gap-2">
          <Input
            size="xs"
            className="grow"
            aria-label="새 과제명"
            value={added.name}
            disabled={isLocked}
            placeholder="새 과제명 입력 후 Enter 또는 추가"
            onChange={(event) => onAdded({ ...added, name: event.target.value })}
            onEnter={add}
          />
          <CodeSelect
            label="새 과제의 상태"
            codes={ASSIGNMENT_STATUSES}
            value={added.status}
            isDisabled={isLocked}
            onChange={(status) => onAdded({ ...added, status })}
          />
          <Button size="xs" disabled={isLocked || !added.name.trim()} onClick={add}>
            추가
          </Button>
        </div>
      </TabTable>
      <DangerQuestion
        isOpen={!!question}
        title="확인"
        message={<p className="whitespace-pre-wrap">{question?.text}</p>}
        confirmText="확인"
        onConfirm={() => question && change((before) => turnDeleted(before, question.row))}
        onClose={() => setQuestion(undefined)}
      />
    </Loading>
  );
}
