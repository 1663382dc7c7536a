import { store } from '@/core/state/store';
import { forgetUser } from '@/core/storage/forgetUser';
import { owner } from '@/core/storage/owner';
import { logInfo } from '@/core/support/logging';

/** To be awaited before a sign-in is stored: leaves nothing of the user before to another one. */
export async function purgeOnUserChange(incoming: string): Promise<void> {
  const previous = store.getState().auth.user.userId || owner.get();
  if (previous && previous !== incoming) {
    logInfo('[authPurge] 사용자 변경 감지. user-scoped 저장소 정리.');
    // His other windows leave before they could write anything anew.
    owner.set(incoming);
    await forgetUser();
  }
  owner.set(incoming);
}
