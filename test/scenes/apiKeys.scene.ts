/*
 * Starts the real desktop program twice on one data folder, to see which API keys outlive a reload
 * and which outlive the program. The keys go in and out through the bridge of the page; afterwards
 * the stored files are examined from outside.
 */
import { once } from 'node:events';
import { readdirSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../temporaryFolder';
import { Desktop, startDisplay } from './startDesktop';

/**
 * All keys contain "geheim", the word by which the files are searched at the end.
 */
const keyFor = (provider: string, isPermanent: boolean) => ({
  name: `tw_api_key_${provider}`,
  key: `sk-${provider}-geheim-0123456789`,
  savedAt: new Date().toISOString(),
  nickname: provider,
  isPermanent,
});

test.skipIf(process.platform !== 'linux')(
  'a key for the window survives a reload and ends with the window; nobody can read any key',
  async () => {
    const desktop = new Desktop(temporaryFolder(), await startDisplay());
    const open = async () => {
      // The log may still hold the line of an earlier start, so only a later occurrence proves
      // that this start got so far. Before the first one the position is -1.
      const lastStart = desktop.log().lastIndexOf('힙 한도');
      const program = desktop.start();
      await expect
        .poll(() => desktop.log().lastIndexOf('힙 한도'), { timeout: 60_000 })
        .toBeGreaterThan(lastStart);
      return { program, page: await desktop.page() };
    };
    const load = () => globalThis.desktopBridge?.loadApiKeys();
    const keys = [keyFor('openai', true), keyFor('deepseek', false)];

    const { program, page } = await open();
    for (const keep of keys) {
      const isKept = await page.evaluate(
        (key) => globalThis.desktopBridge?.changeApiKeys({ forget: [], keep: key }),
        keep,
      );
      expect(isKept).toBe(true);
    }
    await page.reload();
    expect(await page.evaluate(load)).toEqual(keys);
    await page.close();
    // A program that has already ended sends no further exit event, and waiting for it would hang.
    if (program.exitCode === null) await once(program, 'exit');

    const second = await open();
    expect(await second.page.evaluate(load)).toEqual([keys[0]]);
    // The mask leaves only the permission bits: the owner may read and write, others nothing.
    expect(statSync(join(desktop.dataFolder, 'api-keys')).mode & 0o777).toBe(0o600);
    const files = readdirSync(desktop.dataFolder, { recursive: true, withFileTypes: true });
    const readable = files
      .filter((file) => file.isFile())
      .filter((file) => readFileSync(join(file.parentPath, file.name)).includes('geheim'));
    expect(readable.map(({ name }) => name)).toEqual([]);
  },
);
