import type { IDBPDatabase } from 'idb';
import { logWarn } from '@/core/support/logging';
import { identityOf, type ModelRecord } from '@/model/records/model';
import { readModel } from '@/model/records/readModel';
import { modelText } from './modelText';
import { packStates, withStates } from './packedModels';

export const STORE = 'models';
const ID_PREFIX = 'model:';

/** One line in the list of open models. */
export interface StoredEntry {
  /** The id of the model's record. */
  id: string;
  /** The key of the model. Early versions left it out: the id contains it. */
  key?: string;
  name: string;
  /** All of the model is saved elsewhere as well. Early versions left it out. */
  isSaved?: boolean;
  /** The record could not be read. It is never touched, and tried again at each start. */
  isUnreadable?: boolean;
}

/**
 * A model as text: writing it blocks the page a third as long as a record of many small objects. A page in use
 * writes a blob, which doesn't block it at all.
 */
export interface StoredModel {
  id: string;
  json: string | Blob;
  /** The states that the model shares with others, as JSON. They mean something only beside this very text. */
  sharedStates?: string;
}

export const storedForm = (id: string, model: ModelRecord, blob?: Blob): StoredModel => ({
  id,
  json: blob ?? modelText(model),
  ...(model.sharedStates && { sharedStates: JSON.stringify(packStates(model)) }),
});

export const keyOf = ({ key, id }: StoredEntry): string => key ?? id.slice(ID_PREFIX.length);

/** Null when the record can't be read, undefined when there is none. */
async function readRecord(
  database: IDBPDatabase,
  entry: StoredEntry,
): Promise<ModelRecord | null | undefined> {
  try {
    // An unreadable record fails its whole transaction, so each has its own.
    // Null is what the browser makes of a value whose file is damaged.
    const stored: StoredModel | null | undefined = await database.get(STORE, entry.id);
    if (!stored) return stored;
    const json = stored.json instanceof Blob ? await stored.json.text() : stored.json;
    const model = readModel({ ...JSON.parse(json), key: keyOf(entry) });
    return model ? withStates(model, stored.sharedStates && JSON.parse(stored.sharedStates)) : null;
  } catch (error) {
    logWarn(`[ModelDataDB] ${entry.name}`, error);
    return null;
  }
}

/** Reads the listed models. Of several with one key the last readable one counts. */
export async function readStored(database: IDBPDatabase, listed: StoredEntry[]) {
  const records = await Promise.all(listed.map((entry) => readRecord(database, entry)));
  const found = new Map<string, { model: ModelRecord; entry: StoredEntry }>();
  const unreadable: StoredEntry[] = [];
  /** Names of those that the last start could still read. */
  const damaged: string[] = [];
  for (const [index, { isUnreadable, ...entry }] of listed.entries()) {
    const model = records[index];
    if (model) found.set(model.key, { model, entry });
    else if (!isUnreadable) damaged.push(entry.name);
    if (model === null) unreadable.push({ ...entry, isUnreadable: true });
  }
  const sound = [...found.values()];
  return {
    models: sound.map(({ model }) => model),
    /** The list as it is now, the unreadable ones first. */
    entries: [...unreadable, ...sound.map(({ entry }) => entry)],
    damaged,
  };
}

/** The models by the ids of their records: each keeps its own, but none takes that of an unreadable one. */
export function placesOf(models: ModelRecord[], listed: StoredEntry[]): Map<string, ModelRecord> {
  const unreadable = new Set(listed.filter((entry) => entry.isUnreadable).map(({ id }) => id));
  const places = new Map(
    listed.filter((entry) => !entry.isUnreadable).map((entry) => [keyOf(entry), entry.id]),
  );
  const placeOf = (key: string) => {
    let place = places.get(key) ?? ID_PREFIX + key;
    while (unreadable.has(place)) place += '~';
    return place;
  };
  return new Map(models.map((model) => [placeOf(identityOf(model)), model]));
}
