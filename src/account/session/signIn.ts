import { API_PREFIX, postToAccounts } from '@/account/client/askAccounts';
import { logError } from '@/core/support/logging';
import { getAt, isRecord } from '@/core/support/nested';
import { UserError } from '@/core/support/UserError';
import { enterAs } from './enterAs';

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

const PROVIDERS = {
  google: {
    path: '/google-login',
    refusal: 'Google login failed',
    failure: 'Google login failed',
    userOf: (reply: Record<string, unknown>) => reply.user ?? reply,
  },
  naver: {
    path: '/naver-login',
    refusal: 'Login failed',
    failure: 'Naver login failed',
    userOf: (reply: Record<string, unknown>) =>
      reply.user ?? (isRecord(reply.data) ? reply.data.user : null) ?? reply.data ?? reply,
  },
};

/**
 * Signs in with what a provider has given as `proof`. Answers with a profile when there is no account for it yet:
 * the user then has to sign up.
 */
export async function signInWithProvider(
  provider: Provider,
  proof: Record<string, string>,
): Promise<OAuthProfile | undefined> {
  const { path, refusal, failure, userOf } = PROVIDERS[provider];
  try {
    const response = await postToAccounts(API_PREFIX + path, proof);
    const reply: unknown = await response.json();
    if (!isRecord(reply)) throw new UserError(failure);
    if (response.ok && reply.success === true) {
      await enterAs({ user: userOf(reply), loginType: provider, token: reply.token });
      return undefined;
    }
    if (reply.needsSignUp === true && isRecord(reply.oauthData)) {
      const textAt = (name: string) => String(getAt(reply, `oauthData.${name}`) ?? '');
      return {
        provider,
        id: textAt('id'),
        email: textAt('email'),
        name: textAt('name'),
        picture: textAt('picture'),
      };
    }
    throw new UserError(typeof reply.message === 'string' && reply.message ? reply.message : refusal);
  } catch (error) {
    logError(`[SignIn] ${provider}`, error);
    throw error instanceof UserError ? error : new UserError(failure);
  }
}
