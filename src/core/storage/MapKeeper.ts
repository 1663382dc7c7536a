import { tellUser } from '@/core/bus/tellUser';
import { logWarn } from '@/core/support/logging';
import { whenResting } from '@/core/support/whenResting';
import { jsonBlob } from './jsonBlob';
import { KeptRecords } from './KeptRecords';
import type { KeyValueStore } from './keyValueStore';

export interface KeptMap<State> {
  store: { getState(): State; subscribe(listener: () => void): () => void };
  records: KeyValueStore;
  /** The map in the state. An entry is written when it is another object than before. */
  select: (state: State) => Record<string, unknown>;
  /** Puts what a former page kept, still unchecked, into the state. What is there already stays. */
  restore: (entries: Record<string, unknown>) => void;
  /** Without it every entry is kept. */
  isKept?: (entry: unknown) => boolean;
  /** What the user is told when it can't be written. */
  failure: string;
  /** What he is told when some of it can't be read. */
  damage: string;
}

const WRITE_DELAY_MS = 1000;
const TRY_AGAIN_MS = 30_000;

/** Keeps each entry of a map in the state as a record of its own: big ones are written only when they change. */
export class MapKeeper<State> {
  private written: Record<string, unknown> = {};
  private callOff: (() => void) | undefined;
  private callOffRetry: (() => void) | undefined;
  private isStopped = false;
  private reading: Promise<boolean> | undefined;
  /** What was kept is in the state. */
  isRead = false;
  /** When it was read: what is newer was made here. */
  readAt = '';
  private isSaving = false;
  /** The map as it was when it last changed. */
  private seen: unknown;
  private stopWatching: (() => void) | undefined;
  /** What could not be written the last time. */
  private readonly failed = new Map<string, unknown>();
  /** Keys whose entries are in the state only. */
  private readonly released = new Set<string>();
  /** Counts how often everything was forgotten. */
  private round = 0;

  private readonly records: KeptRecords;

  constructor(private readonly options: KeptMap<State>) {
    this.records = new KeptRecords(options.records);
  }

  /**
   * Reads what was kept and isn't in the state yet; from then on every change is written. Await it before the map is
   * used. False when nothing can be read now: then nothing is written either, and the next call tries again.
   */
  start(): Promise<boolean> {
    this.stopWatching ??= this.watch();
    this.reading ??= this.read().finally(() => {
      this.reading = undefined;
    });
    return this.reading;
  }

  private watch(): () => void {
    const unsubscribe = this.options.store.subscribe(() => {
      const map = this.select();
      if (map === this.seen) return;
      this.seen = map;
      this.noticeChange();
    });
    /** The browser asks whether to close a window whose work the disk has refused, though it may be on its way again. */
    const holdBack = (event: Event) => {
      if (Object.keys(this.entries()).some((key) => this.failed.has(key))) event.preventDefault();
    };
    // Rules are also tested where there is no page.
    globalThis.window?.addEventListener('beforeunload', holdBack);
    return () => {
      unsubscribe();
      globalThis.window?.removeEventListener('beforeunload', holdBack);
    };
  }

  /** Writes nothing any more. */
  stop(): void {
    this.isStopped = true;
    this.stopWatching?.();
    this.stopWaiting();
  }

  /** Deletes everything that was kept. To be emptied first: the map in the state. */
  async forget(): Promise<void> {
    this.round++;
    this.stopWaiting();
    this.written = {};
    this.failed.clear();
    this.released.clear();
    await this.records.clear();
  }

  /** The keys of all that is kept, also of what isn't read yet. */
  async keys(): Promise<string[]> {
    return [...Object.keys(this.entries()), ...(this.isRead ? [] : await this.records.keys())];
  }

  /** Whether anything may be kept. What can't be read now may be there, and is deleted once it can. */
  async mayHoldAny(): Promise<boolean> {
    if (Object.keys(this.entries()).length > 0) return true;
    if (this.isRead) return false;
    return this.options.records.keys().then(
      (names) => names.length > 0,
      () => true,
    );
  }

  /** Takes an entry off the disk for good. In the state it stays. */
  async release(key: string): Promise<void> {
    if (!this.isRead && (await this.records.keys()).includes(key)) await this.start();
    this.released.add(key);
    if (this.isRead) await this.save();
  }

  /** Writes now what is not written yet. All is begun at once: a closing page has no later moment. */
  async flush(): Promise<void> {
    this.stopWaiting();
    if (!this.isRead) return;
    const entries = this.entries();
    this.report(
      await Promise.all(this.unwritten().map((key) => this.write(key, entries[key], JSON.stringify))),
    );
    this.noticeChange();
  }

  /** Writes what has changed, without holding up the page. It happens by itself, unless something can't wait. */
  async save(): Promise<void> {
    this.stopWaiting();
    if (this.isSaving) return;
    this.isSaving = true;
    if (this.isRead || (await this.start())) {
      const { round } = this;
      const failures: boolean[] = [];
      for (const key of this.unwritten()) {
        const entry = this.entries()[key];
        const before = this.written[key];
        let text: Blob | undefined;
        try {
          if (entry !== undefined) text = await jsonBlob(entry);
        } catch {
          // An entry that JSON can't hold fails again when it is written, and is dealt with there.
        }
        // Meanwhile the entry may have been forgotten, or a closing page has written a newer one.
        const isOutdated = this.written[key] !== before || (entry !== undefined && !(key in this.entries()));
        if (round !== this.round || this.isStopped) break;
        if (!isOutdated)
          failures.push(await this.write(key, entry, (value) => text ?? JSON.stringify(value)));
      }
      this.report(failures);
    }
    this.isSaving = false;
    if (this.isRead) this.noticeChange();
  }

  /** Answers whether the user is to be told: once for a failure that lasts. */
  private async write(
    key: string,
    entry: unknown,
    toText: (entry: unknown) => string | Blob,
  ): Promise<boolean> {
    const { round } = this;
    const before = this.written[key];
    this.written[key] = entry;
    try {
      if (entry === undefined) await this.records.delete(key);
      else await this.records.set(key, toText(entry));
      this.failed.delete(key);
      return false;
    } catch (error) {
      logWarn(`[MapKeeper] ${key}`, error);
      if (round !== this.round) return false;
      // The next change tries again, or the next half minute.
      if (this.written[key] === entry) this.written[key] = before;
      const isNew = !this.failed.has(key);
      this.failed.set(key, entry);
      return isNew;
    }
  }

  private report(failures: boolean[]): void {
    if (failures.includes(true)) tellUser(this.options.failure, 'warning');
  }

  private async read(): Promise<boolean> {
    if (this.isRead) return true;
    const { restore, damage } = this.options;
    const { round } = this;
    let found: Awaited<ReturnType<KeptRecords['read']>>;
    try {
      found = await this.records.read();
    } catch (error) {
      logWarn('[MapKeeper]', error);
      return false;
    }
    if (found.isDamaged) tellUser(damage, 'warning');
    // Unless everything was forgotten while it was being read.
    if (round === this.round) {
      const made = this.select();
      restore(found.entries);
      const entries = this.select();
      for (const key of found.records.keys()) if (!(key in made)) this.written[key] = entries[key];
      // An entry that was made before the reading must not overwrite the stored one, which it doesn't know.
      this.records.take(found.records, (key) => key in made);
    }
    this.isRead = true;
    this.readAt = new Date().toISOString();
    this.noticeChange();
    return true;
  }

  private select(): Record<string, unknown> {
    return this.options.select(this.options.store.getState());
  }

  /** What is to be on the disk. */
  private entries(): Record<string, unknown> {
    const { isKept = () => true } = this.options;
    const kept = ([key, entry]: [string, unknown]) => !this.released.has(key) && isKept(entry);
    return Object.fromEntries(Object.entries(this.select()).filter(kept));
  }

  /** The keys whose entries are new, changed or gone. */
  private unwritten(): string[] {
    if (this.isStopped) return [];
    const entries = this.entries();
    const keys = new Set([...Object.keys(entries), ...Object.keys(this.written)]);
    return [...keys].filter((key) => entries[key] !== this.written[key]);
  }

  private noticeChange(): void {
    if (this.isSaving) return;
    const entries = this.entries();
    const isNew = (key: string) => !this.failed.has(key) || this.failed.get(key) !== entries[key];
    const unwritten = this.unwritten();
    if (unwritten.some(isNew)) this.callOff ??= whenResting(() => void this.save(), WRITE_DELAY_MS);
    // There may be room again.
    else if (unwritten.length > 0) this.callOffRetry ??= whenResting(() => void this.save(), TRY_AGAIN_MS);
  }

  private stopWaiting(): void {
    this.callOff?.();
    this.callOffRetry?.();
    this.callOff = this.callOffRetry = undefined;
  }
}
