/*
 * Checks that an analysis result survives the trip into a workbook and back. One small result,
 * built once at the top from three attributes, serves both tests, and `read` sends sheets through
 * the real writer and reader. The first test expects an equal result, the second damages the file
 * to see what is inferred and what is refused.
 */
import { expect, test } from 'vitest';
import { DEFAULT_CRITERIA } from '@/analysis/standard/criteria/defaultCriteria';
import type { FullRunResult } from '@/analysis/standard/records';
import { readWorkbook } from '@/exchange/spreadsheet/readWorkbook';
import { type Sheet, toTable } from '@/exchange/spreadsheet/sheets';
import { writeWorkbook } from '@/exchange/spreadsheet/writeWorkbook';
import { EMPTY_DICTIONARY } from '@/model/dictionary/standardDictionary';
import { buildModel } from '../../../../test/buildModel';
import { collectTargets } from './collectTargets';
import { describeTargets } from './describeTargets';
import { findWarnings, readAnalysisWorkbook } from './readAnalysisWorkbook';
import { toAnalysisSheets } from './toAnalysisSheets';

const model = buildModel({ 고객: ['고객번호:CUST_NO', '이름:', '"별명":NICK'] });
const targets = collectTargets([model], DEFAULT_CRITERIA);
const names = new Map([
  ['CUST', { kr: '고객', en: 'Customer' }],
  ['NO', { kr: '번호', en: 'Number' }],
]);
/**
 * The totals 250 and 3 differ from the 3 and 2 that the reader would count from the rows, so
 * equality proves that the metadata sheet was used.
 */
const result: FullRunResult = {
  ...(await describeTargets(
    targets,
    { names, dictionary: EMPTY_DICTIONARY, criteria: DEFAULT_CRITERIA, rules: [] },
    async () => {},
  )),
  completed: false,
  totalAttributes: 250,
  analyzedAttributeCount: 3,
  wordLogicalMapEntries: [...names],
  executionHistory: [],
  analysisCriteria: DEFAULT_CRITERIA,
};
const sheets = toAnalysisSheets(result, 'project_a');

const read = async (content: Sheet[]) =>
  readAnalysisWorkbook(await readWorkbook(new Blob([(await writeWorkbook(content)) as BlobPart])));

/**
 * Puts a title row and an empty row above each table, so the reader has to find the headings
 * further down.
 */
const titled = sheets.map(({ name, rows }) => ({
  name,
  rows: [[`쇼핑몰 ${name}`], [], ...toTable(rows)].map((cells) => ({ ...cells })),
  hasHeading: false,
}));

test.each([
  ['', sheets],
  [', also with titles above the headings', titled],
])('a result reads back as it was written%s', async (_, file) => {
  const parsed = await read(file);
  // The criteria are left out because the workbook carries only a part of them.
  const { analysisCriteria: _criteria, ...content } = parsed.result;
  const { analysisCriteria: _own, ...written } = result;
  expect(content).toEqual(written);
  expect(findWarnings(parsed, 'project_a')).toEqual([]);
  expect(findWarnings(parsed, 'b')).toEqual(['파일의 원본 모델(project_a)이 현재 모델(b)과 다릅니다.']);
});

test('without its first sheet, and with damaged cells, the rows tell what is missing', async () => {
  const [, attributes, words, ...others] = sheets;
  // '[{' is not valid JSON, so the sources must come from the column of examples, which holds
  // physical names only.
  const damaged = { ...words, rows: words.rows.map((row) => ({ ...row, 출처전체: '[{' })) };
  const parsed = await read([attributes, damaged, ...others]);
  expect(parsed.result).toMatchObject({ completed: false, totalAttributes: 3, analyzedAttributeCount: 2 });
  expect(parsed.result.wordCandidates[0].sources).toEqual([{ physicalName: 'CUST_NO', logicalName: '' }]);
  // One warning for the missing metadata, one for the unknown source model. Without a key, there
  // is nothing to compare with 'b'.
  expect(findWarnings(parsed, 'b')).toHaveLength(2);
  await expect(read([attributes])).rejects.toThrow(
    '필수 시트가 없습니다: 단어사전 후보, 용어사전 후보, 도메인사전 후보',
  );
});
