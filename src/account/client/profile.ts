import { isRecord } from '@/core/support/nested';
import { UserError } from '@/core/support/UserError';
import { postToAccounts } from './askAccounts';

export interface ProfileChange {
  usrid: string;
  userName: string;
  nickname: string;
  email: string;
  /** Empty when it stays as it is. */
  password: string;
  avatarPath: string;
}

/** What the server says, and what it means to the user. */
const REFUSALS = [
  ['필수', '필수 정보가 누락되었습니다. 다시 시도해주세요.'],
  ['존재하지 않는', '사용자 정보를 찾을 수 없습니다. 다시 로그인해주세요.'],
  ['이미 사용 중인', '이미 사용 중인 로그인 ID입니다. 다른 ID를 입력해주세요.'],
];

/** Changes the account of the signed-in user. Fails with a message for him. */
export async function saveProfile(change: ProfileChange): Promise<void> {
  const response = await postToAccounts('/home/pellam/api/user/save?saveGubun=update', change);
  const reply: unknown = await response.json();
  if (isRecord(reply) && reply.success === true) return;
  const message = isRecord(reply) && typeof reply.message === 'string' ? reply.message : '';
  const known = REFUSALS.find(([sign]) => message.includes(sign))?.[1];
  throw new UserError(known || message || '프로파일 업데이트에 실패했습니다.');
}
