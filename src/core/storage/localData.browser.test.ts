/*
 * Runs the measuring, clearing and complete removal of local data against the real storage of a
 * browser. The first test works on a database with a random name, the second on two databases of
 * its own.
 */
import { openDB } from 'idb';
import { expect, test, vi } from 'vitest';
import { KeyValueDatabase } from './keyValueStore';
import { clearStorageData, getStorageUsage, removeAllLocalData } from './localData';

test('the stored state can be measured and cleared; foreign entries stay', async () => {
  localStorage.clear();
  const database = new KeyValueDatabase(`test-${crypto.randomUUID()}`, ['ui-state']);
  const records = database.store('ui-state');
  expect(await getStorageUsage(records)).toMatchObject({ stateStoreBytes: 0, keyValueMB: '0.00' });

  await records.set('a', 'xyz');
  localStorage.setItem('tarlowe_toggles', '{}');
  localStorage.setItem('other', '12345');
  // 'xyz' is 5 characters as JSON, with its quotes, at 2 bytes each: 10. The two entries hold 15 +
  // 2 and 5 + 5 characters: 27 × 2 = 54.
  expect(await getStorageUsage(records)).toMatchObject({ stateStoreBytes: 10, keyValueBytes: 54 });

  expect(await clearStorageData(records)).toBe(true);
  expect(await getStorageUsage(records)).toMatchObject({ stateStoreBytes: 0, keyValueBytes: 20 });

  // Models and analyses stay as well: they must not go to the next user.
  localStorage.setItem('tarlowe_owner', 'kim');
  await clearStorageData(records);
  expect(localStorage.getItem('tarlowe_owner')).toBe('kim');
  localStorage.clear();
});

test('all local data goes, even while another window holds a database open', async () => {
  // This connection stays open during the removal, which must go on without waiting for it.
  const held = await openDB('held', 1);
  await (await openDB('free', 1)).close();
  localStorage.setItem('other', '1');
  const reload = vi.fn();
  await removeAllLocalData(async () => {
    throw new Error('a step that fails');
  }, reload);
  // The reload comes from a timer, after the removal has answered.
  await expect.poll(() => reload).toHaveBeenCalled();
  held.close();
  expect(localStorage.length).toBe(0);
  expect((await indexedDB.databases()).map(({ name }) => name)).not.toContain('free');
});
