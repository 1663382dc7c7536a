import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { readFile, rename, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { ApiKeyChange, SavedApiKey } from '@/core/host/bridge';
import { readSecretFile } from './findSecret';
import type { Logger } from './Logger';

const CIPHER = 'aes-256-gcm';

/** Where the secret lies that opens the file. */
type Place = 'keyring' | 'file';

interface LockedFile {
  secretIn: Place;
  iv: string;
  tag: string;
  data: string;
}

interface VaultOptions {
  /** The application's data folder. */
  folder: string;
  logger: Logger;
  /** The secret in the system's keyring; fails when there is none. */
  askKeyring: () => Promise<Buffer>;
}

/**
 * The user's own keys for language models: those that end with the window in memory, the permanent ones in a locked
 * file. One that can't be opened counts as empty and stays, under another name once a new one is written.
 */
export class ApiKeyVault {
  private forWindow: SavedApiKey[] = [];
  private readonly path: string;
  private readonly logger: Logger;
  private readonly secrets: Record<Place, () => Promise<Buffer>>;
  private last: Promise<unknown> = Promise.resolve();

  constructor({ folder, logger, askKeyring }: VaultOptions) {
    this.path = join(folder, 'api-keys');
    this.logger = logger;
    let keyring: Promise<Buffer> | undefined;
    this.secrets = {
      // Asked once: each wait for a locked one is long.
      keyring: () => (keyring ??= askKeyring()),
      file: () => readSecretFile(`${this.path}.secret`),
    };
  }

  load(): Promise<SavedApiKey[]> {
    return this.inTurn(async () => [...((await this.read()) ?? []), ...this.forWindow]);
  }

  /** Writes the file whole or not at all. */
  change({ forget, keep }: ApiKeyChange): Promise<void> {
    return this.inTurn(async () => {
      const stays = ({ name }: SavedApiKey) =>
        forget !== 'all' && !forget.includes(name) && name !== keep?.name;
      if (forget === 'all') await this.removeFiles();
      const stored = await this.read();
      const permanent = (stored ?? []).filter(stays);
      if (keep?.isPermanent) permanent.push(keep);
      if (keep?.isPermanent || permanent.length < (stored?.length ?? 0)) await this.write(permanent, !stored);
      this.forWindow = this.forWindow.filter(stays);
      if (keep && !keep.isPermanent) this.forWindow.push(keep);
    });
  }

  /** One after another: each change builds on the one before. */
  private inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    const result = this.last.then(work);
    this.last = result.catch(() => {});
    return result;
  }

  private async removeFiles(): Promise<void> {
    for (const path of [this.path, `${this.path}.unreadable`]) await rm(path, { force: true });
  }

  /** The permanent keys; nothing when there is a file that can't be opened. */
  private async read(): Promise<SavedApiKey[] | undefined> {
    try {
      const { secretIn, iv, tag, data }: LockedFile = JSON.parse(await readFile(this.path, 'utf8'));
      const secret = await this.secrets[secretIn]();
      const cipher = createDecipheriv(CIPHER, secret, Buffer.from(iv, 'base64'), { authTagLength: 16 });
      cipher.setAuthTag(Buffer.from(tag, 'base64'));
      const text = Buffer.concat([cipher.update(data, 'base64'), cipher.final()]);
      return JSON.parse(text.toString());
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'ENOENT') return [];
      this.logger.warn('저장된 API 키를 열 수 없습니다.');
      return undefined;
    }
  }

  private async write(keys: SavedApiKey[], setsOldAside: boolean): Promise<void> {
    const [secretIn, secret] = await this.findSecret();
    const iv = randomBytes(12);
    const cipher = createCipheriv(CIPHER, secret, iv);
    const data = Buffer.concat([cipher.update(JSON.stringify(keys)), cipher.final()]);
    const file: LockedFile = {
      secretIn,
      iv: iv.toString('base64'),
      tag: cipher.getAuthTag().toString('base64'),
      data: data.toString('base64'),
    };
    const draft = `${this.path}.new`;
    await rm(draft, { force: true });
    await writeFile(draft, JSON.stringify(file), { mode: 0o600, flush: true });
    if (setsOldAside) await rename(this.path, `${this.path}.unreadable`);
    await rename(draft, this.path);
  }

  private async findSecret(): Promise<[Place, Buffer]> {
    try {
      return ['keyring', await this.secrets.keyring()];
    } catch {
      this.logger.info('시스템 키링을 사용할 수 없어 API 키의 비밀을 파일에 보관합니다.');
      return ['file', await this.secrets.file()];
    }
  }
}
