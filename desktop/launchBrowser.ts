import { spawn } from 'node:child_process';
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { BrowserConnection } from './BrowserConnection';
import type { WindowOptions } from './DesktopShell';

const FIRST_PREFERENCES = {
  download: { prompt_for_download: true },
  download_bubble: { partial_view_enabled: false },
  translate: { enabled: false },
  credentials_enable_service: false,
};

export interface LaunchOptions {
  browser: string;
  /** The browser's own data: it stays between starts and holds the user's open models. */
  profile: string;
  /** The development server whose page is shown in place of the built one. */
  devServer?: string;
}

/** Starts the browser with one blank window. One that cannot start closes the connection again. */
export function launchBrowser(
  { browser, profile, devServer }: LaunchOptions,
  { title, width, height, heapMb }: WindowOptions,
): BrowserConnection {
  writeFirstPreferences(profile);
  const child = spawn(
    browser,
    [
      `--user-data-dir=${profile}`,
      '--no-first-run',
      '--no-default-browser-check',
      '--hide-crash-restore-bubble',
      '--remote-debugging-pipe',
      `--window-size=${width},${height}`,
      `--js-flags=--max-old-space-size=${heapMb}`,
      // The browser's sandbox refuses to work for the system's administrator.
      ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
      ...(devServer ? ['--auto-open-devtools-for-tabs'] : []),
      `--app=${blankPage(title)}`,
    ],
    { stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'] },
  );
  child.on('error', () => {});
  return new BrowserConnection(child.stdio[3] as Writable, child.stdio[4] as Readable);
}

export function blankPage(title: string): string {
  const page = `<title>${title}</title><body bgcolor="white">`;
  return `data:text/html;charset=utf-8,${encodeURIComponent(page)}`;
}

function writeFirstPreferences(profile: string): void {
  const folder = join(profile, 'Default');
  const path = join(folder, 'Preferences');
  if (existsSync(path)) return;
  mkdirSync(folder, { recursive: true });
  writeFileSync(path, JSON.stringify(FIRST_PREFERENCES));
}
