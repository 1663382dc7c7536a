import type { Page } from 'playwright';

/** Chooses a command from one of the menus at the top of the page. */
export async function choose(
  page: Page,
  menu: '모델' | '다이어그램' | '커뮤니티' | '확장',
  command: string,
): Promise<void> {
  await page.getByRole('button', { name: menu, exact: true }).click();
  await page.getByRole('menuitem', { name: command, exact: true }).click();
}

/** Answers the file chooser that `open` brings up. */
export async function pickFile(page: Page, path: string, open: () => Promise<void>): Promise<void> {
  const chooser = page.waitForEvent('filechooser');
  await open();
  await (await chooser).setFiles(path);
}

/** Opens the models in the file at `path`. */
export const openFile = (page: Page, path: string): Promise<void> =>
  pickFile(page, path, () => choose(page, '모델', '파일 가져오기'));
