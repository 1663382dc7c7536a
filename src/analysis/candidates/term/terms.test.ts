/*
 * Checks the way of an attribute from draft through rules, suggestions and decision to the
 * dictionary, with small models and no real language model. The first tests follow one shop model
 * and the checks on names. The later ones run a single column through the steps with `survey`,
 * note corrections at given times, and run steps again on the kept results. They pin down which of
 * the user's words outlive a new run and which go with the name they were said about.
 */
import { expect, test } from 'vitest';
import { noteCorrections } from '@/analysis/results/corrections';
import { buildModel } from '../../../../test/buildModel';
import { scriptedGateway } from '../../../../test/gateway/answerFetch';
import { stepJob } from '../../../../test/stepJob';
import { applyTermCandidateRules } from './applyTermCandidateRules';
import { buildTermDictionary } from './buildTermDictionary';
import { decideTerms, settleSelection, withChoice, withNames } from './decideTerms';
import { detectEntityPrefix } from './detectEntityPrefix';
import { extractTermCandidates } from './extractTermCandidates';
import { judgementOf } from './judgement';
import { layTermCorrections } from './layTermCorrections';
import type { DecidedRow, TermCandidateRow, TermSurvey } from './records';
import { applySuggestion, refineTermsWithLlm } from './refineTermsWithLlm';
import { checkTermNames } from './termNames';
import { DECIDED, DRAFT, RULED, type TermStep } from './termSteps';

const RULES = ['trim_whitespace', 'remove_prefix', 'detect_missing_logical', 'unify_logical_by_physical'];
const rules = RULES.map((id) => ({ id }));

/**
 * Seven attributes have a logical name; CUST_X has none and gives no draft. The "#" in front is
 * not part of a name, but the one inside 주문#금액 is. The entity without attributes still counts as
 * an entity.
 */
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
    // "CUST_NO:CUST_NO/CUST_" gives both names as CUST_NO and the prefix CUST_; without a "/" the
    // prefix is null.
    const [termLogicalName, termPhysicalName, prefix] = name.split(/[:/]/);
    const row = { ...drafts[0], id: `${i}`, meetsTermCriteria: false, removedPrefix: prefix ?? null };
    return { ...row, termLogicalName, termPhysicalName };
  });

const namesOf = async (rows: TermCandidateRow[], ids = rules) =>
  (await applyTermCandidateRules(rows, ids, breathe)).map(
    (row) => `${row.refinedLogicalName}:${row.refinedPhysicalName}`,
  );

test('every named attribute gives a draft, with the reason when it is no term yet', async () => {
  // Reading the same model twice shows that ids run on over models: 2 × 7 drafts end at attr-14,
  // and 2 × 3 entities make 6.
  const { entityCount, attributeRows } = await extractTermCandidates([shop, shop], breathe);
  expect([entityCount, attributeRows.length, attributeRows[13].id]).toEqual([6, 14, 'attr-14']);
  // (비고) has nothing left outside its parentheses, so its logical name is missing. ORD_DT gets
  // null although it is not Korean, as `unmetReasonOf` has no reason for that.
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

// Three of four names with the prefix are too few, four of five are enough. An underscore at the
// very start gives no prefix.
test.each([
  [['CUST_NO', 'cust_nm', 'CUST_ID', 'RMK_TXT'], null],
  [['CUST_NO', 'cust_nm', 'CUST_ID', 'RMK_TXT', 'CUST_CD'], 'CUST_'],
  [['_A', '_B'], null],
  [['A_X', 'NO'], null],
])('the columns %j share the prefix %s', (names, prefix) => {
  expect(detectEntityPrefix(names)).toBe(prefix);
});

// Single Korean letters count as Hangul and a hyphen is not among the special characters, so the
// second pair passes. `needsNames` is stricter and wants a whole syllable.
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
  // The prefix comes off the physical name, the logical one ends up empty, and the row that
  // already has NO lends it 번호. The next check leaves that row out, and the logical name stays
  // empty.
  expect(await namesOf([...missing('CUST_NO:CUST_NO/CUST_'), known])).toEqual(['번호:NO', '번호:NO']);
  expect(await namesOf(missing('CUST_NO:CUST_NO/CUST_'))).toEqual([':NO']);
  // One deviating name beside one good row is left alone; in the check after this, three rows that
  // missed the criteria all take over the good name.
  expect(await namesOf([drafts[0], ...missing('고객번호!:CUST_NO')])).toEqual([
    '고객번호:CUST_NO',
    '고객번호!:CUST_NO',
  ]);
  expect(await namesOf([drafts[0], ...missing('고객번호!:CUST_NO', '-:CUST_NO', '고객#:CUST_NO')])).toEqual(
    Array(4).fill('고객번호:CUST_NO'),
  );
  // A plain object answers to "__proto__", so a lookup by id must not take that for a rule. Ids
  // without a rule change nothing: the blank in front stays.
  expect(await namesOf(missing(' 고객:X'), [{ id: '__proto__' }, { id: 'unknown' }])).toEqual([' 고객:X']);
  await expect(namesOf([])).rejects.toThrow('정제할 속성이 없습니다.');
});

test('a term is chosen when both names are there, and knows all its places', async () => {
  const { attributeRows: decided } = decideTerms({
    step2: { appliedRuleCount: 4, attributeRows: await applyTermCandidateRules(drafts, rules, breathe) },
  });
  expect(decided.filter((row) => !row.isSelected).map((row) => row.attrLogicalName)).toEqual([
    '(비고)',
    '주문#금액',
  ]);
  // Five chosen rows make four terms, because 고객번호 with CUST_NO stands in two entities.
  const [term, ...others] = buildTermDictionary(decided);
  expect(others).toHaveLength(3);
  expect(term).toMatchObject({
    id: 'term-0',
    usageCount: 2,
    usageLocationString: '[판매] [고객].고객번호; [판매] [주문].고객번호',
  });
});

const SURVEY = { appliedRuleCount: 0 };

/** The draft of one column as the user has called it in steps 1, 2 and 4, each name with its time. */
async function survey({ text = '고객명칭', names }: { text?: string; names: [at: string, name: string][] }) {
  const model = buildModel({ 고객: ['고객명칭:CUST_NM'] }, [], { key: 'shop' });
  // Only the logical name differs between two surveys, so they can stand for one column before and
  // after it was renamed.
  model.attrs[0].items[0].text = text;
  const { attributeRows: fresh } = await extractTermCandidates([model], breathe);
  // Without a time the rows pass unchanged, which is how a test leaves out a step.
  const call = <Row extends TermCandidateRow>(rows: Row[], step: TermStep<Row>, [at, name]: string[] = []) =>
    at ? noteCorrections(rows, [step.rename(rows[0], name, 'CUST_NM')], at) : rows;
  const ruled = await applyTermCandidateRules(call(fresh, DRAFT, names[0]), [], breathe);
  const step2 = { ...SURVEY, attributeRows: call(ruled, RULED, names[1]) };
  return { step2, step4: { attributeRows: call(decideTerms({ step2 }).attributeRows, DECIDED, names[2]) } };
}

// The three values are the times of the names given in steps 1, 2 and 4. The name with time 4
// wins, even when a later step holds an older one.
test.each([
  ['4', '1', '2', '초안'],
  ['1', '4', '2', '정제'],
  ['1', '2', '4', '결정'],
])(
  'the last word on a name counts in whatever step it was said: %s %s %s',
  async (first, second, last, name) => {
    const { step2, step4 } = await survey({
      names: [
        [first, '초안'],
        [second, '정제'],
        [last, '결정'],
      ],
    });
    // Runs the rules once more and lays the kept corrections of step 2 over the result, as a
    // repeated run would.
    const ruled = await applyTermCandidateRules(step2.attributeRows, [], breathe);
    const again = { ...SURVEY, ...layTermCorrections(ruled, step2, RULED) };
    expect(decideTerms({ step2: again, step4 }).attributeRows[0]).toMatchObject({ finalLogicalName: name });
  },
);

test('to ignore a suggestion leaves a name that the user gave himself, and its column chosen', async () => {
  const { step2 } = await survey({ text: '고객#명칭', names: [] });
  const [row] = step2.attributeRows;
  const llmSuggestion = { logicalName: '제안', physicalName: 'CUST_NM', confidence: 1, reasoning: '' };
  const names = { llmRefinedLogicalName: '', llmRefinedPhysicalName: '' };
  const applied = applySuggestion({ ...row, ...names, llmSuggestion, llmApplied: false }, true);
  const [decided] = decideTerms({ step2, step3: { llmModel: '', attributeRows: [applied] } }).attributeRows;
  const step4 = { attributeRows: noteCorrections([decided], [withNames(decided, '결정', 'CUST_NM')], '1') };
  // This is noted later than the user's name, yet it must not win: turning a suggestion down gives
  // no name of its own.
  const attributeRows = noteCorrections([applied], [applySuggestion(applied, false)], '2');
  const again = decideTerms({ step2, step3: { llmModel: '', attributeRows }, step4 });
  expect(again.attributeRows[0]).toMatchObject({ finalLogicalName: '결정', isSelected: true });
});

test('a column that was left out stays so under a new name, but how it was judged goes with the old one', async () => {
  const { step4 } = await survey({ names: [] });
  const { step2: renamed } = await survey({ text: '고객이름', names: [] });
  const [row] = step4.attributeRows;
  const after = (change: Partial<DecidedRow>) => {
    const attributeRows = noteCorrections([row], [{ ...row, ...change }]);
    return decideTerms({ step2: renamed, step4: { attributeRows } }).attributeRows[0];
  };
  // Here the choice alone was changed, so it belongs to the column and outlives the renaming.
  // Below, it changed together with the judgement on 고객명칭 and is dropped with it.
  expect(after({ isSelected: false })).toMatchObject({ meetsFinalCriteria: true, isSelected: false });
  expect(after({ meetsFinalCriteria: false, isSelected: false })).toMatchObject({
    meetsFinalCriteria: true,
    isSelected: true,
  });
});

test('a choice that only followed from how a column was judged goes with that, one of its own stays', async () => {
  const { step2, step4 } = await survey({ names: [] });
  const [row] = step4.attributeRows;
  const edit = (before: DecidedRow, name: string, at: string) =>
    noteCorrections([before], settleSelection([withNames(before, name, 'CUST_NM')]), at)[0];
  // 고객# fails `checkTermNames`, so `settleSelection` takes the row out of the choice; a name that
  // passes brings it back.
  const mistyped = edit(row, '고객#', '1');
  expect([mistyped.isSelected, edit(mistyped, '고객', '2').isSelected]).toEqual([false, true]);
  // Judged by hand it is a term all the same, as it had been under its old name.
  const meant = noteCorrections([mistyped], judgementOf(DECIDED).turn([mistyped], [mistyped]), '2');
  expect(decideTerms({ step2, step4: { attributeRows: meant } }).attributeRows).toMatchObject([
    { finalLogicalName: '고객#', meetsFinalCriteria: true },
  ]);
  // Restoring leads to what the check says of 고객#, which is false, and not to the true that the
  // first name had earned.
  const takenBack = noteCorrections(meant, judgementOf(DECIDED).restore(meant, meant[0]), '3');
  expect(decideTerms({ step2, step4: { attributeRows: takenBack } }).attributeRows).toMatchObject([
    { finalLogicalName: '고객#', meetsFinalCriteria: false },
  ]);

  const unmet = { ...row, meetsFinalCriteria: false, isSelected: false };
  const judged = noteCorrections([unmet], [row], '1');
  // The row was chosen along with the judgement at time 1, then left out on its own at time 2.
  // That later choice holds although the criteria are met.
  const attributeRows = noteCorrections(judged, [withChoice(judged[0], false)], '2');
  expect(decideTerms({ step2, step4: { attributeRows } }).attributeRows[0].isSelected).toBe(false);
});

test('what was said of a column waits while it is gone, or its model is left out', async () => {
  const { step2, step4 } = await survey({
    text: '고객#명칭',
    names: [
      ['', ''],
      ['', ''],
      ['1', '결정'],
    ],
  });
  // A run without rows has to hand the correction on in `aside`; the next run that finds the
  // column puts it back and leaves `aside` empty.
  const gone = { ...SURVEY, attributeRows: [] };
  const without = decideTerms({ step2: gone, step4 });
  expect(without.attributeRows).toEqual([]);
  expect(decideTerms({ step2, step4: without })).toMatchObject({
    attributeRows: [{ finalLogicalName: '결정' }],
    aside: [],
  });

  const [row] = step2.attributeRows;
  const llmSuggestion = { logicalName: '고객명칭', physicalName: 'CUST_NM', confidence: 1, reasoning: '' };
  const names = { llmRefinedLogicalName: '', llmRefinedPhysicalName: '' };
  const answered = [applySuggestion({ ...row, ...names, llmSuggestion, llmApplied: false }, true)];
  // With the language model off nothing is asked, so the names can only come from suggestions of
  // earlier runs.
  const refine = (results: Partial<TermSurvey>) => {
    const { job } = stepJob<TermSurvey, TermSurvey['step3']>(shop, results);
    return refineTermsWithLlm({ ...job, llm: { ...job.llm, useLLM: false } });
  };
  // This run has no rows to give the suggestion to, and the next one still has to find it.
  const step3 = await refine({ step2: gone, step3: { llmModel: '', attributeRows: answered } });
  expect((await refine({ step2, step3 })).attributeRows).toMatchObject([
    { llmRefinedLogicalName: '고객명칭' },
  ]);
});

test('a message in place of an answer leaves the names that were suggested before', async () => {
  const { step2 } = await survey({ text: '고객#명칭', names: [] });
  const { job } = stepJob<TermSurvey, TermSurvey['step3']>(shop, { step2 });
  const llm = { ...job.llm, skipCache: true };
  const gateway = scriptedGateway().when('id: ', '{"suggestedLogicalName":"고객명칭"}');
  const step3 = await refineTermsWithLlm(job);
  // This record has neither an id nor a suggested name, so `readAnswers` gives undefined for it.
  // The row counts as unanswered and keeps its earlier suggestion, while `completed` turns false.
  gateway.when('id: ', '{"message":"나중에 다시 시도하세요."}');
  expect(await refineTermsWithLlm({ ...job, llm, results: { step2, step3 } })).toMatchObject({
    attributeRows: [{ llmRefinedLogicalName: '고객명칭' }],
    completed: false,
  });
});
