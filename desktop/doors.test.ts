/*
 * Checks the two ways out of the page: which addresses externalAddress lets the system open, and
 * which paths readPageFile answers from the page's folder. Both answer undefined for what they
 * refuse.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../test/temporaryFolder';
import { externalAddress } from './openExternally';
import { readPageFile } from './readPageFile.mjs';

test.each([
  { address: 'https://example.com/가?a=1', opened: 'https://example.com/%EA%B0%80?a=1' },
  { address: 'mailto:kim@example.com', opened: 'mailto:kim@example.com' },
  { address: 'file:///etc/passwd', opened: undefined },
  { address: 'javascript:alert(1)', opened: undefined },
  { address: '--help', opened: undefined },
  { address: { href: 'https://example.com' }, opened: undefined },
])('the link $address is opened as $opened', ({ address, opened }) => {
  expect(externalAddress(address)).toBe(opened);
});

// "page-2" begins like "page", so comparing the mere beginnings of paths would let it through.
// "/img" is a folder, and "/%" can't be decoded, which must give undefined and not a rejection.
test.each([
  { path: '/', text: 'start' },
  { path: '/img/%EA%B0%80.svg', text: 'picture' },
  { path: '/../secret.txt', text: undefined },
  { path: '/..%2fsecret.txt', text: undefined },
  { path: '/..%2fpage-2/secret.txt', text: undefined },
  { path: '/img', text: undefined },
  { path: '/%', text: undefined },
])('the page reads $path as $text', async ({ path, text }) => {
  const folder = temporaryFolder();
  mkdirSync(join(folder, 'page/img'), { recursive: true });
  mkdirSync(join(folder, 'page-2'));
  writeFileSync(join(folder, 'page/index.html'), 'start');
  writeFileSync(join(folder, 'page/img/가.svg'), 'picture');
  // Both secrets exist, so a path that led out of "page" would return their text and fail the
  // test.
  writeFileSync(join(folder, 'secret.txt'), 'secret');
  writeFileSync(join(folder, 'page-2/secret.txt'), 'secret');

  const file = await readPageFile(join(folder, 'page'), path);
  expect(file?.content.toString()).toBe(text);
});
