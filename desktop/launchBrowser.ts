import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { readlink, rm } from 'node:fs/promises';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import type { Readable, Writable } from 'node:stream';
import { BrowserConnection } from './BrowserConnection';
import type { WindowOptions } from './DesktopShell';
import { isAnswered } from './singleInstance';

/** From its start to its first window, also on a slow computer. */
const LONGEST_START_MS = 120_000;

const FIRST_PREFERENCES = {
  download: { prompt_for_download: true },
  download_bubble: { partial_view_enabled: false },
  translate: { enabled: false },
  credentials_enable_service: false,
};

const SILENT =
  '브라우저가 응답하지 않습니다. 회사 정책으로 브라우저의 개발자 도구나 원격 디버깅이 금지되어 있을 수 있습니다.';

export interface LaunchOptions {
  browser: string;
  /** The browser's own data: it stays between starts and holds the user's open models. */
  profile: string;
  /** The development server whose page is shown in place of the built one. */
  devServer?: string;
}

/** How a process ended: by itself with a code, or by a signal. The other one is null. */
export interface ProcessEnd {
  code: number | null;
  signal: NodeJS.Signals | null;
}

export interface RunningBrowser {
  connection: BrowserConnection;
  /** The connection closes a moment before the browser has written its last file. */
  ended: Promise<ProcessEnd>;
  /** What it last complained about, once it has ended. */
  lastError: Promise<string>;
}

/** Starts the browser with one blank window. One that cannot start closes the connection again. */
export async function launchBrowser(
  { browser, profile, devServer }: LaunchOptions,
  { title, width, height, heapMb }: WindowOptions,
): Promise<RunningBrowser> {
  writeFirstPreferences(profile);
  await removeStaleLock(profile);
  const child = spawn(
    browser,
    [
      `--user-data-dir=${profile}`,
      '--no-first-run',
      '--no-default-browser-check',
      '--hide-crash-restore-bubble',
      // On a nearly full disk the browser would delete what its pages have stored.
      '--unlimited-storage',
      // A minimised window goes on with its work.
      '--disable-background-timer-throttling',
      '--remote-debugging-pipe',
      // From an administrator's terminal on Windows the browser would start itself anew, without the pipes.
      '--do-not-de-elevate',
      `--window-size=${width},${height}`,
      `--js-flags=--max-old-space-size=${heapMb}`,
      // The browser's sandbox refuses to work for the system's administrator.
      ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
      ...(devServer ? ['--auto-open-devtools-for-tabs'] : []),
      `--app=${blankPage(title)}`,
    ],
    {
      // Ctrl+C in the terminal is for the host alone: the browser would end before the page has saved its last edits.
      // Windows sends it to no program with windows.
      detached: process.platform !== 'win32',
      env: withKoreanPaths(process.env),
      stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
    },
  );
  const connection = new BrowserConnection(child.stdio[3] as Writable, child.stdio[4] as Readable);
  let isSilent = false;
  const patience = setTimeout(() => {
    isSilent = true;
    child.kill();
  }, LONGEST_START_MS);
  connection.once('Target.attachedToTarget', () => clearTimeout(patience));
  return {
    connection,
    ended: new Promise((resolve) => child.once('exit', (code, signal) => resolve({ code, signal }))),
    lastError: lastErrorOf(child).then((text) => (isSilent ? SILENT : text)),
  };
}

/** On Linux without a language set, the browser stores nothing in a folder whose path has Korean letters. */
function withKoreanPaths(env: NodeJS.ProcessEnv): NodeJS.ProcessEnv {
  const isKnown = /utf-?8/i.test(env.LC_ALL || env.LC_CTYPE || env.LANG || '');
  return isKnown || process.platform !== 'linux' ? env : { ...env, LC_ALL: 'C.UTF-8' };
}

async function lastErrorOf(child: ChildProcess): Promise<string> {
  let last = '';
  child.on('error', (error) => {
    last = error.message;
  });
  if (!child.stderr) return last;
  for await (const line of createInterface(child.stderr)) {
    // "[process:thread:…] text": what its helpers write is of no interest.
    const [, process, thread, text] = /^\[(\d+):(\d+):[^\]]*\] (.*)/.exec(line) ?? [];
    if (!text) last = line;
    else if (process === String(child.pid) && thread === process) last = text;
  }
  return last;
}

/**
 * A crash leaves the browser's lock behind. It removes its own, but takes one from before the computer was renamed
 * for that of another computer.
 */
async function removeStaleLock(profile: string): Promise<void> {
  const lock = join(profile, 'SingletonLock');
  // The lock is a link to "computer-process", a path that never exists.
  const owner = await readlink(lock).catch(() => '');
  if (!owner || owner.startsWith(`${hostname()}-`) || (await isAnswered(join(profile, 'SingletonSocket'))))
    return;
  await rm(lock);
}

export function blankPage(title: string): string {
  const page = `<title>${title}</title><body bgcolor="white">`;
  return `data:text/html;charset=utf-8,${encodeURIComponent(page)}`;
}

function writeFirstPreferences(profile: string): void {
  const folder = join(profile, 'Default');
  const path = join(folder, 'Preferences');
  if (existsSync(path)) return;
  try {
    mkdirSync(folder, { recursive: true });
    writeFileSync(path, JSON.stringify(FIRST_PREFERENCES));
  } catch (error) {
    // Half a file would count as written at the next start.
    if (existsSync(path)) rmSync(path);
    throw new Error(`데이터 폴더에 쓸 수 없습니다: ${folder}`, { cause: error });
  }
}
