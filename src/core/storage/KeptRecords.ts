import { logWarn } from '@/core/support/logging';
import type { KeyValueStore } from './keyValueStore';

/**
 * Stands between a key and the number of its record, where an older one could not be read. No name holds it; one from a
 * spreadsheet may hold line breaks.
 */
const NUMBER_SIGN = '\0';

interface StoredRecord {
  number: number;
  /** Whether the state has, or had, what the record holds. All other records are left as they are. */
  isTaken: boolean;
}

type Records = Map<string, StoredRecord[]>;

const nameOf = (key: string, number: number) => (number === 0 ? key : `${key}${NUMBER_SIGN}${number}`);

function parseName(name: string): { key: string; number: number } {
  const [key, number = '0'] = name.split(NUMBER_SIGN);
  return { key, number: Number(number) };
}

/** The records of a map on the disk, by key. None is written over one that could not be read. */
export class KeptRecords {
  /** The records of each key, oldest first. */
  private known: Records = new Map();

  constructor(private readonly store: KeyValueStore) {}

  async keys(): Promise<string[]> {
    const names = await this.store.keys().catch(() => []);
    return names.map((name) => parseName(name).key);
  }

  /** Looks at all that is stored. Fails when nothing can be read now. */
  async read(): Promise<{ entries: Record<string, unknown>; records: Records; isDamaged: boolean }> {
    const entries: Record<string, unknown> = {};
    const records: Records = new Map();
    const names = (await this.store.keys()).map(parseName).sort((a, b) => a.number - b.number);
    for (const { key, number } of names) {
      const record = { number, isTaken: false };
      records.set(key, [...(records.get(key) ?? []), record]);
      try {
        const json = await this.store.get(nameOf(key, number));
        // Of several the newest counts. Null is what the browser makes of a value whose file is damaged.
        entries[key] = JSON.parse(json instanceof Blob ? await json.text() : String(json ?? ''));
        record.isTaken = true;
      } catch (error) {
        logWarn(`[KeptRecords] ${key}:`, error);
      }
    }
    const lists = [...records.values()];
    // This fails when nothing can be read any more: then it is not a record that is damaged.
    if (lists.flat().some(({ isTaken }) => !isTaken)) await this.store.keys();
    return { entries, records, isDamaged: lists.some((list) => !list.at(-1)?.isTaken) };
  }

  /** From now on these records are written, except those of keys that `isLeft`: they stay as they are. */
  take(records: Records, isLeft: (key: string) => boolean): void {
    for (const [key, list] of records) {
      this.known.set(key, isLeft(key) ? list.map(({ number }) => ({ number, isTaken: false })) : list);
    }
  }

  async set(key: string, text: string | Blob): Promise<void> {
    const known = this.known.get(key) ?? [];
    const newest = known.at(-1);
    const number = newest?.isTaken ? newest.number : (newest?.number ?? -1) + 1;
    if (!newest?.isTaken) this.known.set(key, [...known, { number, isTaken: true }]);
    await this.store.set(nameOf(key, number), text);
  }

  async delete(key: string): Promise<void> {
    const known = this.known.get(key) ?? [];
    const taken = known.filter(({ isTaken }) => isTaken);
    this.known.set(
      key,
      known.filter(({ isTaken }) => !isTaken),
    );
    try {
      await Promise.all(taken.map(({ number }) => this.store.delete(nameOf(key, number))));
    } catch (error) {
      this.known.set(key, known);
      throw error;
    }
  }

  async clear(): Promise<void> {
    this.known.clear();
    await this.store.clear();
  }
}
