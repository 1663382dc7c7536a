import { commonActions } from '@/core/state/commonSlice';
import { sessionSignOut } from '@/core/state/sessionSlice';
import { persistor, stopSaving, store } from '@/core/state/store';
import { initialUserState, setUser } from '@/core/state/userSlice';
import { forgetUser } from '@/core/storage/forgetUser';
import { modelDataDB } from '@/core/storage/modelDataDB';
import { claimModels, releaseModels } from '@/core/storage/modelsLock';
import { owner } from '@/core/storage/owner';
import { logWarn } from '@/core/support/logging';
import { dropLeftWork } from './leftWork';

/** Leads to the sign-in page. The user's open models stay on this machine until he is back, or another one comes. */
export function askToSignIn(): void {
  store.dispatch(sessionSignOut());
  store.dispatch(setUser({ ...initialUserState }));
  store.dispatch(commonActions.resetState());
}

/** In the history entry of a page that its user has left. Unlike an address, nobody else can make one. */
const SIGN_OUT = { isSigningOut: true };

/**
 * Ends the sign-in on this machine and leaves nothing of the user's. The page starts anew for that: a fresh one
 * holds nothing, and has every database at hand.
 */
export async function signOut(): Promise<void> {
  stopSaving();
  await persistor.purge().catch((error: unknown) => logWarn('[SignOut]', error));
  // Without work the browser has no reason to ask whether to go.
  store.dispatch(commonActions.resetState());
  dropLeftWork();
  // What another window has kept stays: this one has asked about none of it.
  if (!modelDataDB.isReadOnly) history.replaceState(SIGN_OUT, '');
  location.reload();
}

/** To be awaited before a page reads anything. What the user still works on in another window stays. */
export async function finishSignOut(): Promise<void> {
  if (!history.state?.isSigningOut) return;
  if (await claimModels()) {
    await forgetUser();
    owner.remove();
  }
  // Only now: a page that is closed or loaded anew before has not forgotten all.
  history.replaceState(null, '');
  // Whoever signs in here next asks anew.
  releaseModels();
}
