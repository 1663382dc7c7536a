/*
 * Registers an account with the accounts server and turns the reply into a finished sign-in or a
 * function that does it later. Provider data travels in the query, the account's own fields in the
 * body. `post` hands on nothing but a record, so that the flags in it can be judged without
 * further checks, and what goes wrong on the way reaches the caller as a UserError.
 */
import { API_PREFIX, postToAccounts } from '@/account/client/askAccounts';
import { browserStorage } from '@/core/storage/browserStorage';
import { isRecord } from '@/core/support/nested';
import { messageOf, UserError } from '@/core/support/UserError';
import { enterAs, readUser } from './enterAs';
import type { OAuthProfile } from './signIn';

export interface NewAccount {
  userName: string;
  nickname: string;
  email: string;
  password: string;
}

/** For somebody who has an account already, and should sign in. */
export class KnownUserError extends UserError {}

/** A provider's profile under the names that the provider itself uses. */
const oauthUserData = ({ provider, id, email, name, picture }: OAuthProfile) =>
  provider === 'google'
    ? { email, sub: id, name, picture }
    : { email, nickname: name, name, profile_image: picture };

/**
 * Makes an account. Whoever comes from a provider is signed in at once; for everybody else it answers with what
 * signs him in.
 */
export async function signUp(
  account: NewAccount,
  profile?: OAuthProfile,
): Promise<(() => Promise<void>) | undefined> {
  const query = new URLSearchParams({ saveGubun: 'new' });
  if (profile) {
    query.set('oauthProvider', profile.provider);
    query.set('oauthUserData', JSON.stringify(oauthUserData(profile)));
  }
  const { nickname, email, password } = account;
  // With a profile, `account.email` is the user name as well, and `account.userName` isn't looked
  // at.
  const userName = profile ? email : account.userName;
  const reply = await post(`${API_PREFIX}/user/save?${query}`, { userName, nickname, email, password });
  const message = typeof reply.message === 'string' ? reply.message : '';
  // Has to stand before the check of `success`: a reply with `alreadyRegistered` and without
  // `success` would otherwise end as a plain UserError, and a caller couldn't tell it by its
  // class.
  if (reply.alreadyRegistered === true) {
    throw new KnownUserError(message || '이미 가입된 계정입니다. 로그인을 진행해주세요.');
  }
  if (reply.success !== true || !reply.user) throw new UserError(message || 'Failed to register user');

  const loginType = profile?.provider ?? 'id';
  const enter = () => enterAs({ user: reply.user, loginType });
  if (profile) {
    await enter();
    return undefined;
  }
  const user = readUser(reply.user, loginType);
  browserStorage.setRecord('admin', {
    userId: user.userId,
    userName: user.userName,
    email: user.email,
    name: user.name,
  });
  return enter;
}

async function post(path: string, body: object): Promise<Record<string, unknown>> {
  try {
    const response = await postToAccounts(path, body);
    // A body that isn't JSON becomes undefined and fails the next check, so the user reads the
    // HTTP status instead of a parser's complaint. The status itself refuses nothing: a 400 with a
    // record goes back to `signUp`, which uses its message.
    const reply: unknown = await response.json().catch(() => undefined);
    if (!isRecord(reply)) throw new Error(`HTTP ${response.status}`);
    return reply;
  } catch (error) {
    throw new UserError(`회원가입 중 오류가 발생했습니다: ${messageOf(error)}`);
  }
}
