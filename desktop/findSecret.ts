import { execFile } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { readFile, writeFile } from 'node:fs/promises';

/** Long enough to type the password of a locked keyring. */
const KEYRING_TIMEOUT_MS = 20_000;

const LENGTH = 32;

/** The secret that `script` gets from the system's keyring. Fails when there is none, or it doesn't answer. */
export function askKeyring(script: string, timeout = KEYRING_TIMEOUT_MS): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    execFile(process.execPath, [script], { timeout, killSignal: 'SIGKILL' }, (error, text) => {
      const secret = Buffer.from(text, 'base64');
      if (error || secret.length !== LENGTH) reject(new Error('The keyring gives no secret'));
      else resolve(secret);
    });
  });
}

/** The secret in the file at `path`, which only this user may read. It is made when there is none. */
export async function readSecretFile(path: string): Promise<Buffer> {
  const text = await readFile(path, 'utf8').catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'ENOENT') return '';
    throw error;
  });
  const secret = Buffer.from(text, 'base64');
  if (secret.length === LENGTH) return secret;
  const next = randomBytes(LENGTH);
  await writeFile(path, next.toString('base64'), { mode: 0o600 });
  return next;
}
