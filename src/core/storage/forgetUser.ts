import { logWarn } from '@/core/support/logging';

const steps = new Map<string, () => unknown>();

/**
 * Adds what must be gone when another user comes, in memory as well as on disk. Whatever keeps something of the
 * user's says so here itself, in a module that loads with the page: the next user may come before any other has.
 */
export function forgetBetweenUsers(name: string, forget: () => unknown): void {
  steps.set(name, forget);
}

/** Empties everything that belongs to the user of now. Never fails. */
export async function forgetUser(): Promise<void> {
  for (const [name, forget] of steps) {
    try {
      await forget();
    } catch (error) {
      logWarn(`[authPurge] ${name}:`, error);
    }
  }
}
