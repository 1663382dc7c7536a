import { store } from '@/core/state/store';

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
