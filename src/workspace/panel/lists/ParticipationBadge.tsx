import { X } from 'lucide-react';
import { tellUser } from '@/core/bus/tellUser';
import { useAppDispatch, useAppSelector } from '@/core/state/store';
import { setUserConfigCn } from '@/core/state/userSlice';
import { textOf } from '@/model/records/names';
import { Tooltip } from '@/ui/kit';

/** The share group whose task the user takes part in; its cross ends that. */
export function ParticipationBadge() {
  const dispatch = useAppDispatch();
  const config = useAppSelector((state) => state.auth.user.userConfigCn);
  const groups = useAppSelector((state) => state.auth.user.shareGroups);
  const group = groups.find((other) => other.mdlrmdlShrgrpId === config.defaultShareGroupId);
  if (!config.defaultShareGroupId || !group) return null;
  const task = textOf(config.defaultAssignmentId);

  return (
    <span className="panel-badge flex items-center gap-1">
      <Tooltip title={task ? `${group.shrgrpNm} > ${task}` : group.shrgrpNm}>
        <span className="block max-w-15 truncate">{group.shrgrpNm}</span>
      </Tooltip>
      <button
        type="button"
        title="참여 모드 해제"
        aria-label="참여 모드 해제"
        onClick={() => {
          dispatch(setUserConfigCn({ ...config, defaultShareGroupId: '', defaultAssignmentId: '' }));
          tellUser('참여 모드가 해제되었습니다.');
        }}
      >
        <X size={12} aria-hidden />
      </button>
    </span>
  );
}
