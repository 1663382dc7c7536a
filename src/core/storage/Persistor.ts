import { logWarn } from '@/core/support/logging';
import { whenResting } from '@/core/support/whenResting';
import type { KeyValueStore } from './keyValueStore';

/** One part of the state that outlives the page. */
export interface PersistedPart<State> {
  /** Where the part stands in the state; the record is written when this is another object than before. */
  select: (state: State) => unknown;
  /** What is kept of it. */
  toRecord: (value: never) => unknown;
}

export interface PersistorOptions<State> {
  store: { getState(): State; subscribe(listener: () => void): () => void };
  records: KeyValueStore;
  parts: Record<string, PersistedPart<State>>;
  /** Puts what a former page kept, still unchecked, into the state. */
  restore: (parts: Record<string, unknown>) => void;
  /** Whether this window may write the record, which all windows share. Left out, it always may. */
  mayWrite?: () => boolean;
}

const RECORD_KEY = 'persist:tarlowe';
const WRITE_DELAY_MS = 100;

/** Keeps chosen parts of the state in one record, read once at the start and written after changes. */
export class Persistor<State> {
  private isBootstrapped = false;
  private isPaused = false;
  private reading: Promise<void> = Promise.resolve();
  /** Set while a change waits to be written. */
  private callOff: (() => void) | undefined;
  private written: unknown[] = [];
  /** Parts that another window keeps. */
  private foreign: string[] = [];
  private purges = 0;
  private readonly listeners = new Set<() => void>();

  constructor(private readonly options: PersistorOptions<State>) {}

  /** Reads the record; from then on every change of the parts is written. */
  start(): Promise<void> {
    this.reading = this.read();
    return this.reading;
  }

  /** Done when no stored state can arrive any more. */
  whenRead(): Promise<void> {
    return this.reading;
  }

  private async read(): Promise<void> {
    const { records, restore, store } = this.options;
    try {
      const record = await records.get(RECORD_KEY);
      if (typeof record === 'string') restore(readParts(record));
    } catch (error) {
      logWarn('[Persist] 저장된 상태를 읽지 못했습니다.', error);
    }
    this.written = this.selectParts();
    store.subscribe(() => this.noticeChange());
    this.isBootstrapped = true;
    for (const listener of this.listeners) listener();
  }

  /** Whether the stored state is in the store. */
  readonly hasStarted = (): boolean => this.isBootstrapped;

  readonly subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  };

  /** Goes on with the other parts only: another window keeps these, and they stay in the record as they are. */
  leave(parts: string[]): void {
    this.foreign = parts;
  }

  /** Writes nothing any more. */
  pause(): void {
    this.isPaused = true;
    this.stopWaiting();
  }

  /** Deletes the record and drops a write that is still waiting; the state stays. Rejects when that fails. */
  async purge(): Promise<void> {
    this.stopWaiting();
    this.purges++;
    await this.options.records.delete(RECORD_KEY);
  }

  /** Writes a waiting change now. */
  async flush(): Promise<void> {
    if (!this.callOff) return;
    this.stopWaiting();
    if (this.options.mayWrite?.() === false) return;
    const { records } = this.options;
    const { purges } = this;
    try {
      const stored = this.foreign.length > 0 ? await records.get(RECORD_KEY) : undefined;
      if (purges === this.purges) await records.set(RECORD_KEY, this.writeParts(stored));
    } catch (error) {
      const isFull = error instanceof Error && /quota/i.test(error.name + error.message);
      logWarn(isFull ? '[Persist] 저장 공간이 부족합니다.' : '[Persist] 상태 저장 실패:', error);
    }
  }

  private noticeChange(): void {
    if (this.isPaused) return;
    const parts = this.selectParts();
    if (parts.every((part, index) => part === this.written[index])) return;
    this.written = parts;
    this.callOff ??= whenResting(() => void this.flush(), WRITE_DELAY_MS);
  }

  private stopWaiting(): void {
    this.callOff?.();
    this.callOff = undefined;
  }

  private selectParts(): unknown[] {
    const state = this.options.store.getState();
    return Object.values(this.options.parts).map((part) => part.select(state));
  }

  private writeParts(stored: unknown): string {
    const state = this.options.store.getState();
    const kept = typeof stored === 'string' ? JSON.parse(stored) : {};
    const texts = Object.entries(this.options.parts).map(([name, { select, toRecord }]) => [
      name,
      this.foreign.includes(name) ? kept[name] : JSON.stringify(toRecord(select(state) as never)),
    ]);
    return JSON.stringify(Object.fromEntries(texts));
  }
}

function readParts(record: string): Record<string, unknown> {
  const texts: Record<string, string> = JSON.parse(record);
  return Object.fromEntries(Object.entries(texts).map(([name, text]) => [name, JSON.parse(text)]));
}
