/*
 * Shows the name of the share group the user takes part in, looked up by id among the groups of
 * the signed-in user, and offers to leave it.
 */
import { X } from 'lucide-react';
import { useParticipation } from '@/collab/groups/participation';
import { tellUser } from '@/core/bus/tellUser';
import { useAppDispatch, useAppSelector } from '@/core/state/store';
import { setUserConfigCn } from '@/core/state/userSlice';
import { Tooltip } from '@/ui/kit';

/** The share group whose task the user takes part in; its cross ends that. */
export function ParticipationBadge() {
  const dispatch = useAppDispatch();
  const { groupId, assignment } = useParticipation();
  const groups = useAppSelector((state) => state.auth.user.shareGroups);
  const group = groups.find((other) => other.mdlrmdlShrgrpId === groupId);
  // Also shows nothing when there is an id but the user's groups do not contain it.
  if (!groupId || !group) return null;

  return (
    <span className="panel-badge flex items-center gap-1">
      <Tooltip title={assignment ? `${group.shrgrpNm} > ${assignment}` : group.shrgrpNm}>
        <span className="block max-w-15 truncate">{group.shrgrpNm}</span>
      </Tooltip>
      <button
        type="button"
        title="참여 모드 해제"
        aria-label="참여 모드 해제"
        onClick={() => {
          // Both ids are emptied in one dispatch, so no task is left behind without its group.
          dispatch(setUserConfigCn({ defaultShareGroupId: '', defaultAssignmentId: '' }));
          tellUser('참여 모드가 해제되었습니다.');
        }}
      >
        <X size={12} aria-hidden />
      </button>
    </span>
  );
}
