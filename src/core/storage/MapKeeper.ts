import { tellUser } from '@/core/bus/tellUser';
import { logWarn } from '@/core/support/logging';
import { whenResting } from '@/core/support/whenResting';
import { jsonBlob } from './jsonBlob';
import type { KeyValueStore } from './keyValueStore';

export interface KeptMap<State> {
  store: { getState(): State; subscribe(listener: () => void): () => void };
  records: KeyValueStore;
  /** The map in the state. An entry is written when it is another object than before. */
  select: (state: State) => Record<string, unknown>;
  /** Puts what a former page kept, still unchecked, into the state. */
  restore: (entries: Record<string, unknown>) => void;
  /** What the user is told when it can't be written. */
  failure: string;
}

const WRITE_DELAY_MS = 1000;

/** Keeps each entry of a map in the state as a record of its own: big ones are written only when they change. */
export class MapKeeper<State> {
  private written: Record<string, unknown> = {};
  private callOff: (() => void) | undefined;
  private isStopped = false;
  private reading: Promise<void> | undefined;
  private wasRead = false;
  private isSaving = false;
  private hasFailed = false;
  /** Counts how often everything was forgotten. */
  private round = 0;

  constructor(private readonly options: KeptMap<State>) {}

  /**
   * Reads what was kept; from then on every change is written. Await it before the map is used: a new entry would
   * take the place of a kept one.
   */
  start(): Promise<void> {
    this.reading ??= this.read();
    return this.reading;
  }

  /** Writes nothing any more. */
  stop(): void {
    this.isStopped = true;
    this.stopWaiting();
  }

  /** Deletes everything that was kept. To be emptied first: the map in the state. */
  async forget(): Promise<void> {
    this.round++;
    this.stopWaiting();
    this.written = {};
    await this.options.records.clear();
  }

  /** Writes now what is not written yet. All is begun at once: a closing page has no later moment. */
  async flush(): Promise<void> {
    this.stopWaiting();
    const entries = this.entries();
    const keys = this.unwritten();
    await Promise.all(keys.map((key) => this.write(key, entries[key], JSON.stringify(entries[key]))));
  }

  /** Writes what has changed while the page is in use. */
  private async save(): Promise<void> {
    this.stopWaiting();
    this.isSaving = true;
    const { round } = this;
    for (const key of this.unwritten()) {
      const entry = this.entries()[key];
      const before = this.written[key];
      const json = entry === undefined ? '' : await jsonBlob(entry);
      // Meanwhile everything may have been forgotten, or a closing page has written something newer.
      const isWanted = round === this.round && !this.isStopped && this.written[key] === before;
      if (isWanted) await this.write(key, entry, json);
    }
    this.isSaving = false;
    if (!this.hasFailed) this.noticeChange();
  }

  private async write(key: string, entry: unknown, json: string | Blob): Promise<void> {
    const { records, failure } = this.options;
    const before = this.written[key];
    this.written[key] = entry;
    try {
      await (entry === undefined ? records.delete(key) : records.set(key, json));
      this.hasFailed = false;
    } catch (error) {
      logWarn(`[MapKeeper] ${key}`, error);
      // The next change tries again.
      if (this.written[key] === entry) this.written[key] = before;
      if (!this.hasFailed) tellUser(failure, 'warning');
      this.hasFailed = true;
    }
  }

  private async read(): Promise<void> {
    const { records, restore, store } = this.options;
    const { round } = this;
    try {
      const found: Record<string, unknown> = {};
      for (const [key, json] of await records.entries()) {
        try {
          found[key] = JSON.parse(json instanceof Blob ? await json.text() : String(json));
        } catch (error) {
          logWarn(`[MapKeeper] ${key}:`, error);
        }
      }
      if (round === this.round) {
        const isNew = (key: string) => !(key in this.entries());
        const restored = Object.keys(found).filter(isNew);
        restore(found);
        const entries = this.entries();
        this.written = Object.fromEntries(restored.map((key) => [key, entries[key]]));
      }
    } catch (error) {
      logWarn('[MapKeeper]', error);
    }
    this.wasRead = true;
    store.subscribe(() => this.noticeChange());
    this.noticeChange();
  }

  private entries(): Record<string, unknown> {
    return this.options.select(this.options.store.getState());
  }

  /** The keys whose entries are new, changed or gone. */
  private unwritten(): string[] {
    if (this.isStopped || !this.wasRead) return [];
    const entries = this.entries();
    const keys = new Set([...Object.keys(entries), ...Object.keys(this.written)]);
    return [...keys].filter((key) => entries[key] !== this.written[key]);
  }

  private noticeChange(): void {
    if (this.isSaving || this.unwritten().length === 0) return;
    this.callOff ??= whenResting(() => void this.save(), WRITE_DELAY_MS);
  }

  private stopWaiting(): void {
    this.callOff?.();
    this.callOff = undefined;
  }
}
