/*
 * Checks the way of survey results from rows to model attributes: grouping into columns, matching
 * by name, saving and reading mappings, and writing the figures. The matching tests work on plain
 * models built in memory and compare mappings through short strings. Only the last test uses the
 * store, where each call builds on the figures that the one before it left.
 */
import { expect, test } from 'vitest';
import type { QualityResultRow } from '@/analysis/quality/survey/records';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { labelModels } from '@/model/records/labelModels';
import { buildNamed } from '../../../../test/buildNamed';
import { applyToModels } from './applyToModels';
import { readMappingFile, writeMappingFile } from './mappingFile';
import { listTargets, matchColumns } from './matchColumns';
import type { QualityColumnMapping } from './records';
import { groupByColumn, inspectedColumnOf } from './sourceColumns';

const shop = (key: string, modelName: string) =>
  buildNamed({ '고객:TB_CUST': ['고객명:CUST_NM', '등급:GRADE'] }, [], { key, modelName });
/**
 * The table name is in lower case while the model has TB_CUST, so matches in these tests also
 * depend on nameKey treating both alike.
 */
const found = (columnName: string, change: Partial<QualityResultRow> = {}): QualityResultRow => ({
  id: 0,
  modelName: '판매',
  tableName: 'tb_cust',
  entityName: '',
  columnName,
  attributeName: '',
  columnType: 'string',
  ruleCode: 'cmm2',
  ruleName: '',
  resultValue: '0',
  resultCount: null,
  totalCount: 10,
  ...change,
});
/**
 * The first two columns have an attribute in the models below; AGE has none and stands for a
 * column that can't be matched.
 */
const columns = groupByColumn([found('cust_nm'), found('GRADE'), found('AGE')]);
/**
 * Both models have the same table. The model name in the rows decides for the first one; without
 * it the last in the list would be taken.
 */
const targets = listTargets([shop('a', '판매'), shop('b', '판매_복제')]);
const describe = (mappings: QualityColumnMapping[]) =>
  mappings.map(
    ({ target, reason, matchType }) => reason ?? `${matchType} ${target?.modelKey} ${target?.attrId}`,
  );

test('columns find their attributes in the model that was surveyed; what the user chose stays', () => {
  const matches = matchColumns(columns, targets);
  // Attribute ids don't depend on the model's key or name, so those of a fresh build also serve
  // for both targets.
  const [name, grade] = shop('a', '').attrs[0].items;
  expect(describe(matches)).toEqual([`auto a ${name.id}`, `auto a ${grade.id}`, '속성을 찾을 수 없음']);
  const target = { modelKey: 'b', entityId: '고객:TB_CUST', attrId: name.id };
  // The name AGE would never lead to this attribute, so the mapping can only come back if the
  // decision is kept.
  const decided: QualityColumnMapping[] = [{ ...matches[2], matchType: 'manual', reason: undefined, target }];
  expect(describe(matchColumns(columns, targets, {}, decided))[2]).toBe(`manual b ${name.id}`);
  // What went to a model that was closed doesn't move to the next one with this table.
  const waiting = matchColumns(columns, targets.slice(1), {}, matches);
  expect(describe(waiting)).toEqual([
    '엔터티를 찾을 수 없음',
    '엔터티를 찾을 수 없음',
    '속성을 찾을 수 없음',
  ]);
  // A waiting mapping keeps its old target beside the reason, so matching again gives the same
  // answer, and once the model is open again the reason is cleared.
  expect(describe(matchColumns(columns, targets.slice(1), {}, waiting))).toEqual(describe(waiting));
  expect(describe(matchColumns(columns, targets, {}, waiting))).toEqual(describe(matches));
  // A manual choice doesn't outlive its target: with the second model closed, the column is
  // matched by name again and finds nothing.
  expect(describe(matchColumns(columns, targets.slice(0, 1), {}, decided))[2]).toBe('속성을 찾을 수 없음');
});

test('of two models with one name the surveyed one gets the figures, and lists tell them apart', () => {
  const versions = ['2025-12', '2026-01'].map((sourceFileName, i) => ({
    ...shop(`v${i}`, '판매'),
    sourceFileName,
  }));
  const both = listTargets(versions);
  const keyFor = (open: typeof both, survey: Parameters<typeof matchColumns>[2]) =>
    matchColumns(columns, open, survey)[0].target?.modelKey;
  for (const modelKey of ['v0', 'v1']) {
    // The surveyed model wins even where another one is active. The active key decides only when
    // the surveyed model is closed, as in the next check.
    expect(keyFor(both, { target: { modelKey }, activeKey: 'v0' })).toBe(modelKey);
    expect(keyFor(both, { target: { modelKey: 'closed' }, activeKey: modelKey })).toBe(modelKey);
  }
  expect(both.map(({ modelLabel }) => modelLabel)).toEqual(['판매 (2025-12)', '판매 (2026-01)']);
  expect([...labelModels([shop('a', '판매'), shop('b', '판매'), shop('c', '구매')]).values()]).toEqual([
    '판매 (#1)',
    '판매 (#2)',
    '구매',
  ]);
});

test('of two tables with one physical name the one that the file names gets the figures', () => {
  const copied = buildNamed({ '고객:TB_CUST': ['고객명:CUST_NM'], '고객_복제:TB_CUST': ['고객명:CUST_NM'] });
  // Both tables have the same physical name, so the entity name in the row has to narrow them to
  // one; otherwise the last would be taken.
  const [match] = matchColumns(
    groupByColumn([found('CUST_NM', { entityName: '고객' })]),
    listTargets([copied]),
  );
  expect(match.target?.entityId).toBe('고객:TB_CUST');
});

test('a table without physical names is found by its logical ones', () => {
  const model = buildNamed({ 고객: ['등급'] }, [], { key: 'a' });
  const [match] = matchColumns(groupByColumn([found('등급', { tableName: '고객' })]), listTargets([model]));
  expect(match.target?.attrId).toBe(model.attrs[0].items[0].id);
});

test('mappings come back from their file, for the model they were made for', () => {
  const matches = matchColumns(columns, targets);
  const text = writeMappingFile(matches, { dataSource: 'survey', inspectionResults: [] }, shop('a', '판매'));
  // What is read from the file goes in as earlier decisions, the same way as mappings kept from a
  // previous step.
  const read = (open: typeof targets) =>
    matchColumns(columns, open, {}, readMappingFile(text, columns, open));
  expect(read(targets)).toEqual(matches);
  // With the first model closed, its key in the file fits nothing, but exactly one open entity has
  // the same ids, so that one is taken.
  expect(describe(read(targets.slice(1)))[0]).toMatch(/^auto b/);
  expect(() => readMappingFile('{}', columns, targets)).toThrow('잘못된 매핑 파일 형식입니다.');
  // There are three columns, so the slice is empty and no entry of the file fits.
  expect(() => readMappingFile(text, columns.slice(3), targets)).toThrow('일치하는 조사 결과가 없습니다.');
});

test.each([
  ['string', 0.08],
  ['number', 0.09],
  ['date', 0.05],
])('a %s column counts as empty by what its type says', (type, ratio) => {
  // Nulls count for every type, blanks only for strings and zeros only for numbers: (50 + 30) /
  // 1000 is 0.08, (50 + 40) / 1000 is 0.09, and a date has just 50 / 1000. The cmm3 row plays no
  // part in the ratio.
  const rows = [
    found('a', { resultValue: '50', totalCount: 1000 }),
    found('a', { ruleCode: 'char1', resultValue: '30', totalCount: 1000 }),
    found('a', { ruleCode: 'numb1', resultValue: '40', totalCount: 1000 }),
    found('a', { ruleCode: 'cmm3', resultValue: 'null', totalCount: 1000 }),
  ];
  expect(inspectedColumnOf(type, rows).column).toMatchObject({
    nullCount: 50,
    totalCount: 1000,
    emptyRatio: ratio,
  });
});

test('what was not surveyed is not written: it stays as it was, and the user is told', () => {
  store.dispatch(commonActions.setModelInfo(shop('a', '판매')));
  // A function, so that each use reads the attribute from the store as it is after the latest
  // edit.
  const column = () => activeModel().attrs[0].items[0];
  const place = { modelKey: 'a', entityId: activeModel().attrs[0].entityId, attrId: column().id };
  const apply = (totalCount: number, counts: Record<string, string>) => {
    const results = Object.entries(counts).map(([ruleCode, resultValue]) =>
      found('CUST_NM', { ruleCode, resultValue, totalCount }),
    );
    const told = applyToModels([{ place, columnType: 'string', results }]);
    const { nullCount, blankCount, emptyRatio } = column().qualityResult ?? {};
    return [told.count, nullCount, blankCount, emptyRatio, told.remarks.join(' ')];
  };
  const noNulls = '조사하지 않은 널값은 반영하지 않았습니다.';
  const nothing = '조사하지 않은 널값·공백값은 반영하지 않았습니다.';
  // The rule cmm1 is none of those that count empty values, so nothing is written and both labels
  // are reported.
  expect(apply(100, { cmm1: '7' })).toEqual([0, undefined, undefined, undefined, nothing]);
  expect(apply(100, { char1: '3' })).toEqual([1, undefined, 3, 0.03, noNulls]);
  expect(apply(100, { cmm2: '5', char1: '3' })).toEqual([1, 5, 3, 0.08, '']);
  // Nulls weren't surveyed this time, but the total of 100 and the 3 blanks agree with what is
  // stored, so the 5 nulls are kept and the ratio stays (5 + 3) / 100.
  expect(apply(100, { char1: '3' })).toEqual([1, 5, 3, 0.08, noNulls]);
  expect(apply(100, { cmm1: '7' })).toEqual([0, 5, 3, 0.08, nothing]);
  // Figures about other rows make no whole with those that stand there.
  const left =
    '1개 속성은 이전 조사와 자료가 달라 이전 결과를 그대로 두었습니다. 빠진 항목도 함께 조사하면 반영됩니다.';
  expect(apply(50, { char1: '3' })).toEqual([0, 5, 3, 0.08, `${noNulls} ${left}`]);
  // The total agrees here but the blanks don't, 98 against 3. Joined with the 5 stored nulls they
  // would make 103 empty values in 100 rows.
  expect(apply(100, { char1: '98' })).toEqual([0, 5, 3, 0.08, `${noNulls} ${left}`]);
});
