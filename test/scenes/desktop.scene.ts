import { once } from 'node:events';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../temporaryFolder';
import { Desktop, startDisplay } from './startDesktop';

const TITLE = 'Kestrova(beta,프리웨어)';

test.skipIf(process.platform !== 'linux')(
  'one window opens, keeps to its page, saves files and logs what goes wrong',
  async () => {
    const desktop = new Desktop(temporaryFolder(), await startDisplay());
    const configPath = join(desktop.dataFolder, 'user-config.json');
    mkdirSync(desktop.dataFolder);
    writeFileSync(configPath, '{kaputt');

    const first = desktop.start();
    await expect.poll(() => desktop.log(), { timeout: 60_000 }).toContain('[INFO] 힙 한도: 설정 4096 MB');
    expect(desktop.log()).toContain('[WARN] 사용자 설정 로드 실패');
    expect(readFileSync(configPath, 'utf8')).toBe('{kaputt');

    const page = await desktop.page();
    await page.evaluate(() => {
      document.title = 'another title';
      setTimeout(() => {
        throw new Error('시험');
      });
    });
    await expect.poll(() => desktop.log()).toMatch(/\[ERROR\] \[Renderer\] .*시험\n {2}Error: 시험\n {4}at /);
    expect(await page.title()).toBe(TITLE);

    const kept = await page.evaluate(() => {
      const field = document.body.appendChild(document.createElement('input'));
      const text = document.body.appendChild(document.createElement('p'));
      text.textContent = '고객';
      const reaches = (target: Element, type: string, code?: string, held = 'ctrlKey') =>
        target.dispatchEvent(
          code
            ? new KeyboardEvent(type, { code, [held]: true, bubbles: true, cancelable: true })
            : new MouseEvent(type, { bubbles: true, cancelable: true }),
        );
      const before = reaches(text, 'contextmenu');
      getSelection()?.selectAllChildren(text);
      const menus = [before, reaches(text, 'contextmenu'), reaches(field, 'contextmenu')];
      const keys = ['KeyF', 'KeyP', 'F7', 'KeyC'].map((code) => reaches(field, 'keydown', code));
      keys.push(reaches(field, 'keydown', 'Escape', 'shiftKey'));
      return { menus, keys };
    });
    expect(kept).toEqual({ menus: [false, true, true], keys: [false, false, false, true, false] });

    const address = page.url();
    await page.evaluate(() => {
      location.href = 'https://example.invalid/';
    });
    const answer = await page.evaluate(() =>
      globalThis.desktopBridge?.exportExcel({
        defaultPath: '고객.xlsx',
        buffer: new Uint8Array([80, 75, 0, 255]),
      }),
    );
    expect(page.url()).toBe(address);
    expect(answer?.success && [...readFileSync(answer.filePath)]).toEqual([80, 75, 0, 255]);

    const session = await page.context().newCDPSession(page);
    const { windowId } = await session.send('Browser.getWindowForTarget');
    const windowState = async () =>
      (await session.send('Browser.getWindowBounds', { windowId })).bounds.windowState;
    await session.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'minimized' } });
    await expect.poll(windowState).toBe('minimized');
    const [exitCode] = await once(desktop.start(), 'exit');
    expect(exitCode).toBe(0);
    await expect.poll(windowState).toBe('normal');
    expect(page.context().pages()).toHaveLength(1);

    await page.close();
    if (first.exitCode === null) await once(first, 'exit');
    expect(first.exitCode).toBe(0);
  },
);
