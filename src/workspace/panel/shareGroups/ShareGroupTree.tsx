/*
 * Shows the user's share groups that are in use as a tree and holds the state its branches share:
 * which are open, the refresh round and the number of requests under way. Branches open by clicks,
 * and by themselves when the user's own task changes or a copy of a shared model appears.
 * GroupBranch loads and draws what lies below a group.
 */
import { RefreshCw } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { tellFailure } from '@/account/session/serverFailure';
import { IN_USE } from '@/collab/groups/codes';
import { loadOwnGroups } from '@/collab/groups/ownGroups';
import { useParticipation } from '@/collab/groups/participation';
import { useAppSelector } from '@/core/state/store';
import { Blank } from '@/ui/kit';
import { turnId } from '@/ui/table/turnId';
import { PanelButton } from '@/workspace/panel/PanelButton';
import { branchOf } from './branchOf';
import { GroupBranch } from './GroupBranch';

/** Where the open copies of shared models hang, and where the user takes part, as one text each. */
function useBranchesToShow(): string[] {
  const { groupId, assignment } = useParticipation();
  // The selector returns a text because a new array would count as a change at each action. Line
  // breaks can part the keys, since JSON escapes those inside a name.
  const shared = useAppSelector((state) =>
    Object.values(state.base.common.multiModelData)
      .filter(({ openMethod, sharedGroupId }) => openMethod === '공유그룹열기' && sharedGroupId)
      .map(({ sharedGroupId = '', sharedAsmtNm }) => branchOf(sharedGroupId, sharedAsmtNm))
      .sort()
      .join('\n'),
  );
  return [...(groupId ? [branchOf(groupId, assignment)] : []), ...shared.split('\n').filter(Boolean)];
}

/** The share groups of the user, their running tasks and the models in them, each a click away from the workspace. */
export function ShareGroupTree() {
  const groups = useAppSelector((state) => state.auth.user.shareGroups).filter(
    ({ shrgrpScd }) => shrgrpScd === IN_USE,
  );
  const [open, setOpen] = useState<ReadonlySet<string>>(new Set());
  const [round, setRound] = useState(0);
  // A count, since requests overlap: the icon turns until the last one ends.
  const [waiting, setWaiting] = useState(0);
  const toShow = useBranchesToShow().join('\n');
  // What toShow was at the last run of the effect. Branches new since then are opened, so one that
  // the user has closed stays closed while it remains in toShow.
  const shown = useRef('');

  useEffect(() => {
    const before = shown.current.split('\n');
    shown.current = toShow;
    const added = toShow.split('\n').filter((branch) => branch && !before.includes(branch));
    if (added.length === 0) return;
    // A task can be seen only below an open group, so ["G1","T"] also opens ["G1",null].
    const groupsOf = added.map((branch) => branchOf(JSON.parse(branch)[0]));
    setOpen((current) => new Set([...current, ...groupsOf, ...added]));
  }, [toShow]);

  const track = async <Rows,>(request: Promise<Rows>): Promise<Rows> => {
    setWaiting((count) => count + 1);
    try {
      return await request;
    } finally {
      setWaiting((count) => count - 1);
    }
  };

  const refresh = () => {
    // Open branches load again at once; closed ones find the round changed when they next open.
    setRound(round + 1);
    track(loadOwnGroups()).catch((error) => tellFailure(error, '공유그룹 목록을 불러오지 못했습니다.'));
  };

  return (
    <section aria-label="공유그룹">
      <header className="panel-heading">
        공유그룹
        <PanelButton
          icon={RefreshCw}
          label="새로고침"
          className={waiting > 0 ? '[&>svg]:animate-spin' : ''}
          onClick={refresh}
        />
      </header>
      {groups.length === 0 && <Blank lines={['참여 중인 공유그룹이 없습니다']} />}
      {groups.map((group) => (
        <GroupBranch
          key={group.mdlrmdlShrgrpId}
          group={group}
          open={open}
          round={round}
          onToggle={(branch) => setOpen(turnId(open, branch))}
          track={track}
        />
      ))}
    </section>
  );
}
