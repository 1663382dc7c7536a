import { API_PREFIX, postToAccounts } from '@/account/client/askAccounts';
import { sessionSignIn } from '@/core/state/sessionSlice';
import { store } from '@/core/state/store';
import { setUser, type UserPayload } from '@/core/state/userSlice';
import { UserError } from '@/core/support/UserError';
import { purgeOnUserChange } from './purgeUserWork';

/** Marks the store as signed in; the session itself lives in the browser's cookies. */
const SESSION_MARK = 'id-session';

const FAILURES: Record<number, string> = {
  401: '로그인 ID 또는 비밀번호가 올바르지 않습니다.',
  403: '접근 권한이 없습니다. 관리자에게 문의하세요.',
  404: '존재하지 않는 사용자입니다.',
  500: '서버 오류가 발생했습니다. 잠시 후 다시 시도해주세요.',
};

/** Signs in with an id and a password. Fails with a message for the user. */
export async function signInWithId(loginId: string, password: string): Promise<void> {
  const response = await postToAccounts(`${API_PREFIX}/login`, { loginId, pwd: password });
  if (!response.ok) {
    throw new UserError(FAILURES[response.status] ?? '로그인에 실패했습니다. 다시 시도해주세요.');
  }
  const reply: { user?: UserPayload & { usrid?: string } } | null = await response.json();
  if (!reply?.user) throw new UserError('로그인에 실패했습니다. 다시 시도해주세요.');
  const userId = reply.user.usrid || reply.user.userId || '';
  await purgeOnUserChange(userId);
  store.dispatch(setUser({ ...reply.user, userId, loginType: 'id' }));
  store.dispatch(sessionSignIn(SESSION_MARK));
  window.dispatchEvent(new CustomEvent('user-logged-in', { detail: { userId } }));
}
