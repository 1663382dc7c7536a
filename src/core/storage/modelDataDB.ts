import type { IDBPDatabase, IDBPObjectStore } from 'idb';
import { logError, logInfo, logWarn } from '@/core/support/logging';
import type { ModelRecord } from '@/model/records/model';
import { readModel } from '@/model/records/readModel';
import { browserStorage } from './browserStorage';
import { type DatabaseOptions, LocalDatabase } from './LocalDatabase';
import { modelBlob } from './modelBlob';
import { modelText } from './modelText';

/** The open models, as a start finds them. */
export interface WorkingSet {
  multiModelData: ModelRecord[];
  currentModelKey: string | null;
  /** Names of models that were stored but can no longer be read: all of them when the database was damaged. */
  damaged: string[];
}

export interface SaveOptions {
  /** The user whose work this is; nobody else gets it back. Empty where no one signs in. */
  ownerId?: string;
  /** Writes every model without first asking what is there: a closing page has no time for the answer. */
  isClosing?: boolean;
}

const STORE = 'models';
const ID_PREFIX = 'model:';
const SESSION_ID = 'current-session';
const TAG = '[ModelDataDB]';

type ModelStore = IDBPObjectStore<unknown, [typeof STORE], typeof STORE, 'readwrite'>;

/** Which models are open. Each model is a record of its own, so that a save writes only what changed. */
interface SessionRecord {
  id: typeof SESSION_ID;
  models: { id: string; name: string }[];
  currentModelKey: string | null;
  ownerId: string;
  /** The page that wrote last. */
  writer: string;
  timestamp: number;
}

/**
 * A model as text: writing it blocks the page a third as long as a record of many small objects. A page in use
 * writes a blob, which doesn't block it at all.
 */
interface StoredModel {
  id: string;
  json: string | Blob;
}

/** The blob is there when it could be made ahead. */
type Entry = [id: string, model: ModelRecord, blob?: Blob];
type Requests = (store: ModelStore) => Promise<unknown>[];

/** Writes in one transaction, which is on the disk when this is done. */
async function change(connection: IDBPDatabase, write: Requests): Promise<void> {
  const transaction = connection.transaction(STORE, 'readwrite', { durability: 'strict' });
  const requests = write(transaction.store);
  transaction.commit();
  await Promise.all([...requests, transaction.done]);
}

async function readStored({ id }: { id: string }, stored?: StoredModel): Promise<ModelRecord | null> {
  try {
    const json = stored?.json instanceof Blob ? await stored.json.text() : stored?.json;
    const model: object = JSON.parse(json ?? '');
    return readModel({ ...model, key: id.slice(ID_PREFIX.length) }) ?? null;
  } catch (error) {
    // A file that is there but can't be read now is not damaged: that fails, and nothing is overwritten.
    if (error instanceof DOMException && error.name !== 'NotFoundError') throw error;
    return null;
  }
}

/** Samples nobody has changed, and empty models, are no loss. */
const isWork = (model: ModelRecord): boolean =>
  model.nodes.length > 0 && (!model.isSample || !!model.changed);

/** Keeps the open models over a restart. */
export class ModelDatabase {
  private readonly database: LocalDatabase;
  private readonly writer = crypto.randomUUID();
  /** What this page has written: an equal record need not be written again. */
  private saved = new Map<string, ModelRecord>();
  /** Models that could not be written the last time. */
  private failing = new Set<string>();
  private newestSave = 0;

  private readonly name: string;

  constructor({ name = 'ModelDataDB', ...options }: Partial<DatabaseOptions> = {}) {
    this.name = name;
    this.database = new LocalDatabase({
      name,
      version: 1,
      upgrade: (database) => {
        database.createObjectStore(STORE, { keyPath: 'id' });
      },
      ...options,
    });
  }

  /** Opens the database ahead of its first use. */
  async init(): Promise<void> {
    await this.database.init();
  }

  /**
   * Makes the stored working set equal to `models`, and answers with those that could not be written. Each stands
   * for itself: what keeps one from being stored keeps no other. An empty set is never written: closing all
   * models says so with `clearModels`.
   */
  async saveModels(
    models: ModelRecord[] | Record<string, ModelRecord>,
    currentModelKey?: string | null,
    { ownerId = '', isClosing = false }: SaveOptions = {},
  ): Promise<ModelRecord[]> {
    const list = Object.values(models);
    if (list.length === 0) {
      logInfo(`${TAG} No models to save`);
      return [];
    }
    const turn = ++this.newestSave;
    const connection = this.database.current ?? (await this.database.init());
    if (!connection) {
      logWarn(`${TAG} 저장소를 사용할 수 없어 모델을 저장하지 않습니다.`);
      return list;
    }

    this.noteNames(list.filter(isWork).map((model) => model.modelName));
    const stored = new Set(this.saved.keys());
    if (!isClosing) {
      const last: SessionRecord | undefined = await connection.get(STORE, SESSION_ID);
      // A closing page did not wait, and has written newer models.
      if (turn !== this.newestSave) return list;
      if (last?.writer !== this.writer) this.saved.clear();
      for (const { id } of last?.models ?? []) stored.add(id);
    }

    const open = new Map(list.map((model) => [ID_PREFIX + (model.key || model.mdlrmdlId), model]));
    const changed: Entry[] = [...open].filter(([id, model]) => isClosing || this.saved.get(id) !== model);
    const closed = [...stored].filter((id) => !open.has(id));
    if (!isClosing) {
      // What fails here fails again when it is written, and is dealt with there.
      for (const entry of changed) entry[2] = await modelBlob(entry[1]).catch(() => undefined);
      if (turn !== this.newestSave) return list;
    }
    const session: SessionRecord = {
      id: SESSION_ID,
      models: [...open].map(([id, model]) => ({ id, name: model.modelName })),
      currentModelKey: currentModelKey || null,
      ownerId,
      writer: this.writer,
      timestamp: Date.now(),
    };
    const writeSession: Requests = (store) => [store.put(session), ...closed.map((id) => store.delete(id))];

    // All at once, since a closing page has no second moment; what fails is then written one by one.
    let alone = changed.filter(([id]) => this.failing.has(id));
    const together = changed.filter(([id]) => !this.failing.has(id));
    try {
      await this.write(connection, together, writeSession);
    } catch (error) {
      logWarn(`${TAG} 모델을 하나씩 저장합니다.`, error);
      alone = changed;
      await change(connection, writeSession);
    }
    for (const id of closed) this.saved.delete(id);
    const failed = await this.writeOneByOne(connection, alone);
    this.failing = new Set(failed.map(([id]) => id));
    logInfo(`${TAG} Saved ${list.length - failed.length} models (current: ${currentModelKey || 'none'})`);
    return failed.map(([, model]) => model);
  }

  private async write(
    connection: IDBPDatabase,
    models: Entry[],
    writeMore: Requests = () => [],
  ): Promise<void> {
    const records = models.map(([id, model, blob]): StoredModel => ({ id, json: blob ?? modelText(model) }));
    await change(connection, (store) => [...records.map((record) => store.put(record)), ...writeMore(store)]);
    for (const [id, model] of models) this.saved.set(id, model);
  }

  /** Answers with those that can't be written. */
  private async writeOneByOne(connection: IDBPDatabase, models: Entry[]): Promise<Entry[]> {
    const failed: Entry[] = [];
    for (const entry of models) {
      try {
        await this.write(connection, [entry]);
      } catch (error) {
        logError(`${TAG} ${entry[1].modelName}`, error);
        failed.push(entry);
      }
    }
    return failed;
  }

  /** The stored models of `ownerId`, or null when there are none. Another user's are deleted. */
  async loadModels(ownerId = ''): Promise<WorkingSet | null> {
    const connection = await this.database.init();
    if (!connection) return null;
    try {
      const store = connection.transaction(STORE).store;
      const session: SessionRecord | undefined = await store.get(SESSION_ID);
      if (!session?.models?.length) {
        logInfo(`${TAG} No saved models found`);
        const damaged = this.notedNames();
        return damaged.length > 0 ? { multiModelData: [], currentModelKey: null, damaged } : null;
      }
      if (session.ownerId !== ownerId) {
        await this.clearModels();
        return null;
      }
      const stored = await Promise.all(session.models.map(({ id }) => store.get(id)));
      const models = await Promise.all(
        session.models.map((entry, index) => readStored(entry, stored[index])),
      );
      logInfo(`${TAG} Loaded ${models.length} models of ${new Date(session.timestamp).toLocaleString()}`);
      return {
        multiModelData: models.filter((model) => model !== null),
        currentModelKey: session.currentModelKey,
        damaged: session.models.filter((_, index) => !models[index]).map(({ name }) => name),
      };
    } catch (error) {
      // What could not be read must not be overwritten by a start without it.
      this.database.switchOff(error);
      return null;
    }
  }

  async clearModels(): Promise<void> {
    this.newestSave++;
    try {
      this.noteNames([]);
      const connection = await this.database.init();
      this.saved.clear();
      if (!connection) return;
      await connection.clear(STORE);
      logInfo(`${TAG} Models cleared`);
    } catch (error) {
      logError(`${TAG} clearModels`, error);
    }
  }

  private notedNames(): string[] {
    const noted = browserStorage.getRecord('saved-models') as
      | { database: string; names: string[] }
      | undefined;
    return noted?.database === this.name ? noted.names : [];
  }

  private noteNames(names: string[]): void {
    if (names.join() !== this.notedNames().join()) {
      browserStorage.setRecord('saved-models', { database: this.name, names });
    }
  }

  close(): void {
    this.database.close();
  }

  get isOff(): boolean {
    return this.database.isOff;
  }

  /** Reads and writes nothing any more. */
  switchOff(reason: string): void {
    this.database.switchOff(reason);
  }
}

export const modelDataDB = new ModelDatabase();
