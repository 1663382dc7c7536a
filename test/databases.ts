import { openDB } from 'idb';
import { afterEach, beforeEach } from 'vitest';
import type { DatabaseOptions } from '@/core/storage/LocalDatabase';

type Options = Partial<DatabaseOptions>;

/**
 * Gives each test a database of its own. `openPage` sees it as a page just loaded does, `openRaw` without any
 * rules.
 */
export function testDatabase<Database extends { close(): void }>(Kind: new (options: Options) => Database) {
  const opened: Database[] = [];
  let name: string;
  beforeEach(() => {
    name = `test-${crypto.randomUUID()}`;
  });
  afterEach(() => {
    for (const database of opened.splice(0)) database.close();
    indexedDB.deleteDatabase(name);
  });
  const openPage = (options: Options = {}): Database => {
    const database = new Kind({ name, ...options });
    opened.push(database);
    return database;
  };
  return { openPage, openRaw: () => openDB(name) };
}

/** Options of a database that the page gives up before it opens; `finish` lets it open. */
export function openingLate() {
  let finish = () => {};
  const isFinished = new Promise<void>((resolve) => {
    finish = resolve;
  });
  const open = (async (...request: Parameters<typeof openDB>) => {
    await isFinished;
    return openDB(...request);
  }) as typeof openDB;
  return { options: { timeoutMs: 1, open }, finish };
}
