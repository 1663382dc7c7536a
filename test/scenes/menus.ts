import type { Page } from 'playwright';

/** Chooses a command from one of the menus at the top of the page. */
export async function choose(page: Page, menu: '모델' | '다이어그램', command: string): Promise<void> {
  await page.getByRole('button', { name: menu, exact: true }).click();
  await page.getByRole('menuitem', { name: command, exact: true }).click();
}

/** Opens the models in the file at `path`. */
export async function openFile(page: Page, path: string): Promise<void> {
  const chooser = page.waitForEvent('filechooser');
  await choose(page, '모델', '파일 가져오기');
  await (await chooser).setFiles(path);
}
