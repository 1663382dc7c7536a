import { sessionSignal } from '@/account/client/askServer';
import { tellUser } from '@/core/bus/tellUser';
import { logError } from '@/core/support/logging';
import { endSession } from './endSession';

const READING_MS = 1500;
const EXPIRED = '세션이 만료되었습니다. 다시 로그인해주세요.';

/** Whether the server no longer knows the user: his next request would fail as well. */
export const isSessionExpired = (error: unknown): boolean =>
  error instanceof Error &&
  ((error as { code?: unknown }).code === 'SESSION_EXPIRED' || error.message.startsWith('인증 실패'));

/** Whether another user has come, or this one has left: nobody waits for the answer any more. */
export const isAbandoned = (error: unknown): boolean => error instanceof Error && error.name === 'AbortError';

/**
 * Tells the user that a request has failed: `message`, unless his session has run out. Then he gets to the sign-in
 * page, and finds his work again once he is back.
 */
export function tellFailure(error: unknown, message: string): void {
  if (isAbandoned(error)) return;
  logError('[Cloud]', error);
  const isExpired = isSessionExpired(error);
  tellUser(isExpired ? EXPIRED : message, 'warning');
  if (!isExpired) return;
  const session = sessionSignal();
  // He may have signed in anew by then.
  setTimeout(() => session.aborted || void endSession(), READING_MS);
}
