/*
 * Reads a DDL script and a damaged workbook in the desktop window. The script only has to be
 * recognised as one table before the dialog is cancelled. The workbook must fail with a message on
 * the page and a cause in the log.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../temporaryFolder';
import { choose, pickFile } from './menus';
import { Desktop, startDisplay } from './startDesktop';

test.skipIf(process.platform !== 'linux')(
  'scripts and workbooks are read in the window, and the log tells why one could not be',
  async () => {
    const folder = temporaryFolder();
    const desktop = new Desktop(folder, await startDisplay());
    const { page } = await desktop.open();
    await choose(page, '모델', 'DDL 가져오기');
    await page.getByLabel('SQL DDL').fill('CREATE TABLE 주문 (번호 INT PRIMARY KEY);');
    await page.getByRole('button', { name: '가져오기 (1개 테이블)' }).waitFor();
    await page.getByRole('button', { name: '취소' }).click();

    const damaged = join(folder, 'damaged.xlsx');
    // Real workbooks are ZIP archives and begin with `PK` too, so the first two letters do not
    // give this file away.
    writeFileSync(damaged, 'PK no workbook');
    await choose(page, '모델', '엑셀 가져오기');
    await pickFile(page, damaged, () => page.getByRole('button', { name: '선택', exact: true }).click());
    await page.getByText('엑셀 파일이 아니거나 손상된 파일입니다.').waitFor();
    await expect.poll(() => desktop.log()).toMatch(/\[Worker\] readModels: .*Error: /);
  },
);
