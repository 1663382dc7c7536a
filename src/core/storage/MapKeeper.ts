import { tellUser } from '@/core/bus/tellUser';
import { logWarn } from '@/core/support/logging';
import { whenResting } from '@/core/support/whenResting';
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

  /** Writes a waiting change now. */
  async flush(): Promise<void> {
    if (!this.callOff) return;
    this.stopWaiting();
    const { records } = this.options;
    const entries = this.entries();
    const changed = Object.keys(entries).filter((key) => entries[key] !== this.written[key]);
    const gone = Object.keys(this.written).filter((key) => !(key in entries));
    const before = this.written;
    this.written = entries;
    // All are begun at once: a closing page has no later moment.
    const writes = [
      ...changed.map((key) => ({ key, done: this.write(key, entries[key]) })),
      ...gone.map((key) => ({ key, done: records.delete(key) })),
    ];
    for (const { key, done } of writes) {
      try {
        await done;
        this.hasFailed = false;
      } catch (error) {
        logWarn(`[MapKeeper] ${key}`, error);
        // The next change tries again.
        this.written = { ...this.written, [key]: before[key] };
        if (!this.hasFailed) tellUser(this.options.failure, 'warning');
        this.hasFailed = true;
      }
    }
  }

  private async write(key: string, entry: unknown): Promise<void> {
    // Text blocks the page a third as long as a record of many small objects.
    await this.options.records.set(key, JSON.stringify(entry));
  }

  private async read(): Promise<void> {
    const { records, restore, store } = this.options;
    const { round } = this;
    try {
      const found: Record<string, unknown> = {};
      for (const [key, text] of await records.entries()) {
        try {
          found[key] = JSON.parse(String(text));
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
    store.subscribe(() => this.noticeChange());
    this.noticeChange();
  }

  private entries(): Record<string, unknown> {
    return this.options.select(this.options.store.getState());
  }

  private noticeChange(): void {
    if (this.isStopped) return;
    const entries = this.entries();
    const keys = Object.keys(entries);
    const isSame =
      keys.length === Object.keys(this.written).length &&
      keys.every((key) => entries[key] === this.written[key]);
    if (isSame) return;
    this.callOff ??= whenResting(() => void this.flush(), WRITE_DELAY_MS);
  }

  private stopWaiting(): void {
    this.callOff?.();
    this.callOff = undefined;
  }
}
