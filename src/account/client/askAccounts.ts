import { sessionSignOut } from '@/core/state/sessionSlice';
import { store } from '@/core/state/store';
import { browserStorage } from '@/core/storage/browserStorage';
import { getAt } from '@/core/support/nested';
import { askServer } from './askServer';
import { deepParseJson } from './deepParseJson';

/** Where the services for accounts and sessions stand. */
export const API_PREFIX = '/zentic/home/pellam/api';

const TIMEOUT_MS = 60_000;

function findToken(): string {
  const { token } = store.getState().auth.session;
  if (token) return token;
  const stored = getAt(deepParseJson(browserStorage.get('persist:tarlowe')), 'auth.session.token');
  return typeof stored === 'string' ? stored : '';
}

/**
 * Asks the services for accounts and sessions. Only these requests carry the session's token; a 401 from them
 * ends the session on this page.
 */
export async function askAccounts(path: string, options: RequestInit = {}): Promise<Response> {
  const token = findToken();
  const headers = new Headers({ 'Content-Type': 'application/json', Accept: 'application/json' });
  if (token) headers.set('Authorization', `Bearer ${token}`);
  const response = await askServer(path, { signal: AbortSignal.timeout(TIMEOUT_MS), ...options, headers });
  if (response.status === 401) store.dispatch(sessionSignOut());
  return response;
}

export const postToAccounts = (path: string, body: unknown): Promise<Response> =>
  askAccounts(path, { method: 'POST', body: JSON.stringify(body) });
