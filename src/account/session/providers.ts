import { browserStorage } from '@/core/storage/browserStorage';
import { UserError } from '@/core/support/UserError';

const { GOOGLE_CLIENT_ID, GOOGLE_HOST, NAVER_CLIENT_ID, NAVER_HOST } = __SERVICES__;

export const hasGoogle = !!GOOGLE_CLIENT_ID && !!GOOGLE_HOST;
export const hasNaver = !!NAVER_CLIENT_ID && !!NAVER_HOST;
export const hasProviders = hasGoogle || hasNaver;

/** By this value a provider's answer is known to belong to the question of this page. */
const newState = (): string =>
  Array.from(crypto.getRandomValues(new Uint8Array(11)), (byte) => (byte % 36).toString(36)).join('');

const addressOf = (host: string, path: string, query: Record<string, string>): string =>
  `${new URL(path, new URL(host, location.origin))}?${new URLSearchParams(query)}`;

let stopWaiting = () => {};

/**
 * Lets the user choose a Google account in a window of its own, and answers with his access token. `public/` holds
 * the small page to which that window returns. Never done when the user just closes it.
 */
export function askGoogle(purpose: 'login' | 'sign up' = 'login'): Promise<string> {
  stopWaiting();
  const failed = `Google ${purpose} failed`;
  const state = newState();
  const channel = new BroadcastChannel('google-sign-in');
  stopWaiting = () => channel.close();
  const query = {
    client_id: GOOGLE_CLIENT_ID,
    redirect_uri: `${location.origin}/google-return.html`,
    response_type: 'token',
    scope: 'openid profile email',
    prompt: 'select_account',
    state,
  };
  const address = addressOf(GOOGLE_HOST, '/o/oauth2/v2/auth', query);
  return new Promise((resolve, reject) => {
    // The browser may let no window open.
    if (!window.open(address, '_blank', 'popup,width=500,height=640')) reject(new UserError(failed));
    channel.onmessage = ({ data }) => {
      if (data?.state !== state) return;
      channel.close();
      if (data.accessToken) resolve(data.accessToken);
      else reject(new UserError(data.error ? failed : `${failed}: Missing access_token`));
    };
  });
}

/** Sends the whole page to Naver, which sends it back to where it is now. */
export function goToNaver(): void {
  const state = newState();
  browserStorage.set('naverOAuthState', state);
  const redirect_uri = location.origin + location.pathname;
  const query = { response_type: 'code', client_id: NAVER_CLIENT_ID, redirect_uri, state };
  location.assign(addressOf(NAVER_HOST, '/oauth2.0/authorize', query));
}

/** What Naver has put into the address on the way back, if this is one. Good for one time. */
export function takeNaverReturn(address: URLSearchParams): { code: string; state: string } | undefined {
  const code = address.get('code');
  const state = address.get('state');
  if (!code || !state) return undefined;
  const asked = browserStorage.get('naverOAuthState');
  browserStorage.remove('naverOAuthState');
  if (asked !== state) throw new UserError('Invalid state parameter');
  return { code, state };
}
