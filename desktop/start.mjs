import { spawnSync } from 'node:child_process';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmdirSync,
  rmSync,
  statSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { findBrowser } from './findBrowser.mjs';

const ROOT = fileURLToPath(new URL('..', import.meta.url));
const SETTINGS = ['package.json', 'index.html', 'vite.config.ts'];
const BUILDS = [
  { result: 'build/page/index.html', sources: ['src', 'public', ...SETTINGS], config: 'vite.config.ts' },
  {
    result: 'build/host/main.js',
    sources: ['desktop', 'src/core/host', 'package.json'],
    config: 'desktop/vite.config.ts',
  },
];

const [major, minor] = process.versions.node.split('.').map(Number);
if (major < 20 || major === 21 || (major === 20 && minor < 19) || (major === 22 && minor < 12)) {
  fail(
    `Kestrova에는 Node.js 20.19 또는 22.12 이상이 필요합니다. 설치된 버전: ${process.versions.node}\n` +
      'Node.js를 업데이트한 다음 "npm ci"로 패키지를 다시 설치하세요.',
  );
}

const browser = findBrowser();
if (!browser || !existsSync(browser)) {
  fail(
    browser
      ? `브라우저를 찾을 수 없습니다: ${browser}\nKESTROVA_BROWSER에 지정한 경로를 확인하세요.`
      : 'Chromium 계열 브라우저(Chrome, Chromium, Edge 등)를 찾을 수 없습니다.\n' +
          '브라우저를 설치하거나 환경 변수 KESTROVA_BROWSER에 실행 파일의 경로를 지정하세요.',
  );
}

/** An update must not turn a viewer's copy into another edition. */
const env = { ...readSettings(), ...process.env };

for (const { result, sources, config } of BUILDS) {
  if (isFresh(result, sources)) continue;
  if (isLocked(join(ROOT, dirname(result)))) {
    fail(
      `설치하거나 업데이트한 뒤에는 이 폴더에 쓸 수 있는 관리자가 먼저 "npm start"를 한 번 실행해야 합니다: ${ROOT}`,
    );
  }
  const vite = join(ROOT, 'node_modules/vite/bin/vite.js');
  if (!existsSync(vite)) fail('필요한 패키지가 없습니다. 먼저 "npm ci"를 실행하세요.');
  const options = ['build', '--config', config, '--logLevel', 'warn'];
  console.log(`빌드 중: ${config}`);
  if (spawnSync(process.execPath, [vite, ...options], { cwd: ROOT, env, stdio: 'inherit' }).status !== 0) {
    // On a full disk half a result is left, which would count as built from then on.
    if (isFresh(result, sources)) rmSync(join(ROOT, result));
    fail('빌드하지 못했습니다.');
  }
}

const { startHost } = await import('../build/host/main.js');
await startHost({ root: ROOT, browser }).catch((error) => fail(error.message));

function fail(message) {
  console.error(message);
  process.exit(1);
}

/** The settings of the last build. Without one, or with half of one, a build has none of its own. */
function readSettings() {
  try {
    return JSON.parse(readFileSync(join(ROOT, 'build/page-settings.json'), 'utf8'));
  } catch {
    return {};
  }
}

/** Whether the user may not write there. Only trying tells: Windows doesn't answer for the rights of a folder. */
function isLocked(folder) {
  try {
    mkdirSync(folder, { recursive: true });
    rmdirSync(mkdtempSync(join(folder, 'try-')));
    return false;
  } catch ({ code }) {
    return ['EACCES', 'EPERM', 'EROFS'].includes(code);
  }
}

function isFresh(result, sources) {
  const path = join(ROOT, result);
  return (
    existsSync(path) &&
    Math.max(...sources.map((name) => lastChange(join(ROOT, name)))) < statSync(path).mtimeMs
  );
}

/** A folder's own time changes when a file in it is added or removed. */
function lastChange(path) {
  if (!existsSync(path)) return 0;
  const { mtimeMs } = statSync(path);
  if (!statSync(path).isDirectory()) return mtimeMs;
  return Math.max(mtimeMs, ...readdirSync(path).map((name) => lastChange(join(path, name))));
}
