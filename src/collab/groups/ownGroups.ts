import { getShareGroups, saveShareGroupMember } from '@/account/client/shareGroups';
import { useAnswer } from '@/collab/useAnswer';
import { store, useAppSelector } from '@/core/state/store';
import {
  type ShareGroup,
  setShareGroups,
  setShareGroupsError,
  setShareGroupsLoading,
} from '@/core/state/userSlice';

/** Loads the user's groups into his record, where every screen finds them. */
export async function loadOwnGroups(): Promise<ShareGroup[]> {
  const { userId } = store.getState().auth.user;
  store.dispatch(setShareGroupsLoading(true));
  try {
    const groups = await getShareGroups(userId);
    store.dispatch(setShareGroups(groups));
    return groups;
  } catch (error) {
    if (store.getState().auth.user.userId === userId) {
      store.dispatch(setShareGroupsError('공유그룹 목록을 불러오는데 실패했습니다.'));
    }
    throw error;
  }
}

/** The user's groups, which are loaded when a window opens. */
export function useOwnGroups() {
  const groups = useAppSelector((state) => state.auth.user.shareGroups);
  const { isLoading, hasFailed, reload } = useAnswer('', loadOwnGroups);
  return { groups, isLoading, hasFailed, reload };
}

/** Lets the user into a group, or has him ask for it, as `joinScd` says; the server has the last word. */
export function enterGroup({ mdlrmdlShrgrpId }: ShareGroup, joinScd: string): Promise<unknown> {
  const { userId } = store.getState().auth.user;
  return saveShareGroupMember({
    mdlrmdlShrgrpId,
    usrid: userId,
    mngUsrid: userId,
    joinScd,
    저장구분: '추가',
  });
}
