import { createHash } from 'node:crypto';
import { mkdirSync, rmdirSync, rmSync, statSync } from 'node:fs';
import { connect, createServer, type Server } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';

/** Longer socket paths are cut off by some systems. */
const MAX_SOCKET_PATH = 100;
/** A mutex this old was left behind by a process that was killed while it held it. */
const STALE_MUTEX_MS = 5000;

/**
 * Whether this process is the first one that works in `folder`. If not, the first one has been told;
 * its `onSecondStart` runs.
 */
export async function becomeFirstInstance(folder: string, onSecondStart: () => void): Promise<boolean> {
  const path = socketPath(folder);
  for (;;) {
    if (await listen(path, onSecondStart)) return true;
    if (await isAnswered(path)) return false;
    const isFirst = await replaceDeadSocket(path, onSecondStart);
    if (isFirst !== undefined) return isFirst;
    await wait(50);
  }
}

/** Only one process at a time may find a socket dead and remove it. Undefined: try again. */
async function replaceDeadSocket(path: string, onSecondStart: () => void): Promise<boolean | undefined> {
  const mutex = `${path}.lock`;
  try {
    mkdirSync(mutex);
  } catch {
    removeStaleMutex(mutex);
    return undefined;
  }
  try {
    if (await isAnswered(path)) return false;
    rmSync(path, { force: true });
    return (await listen(path, onSecondStart)) ? true : undefined;
  } finally {
    rmdirSync(mutex);
  }
}

function removeStaleMutex(mutex: string): void {
  try {
    // The clock may have been set back since.
    if (Math.abs(Date.now() - statSync(mutex).mtimeMs) > STALE_MUTEX_MS) rmdirSync(mutex);
  } catch {
    // Another process has just removed it.
  }
}

function socketPath(folder: string): string {
  const name = `kestrova-${createHash('sha256').update(folder).digest('hex').slice(0, 16)}`;
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`;
  const path = join(folder, 'instance.sock');
  if (Buffer.byteLength(path) <= MAX_SOCKET_PATH) return path;
  const short = join(tmpdir(), name);
  mkdirSync(short, { recursive: true, mode: 0o700 });
  return join(short, 'instance.sock');
}

function listen(path: string, onSecondStart: () => void): Promise<Server | undefined> {
  return new Promise((resolve, reject) => {
    const server = createServer((socket) => {
      socket.on('error', () => {});
      socket.end('running');
      onSecondStart();
    });
    server.once('error', (error: NodeJS.ErrnoException) => {
      if (error.code === 'EADDRINUSE') resolve(undefined);
      else reject(error);
    });
    server.listen(path, () => resolve(server));
  });
}

/** Whether a living process listens at `path`. On Windows an administrator's refuses to talk to others. */
export function isAnswered(path: string): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(path);
    socket.once('connect', () => {
      socket.resume();
      resolve(true);
    });
    socket.once('error', ({ code }: NodeJS.ErrnoException) => resolve(code === 'EPERM'));
  });
}
