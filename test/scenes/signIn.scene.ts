import { expect, test } from 'vitest';
import { choose } from './menus';
import { signIn, startCloudPage } from './startCloudPage';

test('when another user signs in in one window, the others leave and nobody works in a foreign session', async () => {
  const { page: first, address } = await startCloudPage();
  await signIn(first, 'user1');
  const second = await first.context().newPage();
  await second.goto(address);
  await second.getByRole('button', { name: '확인' }).click();
  await second.getByRole('button', { name: 'Skip' }).click();
  await second.getByText('김하나').click();
  await second.getByRole('menuitem', { name: 'Sign Out' }).click();
  await signIn(second, 'user2');

  await first.getByText('다른 창에서 다른 사용자가 로그인했습니다.').waitFor();
  await second.reload();
  await second.getByText('이두리').waitFor();
});

test('a session that ends costs no edit: it is there again after the next sign-in', async () => {
  const { page, backend } = await startCloudPage();
  await signIn(page, 'user1');
  await page.getByRole('button', { name: 'Skip' }).click();
  await choose(page, '모델', '신규');
  await page.getByPlaceholder('모델명을 입력해주세요').fill('영업');
  await page.keyboard.press('Enter');
  await choose(page, '다이어그램', '엔터티 추가');
  const entity = page.locator('.react-flow__node');
  await entity.waitFor();
  backend.endSessions('user1');
  // The window comes back to the network and looks after its session.
  await page.evaluate(() => window.dispatchEvent(new Event('online')));
  await signIn(page, 'user1');
  await entity.waitFor();
  await page.getByRole('button', { name: '되돌리기' }).click();
  await entity.waitFor({ state: 'detached' });
});

test('Google and Naver let their users in; a way back that this page has not begun is refused', async () => {
  const { page, address, backend } = await startCloudPage();
  const popup = page.context().waitForEvent('page');
  await page.getByRole('button', { name: 'Google로 로그인' }).click();
  await (await popup).getByText('최새롬').click();
  await expect.poll(() => page.url()).toContain('/sign-');

  await page.goto(`${address}/sign-in`);
  await page.getByRole('button', { name: '네이버로 로그인' }).click();
  await page.getByText('이두리').waitFor();
  const back = await page.getByText('이두리').getAttribute('href');
  await page.getByText('이두리').click();
  await page.getByRole('button', { name: '모델', exact: true }).waitFor();

  const stranger = await (await page.context().browser()!.newContext()).newPage();
  const before = backend.requests.length;
  await stranger.goto(back ?? '');
  await stranger.getByText('Invalid state parameter').first().waitFor();
  expect(backend.requests.slice(before).map(({ path }) => path)).not.toContain(
    '/zentic/home/pellam/api/naver-login',
  );
});
