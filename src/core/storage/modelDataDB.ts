import { logError, logInfo, logWarn } from '@/core/support/logging';
import type { ModelRecord } from '@/model/records/model';
import { readModel } from '@/model/records/readModel';
import { type DatabaseOptions, LocalDatabase } from './LocalDatabase';
import { modelText } from './modelText';

/** The open models, as a start finds them. */
export interface WorkingSet {
  multiModelData: ModelRecord[];
  currentModelKey: string | null;
  /** Names of models that were stored but can no longer be read. */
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

/** A model as text: writing it blocks the page a third as long as a record of many small objects. */
interface StoredModel {
  id: string;
  json: string;
}

function readStored({ id }: { id: string }, stored: unknown): ModelRecord | null {
  try {
    const model: object = JSON.parse((stored as StoredModel).json);
    return readModel({ ...model, key: id.slice(ID_PREFIX.length) }) ?? null;
  } catch {
    return null;
  }
}

/** Keeps the open models over a restart. */
export class ModelDatabase {
  private readonly database: LocalDatabase;
  private readonly writer = crypto.randomUUID();
  /** What this page has written: an equal record need not be written again. */
  private saved = new Map<string, ModelRecord>();

  constructor(options: Partial<DatabaseOptions> = {}) {
    this.database = new LocalDatabase({
      name: 'ModelDataDB',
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
   * Makes the stored working set equal to `models`. An empty one is never written: closing all models says
   * so with `clearModels`. False when the database is off; rejects when the writing fails.
   */
  async saveModels(
    models: ModelRecord[] | Record<string, ModelRecord>,
    currentModelKey?: string | null,
    { ownerId = '', isClosing = false }: SaveOptions = {},
  ): Promise<boolean> {
    const list = Object.values(models);
    if (list.length === 0) {
      logInfo(`${TAG} No models to save`);
      return true;
    }
    const connection = this.database.current ?? (await this.database.init());
    if (!connection) {
      logWarn(`${TAG} 저장소를 사용할 수 없어 모델을 저장하지 않습니다.`);
      return false;
    }

    const transaction = connection.transaction(STORE, 'readwrite', { durability: 'strict' });
    const { store } = transaction;
    const failure = transaction.done.catch((error: unknown) => error ?? new Error('저장이 중단되었습니다.'));
    const stored = new Set(this.saved.keys());
    if (!isClosing) {
      const last: SessionRecord | undefined = await store.get(SESSION_ID);
      if (last?.writer !== this.writer) this.saved.clear();
      for (const { id } of last?.models ?? []) stored.add(id);
    }

    const written = new Map(list.map((model) => [ID_PREFIX + (model.key || model.mdlrmdlId), model]));
    for (const [id, model] of written) {
      if (!isClosing && this.saved.get(id) === model) continue;
      void store.put({ id, json: modelText(model) } satisfies StoredModel);
    }
    const session: SessionRecord = {
      id: SESSION_ID,
      models: [...written].map(([id, model]) => ({ id, name: model.modelName })),
      currentModelKey: currentModelKey || null,
      ownerId,
      writer: this.writer,
      timestamp: Date.now(),
    };
    void store.put(session);
    for (const id of stored) if (!written.has(id)) void store.delete(id);
    transaction.commit();
    const error = await failure;
    if (error) {
      this.saved.clear();
      throw error;
    }
    this.saved = written;
    logInfo(`${TAG} Saved ${list.length} models (current: ${currentModelKey || 'none'})`);
    return true;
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
        return null;
      }
      if (session.ownerId !== ownerId) {
        await this.clearModels();
        return null;
      }
      const stored = await Promise.all(session.models.map(({ id }) => store.get(id)));
      const models = session.models.map((entry, index) => readStored(entry, stored[index]));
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
    try {
      const connection = await this.database.init();
      this.saved.clear();
      if (!connection) return;
      await connection.clear(STORE);
      logInfo(`${TAG} Models cleared`);
    } catch (error) {
      logError(`${TAG} clearModels`, error);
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
