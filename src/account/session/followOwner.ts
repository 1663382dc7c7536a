import { stopSaving, store } from '@/core/state/store';
import { browserStorage } from '@/core/storage/browserStorage';
import { historyDB } from '@/core/storage/historyDB';
import { releaseModels } from '@/core/storage/modelsLock';
import { owner, sendAway, startAnew } from '@/core/storage/owner';
import { dropLeftWork } from './leftWork';
import { askToSignIn } from './signOut';

/** A browser may crash where a window is led away while another one deletes the databases that both have open. */
const PAUSE_MS = 1000;

/**
 * Windows share one session: when another user signs in elsewhere, this window's user can't go on. A window without a
 * user may still hold the work of the last one, so it starts anew whenever that work changes hands.
 */
export function followOwner(): void {
  browserStorage.watch('tarlowe_owner', (newOwner, before) => {
    const { userId } = store.getState().auth.user;
    if (userId && newOwner === userId) return;
    if (userId && newOwner === null) {
      // He has signed out in another window and goes on in this one: what it keeps is his.
      owner.set(userId);
      return;
    }
    // There was no user before whose work this window could hold.
    if (!userId && newOwner !== null && before === null) return;
    dropLeftWork();
    stopSaving();
    historyDB.switchOff('another user has signed in');
    releaseModels();
    if (userId) askToSignIn();
    if (newOwner === null) startAnew();
    else setTimeout(() => sendAway('other-user'), PAUSE_MS);
  });
}
