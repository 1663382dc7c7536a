/*
 * Runs the undo histories against databases in a browser. To show that steps reached the storage
 * and not just memory, a second page reads what the first one saved. Failing and late openings
 * come in through the options, which `HistoryDatabase` hands on to its `LocalDatabase`.
 */
import { openDB } from 'idb';
import { expect, test, vi } from 'vitest';
import { openingLate, testDatabase } from '../../../test/databases';
import { HistoryDatabase } from './historyDB';

const { openPage } = testDatabase(HistoryDatabase);

test('a history comes back after a restart, missing lists as empty ones', async () => {
  const database = openPage();
  await database.saveHistory('kim:a', { past: ['하나', '둘'] });
  await database.saveHistory('kim:b', {});
  const next = openPage();
  expect(await next.loadHistory('kim:a')).toMatchObject({ past: ['하나', '둘'], future: [] });
  // `saveHistory` turns down an object with neither list, so no record was made.
  expect(await next.loadHistory('kim:b')).toBeNull();
});

test('histories can be dropped one by one, all but some, and all at once', async () => {
  const database = openPage();
  const ids = ['a', 'b', 'c', 'd'];
  const left = async () => {
    const found = await Promise.all(ids.map((id) => database.loadHistory(id)));
    return ids.filter((_, index) => found[index]);
  };
  for (const id of ids) await database.saveHistory(id, { past: [], future: [] });
  await database.deleteHistory('a');
  expect(await left()).toEqual(['b', 'c', 'd']);
  // The unknown `x` adds nothing: `keepOnly` just deletes the keys that are not listed.
  await database.keepOnly(['c', 'x']);
  expect(await left()).toEqual(['c']);
  await database.clearAllHistories();
  expect(await left()).toEqual([]);
});

test('a damaged database is made anew once, then the histories are off', async () => {
  const sound = openPage();
  await sound.saveHistory('a', { past: [] });
  sound.close();
  const open = vi.fn(openDB as () => Promise<never>);
  // Fails the first opening alone; later calls reach the real `openDB`.
  open.mockRejectedValueOnce(new DOMException('', 'UnknownError'));
  const mended = openPage({ open: open as never });
  expect(await mended.loadHistory('a')).toBeNull();
  await mended.saveHistory('a', { past: ['새로'] });
  expect(await mended.loadHistory('a')).toMatchObject({ past: ['새로'] });

  // The reset also sets the count of calls back to zero, so the two openings expected below belong
  // to `off` alone.
  open.mockReset().mockRejectedValue(new DOMException('', 'UnknownError'));
  const off = openPage({ open: open as never });
  await off.saveHistory('b', { past: [] });
  await off.saveHistory('b', { past: [] });
  expect(open).toHaveBeenCalledTimes(2);
});

test('a database that opens late is used from then on', async () => {
  const { options, finish } = openingLate();
  const slow = openPage(options);
  await slow.saveHistory('a', { past: ['잃은 단계'] });
  finish();
  await vi.waitFor(async () => {
    // Saves anew with each try, since a save without a connection only warns and leaves nothing to
    // read.
    await slow.saveHistory('a', { past: ['하나'] });
    expect(await openPage().loadHistory('a')).toMatchObject({ past: ['하나'] });
  });
});
