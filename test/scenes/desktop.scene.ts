/*
 * Runs the desktop program as a real process on Linux and checks it from outside: through its log,
 * its files, its exit code and the page in its window. The first scene leads one instance through
 * damaged settings, an error in the page, blocked keys, a blocked address, a saved file and a
 * second start. Its steps share that page and process, so their order matters. The second scene
 * makes the program take the system for macOS and records which links it hands on to `open`.
 */
import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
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
    // This is broken JSON. The program has to warn about it, start all the same and leave the file
    // exactly as it is.
    writeFileSync(configPath, '{kaputt');

    const first = desktop.start();
    // Only this entry is waited for. The warning about the settings must be in the log by then, as
    // it is checked without a wait.
    await expect.poll(() => desktop.log(), { timeout: 60_000 }).toContain('[INFO] 힙 한도: 설정 4096 MB');
    expect(desktop.log()).toContain('[WARN] 사용자 설정 로드 실패');
    expect(readFileSync(configPath, 'utf8')).toBe('{kaputt');

    const page = await desktop.page();
    await page.evaluate(() => {
      document.title = 'another title';
      // Thrown from a timer, the error is an uncaught one of the page. Thrown directly, it would
      // only reject this `evaluate`.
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
      // `dispatchEvent` gives false when a listener has prevented the default, so true means that
      // the browser may act. Without `cancelable` the answer would be true in any case.
      const reaches = (target: Element, type: string, code?: string, held = 'ctrlKey') =>
        target.dispatchEvent(
          code
            ? new KeyboardEvent(type, { code, [held]: true, bubbles: true, cancelable: true })
            : new MouseEvent(type, { bubbles: true, cancelable: true }),
        );
      // This has to come before the selection: the menu is refused on plain text, but allowed on
      // selected text and in a field.
      const before = reaches(text, 'contextmenu');
      getSelection()?.selectAllChildren(text);
      const menus = [before, reaches(text, 'contextmenu'), reaches(field, 'contextmenu')];
      const keys = ['KeyF', 'KeyP', 'F7', 'KeyC'].map((code) => reaches(field, 'keydown', code));
      keys.push(reaches(field, 'keydown', 'Escape', 'shiftKey'));
      return { menus, keys };
    });
    // Ctrl+F, Ctrl+P, Ctrl+F7 and Shift+Escape are held back, while Ctrl+C still reaches the
    // browser.
    expect(kept).toEqual({ menus: [false, true, true], keys: [false, false, false, true, false] });

    const address = page.url();
    await page.evaluate(() => {
      location.href = 'https://example.invalid/';
    });
    // The call also shows that the page still works after the attempt to leave it. The byte 255
    // never occurs in UTF-8, so a detour through text would change the file.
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
    // A second start on the same data ends by itself with 0. It brings the minimized window back
    // instead of opening another.
    const [exitCode] = await once(desktop.start(), 'exit');
    expect(exitCode).toBe(0);
    await expect.poll(windowState).toBe('normal');
    expect(page.context().pages()).toHaveLength(1);

    await page.close();
    // The process may be gone already. Its `exit` event does not come twice, so waiting for it
    // then would never end.
    if (first.exitCode === null) await once(first, 'exit');
    expect(first.exitCode).toBe(0);
  },
);

test.skipIf(process.platform !== 'linux')(
  'on a Mac, a link of another program goes on to the own browser of the user, and once only',
  async () => {
    const home = temporaryFolder();
    const display = await startDisplay();
    const desktop = new Desktop(home, display);
    mkdirSync(join(home, 'Library'));
    symlinkSync(home, join(home, 'Library/Application Support'));
    const app = join(home, 'My Browser.app');
    const browser = join(app, 'Contents/MacOS/browser');
    mkdirSync(join(app, 'Contents/MacOS'), { recursive: true });
    // The link lies where an app bundle keeps its program. The path up to `.app` is what `open`
    // must get after `-a`.
    symlinkSync(join(home, 'browser.sh'), browser);
    const opened = join(home, 'opened');
    // This script takes the place of the `open` command, as `home` comes first in `PATH`. It
    // appends each argument on a line of its own.
    writeFileSync(join(home, 'open'), `#!/bin/sh\nprintf '%s\\n' "$@" >> "${opened}"`, { mode: 0o755 });
    // Node loads an `--import` module before the main program, so the changed platform is in place
    // when the program asks for it.
    const mac = `Object.defineProperty(process, 'platform', { value: 'darwin' })`;
    const { page } = await desktop.open({
      KESTROVA_BROWSER: browser,
      NODE_OPTIONS: `--import=data:text/javascript,${encodeURIComponent(mac)}`,
      PATH: `${home}${delimiter}${process.env.PATH}`,
    });

    /** As macOS does when the user clicks a link, or the icon of the browser. */
    const give = (...addresses: string[]) =>
      execFileSync(browser, ['--no-sandbox', `--user-data-dir=${desktop.dataFolder}/browser`, ...addresses], {
        env: { ...process.env, DISPLAY: display },
        stdio: 'ignore',
      });
    give();
    // `a` is given twice, but the record may hold it once: the expected text is that of `a`
    // followed by that of `b`. The call before, without an address, must leave no trace in it.
    for (const name of ['a', 'b', 'a']) give(`https://example.invalid/${name}`);
    const args = (name: string) => `-n\n-a\n${app}\n--args\nhttps://example.invalid/${name}\n`;
    await expect.poll(() => existsSync(opened) && readFileSync(opened, 'utf8')).toBe(args('a') + args('b'));
    await expect.poll(() => page.context().pages()).toHaveLength(1);
  },
);
