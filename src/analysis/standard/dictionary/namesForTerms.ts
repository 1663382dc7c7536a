import { registerRows } from '@/model/dictionary/registerRows';
import {
  EMPTY_DICTIONARY,
  isComplete,
  keyOf,
  type WordDictionaryItem,
} from '@/model/dictionary/standardDictionary';
import { currentRows, entriesByWord, rowsByWord } from './currentRows';

const LIST = 'wordDictionary';

/**
 * The words that terms take their names from, in capitals: as the dictionary would have them if the rows of the
 * analysis were registered now. Only what it doesn't know is taken from the rows themselves.
 */
export function namesForTerms(
  entries: WordDictionaryItem[] = [],
  rows: WordDictionaryItem[] = [],
): Map<string, WordDictionaryItem> {
  const complete = rows.filter((row) => isComplete(LIST, row));
  const current = [...currentRows(complete, (row) => keyOf(LIST, row)).values()];
  const { dictionary } = registerRows({ ...EMPTY_DICTIONARY, [LIST]: entries }, LIST, current);
  return new Map([...rowsByWord(rows), ...entriesByWord(dictionary[LIST])]);
}
