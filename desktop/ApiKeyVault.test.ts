/*
 * Plays restarts of the host over real temporary folders, with the keyring replaced by a function
 * that fails or gives a fixed secret. Each `start` makes a new vault that shares only the folder
 * and the keyring function with the one before, so what it loads must have come from disk. The
 * last cases leave the vault out and run small scripts through `askKeyring` directly.
 */
import { randomBytes } from 'node:crypto';
import { readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../test/temporaryFolder';
import { ApiKeyVault } from './ApiKeyVault';
import { askKeyring } from './findSecret';
import { Logger } from './Logger';

const keyOf = (name: string, isPermanent: boolean) => ({
  name: `tw_api_key_${name}`,
  key: `sk-${name}-0123456789`,
  savedAt: '2026-12-01T00:00:00.000Z',
  nickname: name,
  isPermanent,
});
const deepseek = keyOf('deepseek', true);
const openai = keyOf('openai', false);

const noKeyring = (): Promise<Buffer> => Promise.reject(new Error('no keyring'));
const secret = randomBytes(32);

/** The host's vault after one more start. */
const start = (folder: string, keyring = noKeyring) =>
  new ApiKeyVault({ folder, logger: new Logger(join(folder, 'logs')), askKeyring: keyring });

test.each([
  { where: 'in a file of its own', keyring: noKeyring, files: ['api-keys', 'api-keys.secret'] },
  { where: 'in the keyring', keyring: async () => secret, files: ['api-keys'] },
])('permanent keys outlive the window, their secret lying $where', async ({ keyring, files }) => {
  const folder = temporaryFolder();
  const vault = start(folder, keyring);
  // Both changes begin without waiting for each other; the vault's queue keeps the second from
  // overwriting the first.
  await Promise.all([
    vault.change({ forget: [], keep: deepseek }),
    vault.change({ forget: [], keep: openai }),
  ]);
  expect(await vault.load()).toEqual([deepseek, openai]);
  expect(await start(folder, keyring).load()).toEqual([deepseek]);

  // The exact list also shows that no `api-keys.new` draft is left behind.
  expect(readdirSync(folder).filter((name) => name !== 'logs')).toEqual(files);
  for (const name of files) {
    expect(statSync(join(folder, name)).mode & 0o777).toBe(0o600);
    expect(readFileSync(join(folder, name), 'utf8')).not.toContain('sk-');
  }

  // The same name replaces the stored key: the permanent list shrinks from one to none, which
  // alone makes the vault write the file again.
  await vault.change({ forget: [], keep: { ...deepseek, isPermanent: false } });
  expect(await start(folder, keyring).load()).toEqual([]);
  await vault.change({ forget: 'all' });
  expect(await vault.load()).toEqual([]);
});

test('a file that cannot be opened counts as empty, and stays when new keys are written', async () => {
  const folder = temporaryFolder();
  await start(folder, async () => secret).change({ forget: [], keep: deepseek });
  const locked = readFileSync(join(folder, 'api-keys'), 'utf8');

  // The file names the keyring as the place of its secret, and this vault's keyring fails.
  const vault = start(folder);
  expect(await vault.load()).toEqual([]);
  // A key for the window changes nothing permanent, so the unreadable file isn't even moved.
  await vault.change({ forget: [], keep: openai });
  expect(readFileSync(join(folder, 'api-keys'), 'utf8')).toBe(locked);
  // A permanent key needs a new file, so the old one is renamed first.
  await vault.change({ forget: [], keep: keyOf('google', true) });
  expect(readFileSync(join(folder, 'api-keys.unreadable'), 'utf8')).toBe(locked);

  await vault.change({ forget: 'all' });
  expect(readdirSync(folder)).not.toContain('api-keys.unreadable');
});

test.each([
  { what: 'never answers', script: 'setInterval(() => {}, 1000)' },
  { what: 'is not installed', script: 'await import("no-such-package")' },
  { what: 'answers nonsense', script: 'console.log("?")' },
])('a keyring that $what is given up', async ({ script }) => {
  const path = join(temporaryFolder(), 'keyring.mjs');
  writeFileSync(path, script);
  await expect(askKeyring(path, 1000)).rejects.toThrow('The keyring gives no secret');
});
