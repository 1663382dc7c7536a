import { sessionSignIn } from '@/core/state/sessionSlice';
import { persistor, store } from '@/core/state/store';
import { setUser } from '@/core/state/userSlice';
import { browserStorage } from '@/core/storage/browserStorage';
import { isRecord } from '@/core/support/nested';
import { textOrNumber } from '@/core/support/textOrNumber';
import { UserError } from '@/core/support/UserError';
import { purgeOnUserChange } from './purgeUserWork';

/** How a user proves who he is. */
export type LoginType = 'id' | 'google' | 'naver';

/** Marks the store as signed in where the server gives no token: the session itself lives in a cookie. */
const SESSION_MARK = 'cookie-session';

const TEXTS = ['loginId', 'userName', 'name', 'email', 'userType', 'userRole'] as const;

/** What the page keeps of the server's user record, which may hold more than concerns it. */
export function readUser(record: unknown, loginType: LoginType) {
  const fields = isRecord(record) ? record : {};
  const userId = textOrNumber(fields.usrid) || textOrNumber(fields.userId);
  if (!userId) throw new UserError('로그인에 실패했습니다. 다시 시도해주세요.');
  const user = Object.fromEntries(TEXTS.map((name) => [name, textOrNumber(fields[name])])) as Record<
    (typeof TEXTS)[number],
    string
  >;
  const userName = user.userName || user.loginId || user.email;
  const picture = textOrNumber(fields.picture) || textOrNumber(fields.avatar);
  const { authority } = fields;
  return {
    ...user,
    userId,
    loginType,
    userName,
    // The nickname comes first: it is what the user changes in his profile.
    name: textOrNumber(fields.nickname) || user.name || userName,
    avatar: picture.startsWith('https://') ? picture : '',
    authority: loginType === 'id' && Array.isArray(authority) ? authority.map(String) : ['USER'],
  };
}

export interface Entry {
  /** As the server sent it. */
  user: unknown;
  loginType: LoginType;
  token?: unknown;
  /** Whether the user is still signed in when he comes back. */
  isKept?: boolean;
}

/** Every sign-in and sign-up ends here, once the server has accepted it. */
export async function enterAs({ user: record, loginType, token, isKept }: Entry): Promise<void> {
  const user = readUser(record, loginType);
  // After a "no" the page is being loaded anew: nothing more may happen in it.
  if (!(await purgeOnUserChange(user.userId))) return new Promise(() => {});
  store.dispatch(sessionSignIn(textOrNumber(token) || SESSION_MARK, isKept));
  store.dispatch(setUser(user));
  // A window that opens right now would not know him.
  void persistor.flush();
  if (loginType !== 'id') {
    const { userId, loginId, userName, email, name } = user;
    browserStorage.setRecord('admin', { userId, userName: loginId || userName, email, name });
  }
  const detail =
    loginType === 'id'
      ? { userId: user.userId }
      : { user, provider: loginType, timestamp: new Date().toISOString() };
  window.dispatchEvent(new CustomEvent('user-logged-in', { detail }));
}
