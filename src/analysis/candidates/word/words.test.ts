/*
 * Tests the word survey from splitting terms to reading word files back. Most cases split terms
 * with `checkTargets` or build entries with `wordCandidates`, then pass the outcome to the
 * function under test, so they also pin down how the steps fit together. The files are built in
 * memory and go through the real CSV and workbook readers.
 */
import { expect, test } from 'vitest';
import { summarySheet } from '@/analysis/results/resultSheets';
import { writeQuotedCsv } from '@/core/csv/writeCsv';
import { readWorkbook } from '@/exchange/spreadsheet/readWorkbook';
import { writeWorkbook } from '@/exchange/spreadsheet/writeWorkbook';
import { isExplained, leftOutBy, listWords, noteLeft, wordCandidates } from './buildWordDictionary';
import { checkTargets } from './checkTargets';
import { findTargets } from './findTargets';
import { mergeWords } from './mergeWords';
import { readWordSheet } from './readWordSheet';

/**
 * 번호 has two abbreviations on purpose: both NO and NUM lead to it from a column, but from the
 * Korean name the first one, NO, is taken.
 */
const words = [
  { korean: '고객', abbreviation: 'CUST' },
  { korean: '번호', abbreviation: 'NO' },
  { korean: '번호', abbreviation: 'NUM' },
];
const term = (termName: string, termPhysical = '') => ({ termName, termPhysical, source: '' });
const word = (korean: string, abbreviation: string, attributes = '') => ({
  id: korean,
  korean,
  abbreviation,
  english: '',
  attributes,
});

// An unknown run becomes one part, shown in brackets and as XX. The blank in "고객 번호" is such a
// part too, which makes the term 부분 although no word could explain it.
test.each([
  ['고객번호', '고객 + 번호', 'CUST_NO', '완전'],
  ['고객명칭번호', '고객 + [명칭] + 번호', 'CUST_XX_NO', '부분'],
  ['고객 번호', '고객 + [ ] + 번호', 'CUST_XX_NO', '부분'],
  ['주문', '[주문]', 'XX', '미분해'],
])('the term %s is %s', (name, decompositionString, physicalDecomposition, state) => {
  // An attribute whose column has no name, or a Korean one, goes by its own.
  for (const [source, column] of [['termDictionary'], ['model'], ['model', name]] as const) {
    // The two shorter tuples leave `column` undefined, so `term` falls back to an empty column.
    const rows = checkTargets([term(name, column)], source, words);
    expect(rows).toMatchObject([{ decompositionString, physicalDecomposition, state }]);
  }
});

test('the longest word counts', () => {
  // The longest known word now has four characters, so the splitter tries all of 고객번호 before it
  // gets to 고객.
  const known = [...words, { korean: '고객번호', abbreviation: 'CUSTNO' }];
  expect(checkTargets([term('고객번호')], 'dictionary', known)[0].decompositionString).toBe('고객번호');
});

// XMLFile2 is cut before the last capital of a run, and the digit stays with File. CUST_NUM keeps
// the abbreviation it was written with, though NO comes first for 번호.
test.each([
  ['CUST_NM', '고객 + [NM]', 'CUST_NM'],
  ['custNo', '고객 + 번호', 'CUST_NO'],
  ['XMLFile2', '[XML] + [File2]', 'XML_FILE2'],
  ['CUST_NUM', '고객 + 번호', 'CUST_NUM'],
  ['', '', ''],
])('the column %s is %s', (name, decompositionString, physicalDecomposition) => {
  // An empty column gets an empty name as well; with 이름 the term would be split by that name
  // instead of giving no parts.
  const asColumn = checkTargets([term(name && '이름', name)], 'model', words);
  // A term that nobody has named in Korean is no more than its column.
  const asTerm = checkTargets([term(name, name)], 'termDictionary', words);
  for (const [row] of [asColumn, asTerm]) {
    expect(row).toMatchObject({ decompositionString, physicalDecomposition });
  }
});

test('a term needs no more words once the list explains all its pieces, whatever it was split by', () => {
  const terms = [
    term('고객명칭', 'CUST_NM'),
    term('고객 명칭(%)'),
    term('주문일시', 'ORD_DT'),
    term('주문일시', 'ORDER_DT'),
  ];
  // These words cover CUST and NM, and in the second term they leave just a blank and "(%)", which
  // hold no letter or digit. DT and 일시 stay open, and the two terms named 주문일시 count once.
  const found = [word('명칭', 'NM'), word('고객', 'CUST'), word('주문', 'ORD')];
  for (const source of ['model', 'dictionary'] as const) {
    const rows = checkTargets(terms, source, []);
    expect(findTargets(rows, source, found).map(({ termName }) => termName)).toEqual(['주문일시']);
  }
});

test('a word that two columns shorten otherwise is asked about for neither', () => {
  const rows = checkTargets([term('고객명', 'CUST_NM'), term('상품명', 'CUST_NAME')], 'model', words);
  // Both NM and NAME are abbreviations in the list, and that alone settles a piece, whichever of
  // them belongs to 명.
  expect(findTargets(rows, 'model', [word('명', 'NM'), word('명', 'NAME')])).toEqual([]);
});

test('a word that is there already only learns who else uses it', () => {
  const merged = mergeWords(
    [word('고객', 'CUST', '고객번호')],
    [
      { korean: '고객', abbreviation: 'cust', english: 'customer', attributes: '번호, 고객번호' },
      { korean: '번호', abbreviation: 'no', english: '', attributes: '' },
      { korean: '번호', abbreviation: 'NO', english: '', attributes: '주문번호' },
    ],
  );
  // Three words are found: cust joins the known 고객, "no" is new, and NO joins the 번호 added just
  // before. That makes 1 added and 3 - 1 = 2 merged.
  expect(merged).toMatchObject({ addedCount: 1, mergedCount: 2 });
  // The known word keeps its empty `english`; only the attributes grow, without naming 고객번호 twice.
  expect(merged.words).toMatchObject([
    { korean: '고객', english: '', attributes: '고객번호, 번호' },
    { korean: '번호', abbreviation: 'NO', attributes: '주문번호' },
  ]);
});

test('without a word list the dictionary takes the pieces of the terms', () => {
  const of = (source: 'model' | 'dictionary') =>
    wordCandidates({
      step1: {
        analysisResults: checkTargets([term('고객명', 'CUST_NM'), term('고객', 'cust')], source, words),
        existingWordCount: 2,
      },
    }).map((entry) => Object.values(entry).join('/'));
  // The values are joined in the order of the keys, so this fixes that order along with the
  // contents.
  expect(of('model')).toEqual([
    'word-CUST/고객/CUST/CUST/고객명, 고객/true',
    'word-NM/NM/NM/NM/고객명/false',
  ]);
  // Split by name, 고객명 leaves 명 unknown and without an abbreviation, and no entry comes of it.
  expect(of('dictionary')).toEqual(['word-CUST/고객/CUST//고객명, 고객/true']);
});

test('a piece that no word explains is no known word, also in a dictionary of a former version', () => {
  const step1 = {
    analysisResults: checkTargets([term('고객명', 'CUST_NM')], 'model', words),
    existingWordCount: 2,
  };
  // A word of the list that is called alike in both languages is one.
  const listed = { ...word('SMS', 'SMS'), english: 'SMS' };
  // SMS is alike in Korean, abbreviation and English, just as the piece NM is, so equal names
  // alone cannot tell a word from a piece.
  const dictionary = [...wordCandidates({ step1 }), ...wordCandidates({ step2: { words: [listed] } })];
  // Entries of a former version lack the `matched` flag, and the answer has to be the same without
  // it.
  const former = dictionary.map(({ matched, ...entry }) => entry);
  expect([dictionary, former].map((all) => all.filter(isExplained).map((one) => one.logicalWord))).toEqual([
    ['고객', 'SMS'],
    ['고객', 'SMS'],
  ]);
  // Nor does it become one when a former version has split terms by it.
  const known = [...words, { korean: 'NM', abbreviation: 'NM' }];
  // With NM listed as its own word the splitter reports the piece as matched, yet it must not come
  // out as explained.
  const analysisResults = checkTargets([term('고객명', 'CUST_NM')], 'model', known);
  const again = wordCandidates({ step1: { analysisResults, existingWordCount: 3 } });
  expect(again.filter(isExplained).map((one) => one.logicalWord)).toEqual(['고객']);
});

test('a dictionary holds the words of another one that explained its terms, but none that the user refused', () => {
  const step1 = {
    analysisResults: checkTargets([term('고객번호명', 'CUST_NO_NM')], 'model', words),
    existingWordCount: 2,
  };
  const namesOf = (refused: string[]) =>
    wordCandidates({ step1, step2: { words: [word('명칭', 'NM')], refused } }).map((one) => one.logicalWord);
  // The piece NM is covered by 명칭 from the list, so only 고객 and 번호 are added from the split term.
  expect(namesOf([])).toEqual(['명칭', '고객', '번호']);
  // Refused words are given as `wordKeyOf` writes them: Korean name, bar, abbreviation.
  expect(namesOf(['고객|CUST'])).toEqual(['명칭', '번호']);
});

test('a word that was left out stays so when it is found again', () => {
  const words = (ids: string[], korean = '고객') =>
    wordCandidates({ step2: { words: ids.map((id) => ({ ...word(korean, 'CUST'), id })) } });
  // The set holds the ids of the words that stay ticked; an empty one leaves all of them out.
  const left = noteLeft(words(['a']), new Set());
  // Noting a list without 고객 must not forget that it was left out earlier.
  const later = noteLeft(wordCandidates({ step2: { words: [word('번호', 'NO')] } }), new Set(), left);
  expect(words(['a']).map(leftOutBy(later))).toEqual([true]);
  // The word is known again by its name under a new id, and by its id under a new name.
  for (const again of [words(['b']), words(['a'], '거래처')])
    expect(again.map(leftOutBy(left))).toEqual([true]);
  // Of two equal words only the unticked one counts as left out; the name they share must not take
  // the ticked one along.
  const [first, second] = words(['a', 'b']);
  expect([first, second].map(leftOutBy(noteLeft([first, second], new Set(['b']))))).toEqual([true, false]);
});

test('a word that the dictionary lacks stays in the list when it is ticked again, and none stands there twice', () => {
  const candidates = wordCandidates({ step2: { words: [word('고객', 'CUST'), word('번호', 'NO')] } });
  const [customer, number] = candidates;
  expect(listWords([customer], candidates)).toEqual([customer, number]);
  // The entry of the dictionary stands for the candidate of the same name, so the candidate is not
  // added behind it.
  const former = { ...customer, id: 'found under another id' };
  expect(listWords([former], candidates)).toEqual([former, number]);
});

test('the files of the survey are read back, and Korean in an old encoding too', async () => {
  // The comma and the quotes in the first row test the quoting. The second row has neither a
  // Korean word nor an abbreviation and is skipped on reading.
  const rows = [
    ['고객', 'CUST', 'customer', '고객번호, "주"'],
    ['', '', '', '빈 줄'],
  ];
  const header = '논리명(한글),물리명(약어),영문명,사용속성명';
  const names = header.split(',');
  const sheet = {
    name: '단어',
    rows: rows.map((row) => Object.fromEntries(row.map((cell, i) => [names[i], cell]))),
  };
  // In the workbook the summary comes first, so the reader has to pass over it to the sheet with
  // the words.
  const files = [
    new File([writeQuotedCsv(header, rows)], 'a.csv'),
    new File([await writeWorkbook([summarySheet('단어 사전', { '총 단어 수': 1 }), sheet])], 'a.xlsx'),
  ];
  for (const file of files) {
    expect(await readWordSheet(file, readWorkbook)).toEqual([
      { korean: '고객', abbreviation: 'CUST', english: 'customer', attributes: '고객번호, "주"' },
    ]);
  }
  const eucKr = new Uint8Array([0xc7, 0xd1, 0xb1, 0xdb, 0x0a, 0xb0, 0xed, 0xb0, 0xb4]);
  // The ending is in capitals, and the file still has to be read as CSV rather than opened as a
  // workbook.
  expect(await readWordSheet(new File([eucKr], 'a.CSV'), readWorkbook)).toMatchObject([{ korean: '고객' }]);
});

// The second heading of the standard list holds both 영문 and 약어. It is taken as the abbreviation,
// so the English word comes from the third column.
test.each([
  '논리명(한글),논리명(영어),물리명,설명\n고객,Customer,CUST,',
  '공통표준단어명,공통표준단어영문약어명,공통표준단어 영문명,공통표준도메인분류명\n고객,CUST,Customer,',
])('words come from the dictionary %j, too', async (text) => {
  expect(await readWordSheet(new File([text], 'a.csv'), readWorkbook)).toMatchObject([
    { korean: '고객', abbreviation: 'CUST', english: 'Customer' },
  ]);
});

// A lone heading row fails before its columns are looked at. In the last three cases 용어명, 엔터티논리명
// and 구성단어 mark a list of something else, where 논리명 and 물리명 no longer count as headings of words.
test.each([
  ['한글단어,약어', '파일에 데이터가 없습니다.'],
  ['이름\n고객', '한글단어 또는 약어 컬럼을 찾을 수 없습니다.'],
  ['용어명,물리명\n고객번호,CUST_NO', '한글단어 또는 약어 컬럼을 찾을 수 없습니다.'],
  ['엔터티논리명,엔터티물리명,속성논리명\n고객,TB_CUST,번호', '한글단어 또는 약어 컬럼을 찾을 수 없습니다.'],
  [
    '논리명(한글),물리명,구성단어\n고객 번호,CUST_NO,"CUST, NO"',
    '한글단어 또는 약어 컬럼을 찾을 수 없습니다.',
  ],
])('the sheet %j is refused', async (text, reason) => {
  await expect(readWordSheet(new File([text], 'a.csv'), readWorkbook)).rejects.toThrow(reason);
});
