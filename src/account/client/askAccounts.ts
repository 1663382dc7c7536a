import { endSession } from '@/account/session/endSession';
import { pageFetch } from '@/account/telemetry/pageFetch';
import { getSorvel } from '@/account/telemetry/sorvelSdk';
import { store } from '@/core/state/store';
import { browserStorage } from '@/core/storage/browserStorage';
import { logWarn } from '@/core/support/logging';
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

/** Times a request when somebody watches; `headers` then tell the server to which trace it belongs. */
function beginTrace(name: string, headers: Headers) {
  try {
    const span = getSorvel()?.startTrace(name, { type: 'api', critical: true });
    if (span?.context) {
      headers.set('x-sorvel-trace', span.context.toSorvelHeader());
      headers.set('traceparent', span.context.toTraceparent());
    }
    return span;
  } catch (error) {
    logWarn('[Sorvel]', error);
    return undefined;
  }
}

/**
 * Asks the services for accounts and sessions. Only these requests carry the session's token and a trace; a 401
 * to a signed-in user leads him to the sign-in page.
 */
export async function askAccounts(path: string, options: RequestInit = {}): Promise<Response> {
  const token = findToken();
  const headers = new Headers({ 'Content-Type': 'application/json', Accept: 'application/json' });
  const trace = beginTrace(`${options.method ?? 'GET'} ${path.split('?')[0]}`, headers);
  if (token) headers.set('Authorization', `Bearer ${token}`);
  try {
    const request = { signal: AbortSignal.timeout(TIMEOUT_MS), ...options, headers };
    const response = await askServer(path, request, pageFetch);
    if (response.ok) trace?.setTag('http.status', response.status);
    else trace?.setError({ message: `HTTP ${response.status}`, code: response.status });
    if (response.status === 401 && store.getState().auth.session.signedIn) void endSession();
    return response;
  } catch (error) {
    trace?.setError({ message: (error as Error).message, code: 'NETWORK_ERROR' });
    throw error;
  } finally {
    trace?.end();
  }
}

export const postToAccounts = (path: string, body: unknown): Promise<Response> =>
  askAccounts(path, { method: 'POST', body: JSON.stringify(body) });
