import { createHash, randomUUID } from 'node:crypto';
import {
  copyFileSync,
  existsSync,
  linkSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  truncateSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join, relative } from 'node:path';
import { readLog, writeLog } from './databaseLog';
import type { Logger } from './Logger';

/** Whether the index that CURRENT names is gone: the browser can then never open the database, nor make a new one. */
function hasLostIndex(folder: string): boolean {
  const current = join(folder, 'CURRENT');
  if (!existsSync(current)) return false;
  const index = readFileSync(current, 'utf8').trim();
  return index.startsWith('MANIFEST-') && !existsSync(join(folder, index));
}

/** Logs of the databases: the browser only ever adds to their end. */
const LOG = /\.leveldb[/\\](\d+\.log|MANIFEST-\d+)$/;

/** The browser never changes these files, it only deletes them. They may be large; all others are small. */
const UNCHANGING = /\.blob[/\\]/;

/** False on a disk that knows no links. */
function link(path: string, copy: string): boolean {
  try {
    linkSync(path, copy);
    return true;
  } catch {
    return false;
  }
}

const namesIn = (folder: string): string[] =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => relative(folder, join(entry.parentPath, entry.name)));

/** Copies a folder. Large files are linked where the disk can, which costs hardly any time or room. */
function copyFiles(from: string, to: string): void {
  mkdirSync(to, { mode: 0o700 });
  for (const name of namesIn(from)) {
    const [path, copy] = [join(from, name), join(to, name)];
    mkdirSync(dirname(copy), { recursive: true });
    if (!UNCHANGING.test(name) || !link(path, copy)) copyFileSync(path, copy);
  }
}

/** The checksum of a folder: of all names and sizes, and of what stands in the files that can change. */
function checksumOf(folder: string): string {
  const hash = createHash('sha256');
  for (const name of namesIn(folder).sort()) {
    const path = join(folder, name);
    hash.update(`${name}\0${statSync(path).size}\0`);
    if (!UNCHANGING.test(name)) hash.update(readFileSync(path));
  }
  return hash.digest('hex');
}

/** Whether `folder` has a file that `copy` lacks or has in a shorter form. One that can't be read may have. */
function hasNewerWork(folder: string, copy: string): boolean {
  try {
    return namesIn(folder).some((name) => {
      const known = statSync(join(copy, name), { throwIfNoEntry: false });
      return !known || statSync(join(folder, name)).size > known.size;
    });
  } catch {
    return true;
  }
}

const NOT_MENDED = '저장된 모델을 되살리지 못했습니다. 디스크 공간을 확인하고 다시 시작하세요';

/**
 * The files in which the browser keeps the open models, dictionaries and analyses. Some of them hold a part of
 * everything: when one is damaged or gone, the browser replaces all by new, empty ones. So a copy outlives the end of
 * the program. If something was lost since, it takes the place of the stored files at the next start: as a whole and by
 * renaming, so that neither a full disk nor a crash can leave half of it.
 */
export class WorkFiles {
  private readonly source: string;
  /** The files as they were when the program last ended. */
  private readonly last: string;
  /** Holds their checksum. Without it, or with another one, the copy doesn't count. */
  private readonly checksum: string;
  /** Where the files lie as this start has found them. */
  private copy = '';

  constructor(
    profile: string,
    private readonly folder: string,
    private readonly logger: Pick<Logger, 'warn'>,
  ) {
    this.source = join(profile, 'Default/IndexedDB');
    this.last = join(folder, 'work-at-end');
    this.checksum = `${this.last}.sha256`;
  }

  /**
   * To be called before the browser starts: gives back what was lost since the last end, and keeps what it finds until
   * the next one. When this fails, the browser must not start, or it would delete what can still be given back.
   * False when nothing is left: the browser deletes its files at the end where a company's rules ask for it.
   */
  prepare(): boolean {
    this.copy = '';
    if (this.isAsAtEnd(this.last)) {
      if (this.isAsAtEnd(this.source)) this.copy = this.last;
      else if (this.hasLostWork()) this.copy = this.takeCopy();
    }
    // What was kept at the last end counts for this start only.
    this.forget();
    try {
      this.setAside();
    } catch (error) {
      this.logger.warn('저장된 모델의 사본을 만들지 못했습니다.', error as Error);
    }
    this.mendLogs();
    // Before anything was ever stored, the folder itself is missing.
    return !existsSync(this.source) || namesIn(this.source).length > 0;
  }

  /** Keeps what was set aside, and answers where. */
  keep(now = new Date()): string {
    const name = `damaged-${now.toISOString().slice(0, 19).replaceAll(':', '-')}`;
    const place = join(this.folder, name);
    renameSync(this.copy, place);
    // A file that no copy has: once the user moves the folder back, a longer one from since must not replace it.
    writeFileSync(join(place, name), '');
    return place;
  }

  /** To be called once the browser has ended. */
  keepForNextStart(): void {
    this.copy = '';
    this.forget();
    if (!existsSync(this.source)) return;
    writeFileSync(this.checksum, checksumOf(this.source));
    renameSync(this.copyAside(), this.last);
  }

  /**
   * A full disk cuts off what is being written. Once there is room the browser writes on behind it, but the next time
   * it takes everything for damaged and deletes it.
   */
  private mendLogs(): void {
    if (!existsSync(this.source)) return;
    for (const name of namesIn(this.source).filter((each) => LOG.test(each))) {
      const path = join(this.source, name);
      const log = readFileSync(path);
      const { entries, isSound } = readLog(log);
      if (isSound) continue;
      const mended = writeLog(entries);
      const place = this.newPlace();
      try {
        // Mostly only the end is broken. Cutting that off needs no room.
        if (mended.equals(log.subarray(0, mended.length))) truncateSync(path, mended.length);
        else {
          writeFileSync(place, mended, { mode: 0o600 });
          renameSync(place, path);
        }
      } catch (error) {
        rmSync(place, { force: true });
        throw new Error(`${NOT_MENDED}: ${path}`, { cause: error });
      }
    }
  }

  private hasLostWork(): boolean {
    if (existsSync(this.source)) return !hasNewerWork(this.source, this.last);
    // Whoever has deleted all that the browser keeps wants nothing back.
    return existsSync(dirname(this.source));
  }

  /** Puts the copy in the place of the stored files, and answers where those lie now. */
  private takeCopy(): string {
    const found = this.newPlace();
    try {
      if (existsSync(this.source)) renameSync(this.source, found);
      renameSync(this.last, this.source);
      return found;
    } catch (error) {
      if (existsSync(found)) renameSync(found, this.source);
      throw new Error(`${NOT_MENDED}: ${this.last}`, { cause: error });
    }
  }

  /** Whether the files in `folder` are as the program left them at its last end; false when they can't be read. */
  private isAsAtEnd(folder: string): boolean {
    try {
      return readFileSync(this.checksum, 'utf8') === checksumOf(folder);
    } catch {
      return false;
    }
  }

  /** A new place for each copy: an older one that can't be deleted must not be taken for it. */
  private newPlace(): string {
    return join(this.folder, `work-before-start-${randomUUID()}`);
  }

  private setAside(): void {
    if (!existsSync(this.source)) return;
    const databases = readdirSync(this.source).map((name) => join(this.source, name));
    if (databases.some(hasLostIndex)) {
      this.copy = this.newPlace();
      renameSync(this.source, this.copy);
    } else if (!existsSync(this.copy)) this.copy = this.copyAside();
  }

  private copyAside(): string {
    const place = this.newPlace();
    try {
      copyFiles(this.source, place);
    } catch (error) {
      // On a full disk the browser needs the room that half a copy takes.
      rmSync(place, { recursive: true, force: true });
      throw error;
    }
    return place;
  }

  /** Deletes all copies but that of this start. One that is locked has to wait for the next time. */
  private forget(): void {
    for (const name of readdirSync(this.folder)) {
      const path = join(this.folder, name);
      if (!name.startsWith('work-') || path === this.copy) continue;
      try {
        rmSync(path, { recursive: true, force: true });
      } catch {
        // Whatever holds it, a virus scanner for one, will let go.
      }
    }
  }
}
