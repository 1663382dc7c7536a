import { browserStorage } from './browserStorage';

/** In the address of a window whose user had to go, since another one has signed in. */
const SENT_AWAY = 'other-user';

/** Whose work lies on this machine. All windows share it, as they share the server's session. */
export const owner = {
  get: () => browserStorage.get('tarlowe_owner'),
  set: (userId: string) => browserStorage.set('tarlowe_owner', userId),
};

/** Whether what is kept on this machine may be this user's. Where no one signs in, it is everybody's. */
export const isOwner = (userId: unknown): boolean => [null, userId ?? ''].includes(owner.get());

/** Whether this window was led to the sign-in page because another user had come. */
export const isSentAway = (): boolean => new URLSearchParams(location.search).has(SENT_AWAY);

/** Leads this window to the sign-in page, with nothing of its user left in memory. */
export const sendAway = (): void => location.replace(`/sign-in?${SENT_AWAY}`);

/** Tells of every change that another window makes. */
export function watchOwner(listener: (userId: string | null) => void): void {
  window.addEventListener('storage', ({ key }) => {
    // Everything was removed when there is no key.
    if (key === 'tarlowe_owner' || key === null) listener(owner.get());
  });
}
