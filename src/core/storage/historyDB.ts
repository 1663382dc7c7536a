import type { IDBPObjectStore } from 'idb';
import { logError, logInfo, logWarn } from '@/core/support/logging';
import { type DatabaseOptions, LocalDatabase, putAndCommit } from './LocalDatabase';
import { readSteps } from './modelBlob';

/** The undo and redo steps of one model, as far as the storage cares. */
export interface StoredHistory<Entry = unknown> {
  past: Entry[];
  future: Entry[];
}

interface HistoryRecord {
  modelId: string;
  /** A closing page writes the steps as they are, a page in use as `stepsBlob` gives them. */
  history: StoredHistory | Blob;
  timestamp: number;
}

const STORE = 'histories';
type HistoryStore = IDBPObjectStore<unknown, [typeof STORE], typeof STORE, 'readwrite'>;

const TAG = '[HistoryDB]';

const asList = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/** Keeps the undo histories, one record per model, so that undo still works after a restart. */
export class HistoryDatabase {
  private readonly database: LocalDatabase;

  constructor(options: Partial<DatabaseOptions> = {}) {
    this.database = new LocalDatabase({
      name: 'ModelHistoryDB',
      version: 1,
      upgrade: (database) => {
        database.createObjectStore(STORE, { keyPath: 'modelId' }).createIndex('timestamp', 'timestamp');
      },
      isExpendable: true,
      ...options,
    });
  }

  /** Rejects when the writing fails; the caller's steps in memory are unharmed. */
  async saveHistory(modelId: string, history: Partial<StoredHistory> | Blob): Promise<void> {
    if (!modelId) return logWarn(`${TAG} saveHistory: modelId is required`);
    const isBlob = history instanceof Blob;
    if (!isBlob && !history?.past && !history?.future) {
      return logWarn(`${TAG} saveHistory: invalid history object`);
    }
    const connection = await this.database.initForWriting();
    if (!connection) return logWarn(`${TAG} 저장소를 사용할 수 없어 변경 이력이 보존되지 않습니다.`);
    const record: HistoryRecord = {
      modelId,
      history: isBlob ? history : { past: asList(history.past), future: asList(history.future) },
      timestamp: Date.now(),
    };
    await putAndCommit(connection, STORE, record);
    logInfo(`${TAG} History saved for model: ${modelId}`);
  }

  async loadHistory(modelId: string): Promise<(StoredHistory & { timestamp: number }) | null> {
    if (!modelId) {
      logWarn(`${TAG} loadHistory: modelId is required`);
      return null;
    }
    try {
      const connection = await this.database.init();
      const record: HistoryRecord | undefined = await connection?.get(STORE, modelId);
      if (!record?.history) {
        logInfo(`${TAG} No history found for model: ${modelId}`);
        return null;
      }
      const { timestamp } = record;
      const history = record.history instanceof Blob ? await readSteps(record.history) : record.history;
      return { past: asList(history.past), future: asList(history.future), timestamp };
    } catch (error) {
      logError(`${TAG} loadHistory`, error);
      return null;
    }
  }

  async deleteHistory(modelId: string): Promise<void> {
    if (!modelId) return logWarn(`${TAG} deleteHistory: modelId is required`);
    await this.change('deleteHistory', (store) => store.delete(modelId));
  }

  async clearAllHistories(): Promise<void> {
    await this.change('clearAllHistories', (store) => store.clear());
  }

  /** Forgets the histories of models that no longer exist anywhere. */
  async keepOnly(modelIds: string[]): Promise<void> {
    await this.change('keepOnly', async (store) => {
      const gone = (await store.getAllKeys()).filter((id) => !modelIds.includes(String(id)));
      await Promise.all(gone.map((id) => store.delete(id)));
    });
  }

  close(): void {
    this.database.close();
  }

  /** Reads and writes nothing any more. */
  switchOff(reason: string): void {
    this.database.switchOff(reason);
  }

  /** Leaves what is stored to another window. */
  stopWriting(): void {
    this.database.stopWriting();
  }

  private async change(name: string, work: (store: HistoryStore) => Promise<unknown>): Promise<void> {
    try {
      const connection = await this.database.initForWriting();
      if (!connection) return;
      const transaction = connection.transaction(STORE, 'readwrite');
      await work(transaction.store);
      await transaction.done;
    } catch (error) {
      logError(`${TAG} ${name}`, error);
    }
  }
}

export const historyDB = new HistoryDatabase();
