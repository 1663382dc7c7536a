import { useAppSelector } from '@/core/state/store';
import { textOf } from '@/model/records/names';

/** The group, and in it the assignment, for which the user works at present; empty for none. */
export interface Participation {
  groupId: string;
  assignment: string;
}

export function useParticipation(): Participation {
  const config = useAppSelector((state) => state.auth.user.userConfigCn);
  const groupId = textOf(config.defaultShareGroupId);
  return { groupId, assignment: groupId && textOf(config.defaultAssignmentId) };
}
