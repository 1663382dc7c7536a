import {
  type DictionaryItem,
  isRegistered,
  type WordDictionaryItem,
} from '@/model/dictionary/standardDictionary';

/** The row that counts for each key: the one that the user has written or read from a file last, else the first. */
export function currentRows<Row extends DictionaryItem>(
  rows: readonly Row[],
  keyOf: (row: Row) => string,
): Map<string, Row> {
  const current = new Map<string, Row>();
  for (const row of rows) {
    const key = keyOf(row);
    const other = current.get(key);
    const isNewer = !!row.updatedAt && row.updatedAt >= (other?.updatedAt ?? '');
    if (!other || isNewer) current.set(key, row);
  }
  return current;
}

const FROM_MODEL = 'word_';

/**
 * The row that counts for each word as the model spells it, in capitals: the user may have given it another spelling.
 */
export const rowsByWord = <Row extends WordDictionaryItem>(rows: readonly Row[]): Map<string, Row> =>
  currentRows(rows, ({ id, physicalWord }) =>
    id?.startsWith(FROM_MODEL) ? id.slice(FROM_MODEL.length) : physicalWord.toUpperCase(),
  );

/**
 * The entry for each word, in capitals. An entry that spells it otherwise than the model is found by both spellings,
 * unless the other one is an entry of its own. What is registered in other letters than a proposal counts for more.
 */
export function entriesByWord<Entry extends WordDictionaryItem>(
  entries: readonly Entry[],
): Map<string, Entry> {
  const bySpelling = (some: readonly Entry[]) =>
    currentRows(some, ({ physicalWord }) => physicalWord.toUpperCase());
  return new Map([
    ...rowsByWord(entries),
    ...bySpelling(entries),
    ...bySpelling(entries.filter(isRegistered)),
  ]);
}
