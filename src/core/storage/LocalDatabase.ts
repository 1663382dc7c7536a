import { deleteDB, type IDBPDatabase, openDB } from 'idb';
import { logWarn } from '@/core/support/logging';

export interface DatabaseOptions {
  name: string;
  version: number;
  /** Makes the stores a new database lacks. */
  upgrade: (database: IDBPDatabase) => void;
  /**
   * For data the user can do without: a damaged database is deleted and made anew, and one that opened
   * too late is used from then on. Without it the database stays off until the page is loaded again, so
   * that what it holds is never overwritten by a run that could not read it.
   */
  isExpendable?: boolean;
  /** For users who write nothing before they have read: one that did not open is tried again at its next use. */
  opensLater?: boolean;
  timeoutMs?: number;
  open?: typeof openDB;
}

/** Writes one record. The explicit commit lets it reach the disk even when the page closes at this moment. */
export async function putAndCommit(
  database: IDBPDatabase,
  store: string,
  value: unknown,
  key?: string,
  options?: IDBTransactionOptions,
) {
  const transaction = database.transaction(store, 'readwrite', options);
  const written = transaction.store.put(value, key);
  transaction.commit();
  await Promise.all([written, transaction.done]);
}

/** One connection to a local database. When it cannot open at first, it switches itself off and the page works on. */
export class LocalDatabase {
  private connection: IDBPDatabase | null = null;
  private opening: Promise<IDBPDatabase | null> | null = null;
  /** Set for the rest of this page's life: nothing is read or written. */
  isOff = false;
  private wasOpen = false;
  /** Another window keeps what is stored. */
  isReadOnly = false;

  constructor(private readonly options: DatabaseOptions) {}

  /** The open connection without waiting, for the last moments of a page. */
  get current(): IDBPDatabase | null {
    return this.isOff ? null : this.connection;
  }

  /** The open connection, or null when the database is off. */
  async init(): Promise<IDBPDatabase | null> {
    if (this.isOff) return null;
    if (this.connection) return this.connection;
    this.opening ??= this.openInTime().finally(() => {
      this.opening = null;
    });
    return this.opening;
  }

  /** The open connection for a change; null also where another window keeps what is stored. */
  async initForWriting(): Promise<IDBPDatabase | null> {
    if (this.isReadOnly) return null;
    return this.current ?? this.init();
  }

  /** Goes on reading only. */
  stopWriting(): void {
    this.isReadOnly = true;
  }

  /** The next `init` opens the database again. */
  close(): void {
    this.connection?.close();
    this.connection = null;
  }

  switchOff(reason: unknown): void {
    this.isOff = true;
    logWarn(`[${this.options.name}] 저장소를 사용할 수 없어 저장 없이 계속합니다.`, reason);
  }

  /** What was open before is tried again later: a full disk may have room by then. */
  private giveUp(reason: unknown): void {
    if (this.wasOpen || this.options.opensLater)
      logWarn(`[${this.options.name}] 저장소를 지금은 열 수 없습니다.`, reason);
    else this.switchOff(reason);
  }

  async remove(): Promise<void> {
    this.close();
    await new Promise<void>((resolve, reject) => {
      deleteDB(this.options.name, { blocked: () => resolve() }).then(resolve, reject);
    });
  }

  private async openInTime(): Promise<IDBPDatabase | null> {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const timeout = new Promise<null>((resolve) => {
      timer = setTimeout(() => {
        this.giveUp('initialization timeout');
        resolve(null);
      }, this.options.timeoutMs ?? 5000);
    });
    try {
      return await Promise.race([this.connect(), timeout]);
    } finally {
      clearTimeout(timer);
    }
  }

  private async connect(isRetry = false): Promise<IDBPDatabase | null> {
    const { name, version, upgrade, isExpendable, open = openDB } = this.options;
    try {
      if (!('indexedDB' in globalThis)) throw new Error('No local database on this platform');
      const connection = await open(name, version, {
        upgrade,
        // Another window wants to delete the database: let go, and open again when needed.
        blocking: () => this.close(),
        terminated: () => {
          this.connection = null;
        },
      });
      this.connection = connection;
      this.wasOpen = !this.isOff;
      if (isExpendable) this.isOff = false;
      return this.current;
    } catch (error) {
      if (isExpendable && !isRetry && error instanceof Error && error.name === 'UnknownError') {
        logWarn(`[${name}] Attempting to delete and recreate database...`);
        try {
          await this.remove();
          return await this.connect(true);
        } catch (removeError) {
          this.giveUp(removeError);
          return null;
        }
      }
      this.giveUp(error);
      return null;
    }
  }
}
