/*
 * Pins down which rows of a dictionary file `findDecided` returns as the user's own decisions, as
 * opposed to untouched proposals of an analysis. Every case sets the same three rows against a
 * dictionary that holds two of their words and has had the third removed. Headings, origin and
 * time of writing vary, and the Korean names that come back are compared in order.
 */
import { expect, test } from 'vitest';
import { readItems } from '@/analysis/standard/dictionary/dictionaryFiles';
import { followRows, removeItem } from '@/model/dictionary/changeDictionary';
import { EMPTY_DICTIONARY, MIGRATED, readDictionary } from '@/model/dictionary/standardDictionary';
import { findDecided } from './ownFiles';

const LIST = 'wordDictionary';
/**
 * `updatedAt` lies between the two writing times used below, so a file can be older or newer than
 * the entry.
 */
const word = (physicalWord: string, logicalWordKr: string) => ({
  physicalWord,
  logicalWordKr,
  logicalWordEn: '',
  registeredAt: '2026-01-01',
  registeredFrom: MIGRATED,
  updatedAt: '2026-03-01',
});
/** Proposals of an analysis, one of which was deleted. */
const words = [word('CUST', '고객'), word('NO', '번호'), word('ORD', '주문')];
const removed = removeItem({ ...EMPTY_DICTIONARY, [LIST]: words }, LIST, 'ORD');
/**
 * The removal of ORD has to survive being written as JSON and read back.
 */
const dictionary = readDictionary(JSON.parse(JSON.stringify(removed)));

const HEADINGS = ['논리명(한글)', '논리명(영어)', '물리명', '설명'];
/**
 * Only NO differs from its entry: 번호 has become 넘버.
 */
const rows = [
  ['고객', '', 'CUST', ''],
  ['넘버', '', 'NO', ''],
  ['주문', '', 'ORD', ''],
];
const withOrigin = (origin: string) => [[...HEADINGS, '등록경로'], ...rows.map((row) => [...row, origin])];

// The optional fourth value is the time of writing. At 2026-02-01 the file predates the entry's
// change, so 넘버 no longer counts.
test.each([
  ['its own list, only what was changed', [HEADINGS, ...rows], ['넘버']],
  ['its own workbook, too', withOrigin(MIGRATED), ['넘버']],
  ['a workbook from before he corrected the proposal, nothing', withOrigin(MIGRATED), [], '2026-02-01'],
  ['one where they were registered, all but what he has deleted', withOrigin('표준분석'), ['고객', '넘버']],
  [
    'another list, such as a public standard, everything',
    [['한글단어', '영문명', '약어', '설명'], ...rows],
    ['고객', '넘버', '주문'],
  ],
])('what the user has decided: of %s', (_, file, decided, writtenAt = '2026-04-01') => {
  const found = findDecided(LIST, file, readItems(LIST, [], file), dictionary, writtenAt);
  expect([...found].map(({ logicalWordKr }) => logicalWordKr)).toEqual(decided);
});

// Without `removedItems` ORD is merely absent, yet 주문 must not come back as new.
test('what was deleted before an update stays out of its own workbook', () => {
  const file = withOrigin('표준분석');
  const earlier = { ...dictionary, removedItems: undefined };
  const found = findDecided(LIST, file, readItems(LIST, [], file), earlier);
  expect([...found].map(({ logicalWordKr }) => logicalWordKr)).toEqual(['고객', '넘버']);
});

// Both 고객 and 넘버 now differ from the dictionary, so a difference alone must not count as a
// decision.
test('a proposal that an analysis has renamed since a workbook was written stays one', () => {
  const { [LIST]: renamed } = followRows(dictionary, LIST, [word('CUST', '손님'), word('NO', '번호')]);
  const file = withOrigin(MIGRATED);
  const found = findDecided(
    LIST,
    file,
    readItems(LIST, [], file),
    { ...dictionary, [LIST]: renamed },
    '2026-04-01',
  );
  expect([...found].map(({ logicalWordKr }) => logicalWordKr)).toEqual(['넘버']);
});
