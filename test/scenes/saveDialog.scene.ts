/*
 * Saves files through the real save dialog of the system and checks what becomes of an older file
 * when the save succeeds, is cancelled or fails. `page` asks for the file, `xdotool` answers the
 * dialog, and the content on disk decides.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../temporaryFolder';
import { Desktop, LARGEST_FILE_MB, startDisplay } from './startDesktop';

test.skipIf(process.platform !== 'linux')(
  'the save dialog replaces an older file only when the new one is written in full',
  async () => {
    const home = temporaryFolder();
    const display = await startDisplay();
    const desktop = new Desktop(home, display);
    mkdirSync(desktop.dataFolder);
    desktop.start();
    await expect.poll(() => desktop.log(), { timeout: 60_000 }).toContain('힙 한도');
    const page = await desktop.page({ hasDialogs: true });

    const xdotool = (...args: string[]) =>
      execFileSync('xdotool', args, { env: { ...process.env, DISPLAY: display }, encoding: 'utf8' });
    const activeWindow = () => xdotool('getactivewindow');
    // This is read before a dialog opens. Later, any other active window is taken for the dialog.
    const mainWindow = activeWindow();

    /** Answers the dialog with `key` when an older file has appeared under the suggested name. */
    async function save(name: string, key: string, length: number) {
      // The call ends only when the dialog is answered, so awaiting it here would block the scene
      // for good.
      const answer = page.evaluate(
        (file) =>
          globalThis.desktopBridge?.exportJson({
            defaultPath: file.name,
            content: 'x'.repeat(file.length),
          }),
        { name, length },
      );
      await expect.poll(activeWindow).not.toBe(mainWindow);
      const filePath = join(home, 'Downloads', name);
      writeFileSync(filePath, '지난 내용');
      // A window that has just opened may miss a key.
      const press = () => {
        // The key is sent only while the dialog is active, so that a repeated press does not land
        // in the main window.
        if (activeWindow() !== mainWindow) xdotool('key', key);
        return activeWindow();
      };
      await expect.poll(press, { interval: 500 }).toBe(mainWindow);
      return { answer: await answer, filePath, content: readFileSync(filePath, 'utf8') };
    }

    // Each `가` takes 3 bytes in UTF-8: 83 × 3 + 5 = 254, one below the 255 that Linux file systems
    // usually allow. A longer temporary name beside it would not fit.
    const longestName = `${'가'.repeat(83)}.json`;
    const saved = await save(longestName, 'alt+s', 3);
    expect(saved).toMatchObject({ answer: { success: true, filePath: saved.filePath }, content: 'xxx' });

    const canceled = { answer: { success: false, canceled: true }, content: '지난 내용' };
    expect(await save('주문.json', 'Escape', 3)).toMatchObject(canceled);

    const failed = { answer: { success: false, error: expect.any(String) }, content: '지난 내용' };
    // One megabyte above the limit for files makes the writing fail, and the old content must
    // still be whole.
    expect(await save('상품.json', 'alt+s', (LARGEST_FILE_MB + 1) * 1024 * 1024)).toMatchObject(failed);
  },
);
