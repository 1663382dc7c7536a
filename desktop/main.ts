/*
 * Starts the desktop host and keeps it running until its window closes. The data folder is checked
 * first, because the log, the settings, the browser profile and the single-instance claim depend
 * on it. The shell and its channels are set up next, and a process that is not the first one in
 * the folder exits before it opens a window. From then on events drive the program: the shell
 * reports its closing and links to pass on, and signals ask it to close.
 */
import { accessSync, constants, mkdirSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { version } from '../package.json';
import { ApiKeyVault } from './ApiKeyVault';
import { BrowserShell } from './BrowserShell';
import { registerChannels } from './channels';
import type { DesktopShell } from './DesktopShell';
import { askKeyring } from './findSecret';
import { Logger } from './Logger';
import { showWindow } from './mainWindow';
import { passOn } from './openExternally';
import { becomeFirstInstance } from './singleInstance';
import { loadUserConfig } from './userConfig';
import { WorkFiles } from './WorkFiles';

const DEV_SERVER = 'http://127.0.0.1:5173';
const ORDERLY_END_MS = 10_000;

/** Starts the application whose files lie in `root`, in a window of `browser`. */
export async function startHost({ root, browser }: { root: string; browser: string }): Promise<void> {
  const isDev = process.env.NODE_ENV === 'development' || process.argv.includes('--dev');
  const dataFolder = userDataFolder();
  checkStart(dataFolder);
  const logger = new Logger(join(dataFolder, 'logs'));
  const configPath = join(dataFolder, 'user-config.json');
  const config = loadUserConfig(configPath, logger);

  // With these two listeners a stray error is logged and the host runs on, where Node would
  // otherwise end the process.
  process.on('uncaughtException', (error) => logger.error('Main process uncaughtException', error));
  process.on('unhandledRejection', (reason) => {
    const error = reason instanceof Error ? reason : new Error(String(reason));
    logger.error('Main process unhandledRejection', error);
  });

  const shell = new BrowserShell({
    browser,
    profile: join(dataFolder, 'browser'),
    pageFolder: join(root, 'build/page'),
    devServer: isDev ? DEV_SERVER : undefined,
    gateway: process.env.KESTROVA_GATEWAY,
  });
  // The same folder as the shell's profile above: change both together.
  const workFiles = new WorkFiles(join(dataFolder, 'browser'), dataFolder, logger);
  const keyring = join(root, 'desktop/keyring.mjs');
  registerChannels({
    shell,
    logger,
    sampleFolder: join(root, 'resources/samples'),
    apiKeys: new ApiKeyVault({ folder: dataFolder, logger, askKeyring: () => askKeyring(keyring) }),
    workFiles,
  });

  // Must come before showWindow, as two processes would otherwise work on one profile. The
  // callback runs in the first process when another one starts, and brings its window forward.
  if (!(await becomeFirstInstance(dataFolder, () => void shell.focus().catch(() => {})))) {
    logger.info('이미 실행 중이므로 열려 있는 창을 앞으로 가져옵니다.');
    process.exit(0);
  }
  logger.info(`Kestrova ${version} 시작`);
  shell.on('closed', ({ isComplete }) => {
    try {
      // Stored work is kept for the next start only after a complete close. The exit stands in
      // finally, so the host ends even when keeping the work throws.
      if (isComplete) workFiles.keepForNextStart();
    } finally {
      process.exit(0);
    }
  });
  shell.on('address', (address) =>
    passOn(address, browser, (error) => logger.warn(`링크 열기 실패: ${address}`, error)),
  );
  closeOnSignals(shell);
  await showWindow(shell, logger, {
    heapMb: config.memory.maxOldSpaceSize,
    configPath,
    // Runs before each opening, also when the window is opened again after it vanished.
    prepare: () => workFiles.prepare(),
  });
}

/**
 * The page saves what is new when its window closes; ending the host at once would take that moment away. One Ctrl+C
 * can arrive twice, from the terminal and from npm: only a much later signal says that the browser hangs.
 */
function closeOnSignals(shell: DesktopShell): void {
  // Shared by all three signals. After a first one at 0 s, another at 0.2 s is ignored, and one at
  // 12 s ends the host with code 1.
  let firstAt: number | undefined;
  const close = () => {
    if (firstAt === undefined) {
      firstAt = performance.now();
      shell.close().catch(() => process.exit(1));
    } else if (performance.now() - firstAt >= ORDERLY_END_MS) process.exit(1);
  };
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, close);
}

/** Fails with a sentence for the user when nothing could come of a start. */
function checkStart(dataFolder: string): void {
  try {
    mkdirSync(dataFolder, { recursive: true });
    // mkdirSync succeeds on a folder that already exists, even a read-only one, so writing is
    // checked separately.
    accessSync(dataFolder, constants.W_OK);
  } catch {
    throw new Error(`데이터 폴더에 쓸 수 없습니다: ${dataFolder}`);
  }
  const { DISPLAY, WAYLAND_DISPLAY } = process.env;
  if (process.platform === 'linux' && !DISPLAY && !WAYLAND_DISPLAY) {
    throw new Error('창을 열 화면이 없습니다. 데스크톱 환경의 터미널에서 시작하세요.');
  }
}

function userDataFolder(): string {
  const home = homedir();
  if (process.platform === 'win32') {
    return join(process.env.APPDATA ?? join(home, 'AppData/Roaming'), 'Kestrova');
  }
  if (process.platform === 'darwin') return join(home, 'Library/Application Support/Kestrova');
  // An empty XDG_CONFIG_HOME counts as unset; joined as it is, it would give a path relative to
  // the working directory.
  return join(process.env.XDG_CONFIG_HOME || join(home, '.config'), 'Kestrova');
}
