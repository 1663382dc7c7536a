import { askServer } from './askServer';

/**
 * Asks the server whether the user's session still lives: its answer's status. 200 to 299 says yes,
 * 401 and 403 say no. Fails when the server can't be reached, with a "TimeoutError" when it takes too long.
 */
export async function keepSession(timeoutMs: number): Promise<number> {
  const response = await askServer('/pellam/api/keep-session', { signal: AbortSignal.timeout(timeoutMs) });
  return response.status;
}

export const isExpiredStatus = (status: number): boolean => status === 401 || status === 403;

export const isSuccess = (status: number): boolean => status >= 200 && status < 300;

export const isTimeout = (error: unknown): boolean => error instanceof Error && error.name === 'TimeoutError';

const SESSION_MS = 5000;

/** Whether the server says so. Who is refused for lack of a right has a session all the same. */
export const hasSessionEnded = (): Promise<boolean> =>
  keepSession(SESSION_MS).then(isExpiredStatus, () => false);
