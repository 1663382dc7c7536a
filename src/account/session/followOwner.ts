import { stopSaving, store } from '@/core/state/store';
import { historyDB } from '@/core/storage/historyDB';
import { owner, sendAway, watchOwner } from '@/core/storage/owner';
import { askToSignIn } from './signOut';

/** Windows share one session: when another user signs in elsewhere, this window's user can't go on. */
export function followOwner(): void {
  watchOwner((newOwner) => {
    const { userId } = store.getState().auth.user;
    if (!userId || newOwner === userId) return;
    if (newOwner === null) {
      // He has signed out in another window and goes on in this one: what it keeps is his.
      owner.set(userId);
      return;
    }
    stopSaving();
    historyDB.switchOff('another user has signed in');
    askToSignIn();
    sendAway();
  });
}
