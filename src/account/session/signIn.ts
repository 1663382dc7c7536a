import { API_PREFIX, postToAccounts } from '@/account/client/askAccounts';
import { logError } from '@/core/support/logging';
import { getAt, isRecord } from '@/core/support/nested';
import { UserError } from '@/core/support/UserError';
import { enterAs } from './enterAs';

/** Where the server looks up a provider's users for a new account, without letting them in. */
const SIGN_UP_PREFIX = '/zentic/home/api';

const FAILURES: Record<number, string> = {
  401: '로그인 ID 또는 비밀번호가 올바르지 않습니다.',
  403: '접근 권한이 없습니다. 관리자에게 문의하세요.',
  404: '존재하지 않는 사용자입니다.',
  500: '서버 오류가 발생했습니다. 잠시 후 다시 시도해주세요.',
};

/** Signs in with an id and a password. Fails with a message for the user. */
export async function signInWithId(loginId: string, password: string, isKept?: boolean): Promise<void> {
  const response = await postToAccounts(`${API_PREFIX}/login`, { loginId, pwd: password });
  if (!response.ok) {
    throw new UserError(FAILURES[response.status] ?? '로그인에 실패했습니다. 다시 시도해주세요.');
  }
  const reply = await response.json();
  await enterAs({ user: reply?.user, loginType: 'id', isKept });
}

/** Somebody whom a provider knows, but who has no account here yet. */
export interface OAuthProfile {
  provider: Provider;
  id: string;
  email: string;
  name: string;
  /** Address of his picture. */
  picture: string;
}

export type Provider = 'google' | 'naver';

/** Whether the user wants in, or wants an account. */
type Purpose = 'login' | 'sign up';

const PROVIDERS = {
  google: {
    path: '/google-login',
    name: 'Google',
    refusal: { login: 'Google login failed', 'sign up': 'Google sign up failed' },
    userOf: (reply: Record<string, unknown>) => reply.user ?? reply,
  },
  naver: {
    path: '/naver-login',
    name: 'Naver',
    refusal: { login: 'Login failed', 'sign up': 'Naver sign up failed' },
    userOf: (reply: Record<string, unknown>) =>
      reply.user ?? (isRecord(reply.data) ? reply.data.user : null) ?? reply.data ?? reply,
  },
};

function readProfile(provider: Provider, oauthData: unknown): OAuthProfile {
  const textAt = (name: string) => String(getAt(oauthData, name) ?? '');
  return {
    provider,
    id: textAt('id'),
    email: textAt('email'),
    name: textAt('name'),
    picture: textAt('picture'),
  };
}

/** Who it is that a provider vouches for by `proof`: somebody with an account here, or a profile for a new one. */
async function recognize(
  provider: Provider,
  proof: Record<string, string>,
  purpose: Purpose,
): Promise<{ user: unknown; token: unknown } | { profile: OAuthProfile }> {
  const { path, name, refusal, userOf } = PROVIDERS[provider];
  const address = (purpose === 'login' ? API_PREFIX : SIGN_UP_PREFIX) + path;
  try {
    const response = await postToAccounts(address, proof);
    const reply: unknown = await response.json();
    if (!isRecord(reply)) throw new UserError(`${name} ${purpose} failed`);
    if (response.ok && reply.success === true) return { user: userOf(reply), token: reply.token };
    if (reply.needsSignUp === true && isRecord(reply.oauthData)) {
      return { profile: readProfile(provider, reply.oauthData) };
    }
    const { message } = reply;
    throw new UserError(typeof message === 'string' && message ? message : refusal[purpose]);
  } catch (error) {
    logError(`[${purpose}] ${provider}`, error);
    throw error instanceof UserError ? error : new UserError(`${name} ${purpose} failed`);
  }
}

/**
 * Signs in with what a provider has given as `proof`. Answers with a profile when there is no account for it yet:
 * the user then has to sign up.
 */
export async function signInWithProvider(
  provider: Provider,
  proof: Record<string, string>,
): Promise<OAuthProfile | undefined> {
  const found = await recognize(provider, proof, 'login');
  if ('profile' in found) return found.profile;
  await enterAs({ ...found, loginType: provider });
  return undefined;
}

/** The profile for a new account. Fails when there is one already. */
export async function profileForSignUp(
  provider: Provider,
  proof: Record<string, string>,
): Promise<OAuthProfile> {
  const found = await recognize(provider, proof, 'sign up');
  if ('profile' in found) return found.profile;
  throw new UserError('이미 가입된 계정입니다. 로그인 페이지를 이용해주세요.');
}
