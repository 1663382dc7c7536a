import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { chmodSync, existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright';
import { expect, onTestFinished } from 'vitest';
import { findBrowser } from '../../desktop/findBrowser.mjs';

/** A display of its own, so that no window disturbs whoever runs the tests. */
export async function startDisplay(): Promise<string> {
  const xvfb = spawn('Xvfb', ['-displayfd', '1', '-screen', '0', '1600x1000x24'], {
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  onTestFinished(() => void xvfb.kill());
  const [number] = await once(xvfb.stdout, 'data');
  const display = `:${String(number).trim()}`;
  // Only a window manager can minimise a window and bring it to the front.
  const manager = spawn('openbox', { env: { ...process.env, DISPLAY: display }, stdio: 'ignore' });
  onTestFinished(() => void manager.kill());
  return display;
}

export const LARGEST_FILE_MB = 64;

/** The application as the user starts it, with all its data in `home`. */
export class Desktop {
  readonly dataFolder: string;
  private readonly env: NodeJS.ProcessEnv;

  constructor(home: string, display: string) {
    this.dataFolder = join(home, 'Kestrova');
    const browser = join(home, 'browser.sh');
    const script = [
      '#!/bin/sh',
      // Larger files fail to be written, as if the disk were full.
      "trap '' XFSZ",
      `ulimit -f ${LARGEST_FILE_MB * 2048}`,
      // The tests look into the window through a second door that users don't have.
      `exec "${findBrowser()}" --remote-debugging-port=0 "$@"`,
    ];
    writeFileSync(browser, script.join('\n'));
    chmodSync(browser, 0o755);
    this.env = {
      ...process.env,
      NODE_ENV: '',
      HOME: home,
      XDG_CONFIG_HOME: home,
      DISPLAY: display,
      // The keys of the save dialog follow its language.
      LC_ALL: 'C.UTF-8',
      LANGUAGE: 'en',
      KESTROVA_BROWSER: browser,
      // The keyring of whoever runs the tests is none of their business.
      DBUS_SESSION_BUS_ADDRESS: 'unix:path=/dev/null',
    };
  }

  /** What a start that fails leaves in the terminal, and its exit code. */
  async fail(env: NodeJS.ProcessEnv): Promise<{ code: number; text: string }> {
    const program = spawn(process.execPath, ['desktop/start.mjs'], { env: { ...this.env, ...env } });
    let text = '';
    for (const stream of [program.stdout, program.stderr]) stream.on('data', (part) => (text += part));
    const [code] = await once(program, 'close');
    return { code, text };
  }

  start(env: NodeJS.ProcessEnv = {}): ChildProcess {
    const program = spawn(process.execPath, ['desktop/start.mjs'], {
      env: { ...this.env, ...env },
      stdio: 'ignore',
      // With a process group of its own, as in a terminal.
      detached: true,
    });
    onTestFinished(async () => {
      if (program.exitCode !== null || !program.kill()) return;
      await once(program, 'close');
    });
    return program;
  }

  /** Starts the application and waits until its diagram stands. */
  async open(env?: NodeJS.ProcessEnv): Promise<{ program: ChildProcess; page: Page }> {
    const program = this.start(env);
    return { program, page: await this.diagram() };
  }

  /** The page, once its diagram stands. */
  async diagram(): Promise<Page> {
    const countNodes = async () => (await this.page()).locator('.react-flow__node').count();
    await expect.poll(() => countNodes().catch(() => 0), { timeout: 60_000 }).toBeGreaterThan(0);
    return this.page();
  }

  log(): string {
    const path = join(this.dataFolder, 'logs', `app-${new Date().toISOString().slice(0, 10)}.log`);
    return existsSync(path) ? readFileSync(path, 'utf8') : '';
  }

  /** The page inside the open window. Without `hasDialogs`, files are saved without asking. */
  async page({ hasDialogs = false } = {}): Promise<Page> {
    const [port] = readFileSync(join(this.dataFolder, 'browser/DevToolsActivePort'), 'utf8').split('\n');
    const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
    onTestFinished(() => browser.close());
    if (hasDialogs) {
      const session = await browser.newBrowserCDPSession();
      await session.send('Browser.setDownloadBehavior', { behavior: 'default' });
    }
    const page = browser.contexts()[0]?.pages()[0];
    if (!page) throw new Error('The window has no page');
    return page;
  }
}
