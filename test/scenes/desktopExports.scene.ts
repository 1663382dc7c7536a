/*
 * Exports the diagram as a PDF from the desktop window: the menu command, the split into A4 pages,
 * then the button. The message of success is what the scene waits for.
 */
import { test } from 'vitest';
import { temporaryFolder } from '../temporaryFolder';
import { choose } from './menus';
import { Desktop, startDisplay } from './startDesktop';

test.skipIf(process.platform !== 'linux')(
  'the window draws the diagram in a process of its own and saves it as a document',
  async () => {
    const desktop = new Desktop(temporaryFolder(), await startDisplay());
    const { page } = await desktop.open();
    await choose(page, '다이어그램', 'PDF내보내기');
    await page.getByText(/^A4 분할/).click();
    await page.getByRole('button', { name: '내보내기', exact: true }).click();
    await page.getByText('PDF 파일이 성공적으로 생성되었습니다.').waitFor();
  },
);
