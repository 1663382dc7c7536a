import {
  copyFileSync,
  existsSync,
  linkSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
} from 'node:fs';
import { dirname, join, relative } from 'node:path';

/** Without the index that it names, the browser can never open a database again, nor make a new one. */
function hasLostIndex(folder: string): boolean {
  const current = join(folder, 'CURRENT');
  if (!existsSync(current)) return false;
  const index = readFileSync(current, 'utf8').trim();
  return index.startsWith('MANIFEST-') && !existsSync(join(folder, index));
}

/** The browser never changes these files, it only deletes them. They may be large; all others are small. */
const UNCHANGING = /\.blob[/\\]/;

const COPY = 'work-before-start';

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

/** Costs hardly any time or room. */
function copyFiles(from: string, to: string): void {
  for (const name of namesIn(from)) {
    const [path, copy] = [join(from, name), join(to, name)];
    mkdirSync(dirname(copy), { recursive: true });
    if (!UNCHANGING.test(path)) copyFileSync(path, copy);
    else if (!existsSync(copy) && !link(path, copy)) copyFileSync(path, copy);
  }
}

/**
 * The files in which the browser keeps the open models, dictionaries and analyses. Some of them hold a part of
 * everything: when one is damaged or gone, the browser replaces all by new, empty ones. So a copy outlives the end of
 * the program, from which the next start gives back what was lost since. What it can't mend is set aside.
 */
export class WorkFiles {
  private readonly source: string;
  /** The files as they were when the program last ended. */
  private readonly last: string;
  /** Where this start has set them aside. */
  private copy = '';

  constructor(
    profile: string,
    private readonly folder: string,
  ) {
    this.source = join(profile, 'Default/IndexedDB');
    this.last = join(folder, 'work-at-end');
  }

  /** To be called before the browser starts. */
  setAside(): void {
    this.forget();
    if (!existsSync(this.source)) return;
    try {
      if (existsSync(this.last)) this.mend();
    } catch {
      // The copy is locked. What is damaged now is set aside all the same.
    }
    this.copy = this.copyAside();
    const folders = readdirSync(this.source).map((name) => join(this.source, name));
    if (folders.some(hasLostIndex)) rmSync(this.source, { recursive: true });
  }

  /** Keeps what was set aside, and answers where. */
  keep(now = new Date()): string {
    const place = join(this.folder, `damaged-${now.toISOString().slice(0, 19).replaceAll(':', '-')}`);
    renameSync(this.copy, place);
    return place;
  }

  /** To be called once the browser has ended. */
  keepForNextStart(): void {
    this.forget();
    if (existsSync(this.source)) renameSync(this.copyAside(), this.last);
  }

  private mend(): void {
    // It counts for one start only, whatever becomes of that.
    const last = join(this.newPlace(), 'files');
    renameSync(this.last, last);
    // A file that is new or has grown tells of work done since.
    const isKnown = (name: string) => {
      const copy = statSync(join(last, name), { throwIfNoEntry: false });
      return !!copy && statSync(join(this.source, name)).size <= copy.size;
    };
    if (namesIn(this.source).every(isKnown)) copyFiles(last, this.source);
  }

  /** One of its own each time: an older copy that can't be deleted must not be taken for a new one. */
  private newPlace(): string {
    return mkdtempSync(join(this.folder, `${COPY}-`));
  }

  private copyAside(): string {
    const place = this.newPlace();
    copyFiles(this.source, place);
    return place;
  }

  /** Deletes the copies of this start and older ones. One that is locked has to wait for the next time. */
  private forget(): void {
    for (const name of readdirSync(this.folder)) {
      if (!name.startsWith(COPY)) continue;
      try {
        rmSync(join(this.folder, name), { recursive: true, force: true });
      } catch {
        // Whatever holds it, a virus scanner for one, will let go.
      }
    }
  }
}
