import { store } from '@/core/state/store';
import { UserError } from '@/core/support/UserError';

const HEADERS = {
  'Content-Type': 'application/json',
  Accept: 'application/json',
  'X-Requested-With': 'XMLHttpRequest',
};

const signedInUser = (): string => {
  const { session, user } = store.getState().auth;
  return session.signedIn ? user.userId : '';
};

/** How long a request may take that others wait for. */
export const ANSWER_LIMIT_MS = 60_000;

let session = new AbortController();
let owner = signedInUser();

// An answer that one user asked for must never reach the next one.
store.subscribe(() => {
  const user = signedInUser();
  if (user === owner) return;
  if (owner) {
    session.abort(new DOMException('The session has ended', 'AbortError'));
    session = new AbortController();
  }
  owner = user;
});

/** Ends with the present session. A flow of several requests takes it once: its last one must be the same user's. */
export const sessionSignal = (): AbortSignal => session.signal;

/** Sends a request to the application's server in the name of the user who is signed in, and until he isn't. */
export function askServer(
  path: string,
  options: RequestInit = {},
  request: typeof fetch = fetch,
): Promise<Response> {
  const signals = [session.signal, options.signal].filter((signal) => !!signal);
  return request(path, {
    credentials: 'include',
    headers: HEADERS,
    ...options,
    signal: AbortSignal.any(signals),
  });
}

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
  if (response.status === 401) throw new SessionExpiredError();
  return response;
}

/** Sends `body` as JSON. */
export const postToServer = (path: string, body: unknown, options?: RequestInit): Promise<Response> =>
  askInSession(path, { ...options, method: 'POST', body: JSON.stringify(body) });
