/*
 * Holds together the form for a share group and the two tabs with its members and assignments.
 * `selectedId` decides which group is shown and which rows are fetched; `draft` holds its edited
 * status and type, while `kept`, owned by the caller, holds the choices that apply when no group
 * is chosen. Saving runs from `askToSave` through an optional question to `save`, which settles
 * the join code, posts the record, updates the store and selects the result. Saving, deleting and
 * resetting put their questions into one shared dialog. The tabs edit their rows through `members`
 * and `assignments` and save them on their own.
 */
import { ClipboardList, Users } from 'lucide-react';
import { useState } from 'react';
import {
  deleteShareGroup,
  getShareGroupAssignments,
  getShareGroupUsers,
  type ShareGroupAssignment,
  type ShareGroupMember,
  saveShareGroup,
} from '@/account/client/shareGroups';
import { COURSE, IN_USE, isJoinCode, PROJECT, STOPPED } from '@/collab/groups/codes';
import { useOwnGroups } from '@/collab/groups/ownGroups';
import { useAnswer } from '@/collab/useAnswer';
import { useRequest } from '@/collab/useRequest';
import { tellUser } from '@/core/bus/tellUser';
import { store, useAppSelector } from '@/core/state/store';
import { type ShareGroup, setShareGroups } from '@/core/state/userSlice';
import { messageOf } from '@/core/support/UserError';
import { Alert, Button, Loading, Question, Tabs } from '@/ui/kit';
import { AssignmentsTab } from './AssignmentsTab';
import { GroupForm } from './GroupForm';
import { drawJoinCode, isTaken } from './joinCodes';
import { type KeptChoices, NO_ASSIGNMENT } from './keptChoices';
import { MembersTab } from './MembersTab';
import type { Pending } from './pendingRows';

interface Props {
  kept: KeptChoices;
  /**
   * Takes just the fields to change, so a field given as `undefined`, like `newName`, is cleared,
   * while an absent one stays.
   */
  onKeep: (change: Partial<KeptChoices>) => void;
  onClose: () => void;
}

/**
 * A question as data, with what to do on a yes, so that one dialog serves saving, deleting and
 * resetting.
 */
interface Ask {
  message: string;
  isDanger?: boolean;
  onConfirm: () => void;
}

/** `group` as it was just saved, among the user's groups. */
function keepGroup(group: ShareGroup): void {
  // Read from the store at the time of the call and not from a render, because requests have been
  // awaited since the save began.
  const { shareGroups } = store.getState().auth.user;
  const isKnown = shareGroups.some(({ mdlrmdlShrgrpId: id }) => id === group.mdlrmdlShrgrpId);
  // A known group is replaced where it stands, which keeps the order of the list; a new one goes
  // to the end.
  const next = isKnown
    ? shareGroups.map((other) => (other.mdlrmdlShrgrpId === group.mdlrmdlShrgrpId ? group : other))
    : [...shareGroups, group];
  store.dispatch(setShareGroups(next));
}

/** What goes with a group that is deleted. */
function deletionText(name: string, members: Pending[], assignments: Pending[]): string {
  // Rows that were added but never saved aren't on the server and don't count: three rows with one
  // new give 2.
  const [memberCount, assignmentCount] = [members, assignments].map(
    (rows) => rows.filter(({ isNew }) => !isNew).length,
  );
  // Parts with a count of zero are left out. With 2 members and no assignments the text has the
  // heading and the line for members; with neither it ends after the warning.
  return [
    `[${name}] 그룹을 영구 삭제합니다.`,
    '이 작업은 되돌릴 수 없습니다.',
    ...(memberCount + assignmentCount > 0 ? ['', '하위 데이터도 함께 삭제됩니다:'] : []),
    ...(memberCount > 0 ? [`  • 그룹 참여 사용자 ${memberCount}명`] : []),
    ...(assignmentCount > 0 ? [`  • 그룹 과제 ${assignmentCount}건`] : []),
  ].join('\n');
}

/** Lists the user's groups by their kind, and changes the one that is chosen. */
export function GroupManager({ kept, onKeep, onClose }: Props) {
  const userId = useAppSelector((state) => state.auth.user.userId);
  const own = useOwnGroups();
  // An empty string means that no group is chosen.
  const [selectedId, setSelectedId] = useState('');
  /** What the chosen group is to become. Without one the same choices say what is listed. */
  const [draft, setDraft] = useState<{ status: string; type: string }>();
  // Kept apart from `draft`, since a new group has no draft but may have a join code.
  const [joinCode, setJoinCode] = useState('');
  const [question, setQuestion] = useState<Ask>();
  // Saving has a request of its own so that the form can tell it from drawing a code or deleting;
  // both together block the form.
  const [isSaving, runSave] = useRequest();
  const [isBusy, run] = useRequest();
  // The empty id is turned into `undefined`, so having no group doesn't become a key to fetch rows
  // for.
  const members = useAnswer<(ShareGroupMember & Pending)[]>(selectedId || undefined, () =>
    getShareGroupUsers(selectedId),
  );
  const assignments = useAnswer<(ShareGroupAssignment & Pending)[]>(selectedId || undefined, () =>
    getShareGroupAssignments(selectedId),
  );

  // Looked up on each render, so it is `undefined` when the list doesn't contain the chosen id,
  // even though `selectedId` is still set.
  const group = own.groups.find(({ mdlrmdlShrgrpId }) => mdlrmdlShrgrpId === selectedId);
  // With a group chosen these are its edited values; otherwise they are the kept ones, which also
  // filter the list of groups.
  const { status, type } = draft ?? kept;
  const isNew = kept.newName !== undefined;
  // A group without a manager isn't foreign, and saving it makes the present user its manager.
  const isForeign = !!group && !!group.mgtUsrid && group.mgtUsrid !== userId;
  const isStopped = group?.shrgrpScd === STOPPED;
  // The fallback keeps the rows an array for the tabs. It can't tell unknown from empty, which is
  // why `lockFor` is given the value itself.
  const memberRows = members.value ?? [];
  const assignmentRows = assignments.value ?? [];
  const isLoading = own.isLoading || members.isLoading || assignments.isLoading;

  // Sets id, draft and join code together, so nothing of the group before is left over; without an
  // argument it clears all three.
  const select = (chosen?: ShareGroup) => {
    setSelectedId(chosen?.mdlrmdlShrgrpId ?? '');
    // Reduces the status to two values and fills in a missing type. A stored status that is
    // neither `IN_USE` nor `STOPPED` thus becomes `STOPPED` in the draft, and `askToSave` sees it
    // as a change.
    setDraft(
      chosen && {
        status: chosen.shrgrpScd === IN_USE ? IN_USE : STOPPED,
        type: chosen.shrgrpTcd || PROJECT,
      },
    );
    setJoinCode(chosen?.joinCd ?? '');
  };
  // Changes the chosen group's draft if there is one, or else the kept choices, which stand for
  // the list's filter or the new group.
  const choose = (change: { status?: string; type?: string }) => {
    if (draft) setDraft({ ...draft, ...change });
    else onKeep(change);
    // A new type clears the join code, unless it is the group's stored type, which brings the
    // stored code back. Changing only the status leaves the code alone.
    if (change.type) setJoinCode((change.type === group?.shrgrpTcd && group.joinCd) || '');
  };
  // `select` drops the draft so that the kept choices apply. `type` is still this render's value,
  // so a new group starts with the type that was on display.
  const begin = () => {
    select();
    onKeep({ newName: '', status: IN_USE, type, newAssignment: NO_ASSIGNMENT });
  };
  const reset = () => {
    select();
    onKeep({ newName: undefined, type: PROJECT, newAssignment: NO_ASSIGNMENT });
    void own.reload();
    tellUser('초기 상태로 되돌렸습니다.');
  };

  const save = () =>
    runSave(
      async () => {
        // A course without a code gets a drawn one here; other types are saved with an empty code.
        const joinCd = type === COURSE ? joinCode || (await drawJoinCode()) : '';
        // Only a code that was already in the form and differs from the group's stored one is
        // looked up. With 123456 stored, saving 123456 asks nothing, while 654321 is checked. One
        // drawn just above differs from the empty `joinCode` and skips the check. The request
        // stands last, so the cheap comparisons can spare it.
        if (
          joinCd &&
          joinCd === joinCode &&
          joinCd !== group?.joinCd &&
          (await isTaken(joinCd, selectedId))
        ) {
          return tellUser('다른 그룹이 사용하는 참여번호입니다.', 'warning');
        }
        // A stored group keeps its name, as the form has a name field for new groups only. For a
        // new group the id is empty, and the reply supplies it.
        const record = {
          mdlrmdlShrgrpId: selectedId,
          shrgrpNm: group?.shrgrpNm ?? kept.newName?.trim() ?? '',
          shrgrpScd: status,
          shrgrpTcd: type,
          mgtUsrid: group?.mgtUsrid || userId,
          joinCd,
        };
        const reply = await saveShareGroup(record);
        // The server can refuse without the request throwing. Returning here leaves the store, the
        // draft and the typed name as they were.
        if (reply.isSuccess !== 'Y') {
          const reason = reply.message || reply.resultMessage || '알 수 없는 오류';
          return tellUser(`저장 실패: ${reason}`, 'warning');
        }
        // `group` comes first so that fields which `record` lacks survive, and the reply's id
        // comes last to replace a new group's empty one.
        const saved = { ...group, ...record, mdlrmdlShrgrpId: reply.mdlrmdlShrgrpId };
        keepGroup(saved);
        select(saved);
        // The kept choices follow what was saved, so the list shows the groups of the same kind,
        // and clearing `newName` ends the naming of a new group.
        onKeep({ newName: undefined, status, type });
        tellUser('공유그룹이 저장되었습니다.');
        if (!group) await own.reload();
      },
      (error) => `저장 중 오류 발생: ${messageOf(error)}`,
    );
  // Checks what can be checked without a request. An empty join code passes even for a course,
  // because `save` draws one.
  const askToSave = () => {
    if (!isNew && !group) return;
    if (isNew && !kept.newName?.trim()) return tellUser('그룹명을 입력해주세요.', 'warning');
    if (type === COURSE && joinCode && !isJoinCode(joinCode)) {
      return tellUser('참여번호는 6자리 숫자입니다.', 'warning');
    }
    if (isNew) return setQuestion({ message: '신규로 저장하시겠습니까?', onConfirm: save });
    // Compares with the stored values and not with the draft's first ones, so a group stored
    // without a type counts as changed. When only the join code differs, it is saved without a
    // question.
    const isChanged = group?.shrgrpScd !== status || group.shrgrpTcd !== type;
    if (isChanged) setQuestion({ message: '그룹 정보를 변경하시겠습니까?', onConfirm: save });
    else void save();
  };

  const remove = () =>
    run(
      async () => {
        // Rows that were never saved are unknown to the server and aren't sent for deletion.
        const isStored = ({ isNew: isUnsaved }: Pending) => !isUnsaved;
        try {
          await deleteShareGroup(selectedId, memberRows.filter(isStored), assignmentRows.filter(isStored));
        } catch (error) {
          // Some members or assignments may be gone already.
          void members.reload();
          void assignments.reload();
          // Thrown again so that `run` still reports the failure after both lists have been asked
          // for anew.
          throw error;
        }
        tellUser('공유그룹이 삭제되었습니다.');
        // Lets go of the deleted group's id before the list is fetched again.
        select();
        await own.reload();
      },
      (error) => `삭제 중 오류가 발생했습니다: ${messageOf(error)}`,
    );

  const failures = [
    own.hasFailed && '공유 그룹을 불러오는데 실패했습니다.',
    members.hasFailed && '공유 그룹 사용자를 불러오는데 실패했습니다.',
    assignments.hasFailed && '공유 그룹 과제를 불러오는데 실패했습니다.',
  ].filter((text) => !!text);
  // Nobody can change, or delete, what he doesn't know.
  const lockFor = (rows: unknown) => ({ isLocked: isForeign || isStopped || !group || !rows, isStopped });

  // The list keeps the chosen group even if its kind no longer fits the filter. Both tabs use
  // `selectedId` as their key, so choosing another group mounts them afresh, and an open question
  // or search of the last group can't act on the new one.
  return (
    <>
      <GroupForm
        groups={own.groups.filter(
          ({ mdlrmdlShrgrpId: id, shrgrpScd, shrgrpTcd }) =>
            id === selectedId || (shrgrpScd === kept.status && shrgrpTcd === kept.type),
        )}
        group={group}
        newName={kept.newName}
        status={status}
        type={type}
        joinCode={joinCode}
        isForeign={isForeign}
        isSaving={isSaving}
        isBusy={isSaving || isBusy}
        isLoading={isLoading || !members.value || !assignments.value}
        onSelect={select}
        onRename={(newName) => onKeep({ newName })}
        onChoose={choose}
        onJoinCode={setJoinCode}
        onDraw={() =>
          run(
            async () => setJoinCode(await drawJoinCode()),
            (error) => `저장 중 오류 발생: ${messageOf(error)}`,
          )
        }
        onNew={begin}
        onSave={askToSave}
        onDelete={() =>
          setQuestion({
            message: deletionText(group?.shrgrpNm ?? '', memberRows, assignmentRows),
            isDanger: true,
            onConfirm: remove,
          })
        }
        onReset={() => setQuestion({ message: '초기 상태로 되돌리시겠습니까?', onConfirm: reset })}
      />
      {failures.length > 0 && (
        <Alert type="danger" showIcon className="mt-3 whitespace-pre-line">
          {failures.join('\n')}
        </Alert>
      )}
      <Loading isCover loading={isLoading || isSaving || isBusy} className="mt-4">
        <Tabs value={kept.tab} onChange={(tab) => onKeep({ tab })}>
          <Tabs.TabList>
            <Tabs.TabNav value="members" icon={<Users />}>
              참여자 관리
            </Tabs.TabNav>
            <Tabs.TabNav value="assignments" icon={<ClipboardList />}>
              그룹 과제
            </Tabs.TabNav>
          </Tabs.TabList>
          <Tabs.TabContent value="members">
            <MembersTab
              key={selectedId}
              {...lockFor(members.value)}
              group={group}
              rows={memberRows}
              members={members}
              keyword={kept.keyword}
              onKeyword={(keyword) => onKeep({ keyword })}
            />
          </Tabs.TabContent>
          <Tabs.TabContent value="assignments">
            <AssignmentsTab
              key={selectedId}
              {...lockFor(assignments.value)}
              group={group}
              rows={assignmentRows}
              assignments={assignments}
              added={kept.newAssignment}
              onAdded={(newAssignment) => onKeep({ newAssignment })}
            />
          </Tabs.TabContent>
        </Tabs>
      </Loading>
      <div className="dialog-buttons mt-4">
        <Button onClick={onClose}>닫기</Button>
      </div>
      <Question
        isOpen={!!question}
        width={400}
        type="warning"
        title="확인"
        message={<p className="whitespace-pre-wrap">{question?.message}</p>}
        confirmText={question?.isDanger ? '삭제' : '확인'}
        confirmButtonColor={question?.isDanger ? 'red-600' : undefined}
        focusConfirm
        onConfirm={() => question?.onConfirm()}
        onClose={() => setQuestion(undefined)}
      />
    </>
  );
}
