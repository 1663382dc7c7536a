import { expect, test } from 'vitest';
import { buildModel } from '../../../../test/buildModel';
import { applyTermCandidateRules } from './applyTermCandidateRules';
import { buildTermDictionary } from './buildTermDictionary';
import { decideTerms } from './decideTerms';
import { detectEntityPrefix } from './detectEntityPrefix';
import { extractTermCandidates } from './extractTermCandidates';
import type { TermCandidateRow } from './records';
import { checkTermNames } from './termNames';

const RULES = ['trim_whitespace', 'remove_prefix', 'detect_missing_logical', 'unify_logical_by_physical'];
const rules = RULES.map((id) => ({ id }));

const shop = buildModel(
  {
    고객: ['#고객번호:CUST_NO', '고객명칭:CUST_NM', '(비고):CUST_RMK', '등록일시:CUST_REG_DT', ':CUST_X'],
    주문: ['#주문#금액:ORD_AMT', 'ORD_DT:ORD_DT', '고객번호:CUST_NO'],
    빈것: [],
  },
  [],
  { modelName: '판매' },
);
const breathe = async () => {};
const { attributeRows: drafts } = await extractTermCandidates([shop], breathe);

/** Rows that missed the criteria, as "logical:physical" with the prefix behind "/". */
const missing = (...names: string[]): TermCandidateRow[] =>
  names.map((name, i) => {
    const [termLogicalName, termPhysicalName, prefix] = name.split(/[:/]/);
    const row = { ...drafts[0], id: `${i}`, meetsTermCriteria: false, removedPrefix: prefix ?? null };
    return { ...row, termLogicalName, termPhysicalName };
  });

const namesOf = async (rows: TermCandidateRow[], ids = rules) =>
  (await applyTermCandidateRules(rows, ids, breathe)).map(
    (row) => `${row.refinedLogicalName}:${row.refinedPhysicalName}`,
  );

test('every named attribute gives a draft, with the reason when it is no term yet', async () => {
  const { entityCount, attributeRows } = await extractTermCandidates([shop, shop], breathe);
  expect([entityCount, attributeRows.length, attributeRows[13].id]).toEqual([6, 14, 'attr-14']);
  expect(attributeRows.slice(0, 7).map((row) => row.unmetReason)).toEqual([
    null,
    null,
    '논리명 없음',
    null,
    '논리명에 특수문자',
    null,
    null,
  ]);
  expect(attributeRows[2]).toMatchObject({ termDescription: '(비고)', llmExcluded: true });
  expect(attributeRows[0].classification).toBe('CUST_');
});

test.each([
  [['CUST_NO', 'cust_nm', 'CUST_ID', 'RMK_TXT'], null],
  [['CUST_NO', 'cust_nm', 'CUST_ID', 'RMK_TXT', 'CUST_CD'], 'CUST_'],
  [['_A', '_B'], null],
  [['A_X', 'NO'], null],
])('the columns %j share the prefix %s', (names, prefix) => {
  expect(detectEntityPrefix(names)).toBe(prefix);
});

test.each([
  ['고객번호', 'CUST_NO', true],
  ['ㄱㄴ', 'A-1', true],
  ['고객 번호', 'CUST_NO', false],
  ['고객번호', 'CUST NO', false],
  ['고객번호', 'CUST.NO', false],
  ['CUST', 'CUST', false],
  ['고객', '', false],
])('%s / %s is a term: %s', (logical, physical, isTerm) => {
  expect(checkTermNames(logical, physical)).toBe(isTerm);
});

test('rules refine only what missed the criteria, each on what the ones before left', async () => {
  const known = { ...drafts[0], termLogicalName: '번호', termPhysicalName: 'NO' };
  expect(await namesOf([...missing('CUST_NO:CUST_NO/CUST_'), known])).toEqual(['번호:NO', '번호:NO']);
  expect(await namesOf(missing('CUST_NO:CUST_NO/CUST_'))).toEqual([':NO']);
  expect(await namesOf([drafts[0], ...missing('고객번호!:CUST_NO')])).toEqual([
    '고객번호:CUST_NO',
    '고객번호!:CUST_NO',
  ]);
  expect(await namesOf([drafts[0], ...missing('고객번호!:CUST_NO', '-:CUST_NO', '고객#:CUST_NO')])).toEqual(
    Array(4).fill('고객번호:CUST_NO'),
  );
  expect(await namesOf(missing(' 고객:X'), [{ id: '__proto__' }, { id: 'unknown' }])).toEqual([' 고객:X']);
  await expect(namesOf([])).rejects.toThrow('정제할 속성이 없습니다.');
});

test('a term is chosen when both names are there, and knows all its places', async () => {
  const decided = decideTerms({
    step2: { appliedRuleCount: 4, attributeRows: await applyTermCandidateRules(drafts, rules, breathe) },
  });
  expect(decided.filter((row) => !row.isSelected).map((row) => row.attrLogicalName)).toEqual([
    '(비고)',
    '주문#금액',
  ]);
  const [term, ...others] = buildTermDictionary(decided);
  expect(others).toHaveLength(3);
  expect(term).toMatchObject({
    id: 'term-0',
    usageCount: 2,
    usageLocationString: '[판매] [고객].고객번호; [판매] [주문].고객번호',
  });
});
