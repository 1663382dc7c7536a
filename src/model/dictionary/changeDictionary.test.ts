/*
 * Takes a word list through following analysis rows, registering, editing, deleting and settling,
 * and compares the entries that are left, in order. The tests can share `rows` and `followed`
 * because the functions return new dictionaries and leave the given ones as they were. Times are
 * compared as text, so a date in the year 9999 counts as later than any stamp made during the run.
 */
import { expect, test } from 'vitest';
import { followRows, registerItems, removeItem, settleDictionary, updateItem } from './changeDictionary';
import { registerRows } from './registerRows';
import {
  type DomainDictionaryItem,
  EMPTY_DICTIONARY,
  isRegistered,
  readDictionary,
  type WordDictionaryItem,
} from './standardDictionary';

const word = (physicalWord: string, logicalWordKr = '이름', more = {}): WordDictionaryItem => ({
  physicalWord,
  logicalWordKr,
  logicalWordEn: '',
  ...more,
});
/**
 * Stays a literal type, so `updateItem` accepts just the fields of a word as changes.
 */
const LIST = 'wordDictionary';
const wordsIn = ({ wordDictionary }: { wordDictionary: WordDictionaryItem[] }) =>
  wordDictionary.map(({ physicalWord, logicalWordKr }) => `${physicalWord} ${logicalWordKr}`);
/**
 * The third row has no Korean name, so it is incomplete and following leaves it out.
 */
const rows = [
  word('CUST', '고객', { id: 'a' }),
  word('NO', '번호', { id: 'b' }),
  word('SCR', '', { id: 'c' }),
];
const followed = followRows(EMPTY_DICTIONARY, LIST, rows);

test('an entry follows its row until it is registered', () => {
  expect(wordsIn(followed)).toEqual(['CUST 고객', 'NO 번호']);
  // The two swap their names.
  const swapped = [word('NO', '고객', { id: 'a' }), word('CUST', '번호', { id: 'b' }), rows[2]];
  // A place is looked up by id before key: row `a`, now called NO, stays first. By key it would
  // land in the second place.
  expect(wordsIn(followRows(followed, LIST, swapped))).toEqual(['NO 고객', 'CUST 번호']);

  const registered = registerItems(followed, LIST, [word('CUST', '거래처', { id: 'a' })]);
  expect(registered.count).toBe(1);
  expect(registered.dictionary.wordDictionary[0]).toMatchObject({
    registeredFrom: '표준분석',
    registeredAt: expect.stringMatching(/Z$/),
  });
  // The registered entry holds the key CUST, so row `a` is skipped, while NO is still free to
  // follow row `b`.
  expect(wordsIn(followRows(registered.dictionary, LIST, rows))).toEqual(['CUST 거래처', 'NO 번호']);
});

test('a second registration changes nothing and counts nothing', () => {
  // The second CUST finds its key taken, `cust` is another key, and the blank one trims to no key
  // at all: two are counted.
  const items = [word('CUST'), word('CUST'), word('cust'), word('  ')];
  const { dictionary, count } = registerItems(EMPTY_DICTIONARY, LIST, items, '표준사전');
  expect([wordsIn(dictionary), count]).toEqual([['CUST 이름', 'cust 이름'], 2]);
  expect(registerItems(dictionary, LIST, items)).toEqual({ dictionary, count: 0 });
  // A row renamed after that is another word.
  const renamed = registerItems(dictionary, LIST, [word('CUSTM', '이름', { id: 'a' })]);
  expect(wordsIn(renamed.dictionary)).toEqual(['CUST 이름', 'cust 이름', 'CUSTM 이름']);
});

test('what the user has thrown out or renamed in the dictionary does not come back with its row', () => {
  const registered = registerItems(followed, LIST, rows.slice(0, 2)).dictionary;
  // Removing notes the time under both the key NO and the id `b`; renaming stamps the entry that
  // still carries the id `a`.
  const kept = updateItem(removeItem(registered, LIST, 'NO'), LIST, 'CUST', { physicalWord: 'CSTMR' });
  const later = [
    ...rows.slice(0, 2).map((row) => ({ ...row, usageCount: 9 })),
    word('CD', '코드', { id: 'd' }),
  ];
  // CUST is a free key again, but row `a` has no time of its own and so counts as older than the
  // renamed entry with its id.
  const next = followRows(readDictionary(JSON.parse(JSON.stringify(kept))), LIST, later);
  expect(wordsIn(next)).toEqual(['CSTMR 고객', 'CD 코드']);
  expect(registerRows(next, LIST, later)).toMatchObject({ added: 1, removed: 1 });
  // Unless he wants it.
  const edited = word('NO', '호', { id: 'b', updatedAt: '9999-01-02' });
  expect(wordsIn(followRows(next, LIST, [edited]))).toEqual(['CSTMR 고객', 'CD 코드', 'NO 호']);
  // Registering does not look at the removal marks, so an explicit entry gets in where a followed
  // row would not.
  const added = registerItems(next, LIST, [word('NO', '번호')], '표준사전').dictionary;
  expect(wordsIn(added)).toEqual(['CSTMR 고객', 'CD 코드', 'NO 번호']);
  // No row need have been there yet.
  const file = registerItems(EMPTY_DICTIONARY, LIST, [word('NO')], '표준사전').dictionary;
  // This entry had no id, so its removal is marked by key alone, and that is enough to stop row
  // `b`.
  expect(wordsIn(followRows(removeItem(file, LIST, 'NO'), LIST, rows))).toEqual(['CUST 고객']);
});

test('an edited entry keeps its place, and is never lost for want of a key', () => {
  // The changes bring no id, so the entry keeps `a` and its tie to the row.
  const edited = updateItem(followed, LIST, 'CUST', word('CSTMR', '고객님'), '표준사전');
  expect(wordsIn(edited)).toEqual(['CSTMR 고객님', 'NO 번호']);
  expect(edited.wordDictionary[0]).toMatchObject({ id: 'a', updatedFrom: '표준사전' });
  expect(updateItem(followed, LIST, 'CUST', { physicalWord: ' ' })).toBe(followed);
  expect(updateItem(followed, LIST, 'cust', word('X'))).toBe(followed);
  expect(wordsIn(removeItem(followed, LIST, 'CUST'))).toEqual(['NO 번호']);
  expect(removeItem(followed, LIST, 'none')).toBe(followed);
});

test('a look at the dictionary makes no proposal a standard, but a change made there does, for good', () => {
  const seen = updateItem(settleDictionary(followed), LIST, 'NO', { logicalWordKr: '호' }, '표준사전');
  const corrected = [word('CUST', '거래처', { id: 'a' }), word('NO', '넘버', { id: 'b' })];
  const next = followRows(seen, LIST, corrected);
  expect(wordsIn(next)).toEqual(['CUST 거래처', 'NO 호']);
  const later = { manuallyEdited: true, updatedAt: '9999-01-01' };
  const again = registerRows(next, LIST, [{ ...corrected[1], ...later }]).dictionary;
  expect(wordsIn(again)).toEqual(['CUST 거래처', 'NO 넘버']);
  for (const { wordDictionary } of [next, again]) {
    expect(wordDictionary.map(isRegistered)).toEqual([false, true]);
  }
  // A file takes the place of proposals, and of nothing else.
  const file = [word('CUST', '손님', { id: 'f' }), word('NO', '순번', { id: 'g' })];
  // CUST is replaced but keeps the id `a` instead of `f`; NO is registered, so its key is taken
  // and it is not counted.
  const { dictionary, count } = registerItems(next, LIST, file, '표준사전');
  expect([count, ...wordsIn(dictionary)]).toEqual([1, 'CUST 손님', 'NO 호']);
  const renamed = updateItem(dictionary, LIST, 'CUST', { physicalWord: 'CSTMR' }, '표준사전');
  // Thanks to the kept id, row `a` is still recognised after the renaming. With `f` it would come
  // back as a second entry.
  expect(wordsIn(followRows(renamed, LIST, corrected))).toEqual(['CSTMR 손님', 'NO 호']);
});

test('settling lists what is left and drops what has no key', () => {
  const domain = { name: ' ', dataType: 'DATE', length: '', precision: '' } as DomainDictionaryItem;
  const settled = settleDictionary({ ...followed, domainDictionary: [domain] });
  expect(settled.domainDictionary).toEqual([]);
  expect(settled.wordDictionary.map((item) => item.registeredFrom)).toEqual(
    Array(2).fill('표준분석(마이그레이션)'),
  );
  // Entries that have a time are passed on as they are, so the same object comes back.
  expect(settleDictionary(settled)).toBe(settled);
});

test('damaged entries on the disk cost only themselves', () => {
  const damaged = { wordDictionary: [null, 5, { physicalWord: 7 }, word('CUST')], termDictionary: 'x' };
  expect(readDictionary(damaged)).toEqual({ ...EMPTY_DICTIONARY, wordDictionary: [word('CUST')] });
  expect(readDictionary(null)).toEqual(EMPTY_DICTIONARY);
});
