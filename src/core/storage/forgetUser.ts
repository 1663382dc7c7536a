import { logWarn } from '@/core/support/logging';

const steps = new Map<string, () => unknown>();

/**
 * Adds what must be gone when another user comes, in memory as well as on disk. Whatever keeps something of the
 * user's says so here itself, in a module that loads with the page: the next user may come before any other has.
 */
export function forgetBetweenUsers(name: string, forget: () => unknown): void {
  steps.set(name, forget);
}

const kept = new Map<string, () => boolean | Promise<boolean>>();

/** Adds something that a user would miss, by the name that he knows: he reads of it before it is forgotten. */
export function nameKept(name: string, isThere: () => boolean | Promise<boolean>): void {
  kept.set(name, isThere);
}

/** What there is of the user's besides models that `forgetUser` would take from him, by the names that he knows. */
export async function listKept(): Promise<string[]> {
  const names = [...kept.keys()];
  const answers = await Promise.all([...kept.values()].map((isThere) => isThere()));
  return names.filter((_, index) => answers[index]);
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
