/*
 * Opens a sample in the desktop page and reaches the relationship estimate through the nested
 * menu, then the chat. Waiting for a control of each screen shows that it really opened.
 */
import { expect, test } from 'vitest';
import { choose, openFile } from './menus';
import { startPage } from './startPage';

test('the analyses are at hand in the menu of the desktop program', async () => {
  const page = await startPage();
  await openFile(page, 'resources/samples/1-online-shop.json');
  await page.getByRole('button', { name: '확장', exact: true }).click();
  await page.getByRole('menuitem', { name: '모델분석', exact: true }).hover();
  await page.getByRole('menuitem', { name: '관계 추정', exact: true }).click();
  await page.getByRole('button', { name: /추정 실행/ }).waitFor();
  await page.keyboard.press('Escape');
  await choose(page, '확장', 'AI 채팅');
  await page.getByRole('textbox', { name: /메시지|질문/ }).waitFor();
  // No dialog is left after Escape, and the chat does not open as one itself.
  expect(await page.getByRole('dialog').count()).toBe(0);
});
