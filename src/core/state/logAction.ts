import { logInfo, logVerbose } from '@/core/support/logging';

/** Logs what an action does without keeping whole models alive in the console, except in the detailed mode. */
export function logAction(name: string, count: number, payload: unknown): void {
  logInfo(`${name} action.payload`, count);
  logVerbose(`${name} action.payload`, payload);
}
