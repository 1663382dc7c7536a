import { sessionSignOut } from '@/core/state/sessionSlice';
import { store } from '@/core/state/store';
import { initialUserState, setUser } from '@/core/state/userSlice';
import { purgeUserScopedStorage } from './purgeUserWork';

/** Ends the sign-in on this machine and leaves nothing of the user's. The routes then lead to the sign-in page. */
export async function signOut(): Promise<void> {
  store.dispatch(sessionSignOut());
  store.dispatch(setUser({ ...initialUserState }));
  await purgeUserScopedStorage();
}
