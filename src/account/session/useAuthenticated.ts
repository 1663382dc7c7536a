import { useAppSelector } from '@/core/state/store';
import { getEditionConfig } from '@/core/support/edition';

/** Whether the user may work: on the desktop always, else once he has signed in. */
export function useAuthenticated(): boolean {
  const signedIn = useAppSelector((state) => state.auth.session.signedIn);
  return signedIn || getEditionConfig().isStandalone;
}
