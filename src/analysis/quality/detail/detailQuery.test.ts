/*
 * Checks conditions, grouping, quick checks, sorting and the search for columns that say little,
 * on small tables written out here. Names are turned into places by findPlaces first, since both
 * readRowCondition and runDetailQuery look columns up in its map. Expected rows are given by their
 * number in the first cell or by originalIndex, which counts from 0.
 */
import { expect, test } from 'vitest';
import { findPlaces } from './columnPlaces';
import { findUnusedColumns } from './findUnusedColumns';
import { readRowCondition } from './readRowCondition';
import { type DetailQuery, runDetailQuery } from './runDetailQuery';
import { sortDetailRows } from './sortDetailRows';

/**
 * Some headings are traps: one has a space in it, one is a plain number and one begins with a
 * digit. So 'price < 2024' must compare with the number, while '번호 < 2차' is refused.
 */
const HEADER = ['번호', 'Price', '고객 이름', '가입일', '2024', '2차'];
/** The table calls the price 원가, and the number by the heading of another column. */
const COLUMNS = findPlaces(HEADER, ['PRICE', '원가']);
/**
 * The prices are written in several ways: '1원' counts as 1 and '1,200' as 1200, while the empty
 * one meets no comparison. The last row is a cell short, and its missing date is treated as an
 * empty one.
 */
const ROWS = [
  ['1', '100', 'Park Kims', '2024-01-01'],
  ['2', '1원', '김하나', '2024-03-01'],
  ['3', '', '두\n줄', '2023-12-31'],
  ['4', '1,200', 'abc'],
];

test.each<[condition: string, numbers: string]>([
  ['', '1234'],
  ['price = 1', '2'],
  ['PRICE >= 100', '14'],
  ['price is null or 번호=1', '13'],
  ['번호 = 1 OR 번호 = 2 AND price > 50', '1'],
  ["고객 이름 like '%kim_'", '1'],
  ["고객 이름 like 'p%k%m%s'", '1'],
  ["고객 이름 like '%a%b%c%c'", ''],
  ["고객 이름 like '두%줄'", '3'],
  ["고객 이름 not like '%'", ''],
  ['고객 이름 = ABC', '4'],
  ["가입일 = '2024-01-01'", '1'],
  ["가입일 > '2024-01-01'", '2'],
  ['가입일 is not null', '123'],
  ["가입일 = ''", '4'],
  [`고객 이름 != "'김' '하나'"`, '1234'],
  ["고객 이름 != '가입일'", '1234'],
  ['price < 2024', '124'],
  ['원가 = 100', '1'],
])('the condition %j is met by the rows %j', (condition, numbers) => {
  // The first cells of the rows that are met, joined: '14' means rows 1 and 4, and an empty text
  // means none.
  expect(
    ROWS.filter(readRowCondition(condition, COLUMNS))
      .map(([number]) => number)
      .join(''),
  ).toBe(numbers);
});

test.each([
  "번호 in ('01','02')",
  '번호 == 1',
  "번호 = '1",
  "번호='1'and 번호='2'",
  "번호 = '1', '2'",
  "번호 like ('1%')",
  '번호 = ‘1’',
  '번호 = null',
  '번호 => 1',
  '번호 < 2차',
  '번호 > 1 && 번호 < 3',
  '번호 = 1 or',
  '없음 is not null',
  '번호',
  '(번호 = 1 OR 번호 = 2)',
])('the condition %j is not understood, and looks for nothing', (condition) => {
  // Each case follows a condition that is fine by itself, so the whole must be refused and not cut
  // down to the half that was understood.
  expect(() => readRowCondition(`price > 0 and ${condition}`, COLUMNS)).toThrow('이해하지 못한 조건: ');
});

// A matcher that tries every way to place the six a's among 500 would have trillions to go through
// before it could say that the b is missing.
test('a pattern of many parts is soon done with a long cell', () => {
  const fits = readRowCondition("메모 like '%a%a%a%a%a%a%b'", findPlaces(['메모']));
  const cell = 'a'.repeat(500);
  expect([fits([cell]), fits([`${cell}b`])]).toEqual([false, true]);
});

/**
 * The base that the tests below spread and override. Its checks leave out no rows as long as
 * selectedColumn is null.
 */
const query: DetailQuery = {
  selectedColumn: null,
  checks: ['null', 'zero'],
  customCondition: '',
  groupByClause: '',
  aggregateClause: '',
  additionalRowLimit: null,
  isSampling: false,
};
/**
 * Awkward cells on purpose: a name with bars in it, an empty amount and date, a grade that is no
 * number, and a date with a time.
 */
const SALES = [
  ['가|||나', '1', '5', '2025-01-31'],
  ['다', '2', '0', '2025-02-01'],
  ['가|||나', '1', '', ''],
  ['다', '없음', '1,000', '2024-12-31 09:00'],
];

test('rows are grouped and summed up, whatever is in their cells', async () => {
  const aggregateClause =
    'count(*), count(distinct 등급), Sum(금액), avg(등급), max(없음), 개수, min(일자), max(일자)';
  const result = await runDetailQuery(SALES, findPlaces(['지역', '등급', '금액', '일자']), {
    ...query,
    groupByClause: '지역, 모름',
    aggregateClause,
  });
  // The unknown column 모름 is dropped from the grouping, but each aggregate keeps its heading, even
  // those that can't be worked out and give empty cells.
  expect(result.groupedHeaderRow).toEqual(['지역', ...aggregateClause.split(', ')]);
  // In the second group 0 and '1,000' add up to 1000, and the average of '2' and '없음' is 2, as the
  // text isn't counted. In the first, the empty date is passed over by min and max.
  expect(result.rows.map(({ row }) => row)).toEqual([
    ['가|||나', '2', '1', '5', '1', '', '', '2025-01-31', '2025-01-31'],
    ['다', '2', '2', '1000', '2', '', '', '2024-12-31 09:00', '2025-02-01'],
  ]);
});

test('long numbers keep their digits, and sums have no more than what was added', async () => {
  const header = findPlaces(['번호', '금액', '지역']);
  // Seventeen digits lie beyond 2^53, where a plain number can't tell the ids ending in 1 and 2
  // apart; the comparison below would then keep three rows and not two.
  const rows = ['3', '2', '1'].map((digit) => [`2024122500000000${digit}`, `0.${digit}`, '서울']);
  const find = (change: Partial<DetailQuery>) => runDetailQuery(rows, header, { ...query, ...change });
  expect((await find({ customCondition: '번호 >= 20241225000000002' })).keptCount).toBe(2);
  const groups = await find({ groupByClause: '지역', aggregateClause: 'min(번호), max(번호), sum(금액)' });
  expect(groups.rows[0].row).toEqual(['서울', '20241225000000001', '20241225000000003', '0.6']);
  const sorted = sortDetailRows((await find({})).rows, { column: 0, order: 'asc' });
  expect(sorted.map(({ originalIndex }) => originalIndex)).toEqual([2, 1, 0]);
});

test('quick checks look at one column; a limit takes the first rows, a sample any', async () => {
  const find = async (change: Partial<DetailQuery>) =>
    (await runDetailQuery(SALES, findPlaces(['지역', '등급', '금액']), { ...query, ...change })).rows.map(
      ({ originalIndex }) => originalIndex,
    );
  // Row 1 has a '0' and row 2 an empty amount; '5' and '1,000' pass neither check. With no checks,
  // the selected column filters nothing.
  expect(await find({ selectedColumn: 2 })).toEqual([1, 2]);
  expect(await find({ selectedColumn: 2, checks: [] })).toHaveLength(4);
  // The limit counts the rows that were found: taking the first two of the file before the
  // condition would leave just row 0.
  expect(await find({ additionalRowLimit: 2, customCondition: '등급 = 1' })).toEqual([0, 2]);
  // Which rows a sample holds is left to chance, so the test looks at their number and that none
  // comes twice.
  expect(new Set(await find({ additionalRowLimit: 3, isSampling: true })).size).toBe(3);
});

test('rows are sorted by what their cells are worth, empty ones last', () => {
  const cells = ['100', '', '9', '10', 'Cherry', 'apple', '2024-02-01', '2024-01-01'];
  const rows = cells.map((cell, originalIndex) => ({ originalIndex, row: [cell] }));
  const sorted = (order: 'asc' | 'desc') =>
    sortDetailRows(rows, { column: 0, order }).map(({ row }) => row[0]);
  // Numbers go by value, so 9 is before 10, then come dates, then texts without regard to case.
  const ascending = ['9', '10', '100', '2024-01-01', '2024-02-01', 'apple', 'Cherry'];
  expect(sorted('asc')).toEqual([...ascending, '']);
  // Descending isn't the plain reverse, as the empty cell stays at the end.
  expect(sorted('desc')).toEqual([...ascending.toReversed(), '']);
});

test('columns that say little are found', async () => {
  // Column 1 is empty in 19 of 20 rows, column 3 holds zeros in two spellings, and column 5 has a
  // different value in each row.
  const rows = Array.from({ length: 20 }, (_, i) => [
    '',
    i > 18 ? '7' : '',
    ' ',
    i ? '0.0' : '0원',
    'Y',
    `${i}`,
  ]);
  // The lists can overlap: column 1 is mostly empty and has one value besides. Column 0 isn't
  // among the single values, nor is column 3, whose two spellings differ, and column 5 is in no
  // list.
  expect(await findUnusedColumns(rows, 6)).toEqual({
    allNull: [0],
    mostlyNull: [1],
    allBlank: [2],
    allZero: [3],
    singleValue: [1, 2, 4],
  });
});
