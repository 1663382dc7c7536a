/*
 * Checks the path of a survey without reading a real file: guessing column types, matching
 * headings to attributes, keeping rules between selections, writing and parsing results, and
 * finding the table that results belong to. The cases share one small model, one selection and two
 * builders, `file` and `found`, and change only what they are about.
 */
import { expect, test } from 'vitest';
import { listTargets, matchColumns } from '@/analysis/quality/apply/matchColumns';
import { groupByColumn } from '@/analysis/quality/apply/sourceColumns';
import { inferColumnTypeFromValues, mapDbTypeToColumnType } from '@/analysis/quality/files/columnTypes';
import {
  parseQualityResults,
  QUALITY_RESULT_CSV_HEADERS,
  toCsvCells,
} from '@/analysis/quality/results/resultCsv';
import { readCsv } from '@/core/csv/readCsv';
import { writeQuotedCsv } from '@/core/csv/writeCsv';
import { buildNamed } from '../../../../test/buildNamed';
import { findSurveyed } from './findSurveyed';
import type { QualityResultRow, TargetSelection } from './records';
import { targetColumnsOf } from './ruleSelection';
import { findColumns, headerRowOf, unmappedHeadersOf } from './surveyColumns';

// POINT and INTERVAL contain the letters INT but hold no numbers, so looking for those letters
// anywhere in the type would fail here. A missing type counts as text.
test.each([
  ['VARCHAR2(100)', 'string'],
  ['number(10,2)', 'number'],
  ['DATETIME2', 'date'],
  ['BOOLEAN', 'string'],
  ['INT UNSIGNED', 'number'],
  ['POINT', 'string'],
  ['INTERVAL', 'string'],
  [undefined, 'string'],
])('%s is for values of the type %s', (dataType, type) => {
  expect(mapDbTypeToColumnType(dataType)).toBe(type);
});

// Empty cells don't count against a type, and commas between thousands are allowed. Ones and zeros
// alone are BOOLEAN, but a single 2 among them makes INTEGER. Six numbers in ten values are too
// few for a number type.
test.each([
  [['1,234', '-7', ''], 'INTEGER'],
  [['1.5', '2'], 'DECIMAL'],
  [['1', '0', '1'], 'BOOLEAN'],
  [['1', '2', '1', '0', '3'], 'INTEGER'],
  [['20240101', '2024-01-01 10:00:00.123', '01/02/2024'], 'DATE'],
  [['1.5', '2', '3', '4', '5', '6', 'a', 'b', 'c', 'd'], 'VARCHAR'],
  [['', undefined], 'VARCHAR'],
])('%j look like %s', (values, dataType) => {
  expect(inferColumnTypeFromValues(values).dataType).toBe(dataType);
});

/**
 * The first row holds the headings, the others sample values. The File itself is empty, as these
 * tests look at `firstRows` alone.
 */
const file = (...firstRows: string[][]) => ({
  name: 'a.csv',
  size: 1,
  lastModified: 0,
  file: new File([], 'a.csv'),
  firstRows,
});
/**
 * Both tables have CUST_NM and 비고, but only 고객 has CUST_NO. The cases about placing results, at
 * the end, rest on this difference.
 */
const shop = buildNamed(
  {
    '고객:TB_CUST': ['고객번호:CUST_NO', '고객명:CUST_NM', '비고'],
    '주문:TB_ORD': ['주문자명:CUST_NM', '비고'],
  },
  [],
  { key: 'shop' },
);
/**
 * The headings differ from the model on purpose: spaces and small letters in the first, decomposed
 * Korean letters in the second, none in the third, and one that the table doesn't know.
 */
const selection: TargetSelection = {
  encoding: 'UTF-8',
  hasHeaderLine: true,
  rowLimit: null,
  hasTableInfo: true,
  selectedEntity: {
    modelKey: 'shop',
    modelName: '',
    entityId: 'x',
    entityName: '고객',
    tableName: 'TB_CUST',
  },
  csvFile: file([' cust_no ', '고객명'.normalize('NFD'), '', 'ETC'], ['C1', '김하나', '', 'x']),
  columns: [],
};

test('headings find the attributes that they name; an empty one finds none', () => {
  const columns = findColumns(selection, shop.attrs[0].items);
  // 비고 has no heading, so its index is -1 and its sample null. The empty heading is named COL_3
  // before matching and can't be taken for an attribute without a physical name.
  expect(columns.map(({ csvIndex, sampleValue }) => [csvIndex, sampleValue])).toEqual([
    [0, 'C1'],
    [1, '김하나'],
    [-1, null],
  ]);
  // Indexes 0 and 1 are mapped, which leaves the third and fourth headings.
  expect(unmappedHeadersOf({ ...selection, columns })).toEqual(['COL_3', 'ETC']);
});

test('two columns of one physical name are surveyed apart, as scripts call them', () => {
  const model = buildNamed({ '항로:ROUTE': ['출발:ARPT_CD', '도착:ARPT_CD'] }, [], { key: 'shop' });
  const [{ items }] = model.attrs;
  const csvFile = file(['ARPT_CD', 'ARPT_CD_2'], ['ICN', 'CJU']);
  const columns = findColumns({ ...selection, csvFile }, items);
  expect(columns.map(({ sampleValue }) => sampleValue)).toEqual(['ICN', 'CJU']);
  // `found` is declared further down, which works because test bodies run after the whole module
  // has been evaluated. The empty attribute name leaves only the column name to tell the two
  // apart.
  const results = columns.map(({ columnName }) =>
    found({ tableName: 'ROUTE', columnName, attributeName: '' }),
  );
  const ids = items.map(({ id }) => id);
  const findings = findSurveyed(model, { target: { modelKey: 'shop' }, totalRows: 1, results });
  expect(findings.map(({ place }) => place.attrId)).toEqual(ids);
  const mappings = matchColumns(groupByColumn(results), listTargets([model]));
  expect(mappings.map(({ target }) => target?.attrId)).toEqual(ids);
});

// In the first case "A" repeats "a", and A_2 is taken by a later heading, so it becomes A_3. The
// last "a" then finds _2 and _3 used and gets a_4. In the second, the number given to an empty
// heading is itself a real heading, hence COL_2_2.
test.each([
  [
    ['a', ' A ', '', 'a_2', 'a'],
    ['a', 'A_3', 'COL_3', 'a_2', 'a_4'],
  ],
  [
    ['COL_2', ''],
    ['COL_2', 'COL_2_2'],
  ],
])('each column of %j has a name of its own', (header, names) => {
  expect(headerRowOf(file(header), true)).toEqual(names);
});

test('rules stay with the columns that stay, and no column of an earlier file comes back', () => {
  const columnsOf = (...names: string[]) => {
    const choice = { ...selection, hasTableInfo: false, csvFile: file(names) };
    return { ...choice, columns: findColumns(choice, []) };
  };
  const none = { common: false, string: false, number: false };
  const decided = targetColumnsOf(columnsOf('a', 'b'), undefined).map((column) => ({
    ...column,
    rules: none,
  }));
  // "c" now stands where "b" stood and so has the same id, csv_1. Only its name shows that the
  // rules of "b" don't apply to it.
  const selectionNow = columnsOf('a', 'c');
  const rules = { subject: 'a.csv', targetColumns: decided };
  const now = targetColumnsOf(selectionNow, rules);
  expect(now.map(({ columnName, rules }) => [columnName, rules.common])).toEqual([
    ['a', false],
    ['c', true],
  ]);
  // The rules were made for a.csv. In a file of another name even column "a", at the same place,
  // starts with its rules on.
  const unrelated = { ...selectionNow, csvFile: { ...selectionNow.csvFile, name: 'b.csv' } };
  expect(targetColumnsOf(unrelated, rules)[0].rules.common).toBe(true);
});

/**
 * The comma, the quotes and the line break in these values put the quoting of the CSV file to the
 * test.
 */
const found = (change: Partial<QualityResultRow>): QualityResultRow => ({
  id: 0,
  modelName: '판매',
  tableName: 'TB_CUST',
  entityName: '고객, "단골"',
  columnName: 'CUST_NM',
  attributeName: '',
  columnType: 'string',
  ruleCode: 'cmm3',
  ruleName: '최소값',
  resultValue: '두\n줄',
  resultCount: 2,
  totalCount: 4,
  ...change,
});

test('results come back from their file as they were', () => {
  const rows = [found({}), found({ id: 1, ruleCode: 'cmm1', resultValue: 'null', resultCount: null })];
  const text = writeQuotedCsv(QUALITY_RESULT_CSV_HEADERS.join(), rows.map(toCsvCells), 9);
  // The text "null" is written in quotes and a missing count as an empty cell, so that reading can
  // tell them apart.
  expect(text).toMatch(/"null",,4$/);
  expect(parseQualityResults(readCsv(text.slice(1)))).toMatchObject({
    isValid: true,
    warnings: [],
    results: rows,
  });
});

test('what is wrong with a file of results is told by line', () => {
  const header = [...QUALITY_RESULT_CSV_HEADERS, '#'];
  // Fills the cells by heading, leaving the others empty. An empty column name leaves the rule
  // code empty too.
  const row = (columnName: string, total = '1') =>
    header.map(
      (name) => ({ 컬럼명: columnName, 조사규칙코드: columnName && 'cmm1', 조사대상건수: total })[name] ?? '',
    );
  const noRule = row('a').map((cell) => (cell === 'cmm1' ? '' : cell));
  const check = parseQualityResults([header, row('a', '많음'), row(''), ...Array(7).fill(noRule)]);
  expect(check.errors).toHaveLength(6);
  expect([check.errors[0], check.errors[5]]).toEqual([
    '4행: 조사규칙코드가 비어있습니다.',
    '... 외 2개의 오류가 더 있습니다.',
  ]);
  expect(check.warnings).toHaveLength(3);
  expect(check.results.map(({ totalCount }) => totalCount)).toEqual([0]);
  expect(parseQualityResults([['columnName']]).errors).toHaveLength(12);
});

// The result is about CUST_NM, which both tables have, so the target or the table name must
// decide. With CUST_NM and 비고 both tables fit, but 고객 has one column more and loses. One known
// column in three is too little for any table.
test.each([
  ['of a table go to it alone', { entityId: '고객:TB_CUST' }, 'other', ['고객:TB_CUST']],
  ['of a file go to the table it is named after', {}, 'tb_cust', ['고객:TB_CUST']],
  ['of any other file go wherever there is such a column', {}, 'other', ['고객:TB_CUST', '주문:TB_ORD']],
  [
    'go to no table that has fewer columns of the file',
    { fileColumns: ['CUST_NO', 'CUST_NM'] },
    'other',
    ['고객:TB_CUST'],
  ],
  [
    'go to no history, which has all columns of a table and more',
    { fileColumns: ['CUST_NM', '비고'] },
    'other',
    ['주문:TB_ORD'],
  ],
  ['go to the one of two tables that the name mentions', {}, '202511_tb_cust', ['고객:TB_CUST']],
  [
    'go to no table that has hardly a column of the file',
    { fileColumns: ['CUST_NM', 'X', 'Y'] },
    'other',
    [],
  ],
])('results %s', (_what, target, tableName, entities) => {
  const result = { target: { modelKey: 'shop', ...target }, totalRows: 4, results: [found({ tableName })] };
  expect(findSurveyed(shop, result).map(({ place }) => place.entityId)).toEqual(entities);
});
