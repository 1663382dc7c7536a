import { store } from '@/core/state/store';
import { forgetUser } from '@/core/storage/forgetUser';
import { modelDataDB } from '@/core/storage/modelDataDB';
import { claimModels } from '@/core/storage/modelsLock';
import { owner, sendAway } from '@/core/storage/owner';
import { logInfo } from '@/core/support/logging';
import { dropLeftWork } from './leftWork';

/**
 * To be awaited before a sign-in is stored: leaves nothing of the user before to another one. False when this window
 * can't, since it has given up its databases: it is loaded anew, and the other one has to sign in once more.
 */
export async function purgeOnUserChange(incoming: string): Promise<boolean> {
  const previous = store.getState().auth.user.userId || owner.get();
  if (previous === null || previous === incoming) {
    owner.set(incoming);
    return true;
  }
  if (modelDataDB.isReadOnly) {
    dropLeftWork();
    sendAway('once-more');
    return false;
  }
  logInfo('[authPurge] 사용자 변경 감지. user-scoped 저장소 정리.');
  await owner.replace(incoming, async () => {
    // What another window still writes while it leaves would outlive the user.
    await claimModels();
    await forgetUser();
  });
  return true;
}
