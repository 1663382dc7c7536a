/*
 * Follows a model through saving on the server, reloading and opening it again, then through a
 * session that ends before a second save. The backend is at hand in the test, which can therefore
 * count stored models and end sessions at a chosen moment.
 */
import { expect, test } from 'vitest';
import { choose } from './menus';
import { signIn, startCloudPage } from './startCloudPage';

test('a model saved on the server is found there, and an edit survives the session in which it was made', async () => {
  const { page, backend } = await startCloudPage();
  const entities = page.locator('.react-flow__node');
  const save = page.getByRole('dialog').getByRole('button', { name: '저장', exact: true });
  await signIn(page, 'user1');
  await page.getByRole('button', { name: 'Skip' }).click();
  await choose(page, '다이어그램', '엔터티 추가');
  await entities.waitFor();
  await choose(page, '모델', '클라우드 저장');
  // The space, "&" and "#" have a meaning in addresses, so the name comes back whole only if it is
  // encoded on the way.
  await page.getByLabel('모델명').fill('영업 & #1');
  await save.click();
  await expect.poll(() => backend.models.size).toBe(1);
  // The server has the model a moment before the page knows.
  await page.getByRole('img', { name: '변경됨' }).waitFor({ state: 'detached' });

  await page.reload();
  await choose(page, '모델', '클라우드 열기');
  await page.getByRole('button', { name: '모두 펼치기' }).click();
  await page.getByTitle('클릭하여 미리보기').click();
  await page.getByAltText('영업 & #1 미리보기').waitFor();
  await page.getByLabel('영업 & #1 선택').click();
  await page.getByRole('button', { name: '1개 열기' }).click();
  await page.getByText('영업 & #1 (1)').waitFor();

  await choose(page, '다이어그램', '엔터티 추가');
  await expect.poll(() => entities.count()).toBe(2);
  // From here the page still looks signed in, and only the save finds out that the session is
  // over.
  backend.endSessions('user1');
  await page.keyboard.press('Escape');
  await page.keyboard.press('Control+s');
  await save.click();
  await page.getByText('세션이 만료되었습니다. 다시 로그인해주세요.').waitFor();
  await signIn(page, 'user1');
  // The unsaved second entity is still there after signing in, and the model still counts as
  // changed.
  await expect.poll(() => entities.count()).toBe(2);
  await page.getByRole('img', { name: '변경됨' }).waitFor();

  backend.endSessions('user1');
  await page.reload();
  await signIn(page, 'user2');
  await page.getByRole('button', { name: 'Skip' }).waitFor();
  // Counting does not wait, so the start screen of the second user must have appeared before.
  expect(await page.getByText('영업').count()).toBe(0);
});
