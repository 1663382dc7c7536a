import { UserError } from '@/core/support/UserError';
import { askServer } from './askServer';
import { hasSessionEnded } from './keepSession';

/** The user has to sign in again; what he was doing is still there. */
export class SessionExpiredError extends UserError {
  readonly code = 'SESSION_EXPIRED';

  constructor() {
    super('세션이 만료되었습니다. 다시 로그인해주세요.');
  }
}

/** `askServer`, which fails when the server no longer knows the user. */
export async function askInSession(path: string, options?: RequestInit): Promise<Response> {
  const response = await askServer(path, options);
  // A 403 may as well mean that he has no right to what he asks for.
  if (response.status === 401 || (response.status === 403 && (await hasSessionEnded()))) {
    throw new SessionExpiredError();
  }
  return response;
}

/** Sends `body` as JSON. */
export const postToServer = (path: string, body: unknown, options?: RequestInit): Promise<Response> =>
  askInSession(path, { ...options, method: 'POST', body: JSON.stringify(body) });
