/*
 * Watches the transactions of `set` and `setAll` for strict durability.
 */
import { expect, test, vi } from 'vitest';
import { standardDB } from './keyValueStore';

test('a dictionary that is written outlives a power cut', async () => {
  const dictionaries = standardDB.store('dictionaries');
  // Opens the database first, so that the spy sees the two writes alone.
  await dictionaries.keys();
  const transaction = vi.spyOn(IDBDatabase.prototype, 'transaction');
  await dictionaries.set('a', '{}');
  await dictionaries.setAll([['a', '{}']]);
  expect(transaction.mock.results.map(({ value }) => value.durability)).toEqual(['strict', 'strict']);
});
