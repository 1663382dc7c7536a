import { forgetBetweenUsers } from './forgetUser';
import { type DatabaseOptions, LocalDatabase, putAndCommit } from './LocalDatabase';

/** A map that outlives the page. */
export interface KeyValueStore {
  get(key: string): Promise<unknown>;
  set(key: string, value: unknown): Promise<void>;
  /** Writes several values, all or none; what is undefined goes. Between two of them the page can draw. */
  setAll(entries: Iterable<readonly [key: string, value: unknown]>): Promise<void>;
  delete(key: string): Promise<void>;
  clear(): Promise<void>;
  keys(): Promise<string[]>;
  /** Fails when a single value can't be read: where that matters, get them one by one. */
  entries(): Promise<[key: string, value: unknown][]>;
}

/** A local database whose stores are plain maps from a text to a value. */
export class KeyValueDatabase {
  private readonly database: LocalDatabase;

  constructor(
    name: string,
    private readonly stores: string[],
    options: Partial<DatabaseOptions> = {},
    private readonly writing: IDBTransactionOptions = {},
  ) {
    this.database = new LocalDatabase({
      name,
      version: 1,
      upgrade: (database) => {
        const missing = stores.filter((store) => !database.objectStoreNames.contains(store));
        for (const store of missing) database.createObjectStore(store);
      },
      ...options,
    });
  }

  /** Every operation rejects when the database is off. */
  store(name: string): KeyValueStore {
    const open = async () => {
      const connection = await this.database.init();
      if (!connection) throw new Error('저장소를 사용할 수 없습니다.');
      return connection;
    };
    return {
      get: async (key) => (await open()).get(name, key),
      set: async (key, value) => {
        // Without a wait when the database is open: a closing page may have no later moment.
        await putAndCommit(this.database.current ?? (await open()), name, value, key, this.writing);
      },
      setAll: async (entries) => {
        const transaction = (await open()).transaction(name, 'readwrite', this.writing);
        const { store, done } = transaction;
        done.catch(() => {});
        try {
          for (const [key, value] of entries) {
            await (value === undefined ? store.delete(key) : store.put(value, key));
          }
        } catch (error) {
          try {
            transaction.abort();
          } catch {
            // The transaction has ended by itself.
          }
          throw error;
        }
        await done;
      },
      delete: async (key) => (await open()).delete(name, key),
      clear: async () => (await open()).clear(name),
      keys: async () => (await (await open()).getAllKeys(name)).map(String),
      entries: async () => {
        const { store } = (await open()).transaction(name);
        const [keys, values] = await Promise.all([store.getAllKeys(), store.getAll()]);
        return keys.map((key, index) => [String(key), values[index]]);
      },
    };
  }

  async clear(): Promise<void> {
    await Promise.all(this.stores.map((name) => this.store(name).clear()));
  }

  close(): void {
    this.database.close();
  }
}

/** The page's own small records and the files of the quality survey. */
export const tarloweDB = new KeyValueDatabase('tarlowe-db', [
  'ui-state',
  'quality-csv-data',
  'quality-recent-files',
]);

/** The standard dictionaries and what every analysis gave, one record each. Who keeps them also forgets them. */
export const standardDB = new KeyValueDatabase(
  'KestrovaStandard',
  [
    'analyses',
    'dictionaries',
    'attributeBatchWorkflow',
    'termCandidateWorkflow',
    'wordCandidateWorkflow',
    'namingRuleWorkflow',
    'entityRefineWorkflow',
    'attributeRefineWorkflow',
    'entityRefineResult',
    'attributeRefineResult',
    'qualityInspectionWorkflow',
    'qualityApplyWorkflow',
    'coreEntityAnalysis',
    'relationshipInference',
    'entityClassification',
    'candidateKeyAnalysis',
    'domainCandidate',
    'entitySummary',
  ],
  { version: 2, opensLater: true },
  // Otherwise a power cut soon after an edit costs the whole record.
  { durability: 'strict' },
);

/** The library of models: see `LocalStorageService`. Version 1 had "metadata" alone. */
export const libraryDB = new KeyValueDatabase('Kestrova', ['models', 'images', 'metadata'], {
  version: 2,
  opensLater: true,
});

for (const [name, database] of Object.entries({ tarloweDB, libraryDB })) {
  forgetBetweenUsers(name, () => database.clear());
}
