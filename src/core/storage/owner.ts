import { browserStorage } from './browserStorage';

/** Stands in the place of an owner while the work of the one before is being removed. */
const NOBODY = '';

/** Whose work lies on this machine. All windows share it, as they share the server's session. */
export const owner = {
  get: () => browserStorage.get('tarlowe_owner'),
  set: (userId: string) => browserStorage.set('tarlowe_owner', userId),
  remove: () => browserStorage.remove('tarlowe_owner'),
  /** Removes the former user's work by `clear`, and gives the machine to `userId`. The former's windows leave first. */
  async replace(userId: string, clear: () => Promise<void>): Promise<void> {
    owner.set(NOBODY);
    await clear();
    owner.set(userId);
  },
};

/** Whether what is kept on this machine may be this user's. Where no one signs in, it is everybody's. */
export const isOwner = (userId: unknown): boolean => [null, userId ?? ''].includes(owner.get());

/** Why a window was led to the sign-in page by loading it anew: it stands in its address. */
const REASONS = ['other-user', 'session-ended', 'once-more'] as const;

export type Dismissal = (typeof REASONS)[number];

export function dismissal(): Dismissal | undefined {
  const query = new URLSearchParams(location.search);
  return REASONS.find((reason) => query.has(reason));
}

/** Leads this window to the sign-in page, with nothing of its user left in memory. */
export const sendAway = (reason: Dismissal): void => location.replace(`/sign-in?${reason}`);

/** Loads this window anew, and with it nothing that it was told before. */
export function startAnew(): void {
  const address = new URL(location.href);
  for (const reason of REASONS) address.searchParams.delete(reason);
  if (address.href === location.href) location.reload();
  else location.replace(address);
}
