/*
 * Signs in to the cloud page, adds one entity and exports the diagram as PDF; the page's own
 * message of success decides, not the content of the file.
 */
import { test } from 'vitest';
import { choose } from './menus';
import { signIn, startCloudPage } from './startCloudPage';

test('a diagram becomes a document also where the server allows only its own files', async () => {
  const { page } = await startCloudPage();
  await signIn(page, 'user1');
  await page.getByRole('button', { name: 'Skip' }).click();
  await choose(page, '다이어그램', '엔터티 추가');
  await choose(page, '다이어그램', 'PDF내보내기');
  await page.getByRole('button', { name: '내보내기', exact: true }).click();
  await page.getByText('PDF 파일이 성공적으로 생성되었습니다.').waitFor();
});
