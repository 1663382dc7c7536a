import { expect, test } from 'vitest';
import { signInWithId } from '@/account/session/signIn';
import { store } from '@/core/state/store';
import { standInBackend } from '../../../test/backend/answerFetch';
import { renderInStore } from '../../../test/renderInStore';
import ProfileSettings from './ProfileSettings';

const PATH = '/home/pellam/api/user/save';

test('a user changes his name, picture and password; nothing is sent without a change', async () => {
  const backend = standInBackend();
  await signInWithId('user1', 'user1');
  const screen = await renderInStore(<ProfileSettings />);
  const save = screen.getByRole('button', { name: '저장', exact: true });
  // Counts only requests to the save path, because signing in goes through the same backend.
  const sent = () => backend.requests.filter(({ path }) => path === PATH).length;

  await save.click();
  await expect.element(screen.getByText('변경된 내용이 없습니다.')).toBeVisible();
  // Seven characters, one short of the minimum.
  await screen.getByLabelText('새 비밀번호').fill('1234567');
  await save.click();
  await expect.element(screen.getByText('비밀번호는 최소 8자 이상이어야 합니다')).toBeVisible();
  await screen.getByLabelText('새 비밀번호').fill('12345678');
  await expect.element(screen.getByText('비밀번호 확인을 입력해주세요')).toBeVisible();
  await screen.getByLabelText('비밀번호 확인').fill('12345678');
  expect(sent()).toBe(0);

  await screen.getByLabelText('이름').fill('김하나 & 둘');
  await screen.getByRole('button', { name: '아바타 3', exact: true }).click();
  // Spoils one answer only: the same click succeeds right after, with nothing typed again.
  backend.disturb(PATH, { text: JSON.stringify({ success: false, message: '필수 값' }) });
  await save.click();
  await expect.element(screen.getByText('필수 정보가 누락되었습니다. 다시 시도해주세요.')).toBeVisible();
  await save.click();
  await expect.element(screen.getByText('프로파일이 성공적으로 업데이트되었습니다.')).toBeVisible();
  expect(store.getState().auth.user).toMatchObject({
    name: '김하나 & 둘',
    userConfigCn: { avatarPath: expect.stringContaining('avartar3') },
  });
  await save.click();
  await expect.element(screen.getByText('변경된 내용이 없습니다.')).toBeVisible();
  // One refused and one accepted request; the saves without a change added none.
  expect(sent()).toBe(2);
  await signInWithId('user1', '12345678');
});
