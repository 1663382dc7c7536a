/*
 * Edits who takes part in a share group, as a local list of rows with pending marks that reaches
 * the server on saving. `SearchUserPopup` supplies users, which are appended as new rows, while
 * the table changes statuses and marks deletions. Each edit goes through `change` with a function
 * of the rows before, so the caller's `members` keeps the list. Saving sends the differences,
 * settles the marks, tells the user what was done and reloads.
 */
import { UserPlus } from 'lucide-react';
import { useState } from 'react';
import { type ShareGroupMember, saveShareGroupUsers } from '@/account/client/shareGroups';
import { JoinStatusBadge, NewBadge } from '@/collab/groups/badges';
import { JOIN_STATUSES, TAKES_PART, TEAM, userLoginLabel, userTypeLabel } from '@/collab/groups/codes';
import type { useAnswer } from '@/collab/useAnswer';
import { useRequest } from '@/collab/useRequest';
import { tellUser } from '@/core/bus/tellUser';
import { useAppSelector } from '@/core/state/store';
import type { ShareGroup } from '@/core/state/userSlice';
import { Button, Loading, Tooltip } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import { CodeSelect } from './CodeSelect';
import { changeRow, changesIn, type Pending, savedRows, turnDeleted } from './pendingRows';
import { SearchUserPopup } from './SearchUserPopup';
import { TabTable } from './TabTable';

type Member = ShareGroupMember & Pending;

interface Props {
  group: ShareGroup | undefined;
  rows: Member[];
  members: Pick<ReturnType<typeof useAnswer<Member[]>>, 'change' | 'reload'>;
  /** Nothing can be changed. */
  isLocked: boolean;
  /**
   * Only chooses the hint and is passed on to the table; the controls here are disabled by
   * `isLocked`.
   */
  isStopped: boolean;
  /** By which users were searched last. */
  keyword: string;
  /**
   * The search text lives with the caller, so it outlasts this tab being mounted again for another
   * group.
   */
  onKeyword: (keyword: string) => void;
}

/** What was saved, such as "2명 추가, 1명 삭제". */
const summaryOf = ({ created, updated, deleted }: ReturnType<typeof changesIn>): string =>
  [
    [created.length, '명 추가'],
    [updated.length, '명 상태변경'],
    [deleted.length, '명 삭제'],
  ]
    .filter(([count]) => count)
    .map((part) => part.join(''))
    .join(', ');

/** Who takes part in a group. */
export function MembersTab({ group, rows, members, isLocked, isStopped, keyword, onKeyword }: Props) {
  // Sent along with each newly added member as `mngUsrid`.
  const userId = useAppSelector((state) => state.auth.user.userId);
  const [isSearching, setIsSearching] = useState(false);
  const [isSaving, run] = useRequest();
  const { change } = members;

  const save = () =>
    run(async () => {
      if (!group) return;
      // Taken once, so that the request and the message to the user speak of the same changes.
      const changes = changesIn(rows);
      // New rows come from the search and carry more than the request needs, so they are cut down
      // to three fields. Updated and deleted rows go as `changesIn` gives them.
      await saveShareGroupUsers(group.mdlrmdlShrgrpId, {
        ...changes,
        created: changes.created.map(({ usrid }) => ({ usrid, joinScd: TAKES_PART, mngUsrid: userId })),
      });
      // Runs only after the server has accepted the changes; after an error the marks stay, and
      // the user can save again.
      change(savedRows);
      tellUser(`사용자 ${summaryOf(changes)} 완료`);
      await members.reload();
    }, '사용자 저장 중 오류가 발생했습니다.');

  // Decides in order: a new row shows its badge, a row marked as deleted or in a group other than
  // a `TEAM` shows its status as plain text in a badge, and what remains can be changed. A row
  // without a status counts as `TAKES_PART`.
  const statusOf = (row: Member) => {
    const code = row.joinScd || TAKES_PART;
    if (row.isNew) return <NewBadge />;
    if (group?.shrgrpTcd !== TEAM || row.isDeleted) return <JoinStatusBadge code={code} isForManager />;
    return (
      <CodeSelect
        label={`${userLoginLabel(row)} 참여상태`}
        codes={JOIN_STATUSES}
        value={code}
        isDisabled={isLocked}
        onChange={(joinScd) => change((before) => changeRow(before, row, { joinScd }))}
      />
    );
  };
  const columns: ResultColumn<Member>[] = [
    { key: 'login', header: '로그인ID/이메일', text: userLoginLabel, width: 25 },
    { key: 'name', header: '닉네임', text: ({ userKnme = '' }) => userKnme, width: 18 },
    { key: 'type', header: '가입유형', text: ({ userTcd }) => userTypeLabel(userTcd), width: 12 },
    { key: 'status', header: '참여상태', cell: statusOf, width: 18 },
    {
      key: 'models',
      header: '모델 수',
      // A new row has no count yet and shows "-"; a stored row without one shows "0".
      text: ({ isNew, userModelCnt = 0 }) => (isNew ? '-' : String(userModelCnt)),
      width: 12,
    },
    {
      key: 'delete',
      header: '관리',
      width: 15,
      // Marks the row without a question, since pressing again restores it and nothing is sent
      // before saving.
      cell: (row) => (
        <Button size="xs" disabled={isLocked} onClick={() => change((before) => turnDeleted(before, row))}>
          {row.isDeleted ? '복원' : '삭제'}
        </Button>
      ),
    },
  ];
  // A stopped group is tested first: it is a chosen group too, and would otherwise get the
  // ordinary hint without the reason for the disabled button.
  const hint = isStopped
    ? '사용중지 상태의 그룹입니다. 사용중 상태로 변경 후 작업해주세요.'
    : group
      ? '참여자 관리'
      : '그룹을 먼저 선택해주세요';

  // Users from the popup are checked against `before`, the rows at the time of the change. If A is
  // listed and A and B are picked, only B is appended. A row still listed with a deletion mark
  // counts as present, so that user is restored from the table and not added twice.
  return (
    <Loading isCover loading={isSaving}>
      <TabTable
        label="참여자"
        rows={rows}
        columns={columns}
        rowKey={({ usrid }) => usrid}
        emptyText="등록된 사용자가 없습니다"
        isLocked={isLocked}
        isStopped={isStopped}
        onSave={save}
        actions={
          <Tooltip title={hint}>
            <Button
              size="xs"
              icon={<UserPlus size={14} />}
              disabled={isLocked}
              onClick={() => setIsSearching(true)}
            >
              참여자 관리
            </Button>
          </Tooltip>
        }
      />
      <SearchUserPopup
        isOpen={isSearching}
        keyword={keyword}
        onKeyword={onKeyword}
        title="참여자 관리"
        shareGroupName={group?.shrgrpNm}
        existingUsers={rows}
        onSelect={(users) =>
          change((before) => [
            ...before,
            ...users
              .filter(({ usrid }) => !before.some((row) => row.usrid === usrid))
              .map((user) => ({
                ...user,
                mdlrmdlShrgrpId: group?.mdlrmdlShrgrpId ?? '',
                joinScd: TAKES_PART,
                isNew: true,
              })),
          ])
        }
        onClose={() => setIsSearching(false)}
      />
    </Loading>
  );
}
