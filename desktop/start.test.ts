/*
 * Runs a copy of the start script as its own process in a temporary root, where a stub in vite's
 * place prints a word and exits with 1. The first start shows what becomes of the old page, the
 * second that the build is tried again.
 */
import { spawnSync } from 'node:child_process';
import { copyFileSync, existsSync, mkdirSync, utimesSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../test/temporaryFolder';

const PAGE = 'build/page/index.html';

test.each([
  { reason: 'a full disk', build: `require('node:fs').writeFileSync('${PAGE}', '');`, isKept: false },
  { reason: 'a mistake in the code', build: '', isKept: true },
])('a build that failed for $reason is tried again; the old page is kept: $isKept', ({ build, isKept }) => {
  const root = temporaryFolder();
  const pathOf = (name: string) => {
    mkdirSync(dirname(join(root, name)), { recursive: true });
    return join(root, name);
  };
  for (const name of ['desktop/start.mjs', 'desktop/findBrowser.mjs']) copyFileSync(name, pathOf(name));
  writeFileSync(pathOf('src/index.ts'), '');
  writeFileSync(pathOf(PAGE), 'old');
  // Dated 1970, the page is older than its sources, so the script builds instead of skipping it.
  utimesSync(pathOf(PAGE), 0, 0);
  writeFileSync(pathOf('node_modules/vite/bin/vite.js'), `${build} console.log('tried'); process.exit(1);`);

  // Node's own path passes as the browser because the file exists; the failed build ends the
  // script before the host starts.
  const start = () =>
    spawnSync(process.execPath, [pathOf('desktop/start.mjs')], {
      env: { ...process.env, KESTROVA_BROWSER: process.execPath },
      encoding: 'utf8',
    });
  start();
  expect(existsSync(pathOf(PAGE))).toBe(isKept);
  expect(start().stdout).toContain('tried');
});
