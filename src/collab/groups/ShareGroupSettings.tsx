/*
 * Lists the user's groups in use and lets him pick a default group with one of its assignments,
 * join by number, or apply to a team group. The groups are read from the store, and `refresh` has
 * them loaded again. A pick stays in local state until `save` dispatches it, whereas joining and
 * applying go to the server at once and end with a refresh. Both run through the same `run`, so
 * one busy flag covers them.
 */
import { RefreshCw } from 'lucide-react';
import { useEffect, useState } from 'react';
import { findShareGroupsByJoinCode, getPublicShareGroups } from '@/account/client/shareGroups';
import { useAnswer } from '@/collab/useAnswer';
import { useRequest } from '@/collab/useRequest';
import { tellUser } from '@/core/bus/tellUser';
import { closeSettings } from '@/core/state/settingsSlice';
import { useAppDispatch, useAppSelector } from '@/core/state/store';
import { type ShareGroup, setUserConfigCn } from '@/core/state/userSlice';
import { Alert, Blank, Button, Input, Tooltip } from '@/ui/kit';
import { useFleeting } from '@/ui/useFleeting';
import { APPLIES, IN_USE, isJoinCode, joinCodeOf, TAKES_PART } from './codes';
import { enterGroup, loadOwnGroups } from './ownGroups';
import { useParticipation } from './participation';
import { ShareGroupSettingsRow } from './ShareGroupSettingsRow';
import { TeamGroupList } from './TeamGroupList';

/**
 * Answers a press on save inside the panel; the results of joining go through `tellUser` instead.
 */
interface Notice {
  text: string;
  type: 'success' | 'info';
}

/** Whoever asked for the groups sees what came of it in the list. */
const refresh = () => void loadOwnGroups().catch(() => undefined);

/** The user's groups, and for which of them he works at present. */
export default function ShareGroupSettings() {
  const dispatch = useAppDispatch();
  const { userId, shareGroups, shareGroupsLoading, shareGroupsError } = useAppSelector(
    (state) => state.auth.user,
  );
  // `stored` is what has been saved, `chosen` the draft. The draft takes its value from `stored`
  // on the first render only, so a later change in the store does not overwrite it.
  const stored = useParticipation();
  const [chosen, setChosen] = useState(stored);
  // One value for both boxes, so opening one closes the other.
  const [openBox, setOpenBox] = useState<'code' | 'teams'>();
  // The key is undefined until the team box opens, so the list is tied to that box. Pressing its
  // button again while it is open reloads the list.
  const teams = useAnswer(openBox === 'teams' ? '' : undefined, getPublicShareGroups);
  const [code, setCode] = useState('');
  const [notice, setNotice] = useFleeting<Notice>();
  const [isBusy, run] = useRequest();

  // biome-ignore lint/correctness/useExhaustiveDependencies: an empty list that has come is not asked for again
  useEffect(() => {
    // Loads for a signed-in user if the store has no groups or holds an error, unless a load is
    // already running. Groups that stand beside an error are asked for again too, since `bodyText`
    // would show the error in their place.
    if (userId && (shareGroups.length === 0 || shareGroupsError) && !shareGroupsLoading) refresh();
  }, [userId]);

  // Compares ids, because a group found by a search is another object than the one in the store.
  const isOwn = (group: ShareGroup) =>
    shareGroups.some(({ mdlrmdlShrgrpId }) => mdlrmdlShrgrpId === group.mdlrmdlShrgrpId);

  const joinByCode = () =>
    run(async () => {
      // Enter in the field leads here even while the button is disabled, so the number is checked
      // again.
      if (!code) return;
      if (!isJoinCode(code)) return tellUser('참여번호는 6자리 숫자입니다.', 'warning');
      const [group] = await findShareGroupsByJoinCode(code);
      if (!group) return tellUser('유효하지 않은 참여번호입니다.', 'warning');
      // Stops before `enterGroup`, so no second entry is made for a group that he already has.
      if (isOwn(group)) return tellUser('이미 참여 중인 그룹입니다.');
      await enterGroup(group, TAKES_PART);
      tellUser(`[${group.shrgrpNm}] 그룹에 참여했습니다.`);
      // The field can change while the request runs. If 123456 was sent and the field now holds
      // 12, the 12 stays; if it still holds 123456, it is emptied.
      setCode((now) => (now === code ? '' : now));
      // Closes the box only if it is still this one; a team box opened meanwhile stays open.
      setOpenBox((now) => (now === 'code' ? undefined : now));
      // Not awaited, so the busy state does not wait for the new list, and a failed refresh does
      // not count as a failed entry.
      refresh();
    }, '참여번호 처리 중 오류가 발생했습니다.');

  const requestToJoin = (group: ShareGroup) =>
    run(async () => {
      // Covers groups that he has merely applied to, as far as the store lists them.
      if (isOwn(group)) return tellUser('이미 참여 중이거나 신청한 그룹입니다.');
      await enterGroup(group, APPLIES);
      tellUser(`[${group.shrgrpNm}] 참여 신청이 완료되었습니다. 관리자 승인을 기다려주세요.`);
      setOpenBox((now) => (now === 'teams' ? undefined : now));
      refresh();
    }, '참여 신청 중 오류가 발생했습니다.');

  const save = () => {
    const { groupId, assignment } = chosen;
    // Compares the values, not the objects: giving up assignment A and choosing it again leaves
    // nothing to save.
    if (groupId === stored.groupId && assignment === stored.assignment) {
      return setNotice({ text: '변경된 내용이 없습니다.', type: 'info' });
    }
    // Both fields go into one action, so a group given up takes its assignment with it.
    dispatch(setUserConfigCn({ defaultShareGroupId: groupId, defaultAssignmentId: assignment }));
    setNotice({ text: '기본 공유그룹 설정이 저장되었습니다.', type: 'success' });
  };

  // The order of the cases matters. Loading shows only while there are no groups, so a refresh
  // leaves the rows in place; an error hides even groups that were loaded before; undefined means
  // that the rows are shown.
  const bodyText = () => {
    if (shareGroupsLoading && shareGroups.length === 0) return '로딩 중...';
    if (shareGroupsError) return String(shareGroupsError);
    if (!userId) return '로그인이 필요합니다.';
    if (shareGroups.length > 0) return undefined;
    return '참여 중인 공유그룹이 없습니다.\n커뮤니티 메뉴에서 공유그룹을 생성하거나 초대를 받으세요.';
  };
  const text = bodyText();
  // Stopped groups are neither shown nor counted: of three groups with one stopped, two rows
  // appear and the total says 2.
  const groupsInUse = shareGroups.filter(({ shrgrpScd }) => shrgrpScd === IN_USE);

  return (
    <div className="flex min-h-full flex-col gap-3">
      <header className="flex items-center gap-2">
        <h4 className="me-auto">공유그룹</h4>
        {userId && (
          <>
            <Tooltip title="참여번호로 참여">
              <Button size="xs" onClick={() => setOpenBox(openBox === 'code' ? undefined : 'code')}>
                참여번호
              </Button>
            </Tooltip>
            <Tooltip title="협업 그룹 참여 신청">
              <Button size="xs" onClick={() => (openBox === 'teams' ? teams.reload() : setOpenBox('teams'))}>
                참여신청
              </Button>
            </Tooltip>
            <Button
              size="xs"
              title="새로고침"
              aria-label="새로고침"
              disabled={shareGroupsLoading}
              icon={<RefreshCw size={14} className={shareGroupsLoading ? 'animate-spin' : undefined} />}
              onClick={refresh}
            />
          </>
        )}
      </header>
      {openBox === 'code' && (
        <div className="flex items-center gap-2">
          <Input
            size="sm"
            className="w-48"
            autoFocus
            inputMode="numeric"
            aria-label="참여번호"
            placeholder="참여번호 6자리 입력"
            value={code}
            onChange={(event) => setCode(joinCodeOf(event.target.value))}
            onEnter={joinByCode}
          />
          <Button size="sm" variant="solid" disabled={isBusy || !isJoinCode(code)} onClick={joinByCode}>
            참여
          </Button>
          <Button
            size="sm"
            onClick={() => {
              // The button in the header hides the box but keeps the digits; this one drops them
              // as well.
              setCode('');
              setOpenBox(undefined);
            }}
          >
            취소
          </Button>
        </div>
      )}
      {openBox === 'teams' && (
        <TeamGroupList
          found={teams}
          isOwn={isOwn}
          isBusy={isBusy}
          onRequest={requestToJoin}
          onClose={() => setOpenBox(undefined)}
        />
      )}
      {notice && (
        <Alert type={notice.type} showIcon className="py-2">
          {notice.text}
        </Alert>
      )}
      {text ? (
        <Blank lines={text.split('\n')} />
      ) : (
        <>
          <p className="text-xs text-quiet">총 {groupsInUse.length}개의 공유그룹에 참여 중입니다.</p>
          {groupsInUse.map((group) => (
            <ShareGroupSettingsRow
              key={group.mdlrmdlShrgrpId}
              group={group}
              userId={userId}
              chosen={chosen}
              onChoose={setChosen}
            />
          ))}
        </>
      )}
      <footer className="mt-auto flex justify-end gap-2 pt-3">
        <Button size="sm" onClick={() => dispatch(closeSettings())}>
          취소
        </Button>
        <Button size="sm" variant="solid" onClick={save}>
          저장
        </Button>
      </footer>
    </div>
  );
}
