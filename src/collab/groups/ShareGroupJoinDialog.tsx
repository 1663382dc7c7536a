/*
 * Shows two tabs, the groups still open to the user and his own, and lets him enter a group by its
 * number or by a request. One load brings the lists for both tabs. Entering runs through the
 * checks, the entry, a message and a reload, in that order, so that both tabs follow what the
 * server now holds. The tab and the typed numbers are kept in the outer component, the loaded
 * lists in the inner one.
 */
import { UserPlus } from 'lucide-react';
import { type Dispatch, type SetStateAction, useState } from 'react';
import {
  findShareGroupsByJoinCode,
  getAllShareGroupUsers,
  getPublicShareGroups,
  searchModelerUsers,
} from '@/account/client/shareGroups';
import { DialogHead } from '@/collab/DialogHead';
import { emptyTextOf, useAnswer } from '@/collab/useAnswer';
import { useRequest } from '@/collab/useRequest';
import { tellUser } from '@/core/bus/tellUser';
import { useAppSelector } from '@/core/state/store';
import type { ShareGroup } from '@/core/state/userSlice';
import { Button, Dialog, Loading, Tabs } from '@/ui/kit';
import { APPLIES, TAKES_PART, userNames } from './codes';
import { JoinableGroupTable } from './JoinableGroupTable';
import { OwnGroupTable } from './OwnGroupTable';
import { enterGroup, loadOwnGroups } from './ownGroups';

interface Props {
  isOpen: boolean;
  onClose: () => void;
}

/** Lets the user into groups that take him, and shows how far he has come in his own. */
export default function ShareGroupJoinDialog({ isOpen, onClose }: Props) {
  // Kept here and not in `GroupLists`, so that the tab and the typed numbers outlast a remount of
  // that part.
  const [tab, setTab] = useState('available');
  const [codes, setCodes] = useState<Record<string, string>>({});
  return (
    <Dialog isOpen={isOpen} width={950} onClose={onClose} onRequestClose={onClose}>
      <DialogHead
        icon={UserPlus}
        title="공유그룹 참여"
        subtitle="공유그룹에 참여하거나 참여 현황을 확인합니다"
      />
      <GroupLists tab={tab} onTab={setTab} codes={codes} onCodes={setCodes} />
      <div className="dialog-buttons">
        <Button onClick={onClose}>닫기</Button>
      </div>
    </Dialog>
  );
}

/** All groups that may be joined, and the user's own with his status in each. */
async function loadJoinableGroups(userId: string) {
  // The four requests run side by side, and if one fails the whole load fails, so no half-filled
  // lists are returned.
  const [publicGroups, ownGroups, members, users] = await Promise.all([
    getPublicShareGroups(),
    loadOwnGroups(),
    getAllShareGroupUsers(),
    searchModelerUsers(),
  ]);
  // Group id to the user's status. Should a group have two rows for him, the later one wins.
  const statuses = new Map(
    members.filter(({ usrid }) => usrid === userId).map((row) => [row.mdlrmdlShrgrpId, row.joinScd]),
  );
  // His own groups drop out of the joinable ones whatever his status in them.
  const ownIds = new Set(ownGroups.map(({ mdlrmdlShrgrpId }) => mdlrmdlShrgrpId));
  // Compared as plain text in descending order: 'b' comes before 'a', and a group with an
  // undefined date sinks to the end. The sort works on the array that `filter` has made, so
  // `publicGroups` keeps its order.
  const dateOf = ({ frstRegDtChar = '' }: ShareGroup) => frstRegDtChar;
  return {
    joinable: publicGroups
      .filter(({ mdlrmdlShrgrpId }) => !ownIds.has(mdlrmdlShrgrpId))
      .sort((a, b) => (dateOf(a) < dateOf(b) ? 1 : dateOf(a) > dateOf(b) ? -1 : 0)),
    own: ownGroups.map((group) => ({ ...group, joinScd: statuses.get(group.mdlrmdlShrgrpId) || TAKES_PART })),
    names: userNames(users),
  };
}

interface ListsProps {
  tab: string;
  onTab: (tab: string) => void;
  /** What is typed for each group. */
  codes: Record<string, string>;
  /**
   * Takes an updater too, which clearing a number after several awaits relies on.
   */
  onCodes: Dispatch<SetStateAction<Record<string, string>>>;
}

function GroupLists({ tab, onTab, codes, onCodes }: ListsProps) {
  const userId = useAppSelector((state) => state.auth.user.userId);
  const lists = useAnswer(userId || undefined, () => loadJoinableGroups(userId));
  const [isBusy, run] = useRequest();

  const joinGroupByCode = (group: ShareGroup) =>
    run(async () => {
      const { mdlrmdlShrgrpId: id, shrgrpNm } = group;
      // Numbers are kept by group id, so a group for which nothing was typed ends at the first
      // warning.
      const code = codes[id] ?? '';
      if (!code) return tellUser('참여번호를 입력해주세요.', 'warning');
      const found = await findShareGroupsByJoinCode(code);
      if (found.length === 0) return tellUser('유효하지 않은 참여번호입니다.', 'warning');
      // The search goes by number alone and may find another group. If the number of group A is
      // typed in the row of B, `found` holds A but not B, and nothing is entered.
      if (!found.some(({ mdlrmdlShrgrpId }) => mdlrmdlShrgrpId === id)) {
        return tellUser('참여번호가 이 그룹과 일치하지 않습니다.', 'warning');
      }
      // If this fails, the message, the clearing and the reload are skipped, and the typed number
      // stays for another try.
      await enterGroup(group, TAKES_PART);
      tellUser(`[${shrgrpNm}] 그룹에 참여했습니다.`);
      // Works on the latest numbers, so what was typed for other groups in the meantime is kept.
      onCodes((now) => ({ ...now, [id]: '' }));
      await lists.reload();
    }, '참여 처리 중 오류가 발생했습니다.');

  const requestToJoin = (group: ShareGroup) =>
    run(async () => {
      // Needs no number: the entry is made as an application, not as taking part.
      await enterGroup(group, APPLIES);
      tellUser(`[${group.shrgrpNm}] 참여 신청이 완료되었습니다. 관리자 승인을 기다려주세요.`);
      await lists.reload();
    }, '참여 신청 중 오류가 발생했습니다.');

  return (
    <Loading isCover loading={lists.isLoading || isBusy}>
      <Tabs value={tab} onChange={onTab}>
        <Tabs.TabList>
          <Tabs.TabNav value="available">참여 가능 그룹</Tabs.TabNav>
          <Tabs.TabNav value="myStatus">내 참여 현황</Tabs.TabNav>
        </Tabs.TabList>
        <Tabs.TabContent value="available" className="mt-3 flex h-[min(26rem,50vh)] flex-col">
          <JoinableGroupTable
            groups={lists.value?.joinable ?? []}
            names={lists.value?.names}
            codes={codes}
            emptyText={emptyTextOf(lists, '참여 가능한 공유그룹이 없습니다')}
            onCode={(group, code) => onCodes({ ...codes, [group.mdlrmdlShrgrpId]: code })}
            onJoin={joinGroupByCode}
            onRequest={requestToJoin}
          />
        </Tabs.TabContent>
        <Tabs.TabContent value="myStatus" className="mt-3 flex h-[min(26rem,50vh)] flex-col">
          <OwnGroupTable
            groups={lists.value?.own ?? []}
            userId={userId}
            emptyText={emptyTextOf(lists, '참여 중인 공유그룹이 없습니다')}
          />
        </Tabs.TabContent>
      </Tabs>
    </Loading>
  );
}
