import {
  copyFileSync,
  existsSync,
  linkSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
} from 'node:fs';
import { dirname, join } from 'node:path';

/** Without the index that it names, the browser can never open a database again, nor make a new one. */
function hasLostIndex(folder: string): boolean {
  const current = join(folder, 'CURRENT');
  if (!existsSync(current)) return false;
  const index = readFileSync(current, 'utf8').trim();
  return index.startsWith('MANIFEST-') && !existsSync(join(folder, index));
}

/** The browser never changes these files, it only deletes them. Others grow or are written anew. */
const UNCHANGING = /\.ldb$|\.blob[/\\]/;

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

/**
 * The files in which the browser keeps the open models. It replaces damaged ones by new, empty ones as soon as it
 * sees them, so what may be worth saving is set aside before.
 */
export class WorkFiles {
  private readonly source: string;
  /** Of this start. */
  private copy: string;

  constructor(
    profile: string,
    private readonly folder: string,
  ) {
    this.source = join(profile, 'Default/IndexedDB');
    this.copy = join(folder, COPY);
  }

  /** To be called before the browser starts. Costs hardly any time or room. */
  setAside(): void {
    this.forget();
    // An older copy that can't be deleted must not be taken for this one.
    for (let i = 2; existsSync(this.copy); i++) this.copy = join(this.folder, `${COPY}-${i}`);
    if (!existsSync(this.source)) return;
    for (const entry of readdirSync(this.source, { recursive: true, withFileTypes: true })) {
      if (!entry.isFile()) continue;
      const path = join(entry.parentPath, entry.name);
      const copy = join(this.copy, path.slice(this.source.length));
      mkdirSync(dirname(copy), { recursive: true });
      if (!UNCHANGING.test(path) || !link(path, copy)) copyFileSync(path, copy);
    }
    const folders = readdirSync(this.source).map((name) => join(this.source, name));
    if (folders.some(hasLostIndex)) rmSync(this.source, { recursive: true });
  }

  /** Keeps what was set aside, and answers where. */
  keep(now = new Date()): string {
    const place = join(this.folder, `damaged-${now.toISOString().slice(0, 19).replaceAll(':', '-')}`);
    renameSync(this.copy, place);
    return place;
  }

  /** Deletes the copies. One that is locked has to wait for the next time. */
  forget(): void {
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
