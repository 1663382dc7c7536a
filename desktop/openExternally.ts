import { spawn } from 'node:child_process';

const OPENERS: Partial<Record<NodeJS.Platform, [command: string, ...args: string[]]>> = {
  darwin: ['open'],
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
};

/** The address as the system's own browser may be given it, or undefined when it must not be opened. */
export function externalAddress(address: unknown): string | undefined {
  if (typeof address !== 'string' || !URL.canParse(address)) return undefined;
  const url = new URL(address);
  return ['http:', 'https:', 'mailto:'].includes(url.protocol) ? url.href : undefined;
}

/** Opens a web or mail address in the program the user has chosen for it. */
export function openExternally(address: string, onFailure: (error: Error) => void): void {
  const [command, ...args] = OPENERS[process.platform] ?? ['xdg-open'];
  run(command, [...args, address], onFailure);
}

function run(command: string, args: string[], onFailure: (error: Error) => void): void {
  const opener = spawn(command, args, { stdio: 'ignore', detached: true });
  opener.on('error', onFailure);
  opener.unref();
}

/** An address that is back so soon would come again and again: the user's own browser is this very window's. */
const SHORTEST_RETURN_MS = 10_000;
const passedOn = new Set<string>();

/**
 * macOS takes all windows of one program for one, and gives Kestrova's the links of other programs. Started once more,
 * `browser` opens them in the user's own window.
 */
export function passOn(request: string, browser: string, onFailure: (error: Error) => void): void {
  const address = externalAddress(request);
  const app = /^.*?\.app(?=\/Contents\/MacOS\/)/.exec(browser)?.[0];
  if (process.platform !== 'darwin' || !address || !app || passedOn.has(address)) return;
  passedOn.add(address);
  setTimeout(() => passedOn.delete(address), SHORTEST_RETURN_MS);
  run('open', ['-n', '-a', app, '--args', address], onFailure);
}
