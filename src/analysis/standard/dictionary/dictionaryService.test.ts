/*
 * Checks that registering changes the dictionary of one key alone and that forgetUser empties it
 * in the store.
 */
import { expect, test } from 'vitest';
import { loadKept } from '@/core/state/keptPlaces';
import { forgetUser } from '@/core/storage/forgetUser';
import { dictionaryOf, registerInDictionary } from './dictionaryService';

test('what is registered for a project is in its dictionary only, and gone for the next user', async () => {
  await loadKept('standardDictionary');
  const word = { physicalWord: 'CUST', logicalWordKr: '고객', logicalWordEn: '' };
  // The second of two equal words adds nothing, so both the count and the length are 1.
  expect(registerInDictionary('project_a', 'wordDictionary', [word, word])).toBe(1);
  const wordsOf = (key: string) => dictionaryOf(key).wordDictionary.length;
  expect([wordsOf('project_a'), wordsOf('project_b')]).toEqual([1, 0]);
  await forgetUser();
  expect(wordsOf('project_a')).toBe(0);
});
