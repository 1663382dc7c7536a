/*
 * Pins down what checkDictionary returns for rows as a spreadsheet gives them: a row count when
 * they fit, otherwise the message of the first fault. The last test sends an empty template
 * through writing and reading, so both ends must agree on sheet name and heading.
 */
import { expect, test } from 'vitest';
import { readWorkbook } from '@/exchange/spreadsheet/readWorkbook';
import { writeWorkbook } from '@/exchange/spreadsheet/writeWorkbook';
import { checkDictionary, templateOf, WRONG_HEADING } from './dictionaries';

const WORDS = ['단어명', '물리명', '단어설명'];
const TERMS = ['용어명', '물리명', '도메인명', '용어설명'];

// Row numbers in the messages count the heading as 1. Empty rows at the end drop out, which leaves
// 3 in the first case.
test.each([
  [
    'wordDictionary',
    [WORDS, ['고객', 'CUST'], ['주문', 'ORD', '주문 단어'], ['번호', 'NO'], [], [undefined]],
    3,
  ],
  ['wordDictionary', [['단어명', '물리명']], WRONG_HEADING],
  ['wordDictionary', [[...WORDS, '비고']], WRONG_HEADING],
  ['wordDictionary', [], WRONG_HEADING],
  [
    'wordDictionary',
    [WORDS, ['고객', 'CUST'], ['주문', 'ORD'], ['번호', ' ']],
    "4행의 '물리명' 열은 필수 항목입니다.",
  ],
  ['wordDictionary', [WORDS, [], ['고객', 'CUST']], "2행의 '단어명' 열은 필수 항목입니다."],
  [
    'termDictionary',
    [TERMS, ['고객번호', 'CUST_NO', 'NO10'], ['주문번호', 'ORD_NO', 'NO10']],
    "3행의 '도메인명' 열의 값이 중복되었습니다: NO10",
  ],
])('%s with %j → %j', (field, rows, expected) => {
  expect(checkDictionary(field, rows)).toBe(expected);
});

test('an empty dictionary from us is taken as it is', async () => {
  const sheet = templateOf('termDictionary');
  const book = await readWorkbook(new Blob([await writeWorkbook([sheet])]));
  expect([...book.keys()]).toEqual(['용어사전']);
  expect(checkDictionary('termDictionary', book.get('용어사전') ?? [])).toBe(0);
});
