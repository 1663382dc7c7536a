import type { IDBPDatabase, IDBPObjectStore } from 'idb';
import { logError, logInfo, logWarn } from '@/core/support/logging';
import { identityOf, isUnsaved, type ModelRecord } from '@/model/records/model';
import { browserStorage } from './browserStorage';
import { type DatabaseOptions, LocalDatabase } from './LocalDatabase';
import { modelBlob } from './modelBlob';
import { keyOf, placesOf, readStored, STORE, type StoredEntry, storedForm } from './storedModels';

/** The open models, as a start finds them. */
export interface WorkingSet {
  multiModelData: ModelRecord[];
  currentModelKey: string | null;
  /** Names of models that can't be read since this start: all of them when the database was damaged. */
  damaged: string[];
}

export interface SaveOptions {
  /** The user whose work this is; nobody else gets it back. Empty where no one signs in. */
  ownerId?: string;
  /** Writes every model without first asking what is there: a closing page has no time for the answer. */
  isClosing?: boolean;
  /** The user has closed all models. Without it an empty set is taken for a mistake, and never written. */
  areAllClosed?: boolean;
}

const SESSION_ID = 'current-session';
const TAG = '[ModelDataDB]';

type ModelStore = IDBPObjectStore<unknown, [typeof STORE], typeof STORE, 'readwrite'>;

/** Which models are open. Each model is a record of its own, so that a save writes only what changed. */
interface SessionRecord {
  id: typeof SESSION_ID;
  /** Of two with the same key the later one counts. */
  models: StoredEntry[];
  currentModelKey: string | null;
  ownerId: string;
  /** The page that wrote last. */
  writer: string;
  timestamp: number;
  /** Early versions left it out. */
  areAllClosed?: boolean;
}

/** Names of work that must be there at the next start. */
interface NotedNames {
  database: string;
  names: string[];
  /** Early versions left it out. */
  notedAt?: number;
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

/** Samples nobody has changed, and empty models, are no loss. */
const isWork = (model: ModelRecord): boolean =>
  model.nodes.length > 0 && (!model.isSample || !!model.changed);

/** Keeps the open models over a restart. */
export class ModelDatabase {
  private readonly database: LocalDatabase;
  private readonly writer = crypto.randomUUID();
  /** The list of open models as it is stored, when this page has read or written it. */
  private known: Partial<SessionRecord> | undefined;
  /** The records on the disk, with the models that this page has written there: the same one isn't written again. */
  private records = new Map<string, ModelRecord | undefined>();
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

  private get entries(): StoredEntry[] {
    return this.known?.models ?? [];
  }

  /** Keys of the models that can't be read now, but perhaps at the next start. */
  get unreadableKeys(): string[] {
    return this.entries.filter((entry) => entry.isUnreadable).map(keyOf);
  }

  /**
   * Makes the stored working set equal to `models`, and answers with those that could not be written. Each stands
   * for itself: what keeps one from being stored keeps no other. A save that a newer one, or the closing of all
   * models, has overtaken writes nothing more and has nothing to report.
   */
  async saveModels(
    models: ModelRecord[],
    currentModelKey?: string | null,
    { ownerId = '', isClosing = false, areAllClosed = false }: SaveOptions = {},
  ): Promise<ModelRecord[]> {
    if (models.length === 0 && !areAllClosed) {
      logInfo(`${TAG} No models to save`);
      return [];
    }
    const turn = ++this.newestSave;
    const isOvertaken = () => turn !== this.newestSave;
    const connection = await this.database.initForWriting();
    if (!connection) {
      logWarn(`${TAG} 저장소를 사용할 수 없어 모델을 저장하지 않습니다.`);
      return models;
    }
    if (!isClosing || !this.known) await this.look(connection, isOvertaken);
    if (isOvertaken()) return [];

    this.noteNames(models.filter(isWork).map((model) => model.modelName));
    const open = placesOf(models, this.entries);
    const changed: Entry[] = [...open].filter(([id, model]) => isClosing || this.records.get(id) !== model);
    if (!isClosing) {
      // What fails here fails again when it is written, and is dealt with there.
      for (const entry of changed) entry[2] = await modelBlob(entry[1]).catch(() => undefined);
      if (isOvertaken()) return [];
    }
    const session: SessionRecord = {
      id: SESSION_ID,
      models: [
        ...this.entries.filter((entry) => entry.isUnreadable),
        ...[...open].map(([id, model]) => ({
          id,
          key: identityOf(model),
          name: model.modelName,
          isSaved: !isUnsaved(model),
        })),
      ],
      currentModelKey: currentModelKey || null,
      ownerId,
      writer: this.writer,
      timestamp: Date.now(),
      areAllClosed,
    };
    const listed = new Set(session.models.map(({ id }) => id));
    const closed = [...this.records.keys()].filter((id) => !listed.has(id));
    const writeSession: Requests = (store) => [store.put(session), ...closed.map((id) => store.delete(id))];

    // All at once, since a closing page has no second moment; what fails is then written one by one.
    let alone = changed.filter(([id]) => this.failing.has(id));
    const together = changed.filter(([id]) => !this.failing.has(id));
    try {
      await this.write(connection, together, writeSession);
    } catch (error) {
      if (isOvertaken()) return [];
      logWarn(`${TAG} 모델을 하나씩 저장합니다.`, error);
      alone = changed;
      await change(connection, writeSession);
    }
    if (isOvertaken()) return [];
    this.known = session;
    for (const id of closed) this.records.delete(id);
    const failed: Entry[] = [];
    for (const entry of alone) {
      try {
        await this.write(connection, [entry]);
      } catch (error) {
        logError(`${TAG} ${entry[1].modelName}`, error);
        failed.push(entry);
      }
      if (isOvertaken()) return [];
    }
    this.failing = new Set(failed.map(([id]) => id));
    logInfo(`${TAG} Saved ${models.length - failed.length} models (current: ${currentModelKey || 'none'})`);
    return failed.map(([, model]) => model);
  }

  /** Looks at what is stored, if another page has written last. */
  private async look(connection: IDBPDatabase, isOvertaken: () => boolean): Promise<void> {
    const stored: SessionRecord | undefined = await connection.get(STORE, SESSION_ID);
    if (this.known && stored?.writer === this.known.writer) return;
    const ids = await connection.getAllKeys(STORE);
    if (!isOvertaken()) this.noteStored(ids, stored);
  }

  private noteStored(ids: IDBValidKey[], session: Partial<SessionRecord> = {}): void {
    this.known = session;
    this.records = new Map(ids.map((id) => [String(id), undefined]));
    this.records.delete(SESSION_ID);
  }

  private async write(
    connection: IDBPDatabase,
    models: Entry[],
    writeMore: Requests = () => [],
  ): Promise<void> {
    const { records } = this;
    const texts = models.map((entry) => storedForm(...entry));
    // Whatever becomes of this writing, the records may be there from now on.
    for (const [id] of models) records.set(id, undefined);
    await change(connection, (store) => [...texts.map((text) => store.put(text)), ...writeMore(store)]);
    for (const [id, model] of models) records.set(id, model);
  }

  /** The stored models of `ownerId`, or null when there are none. Another user's are deleted. */
  async loadModels(ownerId = ''): Promise<WorkingSet | null> {
    const connection = await this.database.init();
    if (!connection) return null;
    const turn = this.newestSave;
    try {
      const session: SessionRecord | undefined = await connection.get(STORE, SESSION_ID);
      const ids = await connection.getAllKeys(STORE);
      if (!session?.models?.length) {
        this.noteStored(ids, session);
        logInfo(`${TAG} No saved models found`);
        const { names, notedAt = 0 } = this.noted();
        // The browser writes the names seconds after the models: after a crash they may be those of closed ones.
        const damaged = session?.areAllClosed && notedAt <= session.timestamp ? [] : names;
        return damaged.length > 0 ? { multiModelData: [], currentModelKey: null, damaged } : null;
      }
      if (session.ownerId !== ownerId) {
        await this.clearModels();
        return null;
      }
      const { models, entries, damaged } = await readStored(connection, session.models);
      if (turn !== this.newestSave) return null;
      const found = { ...session, models: entries };
      this.noteStored(ids, found);
      if (damaged.length > 0) await this.noteDamage(found);
      logInfo(`${TAG} Loaded ${models.length} models of ${new Date(session.timestamp).toLocaleString()}`);
      return { multiModelData: models, currentModelKey: session.currentModelKey, damaged };
    } catch (error) {
      // Models that could not be read must not be overwritten by a start without them.
      this.database.switchOff(error);
      return null;
    }
  }

  /**
   * Whether a stored model may have changes that are saved nowhere else; where nothing can be read now, there may be one.
   * It reads no model: big ones take seconds.
   */
  async mayHoldUnsaved(): Promise<boolean> {
    try {
      const connection = await this.database.init();
      if (!connection) return true;
      const session: SessionRecord | undefined = await connection.get(STORE, SESSION_ID);
      return !!session?.models?.some(({ isSaved, isUnreadable }) => !isSaved || isUnreadable);
    } catch (error) {
      logWarn(TAG, error);
      return true;
    }
  }

  /** Notes which models can't be read, also where nothing is saved after this start: the user is told of each once. */
  private async noteDamage(session: SessionRecord): Promise<void> {
    const connection = await this.database.initForWriting();
    if (!connection) return;
    await change(connection, (store) => [store.put(session)]).catch((error: unknown) => logWarn(TAG, error));
  }

  /** Deletes everything that is stored, also what can't be read: another user comes. */
  async clearModels(): Promise<void> {
    this.newestSave++;
    try {
      const connection = await this.database.initForWriting();
      if (!connection) return;
      this.noteNames([]);
      this.noteStored([]);
      await connection.clear(STORE);
      logInfo(`${TAG} Models cleared`);
    } catch (error) {
      logError(`${TAG} clearModels`, error);
    }
  }

  private noted(): NotedNames {
    const noted = browserStorage.getRecord('saved-models') as NotedNames | undefined;
    return noted?.database === this.name ? noted : { database: this.name, names: [] };
  }

  private noteNames(names: string[]): void {
    // What was noted before all models were closed no longer counts, even with the same names.
    if (this.known?.areAllClosed || names.join() !== this.noted().names.join()) {
      browserStorage.setRecord('saved-models', { database: this.name, names, notedAt: Date.now() });
    }
  }

  close(): void {
    this.database.close();
  }

  get isOff(): boolean {
    return this.database.isOff;
  }

  get isReadOnly(): boolean {
    return this.database.isReadOnly;
  }

  /** Leaves what is stored to another window. */
  stopWriting(): void {
    this.database.stopWriting();
  }

  /** Reads and writes nothing any more. */
  switchOff(reason: string): void {
    this.database.switchOff(reason);
  }
}

export const modelDataDB = new ModelDatabase();
