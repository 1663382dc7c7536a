/*
 * Takes models through a file and back, as JSON and as a workbook, and checks that nothing is
 * lost. Between saving and opening all models are closed, so what appears afterwards can only come
 * from the file. The order matters: text and content to compare are read before the models go.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../temporaryFolder';
import { choose, openFile, pickFile } from './menus';
import { startPage } from './startPage';

/** Saves the active model as a file and gives its path. */
async function saveFile(page: Page, folder: string): Promise<string> {
  await choose(page, '모델', '파일 내보내기');
  return saveChosen(page, folder);
}

/**
 * Saves from an export dialog that is already open, with one model chosen. The wait for the
 * download begins before the click, and the file takes the name the page suggests, so a later save
 * may replace an earlier one.
 */
async function saveChosen(page: Page, folder: string): Promise<string> {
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
  // The content is read now, since the second save may go to the same path.
  const written = JSON.parse(readFileSync(path, 'utf8'));
  expect(written.nodes.at(-1).data.entityName).toBe('새엔터티명');

  await choose(page, '모델', '모든 모델 닫기');
  await entity.waitFor({ state: 'detached' });
  // A command that needs a model has to refuse, which shows that none is left open.
  await choose(page, '다이어그램', '메모 추가');
  await page.getByText('먼저 새 모델을 작성해주세요.').waitFor();
  await page.reload();
  await openFile(page, path);
  await entity.waitFor();
  expect(JSON.parse(readFileSync(await saveFile(page, folder), 'utf8'))).toEqual(written);
});

test('a backup in a workbook brings memos and lines back, and a file that is none opens nothing', async () => {
  const page = await startPage();
  const folder = temporaryFolder();
  await openFile(page, 'resources/samples/1-online-shop.json');
  const memo = page.locator('.react-flow__node-memoNode').first();
  await memo.waitFor();
  const text = await memo.innerText();
  await choose(page, '모델', '엑셀 내보내기');
  await page.getByRole('radio', { name: '백업' }).check();
  const path = await saveChosen(page, folder);
  await choose(page, '모델', '모든 모델 닫기');
  await memo.waitFor({ state: 'detached' });

  await choose(page, '모델', '엑셀 가져오기');
  // The import dialog stays open after a file it cannot read, so the second pick needs no menu
  // command.
  const pick = (file: string) =>
    pickFile(page, file, () => page.getByRole('button', { name: '선택', exact: true }).click());
  await pick('resources/samples/1-online-shop.json');
  await page.getByText('엑셀 파일이 아니거나 손상된 파일입니다.').waitFor();
  await pick(path);
  await page.getByRole('button', { name: '가져오기 (1개)' }).click();
  await memo.waitFor();
  expect(await memo.innerText()).toBe(text);
  // It is enough that the line is in the page. A straight one has no height or width, and
  // Playwright would not call it visible.
  await page.locator('.react-flow__edge').first().waitFor({ state: 'attached' });
});
