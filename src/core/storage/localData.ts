import { deleteDB } from 'idb';
import { logError, logInfo, logWarn } from '@/core/support/logging';
import { historyDB } from './historyDB';
import { type KeyValueStore, standardDB, tarloweDB } from './keyValueStore';
import { modelDataDB } from './modelDataDB';

const KNOWN_DATABASES = ['ModelHistoryDB', 'tarlowe-db', 'Kestrova', 'KestrovaStandard', 'ModelDataDB'];

const inMB = (bytes: number) => (bytes / 1024 / 1024).toFixed(2);

/** Forgets the stored state of the page; open models and undo steps stay. */
export async function clearStorageData(records: KeyValueStore = tarloweDB.store('ui-state')) {
  try {
    await records.clear();
    for (const key of Object.keys(localStorage)) {
      // The work that stays has to keep its owner, or the next user would take it for his.
      if (key.includes('tarlowe') && key !== 'tarlowe_owner') localStorage.removeItem(key);
    }
    return true;
  } catch (error) {
    logError('[Storage]', error);
    return false;
  }
}

export async function getStorageUsage(records: KeyValueStore = tarloweDB.store('ui-state')) {
  try {
    const stored = await records.entries();
    const stateStoreBytes = stored.reduce((sum, [, value]) => sum + 2 * JSON.stringify(value).length, 0);
    const keyValueBytes = Object.entries(localStorage).reduce(
      (sum, [key, value]) => sum + 2 * (key.length + String(value).length),
      0,
    );
    return {
      stateStoreBytes,
      keyValueBytes,
      stateStoreMB: inMB(stateStoreBytes),
      keyValueMB: inMB(keyValueBytes),
    };
  } catch (error) {
    logError('[Storage]', error);
    return undefined;
  }
}

async function listDatabases(): Promise<string[]> {
  const found = await indexedDB.databases().catch(() => []);
  const names = found.flatMap(({ name }) => name ?? []);
  return names.length > 0 ? names : KNOWN_DATABASES;
}

/** Another window may hold a database open: its deletion then ends when that window closes. */
function deleteDatabase(name: string): Promise<void> {
  return new Promise((resolve) => {
    const blocked = () => {
      logWarn(`[Storage] ${name} 삭제 대기 (다른 탭이 열려있는지 확인)`);
      resolve();
    };
    deleteDB(name, { blocked })
      .then(() => logInfo(`[Storage] ${name} 삭제 완료`))
      .catch((error: unknown) => logError(`[Storage] ${name} 삭제 실패`, error))
      .finally(resolve);
  });
}

/** Removes everything the page has stored on this machine and loads it again. */
export async function removeAllLocalData(stopWriting: () => Promise<void>, reload = () => location.reload()) {
  await stopWriting().catch((error: unknown) => logError('[Storage]', error));
  localStorage.clear();
  sessionStorage.clear();
  for (const database of [historyDB, modelDataDB, tarloweDB, standardDB]) database.close();
  await Promise.all((await listDatabases()).map(deleteDatabase));
  setTimeout(reload, 500);
}
