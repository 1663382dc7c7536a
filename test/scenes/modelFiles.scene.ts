import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../temporaryFolder';
import { choose, openFile } from './menus';
import { startPage } from './startPage';

/** Saves the active model as a file and gives its path. */
async function saveFile(page: Page, folder: string): Promise<string> {
  await choose(page, '모델', '파일 내보내기');
  const download = page.waitForEvent('download');
  await page.getByRole('button', { name: /1개 내보내기/ }).click();
  const file = await download;
  const path = join(folder, file.suggestedFilename());
  await file.saveAs(path);
  return path;
}

test('a model saved as a file, closed and opened again is the same', async () => {
  const page = await startPage();
  const folder = temporaryFolder();
  await openFile(page, 'resources/samples/1-online-shop.json');
  const entity = page.locator('.react-flow__node').filter({ hasText: '쿠폰' }).first();
  await entity.waitFor();
  await choose(page, '다이어그램', '엔터티 추가');
  await page.getByText('새엔터티명').first().waitFor();

  const path = await saveFile(page, folder);
  const written = JSON.parse(readFileSync(path, 'utf8'));
  expect(written.nodes.at(-1).data.entityName).toBe('새엔터티명');

  await choose(page, '모델', '모든 모델 닫기');
  await entity.waitFor({ state: 'detached' });
  await choose(page, '다이어그램', '메모 추가');
  await page.getByText('먼저 새 모델을 작성해주세요.').waitFor();
  await page.reload();
  await openFile(page, path);
  await entity.waitFor();
  expect(JSON.parse(readFileSync(await saveFile(page, folder), 'utf8'))).toEqual(written);
});
