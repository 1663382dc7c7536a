/*
 * Collects a model, a group, an assignment, a share type and a comment, and saves them as a share;
 * a withdrawal takes the same path as a special share type. The target comes from the selects or
 * from a row of the history, which fills the form at once. Choices depend on those above them:
 * another model clears the group, and another group clears the assignment. The assignments and the
 * history are fetched for the chosen group, and saving requires an assignment found in that
 * fetched list.
 */
import { useState } from 'react';
import {
  type AssignmentModel,
  getAssignmentModels,
  getShareGroupAssignments,
  saveAssignmentModel,
} from '@/account/client/shareGroups';
import { IN_USE, managerName, STOPPED } from '@/collab/groups/codes';
import { useParticipation } from '@/collab/groups/participation';
import { emptyTextOf, useAnswer } from '@/collab/useAnswer';
import { useRequest } from '@/collab/useRequest';
import { tellUser } from '@/core/bus/tellUser';
import { findModel, listModels, useAppSelector } from '@/core/state/store';
import { labelModels } from '@/model/records/labelModels';
import type { ModelRecord } from '@/model/records/model';
import { Alert, Button, FormContainer, FormItem, Input, Loading, Radio, Select, Tag } from '@/ui/kit';
import { ShareHistory } from './ShareHistory';
import { StatusFilter } from './StatusFilter';
import { currentShareType, effectOf, FOR_ALL, shareTypesFor, WITHDRAWN } from './shareTypes';
import { AssignmentSelect, GroupSelect } from './TargetSelect';

interface Props {
  /** The model that was to be shared, whatever is on show by now. */
  model: ModelRecord;
  /**
   * The order matters: the first share supplies the target, the type and the comment that the form
   * opens with.
   */
  shares: AssignmentModel[];
  /** Users by their ids. */
  names: ReadonlyMap<string, string>;
  isLatestOnly: boolean;
  onLatestOnly: (isLatestOnly: boolean) => void;
  /**
   * Called after each successful save, withdrawals included.
   */
  onShared: () => void;
  onClose: () => void;
}

export function ShareForm({ model: first, shares, names, isLatestOnly, ...props }: Props) {
  const { onLatestOnly, onShared, onClose } = props;
  const activeKey = useAppSelector((state) => state.base.common.modelInfo.key);
  const groups = useAppSelector((state) => state.auth.user.shareGroups);
  const participation = useParticipation();
  const findGroup = (id: string) => groups.find(({ mdlrmdlShrgrpId }) => mdlrmdlShrgrpId === id);

  // The prop only gives the start. It stays at hand as the model whose existing share the comment
  // and the shared tag refer to, whatever is chosen here.
  const [model, setModel] = useState(first);
  // An existing share wins, then the group that the user takes part in if it is in use, else
  // nothing is chosen. Inside this callback, first is a share and hides the model of the same
  // name.
  const [target, setTarget] = useState(() => {
    const [first] = shares;
    if (first) return { groupId: first.mdlrmdlShrgrpId, assignment: first.shrgrpAsmtNm };
    if (findGroup(participation.groupId)?.shrgrpScd === IN_USE) return participation;
    return { groupId: '', assignment: '' };
  });
  const [filters, setFilters] = useState({ group: IN_USE, assignment: IN_USE });
  const [shareType, setShareType] = useState(currentShareType(shares[0]?.shareTcd));
  // Only the first model can take the comment of its existing share; other models begin with their
  // own description. An empty share comment falls through to the description as well.
  const commentOn = ({ key, modelDescription }: ModelRecord) =>
    (key === first.key && shares[0]?.cmtsCn) || modelDescription || '';
  const [comment, setComment] = useState(() => commentOn(first));
  /** What the user has written himself stays, whatever he chooses afterwards. */
  const [isCommentTyped, setIsCommentTyped] = useState(false);
  // Speaks of the first model only, not of the one chosen now, and is brought up to date after
  // each save of that model.
  const [isFirstShared, setIsFirstShared] = useState(shares.length > 0);
  // While a history row is chosen, its assignment stands as fixed text in place of the select.
  const [chosenRow, setChosenRow] = useState<AssignmentModel>();
  const [isSaving, run] = useRequest();

  const { groupId, assignment } = target;
  const group = findGroup(groupId);
  const assignments = useAnswer(groupId || undefined, () => getShareGroupAssignments(groupId));
  const history = useAnswer(groupId || undefined, () => getAssignmentModels(groupId, '', ''));
  // Undefined while the list is loading, after it has failed, or when the name isn't in it. A name
  // taken over from a share or the participation thus counts for saving only once the server's
  // list confirms it.
  const stored = assignments.value?.find(({ shrgrpAsmtNm }) => shrgrpAsmtNm === assignment);
  // The filter alone isn't enough: a form that opens on a share in a stopped group has the filter
  // at in use, and only the status of the group itself shows that it is closed.
  const isGroupClosed = filters.group === STOPPED || group?.shrgrpScd === STOPPED;
  // A closed group closes its assignments too, whatever their own status.
  const isClosed = isGroupClosed || filters.assignment === STOPPED || stored?.shrgrpAsmtScd === STOPPED;

  // Sharing goes by the server's id, so models that have none yet are not offered.
  const models = listModels().filter(({ mdlrmdlId }) => mdlrmdlId);
  const labels = labelModels(models);
  // The value is the server's id, which is what gets shared, while the label and the mark of the
  // current model go by the local key.
  const modelOptions = models.map(({ key, mdlrmdlId }) => ({
    value: mdlrmdlId,
    label: (labels.get(key) ?? '') + (key === activeKey ? ' (현재)' : ''),
  }));

  // A model chosen in the same event must be passed in, because the state still holds the previous
  // one until the next render, and the comment would come from the wrong model.
  const chooseGroup = (id: string, of = model) => {
    setTarget({ groupId: id, assignment: '' });
    setFilters((before) => ({ ...before, assignment: IN_USE }));
    // The types on offer depend on the group, so the first one of the new group replaces a type
    // that it may not have.
    setShareType(shareTypesFor(findGroup(id))[0]);
    if (!isCommentTyped) setComment(commentOn(of));
    setChosenRow(undefined);
  };
  // The row overrides everything, even a comment the user typed. The typed mark is lifted with it,
  // so a group chosen later may replace the text again.
  const chooseRow = (row: AssignmentModel) => {
    setChosenRow(row);
    setTarget({ groupId: row.mdlrmdlShrgrpId, assignment: row.shrgrpAsmtNm });
    // Any status other than in use counts as stopped, so the filters hold one of two values.
    setFilters({
      group: row.shrgrpScd === IN_USE ? IN_USE : STOPPED,
      assignment: row.shrgrpAsmtScd === IN_USE ? IN_USE : STOPPED,
    });
    setShareType(currentShareType(row.shareTcd));
    setComment(row.cmtsCn ?? '');
    setIsCommentTyped(false);
  };

  // The checks go from the closed target over the failed list to missing choices, so the user
  // reads the most telling reason. Without the second check, a list that failed to load would look
  // like a forgotten choice.
  const save = () => {
    if (isClosed) return tellUser('종료된 그룹 또는 과제는 저장할 수 없습니다.', 'warning');
    // The user could choose none, and the dialog would never ask again.
    if (!stored && assignments.hasFailed) {
      void assignments.reload();
      return tellUser(
        '과제 목록을 불러오지 못해 다시 불러옵니다. 과제를 확인하고 다시 눌러주세요.',
        'warning',
      );
    }
    if (!groupId || !stored || !model.mdlrmdlId) {
      return tellUser('그룹명, 과제명, 모델 정보를 모두 선택해주세요.', 'warning');
    }
    return run(async () => {
      const { mdlrmdlId } = model;
      // Asked anew at saving, since the history on show may be out of date. The answer decides the
      // kind of save: an existing share is changed with '수정', a missing one is made with '신규', and
      // a withdrawal sends '삭제' but stops before saving if nothing is shared.
      const isShared = (await getAssignmentModels(groupId, assignment, mdlrmdlId)).length > 0;
      const isWithdrawal = shareType === WITHDRAWN;
      if (isWithdrawal && !isShared) return tellUser('이 과제에 공유된 모델이 아닙니다.', 'warning');
      const reply = await saveAssignmentModel({
        mdlrmdlShrgrpId: groupId,
        shrgrpAsmtNm: assignment,
        mdlrmdlId,
        shareTcd: shareType,
        cmtsCn: comment,
        prvwFlpth: '',
        saveType: isWithdrawal ? '삭제' : isShared ? '수정' : '신규',
      });
      // A refusal comes as an ordinary reply and not as an exception. The form keeps its contents,
      // so the user can try again.
      if (reply.isSuccess !== 'Y') {
        const reason = reply.message || reply.resultMessage || '알 수 없는 오류';
        return tellUser(`저장 실패: ${reason}`, 'warning');
      }
      // The others get what the server has.
      if (!isWithdrawal && (findModel(model.key) ?? model).changed) {
        tellUser(
          '모델을 공유했습니다. 저장하지 않은 변경 사항은 빠져 있으니 클라우드에 저장해주세요.',
          'warning',
        );
      } else tellUser('공유그룹 과제 모델이 성공적으로 저장되었습니다.');
      setChosenRow(undefined);
      onShared();
      // A withdrawal leaves no group chosen, so there is nothing to reload. After other saves both
      // lists are fetched again, to show the new share.
      if (isWithdrawal) {
        setTarget({ groupId: '', assignment: '' });
        setShareType(FOR_ALL);
        setComment('');
      } else {
        void assignments.reload();
        void history.reload();
      }
      if (model.key !== first.key) return;
      // A withdrawal ends the share in one assignment only, so the server is asked without group
      // or assignment. Of two shares one is left, and the tag stays. If this request fails, the
      // shares known at opening decide.
      const isLeft = async () =>
        (await getAssignmentModels('', '', mdlrmdlId).catch(() => shares)).length > 0;
      // Any other save proves that the model is shared, so the extra request is made for
      // withdrawals alone.
      setIsFirstShared(!isWithdrawal || (await isLeft()));
    }, 'API 호출 중 오류가 발생했습니다.');
  };

  return (
    <Loading isCover loading={isSaving}>
      <FormContainer layout="horizontal" labelWidth={80} size="sm" className="[&_.form-item]:mb-2">
        <FormItem label="모델명">
          <div className="flex min-h-8 items-center gap-2">
            {models.length > 1 ? (
              <Select
                className="grow"
                aria-label="모델명"
                options={modelOptions}
                value={modelOptions.find(({ value }) => value === model.mdlrmdlId)}
                onChange={(option) => {
                  const chosen = models.find(({ mdlrmdlId }) => mdlrmdlId === option?.value) ?? first;
                  setModel(chosen);
                  chooseGroup('', chosen);
                }}
              />
            ) : (
              <b className="truncate">{model.modelName || '알 수 없음'}</b>
            )}
            {isFirstShared && model.key === first.key && <Tag className="shrink-0">공유중</Tag>}
          </div>
        </FormItem>
        <FormItem label="그룹명">
          <div className="flex items-center gap-3">
            <GroupSelect
              className="min-w-0 grow"
              groups={groups}
              status={filters.group}
              names={names}
              value={groupId}
              onChange={chooseGroup}
            />
            <StatusFilter
              label="그룹 상태"
              names={['사용중', '종료']}
              value={filters.group}
              onChange={(status) => {
                // The group goes together with its assignment and the chosen row, so no choice is
                // left that contradicts the new status.
                chooseGroup('');
                setFilters({ group: status, assignment: IN_USE });
              }}
            />
          </div>
        </FormItem>
        <FormItem label="과제명">
          <div className="flex min-h-8 items-center gap-3">
            {chosenRow ? (
              <b className="min-w-0 grow truncate">{assignment}</b>
            ) : (
              <AssignmentSelect
                className="min-w-0 grow"
                isDisabled={!groupId}
                assignments={assignments.value}
                status={filters.assignment}
                value={assignment}
                onChange={(name) => setTarget({ groupId, assignment: name })}
              />
            )}
            <StatusFilter
              label="과제 상태"
              names={['진행중', '종료']}
              value={filters.assignment}
              onChange={(status) => {
                // Here the group stays, and only the assignment is dropped. Without a chosen row
                // the select comes back.
                setFilters({ ...filters, assignment: status });
                setTarget({ groupId, assignment: '' });
                setChosenRow(undefined);
              }}
            />
          </div>
        </FormItem>
        {isClosed && (groupId || assignment) && (
          <Alert className="mb-2 py-2">
            종료된 {isGroupClosed ? '그룹이' : '과제가'} 선택되었습니다. 공유그룹 관리에서 사용중(진행중)
            상태로 변경한 후 공유할 수 있습니다.
          </Alert>
        )}
        <FormItem label="공유유형">
          <div className="flex min-h-8 flex-wrap items-center gap-x-4">
            <Radio.Group aria-label="공유유형" value={shareType} onChange={setShareType}>
              {shareTypesFor(group).map((type) => (
                <Radio key={type} value={type}>
                  {type}
                </Radio>
              ))}
            </Radio.Group>
            <span className="text-xs text-quiet">{effectOf(shareType)}</span>
          </div>
        </FormItem>
        <FormItem label="주석 내용">
          <Input
            textArea
            rows={3}
            aria-label="주석 내용"
            value={comment}
            placeholder="모델에 대한 설명을 입력하세요."
            onChange={(event) => {
              setComment(event.target.value);
              // Emptying the field counts as typing too: a later choice of group or model won't
              // fill it again.
              setIsCommentTyped(true);
            }}
          />
        </FormItem>
      </FormContainer>
      <ShareHistory
        shares={history.value ?? []}
        assignment={assignment}
        manager={managerName(group, names)}
        emptyText={emptyTextOf(
          history,
          groupId ? '공유 내역이 없습니다' : '그룹을 선택하면 공유 내역이 표시됩니다',
        )}
        chosen={chosenRow}
        isLatestOnly={isLatestOnly}
        onLatestOnly={onLatestOnly}
        onChoose={chooseRow}
      />
      <div className="dialog-buttons">
        <Button onClick={onClose}>취소</Button>
        <Button variant="solid" loading={isSaving} disabled={assignments.isLoading} onClick={save}>
          공유
        </Button>
        <Button onClick={onClose}>닫기</Button>
      </div>
    </Loading>
  );
}
