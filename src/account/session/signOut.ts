import { commonActions } from '@/core/state/commonSlice';
import { sessionSignOut } from '@/core/state/sessionSlice';
import { store } from '@/core/state/store';
import { initialUserState, setUser } from '@/core/state/userSlice';
import { forgetUser } from '@/core/storage/forgetUser';

/** Leads to the sign-in page. The user's open models stay on this machine until he is back, or another one comes. */
export function askToSignIn(): void {
  store.dispatch(sessionSignOut());
  store.dispatch(setUser({ ...initialUserState }));
  store.dispatch(commonActions.resetState());
}

/** Ends the sign-in on this machine and leaves nothing of the user's. */
export async function signOut(): Promise<void> {
  askToSignIn();
  await forgetUser();
}
