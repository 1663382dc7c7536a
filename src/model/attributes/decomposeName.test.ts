/*
 * Checks which physical names the dictionary yields for a logical one, and in which order. The
 * tables of cases write each suggestion as "split name=physical name", with a ✗ where a part is
 * unknown. Later tests cover long input, the explanation that comes with a suggestion, and a
 * model's own settings.
 */
import { expect, test } from 'vitest';
import { decomposeName, firstPhysicalName, readNamingRule } from './decomposeName';

const entry = (name: string, abbreviation: string) => ({
  name,
  abbreviation,
  description: `${name}의 뜻`,
  englishWord: abbreviation.toLowerCase(),
});
const dictionary = {
  words: [entry('고객', 'CUST'), entry('번호', 'NO'), entry('세금', 'TAX'), entry('빈말', '')],
  terms: [entry('고객번호', 'CUST_NUM')],
};

// With option 2, each word found inside the name gives a suggestion of its own, so 고객번호 yields the
// same split twice, around 고객 and around 번호. In 고객세금번호 only the split around 세금 leaves known words
// on both sides, and so it comes first.
test.each([
  { name: '고객번호', option: 2, expected: ['고객_번호=CUST_NO', '고객_번호=CUST_NO'] },
  {
    name: '고객세금번호',
    option: 2,
    expected: ['고객_세금_번호=CUST_TAX_NO', '고객_세금번호=CUST_XXXX ✗', '고객세금_번호=XXXX_NO ✗'],
  },
  { name: '고객빈말', option: 2, expected: ['고객_빈말=CUST_XX ✗'] },
  { name: '고객', option: 2, expected: ['고객=CUST'] },
  { name: '우수고객번호', option: 2, expected: ['우수_고객_번호=XX_CUST_NO ✗', '우수고객_번호=XXXX_NO ✗'] },
  { name: '고객명', option: 2, expected: ['고객명=XXX ✗'] },
  { name: '상품분류명', option: 2, expected: ['상품분류명=XXXXX ✗'] },
  { name: '고객번호', option: 3, expected: ['고객번호=CUST_NUM'] },
  { name: '고객', option: 3, expected: ['고객=XX ✗'] },
  { name: '고객', option: 4, expected: ['고객= ✗'] },
  { name: '고객', option: 1, expected: ['고객=고객'] },
])('$name with option $option', ({ name, option, expected }) => {
  const suggestions = decomposeName(name, { option: `tableName_option${option}` }, dictionary);
  const texts = suggestions.flatMap((each) =>
    Object.entries(each).map(
      ([key, { physicalName, isComplete }]) => `${key}=${physicalName}${isComplete ? '' : ' ✗'}`,
    ),
  );
  expect(texts).toEqual(expected);
});

test.each([
  { name: '고객명', expected: '고객_명=CUST_NM' },
  { name: '할인율', expected: '할인_율=DC_RT' },
  { name: '고객 번호_명', expected: '고객_번호_명=CUST_NO_NM' },
  // The longest word first, but only when the rest can still be covered.
  { name: '명세서명', expected: '명세서_명=SPEC_NM' },
  { name: '명세금율', expected: '명_세금_율=NM_TAX_RT' },
  { name: '고객명 등급', expected: '고객_명 등급=CUST_XXXX' },
  { name: '율_', expected: '율=RT' },
  { name: ' _', expected: 'XX' },
])('everyday names are covered with words of any length: $name', ({ name, expected }) => {
  // Words of one letter aren't searched for inside a name; they are found beside a longer word or
  // by covering the whole. 할인율 is too short for the search around a word, so covering it gives
  // 할인_율.
  const short = [entry('명', 'NM'), entry('율', 'RT'), entry('할인', 'DC'), entry('명세서', 'SPEC')];
  const words = [...dictionary.words, entry('명세', 'STMT'), ...short];
  const suggestions = decomposeName(name, { option: 'tableName_option2' }, { words, terms: [] });
  const first = Object.entries(suggestions[0]).map(([key, { physicalName }]) => `${key}=${physicalName}`);
  expect(first[0]).toContain(expected);
});

test('a whole text in place of a name is looked through at once', () => {
  // No word matches anywhere, so the whole text is one unknown part with an X per letter. A search
  // that grows too fast with the length would run into the time limit of the test runner.
  const text = '가'.repeat(30_000);
  const suggestions = decomposeName(text, { option: 'columnName_option2' }, dictionary);
  expect(firstPhysicalName(suggestions)).toBe('X'.repeat(30_000));
});

test('a suggestion explains the word it is built around', () => {
  // The first suggestion is built around 고객, the second around 번호, whose description and English
  // word it carries. Without a prefix or suffix both physical names are equal.
  const [, second] = decomposeName('고객번호', { option: 'columnName_option2' }, dictionary);
  expect(second).toEqual({
    고객_번호: {
      physicalName: 'CUST_NO',
      bareName: 'CUST_NO',
      description: '번호의 뜻',
      englishWord: 'no',
      isComplete: true,
    },
  });
});

test('a model has its own way to write the names of the standard', () => {
  const config = {
    tableNameSettings: { tableNamePrefix: 'TB_', tableNameSuffix: '_IF' },
    columnNameSettings: { columnNamePrefix: 'C', wordSeparator: '' },
  };
  const nameBy = (kind: 'table' | 'column', option: number, name = '고객번호') => {
    // Goes through `readNamingRule`, which takes prefix and suffix only for options 2 and 3; with
    // option 1 the logical name therefore stays bare.
    const rule = readNamingRule({ ...config, [`${kind}Name`]: `${kind}Name_option${option}` }, kind);
    return firstPhysicalName(decomposeName(name, rule, dictionary));
  };
  expect([1, 2, 3, 4].map((option) => nameBy('table', option))).toEqual([
    '고객번호',
    'TB_CUST_NO_IF',
    'TB_CUST_NUM_IF',
    '',
  ]);
  // The first C is the prefix, the second belongs to CUST.
  expect(nameBy('column', 2)).toBe('CCUSTNO');
});
