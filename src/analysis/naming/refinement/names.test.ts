/*
 * Checks the refinement of names from the scoring of a single name to the renamed model and back.
 * The first tests cover the rules alone, the next ones the runs with a language model, whose
 * replies come from a scripted gateway. Others follow the user's decisions through repeated runs
 * and reviews of several models. The last ones apply names to small models, restore them and look
 * for faults. Some tests put results into the shared store, where the code under test reads them.
 */
import { expect, test, vi } from 'vitest';
import type { TermCandidateEntry } from '@/analysis/candidates/term/records';
import type { WordCandidateEntry } from '@/analysis/candidates/word/records';
import { noteCorrections } from '@/analysis/results/corrections';
import type { StepJob } from '@/analysis/workflow/defineWorkflow';
import { type LlmSettings, type RefinedName, workflowActions } from '@/core/state/daExtensionSlice';
import { store } from '@/core/state/store';
import { extractEntitiesWithAttributes } from '@/model/attributes/extractEntitiesWithAttributes';
import { renameEntities } from '@/model/records/editNodes';
import type { ModelRecord } from '@/model/records/model';
import { buildModel, rowsOf } from '../../../../test/buildModel';
import { buildNamed } from '../../../../test/buildNamed';
import { faultsOf } from '../../../../test/checkModel';
import { scriptedGateway } from '../../../../test/gateway/answerFetch';
import { fails } from '../../../../test/gateway/ScriptedGateway.mjs';
import { stepJob } from '../../../../test/stepJob';
import { applyRefinedNames, countRefinedNames, restoreRefinedNames } from './applyRefinedNames';
import { decideNames } from './decideNames';
import { defineRefinement } from './defineRefinement';
import { ATTRIBUTE_NAME_RULES, ENTITY_NAME_RULES, validateName } from './fitness';
import { ATTRIBUTE_NAMES, ENTITY_NAMES } from './nameKinds';
import { decidedNames, proposeNames, withName } from './proposeNames';
import { clashingNames } from './recallAnswers';
import type { DecidedName, NameRow, Refinement } from './records';
import { attributeRuleOf, refineEntityNameByRule } from './refineByRule';
import { refineNamesWithLlm } from './refineNamesWithLlm';

// Korean text gives 30 points, a known suffix 20, a fit length 20 and a clean pattern 30. 고객_정보
// reaches 30 + 20 + 20 = 70, yet is invalid because the underscore rules it out whatever the
// score. The name of 31 characters loses only the 20 for length, so it is valid at 80 and still
// has an issue. The trailing space costs 고객정보 its suffix.
test.each<[string, number, boolean, number]>([
  ['고객정보', 100, true, 0],
  ['고객', 80, true, 0],
  ['고객정보 ', 80, true, 0],
  ['CUSTOMER', 20, false, 2],
  ['고객_정보', 70, false, 1],
  ['1차고객', 50, false, 1],
  ['고', 60, false, 1],
  [`${'가'.repeat(29)}정보`, 80, true, 1],
  ['  ', 0, false, 1],
])('the entity name "%s" scores %i', (name, score, isValid, issueCount) => {
  const { issues, ...found } = validateName(name, ENTITY_NAME_RULES);
  expect([found, issues.length]).toEqual([{ score, isValid }, issueCount]);
});

// One character is below the minimum of two, so the 20 points for length are missing: 30 + 20 + 30
// = 80. No issue appears because the attribute rules don't tell the length.
test('an attribute may be called by a suffix alone', () => {
  expect(validateName('명', ATTRIBUTE_NAME_RULES)).toEqual({ score: 80, isValid: true, issues: [] });
});

// Just one table prefix goes, so TB_TB_X leaves TB X. The last column tells whether the language
// model is still to be asked: a Korean name that fits as it stands is settled, but one that lost
// its brackets is not.
test.each([
  ['', 'TB_CUSTOMER', 'CUSTOMER', true],
  ['CUSTOMER_ORDER', 'TBL_CUST_ORD', 'CUST ORD', true],
  ['X', 'TB_TB_X', 'TB X', true],
  ['CUSTOMER', '', 'CUSTOMER', true],
  ['고객정보(구)', 'TB_CUST', '고객정보구', true],
  ['고객정보', 'TB_CUST', '고객정보', false],
  ['Customer', 'TB_CUST', 'Customer', true],
])('the entity name "%s" of %s becomes "%s"', (name, physicalName, refinedName, needsLLM) => {
  expect(refineEntityNameByRule({ origin: '', name, physicalName })).toMatchObject({ refinedName, needsLLM });
});

/**
 * Fills only the fields that these cases need; the cast stands for the rest of the entry.
 */
const word = (logicalWord: string, physicalWord: string, englishWord = '') =>
  ({ logicalWord, physicalWord, englishWord }) as WordCandidateEntry;
/**
 * The table serves as both logical and physical name of the place of use, so a case can name it
 * either way, as EMP or 직원.
 */
const term = (logicalName: string, physicalName: string, usageCount = 1, [table, column] = ['', '']) =>
  ({
    logicalName,
    physicalName,
    usageCount,
    usageLocations: [{ entityLogicalName: table, entityPhysicalName: table, attrPhysicalName: column }],
  }) as TermCandidateEntry;

test.each([
  ['CUST_NM', '고객명', ['단어 사전 활용']],
  // Without one of its words a name would say something else.
  ['CUST_XYZ_NM', 'ATTR', []],
  ['cust_no', '고객관리번호', ['단어 사전 활용', '용어 사전 활용']],
  // The term that most columns use counts, not a slip that comes first, nor a name that isn't Korean.
  ['RTRN_NO', '반품번호', ['용어 사전 활용']],
  // Neither a word without an English name nor a term without a physical one stands for a missing name.
  ['', 'ATTR', []],
  ['A__B', 'ATTR', []],
  // Each table has a name: a mere ending doesn't tell of what.
  ['NM', 'ATTR', []],
  ['TITLE', 'ATTR', []],
  ['MONTH', '월', ['단어 사전 활용']],
  // A single word is something else in each table, unless most agree on it. In its own table it is what it was called.
  ['NAME', 'ATTR', []],
  ['typeCd', 'ATTR', []],
  ['DEPT', '소속부서', ['용어 사전 활용']],
  ['CUSTNO', '고객번호', ['용어 사전 활용']],
  // Two columns of its table are called so: the term may mean the other.
  ['NO', '번호', ['단어 사전 활용']],
])('an attribute called %s is named by the dictionaries', (physicalName, refinedName, reasons) => {
  const terms = [
    term('아무개', ''),
    term('고객관리번호', 'CUST_NO'),
    term('반번품호', 'RTRN_NO'),
    term('반품번호', 'RTRN_NO', 5),
    term('rtrn_no', 'RTRN_NO', 9),
    term('명', 'TITLE', 3),
    ...[term('고객명', 'NAME', 2), term('성명', 'NAME'), term('상품명', 'name')],
    ...[term('소속부서', 'DEPT', 1, ['EMP', 'DEPT']), term('생일', 'BIRTH', 1, ['직원', ''])],
    ...[term('고객번호', 'CUSTNO'), term('결제유형', 'typeCd'), term('부서번호', 'NO', 1, ['EMP', 'NO'])],
  ];
  // 번호 has a physical word that no column here uses, so cust_no and NO can find it only through
  // its English name, whatever the case of the letters.
  const words = [
    word('상품', 'PRD'),
    word('고객', 'CUST'),
    word('명', 'NM'),
    word('번호', 'X', 'no'),
    word('월', 'MONTH'),
  ];
  const number = { entityId: 'emp', physicalName: 'NO' };
  // The row of 결제 makes that table known, and 결제유형 starts with its name. A column typeCd in the
  // table 직원 must therefore not take that term over.
  const rows = [{ entityName: '결제', tableName: 'PAYMENT' }, number, number] as NameRow[];
  const refine = attributeRuleOf({ words, terms }, rows);
  const column = {
    origin: '',
    name: 'ATTR',
    physicalName,
    entityId: 'emp',
    entityName: '직원',
    tableName: 'EMP',
  };
  expect(refine(column)).toMatchObject({ refinedName, reasons });
});

// No dictionary is given here, so the names of the other tables are the only source. A table
// written as 결제:PAYMENT has a logical and a physical name; a single word serves as its logical
// name. An empty expectation means that the rule must propose nothing rather than borrow a name
// that belongs to another table.
test.each([
  ['STAT_CD as two of them do', { 회원: '상태코드', 주문: '상태코드', 주문이력: '주문상태코드' }, '상태코드'],
  ['STAT_CD as none after its own table', { 주문: '주문상태', 주문이력: '주문상태' }, ''],
  ['STAT_CD as none after its own table', { ORDERS: '주문상태', ORDER_LOG: '주문상태' }, ''],
  ['STAT_CD as tables with other names do', { MEMBER: '상태코드', ORDERS: '상태코드' }, '상태코드'],
  ['NAME as none, for it means something else in each', { 회원: '성명', 직원: '성명' }, ''],
  ['REG_NO as none that has a word more', { 회원: '주민등록번호', 직원: '주민등록번호' }, ''],
  ['TYPE_CD as none after another table', { '결제:PAYMENT': '결제유형', 환불: '결제유형' }, ''],
  [
    'PAY_NO as the others, for it says whose it is',
    { '결제:PAYMENT': '결제번호', 환불: '결제번호' },
    '결제번호',
  ],
  [
    'CUST_NO as the others where the table is a number',
    { '고객:TBCM1': '고객번호', 주문: '고객번호' },
    '고객번호',
  ],
  ['APRV_DT as it did', { 주문: '승인일자', 결제: '승인일자', 상품: '2차승인일자' }, '2차승인일자'],
])('a new table calls its column %s', (what, tables, name) => {
  const [column] = what.split(' ');
  // 상품 is put first so that its column becomes the first row. In the last case the spread replaces
  // its text but not its position, as an object keeps the place of a key that is set again.
  const named = Object.entries({ 상품: '', ...tables }).map(([table, text]) => [
    table,
    [`${text}:${column}`],
  ]);
  const rows = rowsToRefine(buildNamed(Object.fromEntries(named)), ATTRIBUTE_NAMES);
  const rule = attributeRuleOf({ words: [], terms: [] }, rows);
  // Whether the language model is still needed follows from the expected name. 상태코드 scores 100 and
  // is settled; an empty one is not, nor is 2차승인일자, which scores 70 but starts with a digit.
  const isOpen = !validateName(name, ATTRIBUTE_NAME_RULES).isValid;
  expect(rows.map(rule)[0]).toMatchObject({ refinedName: name, needsLLM: isOpen });
});

/**
 * The tests above can use this too, since their bodies run only after the whole module has been
 * evaluated.
 */
const rowsToRefine = (model: ModelRecord, kind = ENTITY_NAMES) =>
  extractEntitiesWithAttributes(model).flatMap((found) => kind.listNames(model, found));

// With CUSTOMER left out, only ORDER is asked about and its 주문서 gives way to the new 주문. With both
// left out, both earlier names stay. In the last case a rule settles CUSTOMER, so its earlier
// suggestion goes although it is left out.
test.each([
  { leftOut: ['CUSTOMER'], ruled: '', names: ['고객', '주문'] },
  { leftOut: ['CUSTOMER', 'ORDER'], ruled: '', names: ['고객', '주문서'] },
  { leftOut: ['CUSTOMER'], ruled: 'CUSTOMER', names: ['주문'] },
])('names that were found stay while $leftOut are left out, unless a rule has one', async (given) => {
  scriptedGateway().when('ORDER', '[{"id": 1, "refinedName": "주문"}]');
  const model = buildModel({ CUSTOMER: [], ORDER: [] });
  const rows = rowsToRefine(model);
  const { job, kept } = stepJob<Refinement, Refinement['step3']>(model, {
    step1: { rows, isProjectScope: false },
    step2: {
      names: rows.map((row) => ({ ...refineEntityNameByRule(row), needsLLM: row.name !== given.ruled })),
    },
    step3: {
      names: rows.map(({ origin }, i) => ({ origin, refinedName: ['고객', '주문서'][i], reason: '' })),
      leftOut: rows.filter(({ name }) => given.leftOut.includes(name)).map(({ origin }) => origin),
    },
  });
  // What the job has kept along the way must hold the same names as the result, or a run that is
  // cut short would lose suggestions.
  for (const { names } of [await refineNamesWithLlm(ENTITY_NAMES, job), ...kept]) {
    expect(names.map(({ refinedName }) => refinedName)).toEqual(given.names);
  }
});

// The expected names follow the rows: 고객 with STAT_CD and NM, then 직원 with the same two. STAT_CD
// is asked about once and its answer serves both tables, while NM is asked about for each. In the
// second case the answer for 직원 comes as number 2, where the NM of 고객 was asked. The names it
// carries count more than its number, even in small letters, and the NM of 고객 stays without a
// suggestion.
test.each([
  [
    'has one name in all tables, unless it goes by its table',
    [{ refinedName: '상태코드' }, { refinedName: '고객명' }, { refinedName: '직원명' }],
    ['상태코드', '고객명', '상태코드', '직원명'],
  ],
  [
    'gets its own name when its neighbour is left out and the others are counted on',
    [
      { physicalName: 'STAT_CD', refinedName: '상태코드' },
      { physicalName: 'nm', entityName: '직원', refinedName: '직원명' },
    ],
    ['상태코드', undefined, '상태코드', '직원명'],
  ],
])('a column %s', async (_what, answers, names) => {
  // Numbers the answers by position, as a model does that counts on past a question it left out.
  const reply = JSON.stringify(answers.map((answer, i) => ({ id: i + 1, ...answer })));
  scriptedGateway().when('정제해주세요', reply);
  const model = buildModel({ 고객: [':STAT_CD', ':NM'], 직원: [':STAT_CD', ':NM'] });
  const rows = rowsToRefine(model, ATTRIBUTE_NAMES);
  const results = {
    step1: { rows, isProjectScope: false },
    step2: { names: rows.map(attributeRuleOf({ words: [], terms: [] })) },
  };
  const { job } = stepJob<Refinement, Refinement['step3']>(model, results);
  const step3 = await refineNamesWithLlm(ATTRIBUTE_NAMES, job);
  expect(proposeNames({ ...results, step3 }).map(({ suggestion }) => suggestion?.refinedName)).toEqual(names);
});

/**
 * What differs in the second run; whatever is missing stays as in the first.
 */
interface Again {
  /**
   * Gets the first model, so that a case can change it or return another.
   */
  model?: (first: ModelRecord) => ModelRecord;
  llm?: Partial<LlmSettings>;
  /** What the first run has left behind. */
  stored?: (step3: Refinement['step3']) => Refinement['step3'];
  /**
   * Takes the place of the scripted answers in the second run only; a failure stands for a request
   * without a reply.
   */
  reply?: string | ReturnType<typeof fails>;
}

/**
 * The last name is that of ORD_DT, so a run that starts from this result has just that column
 * open.
 */
const withoutLast = ({ names, ...step3 }: Refinement['step3']) => ({ ...step3, names: names.slice(0, -1) });
/**
 * STAT_CD is in both tables but is asked about once, which is why three names cover the four
 * columns.
 */
const SHOP = { 고객: ['STAT_CD', 'NM'], 주문: ['STAT_CD', 'ORD_DT'] };
const EVERY_NAME = 'STAT_CD,NM,ORD_DT';

// The third value lists the names asked about in the second run, the fourth a part of its closing
// message. A finished run is asked anew when the language model changes, whereas an unfinished one
// goes on with its rest. Where two names clash, they are those of STAT_CD and ORD_DT in 주문. If
// every column is called 상태, both tables have a clash, so no stored answer is reused. Answers
// without their question and model can't be matched to what is asked now.
test.each<[string, Again, string, string?]>([
  ['nothing that has an answer', {}, ''],
  [
    'new columns, but none that is called as others',
    { model: () => buildModel({ ...SHOP, 상품: ['STAT_CD', 'PRD_CD'] }) },
    'PRD_CD',
  ],
  [
    'a column that goes by its table when that has been renamed',
    { model: ({ nodes, ...model }) => ({ ...model, ...renameEntities(nodes, new Map([['고객', '회원']])) }) },
    'NM',
  ],
  ['every name when another language model is chosen', { llm: { model: 'claude' } }, EVERY_NAME],
  ['every name when no remembered answer is wanted', { llm: { skipCache: true } }, EVERY_NAME],
  [
    'the rest of a run that was cut short, whichever language model is chosen for it',
    { llm: { model: 'claude' }, stored: (step3) => ({ ...withoutLast(step3), completed: false }) },
    'ORD_DT',
  ],
  [
    'a name without an answer, which is no failure',
    { stored: withoutLast, reply: '[ORD_DT]보다 나은 이름이 없습니다.' },
    'ORD_DT',
    '응답이 없는 1개는 규칙 정제 결과를 유지합니다.',
  ],
  ['a name that got no reply', { stored: withoutLast, reply: fails(502) }, 'ORD_DT', '요청 1개 중 1개 실패'],
  [
    'a new column, and tells that it would be called as its neighbour',
    { stored: withoutLast, reply: '[{"id": 1, "refinedName": "STAT_CD의 이름"}]' },
    'ORD_DT',
    '이름이 겹치는 제안 2개',
  ],
  [
    'a new column, and takes its only answer without a list',
    { stored: withoutLast, reply: '{"id": 1, "refinedName": "STAT_CD의 이름"}' },
    'ORD_DT',
    '이름이 겹치는 제안 2개',
  ],
  [
    'columns of a table that would be called alike',
    {
      // Both columns of each table now share one name, which makes every stored answer part of a
      // clash.
      stored: (step3) => ({ ...step3, names: step3.names.map((name) => ({ ...name, refinedName: '상태' })) }),
    },
    EVERY_NAME,
  ],
  [
    'every name that an earlier version has asked about',
    { stored: (step3) => ({ ...step3, names: step3.names.map(({ question, model, ...name }) => name) }) },
    EVERY_NAME,
  ],
])('a second run asks about %s', async (_what, { model, llm, stored, reply }, names, left = '') => {
  // Answers each question with a name made from the original one, so distinct columns get distinct
  // names and the first run leaves no clash.
  const gateway = scriptedGateway().when('정제해주세요', ({ message }) => {
    // The list is read from the message itself. The shortest match up to a bracket at the start of
    // a line takes the first indented list and not a later one.
    const [list] = /\[.*?\n\]/s.exec(message) ?? [];
    const asked: Record<string, string>[] = JSON.parse(list ?? '[]');
    return JSON.stringify(
      asked.map(({ id, originalName }) => ({ id, refinedName: `${originalName}의 이름` })),
    );
  });
  const say = vi.fn();
  const refine = (model: ModelRecord, change: Partial<LlmSettings> = {}, step3?: Refinement['step3']) => {
    const rows = rowsToRefine(model, ATTRIBUTE_NAMES);
    const step2 = { names: rows.map(attributeRuleOf({ words: [], terms: [] })) };
    const { job } = stepJob<Refinement, Refinement['step3']>(model, {
      step1: { rows, isProjectScope: false },
      step2,
      step3,
    });
    // The spy replaces the job's own say, so the closing message can be read after the run.
    return refineNamesWithLlm(ATTRIBUTE_NAMES, { ...job, llm: { ...job.llm, ...change }, say });
  };
  const first = buildModel(SHOP);
  const found = await refine(first);
  // The requests of the first run are forgotten, as only those of the second are compared.
  gateway.requests.length = 0;
  // Set after the first run, so that one still gets the scripted answers.
  if (reply) gateway.when('정제해주세요', reply);
  const again = await refine(model?.(first) ?? first, llm, stored?.(found) ?? found);
  // One request can hold several questions, so the names are taken out of each message in the
  // order in which they were asked.
  const asked = gateway.requests.flatMap(({ fields }) =>
    [...fields.message.matchAll(/"originalName": "(.*)"/g)].map(([, name]) => name),
  );
  // An empty text is contained in any string, so the cases without a fourth value only require
  // that the message has a second part.
  expect([asked.join(), say.mock.lastCall?.[1]]).toEqual([names, expect.stringContaining(left)]);
  // Only a failed request leaves a run incomplete. A question that got no usable answer doesn't.
  expect(again.completed).toBe(!left.includes('실패'));
});

// The suggestion would call CUSTOMER 고객, as the other entity is called already. Once it isn't
// chosen, CUSTOMER keeps its own name and the clash is gone.
test('a proposal is like the name of another entity until the user refuses it', () => {
  const step1 = { rows: rowsToRefine(buildModel({ 고객: [], CUSTOMER: [] })), isProjectScope: false };
  const names = [{ origin: step1.rows[1].origin, refinedName: '고객', reason: '' }];
  const rows = decidedNames({ step1, step3: { names, leftOut: [] } });
  const refused = rows.map((row) => ({ ...row, isChosen: false }));
  expect([rows, refused].map((decided) => clashingNames(decided).length)).toEqual([1, 0]);
});

test('a judgement and a suggestion wait while a run looks at another model', async () => {
  // Both models hold the same table, but the key of the model is part of a row's origin, so a
  // decision on one can't pass for one on the other.
  const [sales, stock] = ['sales', 'stock'].map((key) => buildModel({ 고객: [] }, [], { key }));
  const { steps } = defineRefinement(ENTITY_NAMES);
  const extract = async (model: ModelRecord, results: Partial<Refinement>) =>
    (await steps.step1.run?.(
      stepJob<Refinement, Refinement['step1']>(model, results).job,
    )) as Refinement['step1'];
  const refine = (results: Partial<Refinement>) =>
    refineNamesWithLlm(ENTITY_NAMES, stepJob<Refinement, Refinement['step3']>(sales, results).job);

  const found = await extract(sales, {});
  // Turns the verdict round, so the result differs from what the scoring alone would give.
  const judge = (row: NameRow) => ({ ...row, isValid: !row.isValid });
  const step1 = { ...found, rows: noteCorrections(found.rows, found.rows.map(judge)) };
  const [{ origin }] = step1.rows;
  // The origin is left out as well, so no request is needed and the test can do without a scripted
  // gateway.
  const step3 = { names: [{ origin, refinedName: '거래처', reason: '' }], leftOut: [origin] };
  const other = await extract(stock, { step1 });
  // This run sees only rows of the other model; the suggestion must pass through it untouched.
  const kept = await refine({ step1: other, step3 });
  // The judgement is no longer among the rows of the last step, only in what it has set aside.
  const back = await extract(sales, { step1: other });
  expect(back.rows).toMatchObject([{ isValid: !found.rows[0].isValid }]);
  // The rule must leave the name open, for one that settles it would replace the suggestion.
  const step2 = { names: [{ origin, refinedName: '고객', reasons: [], needsLLM: true }] };
  expect((await refine({ step1: back, step2, step3: kept })).names).toEqual(step3.names);
});

test('a name of his own is chosen, also when the next run proposes none, until the user leaves it out', () => {
  const model = buildModel({ CUSTOMER: [] });
  const step1 = { rows: rowsToRefine(model), isProjectScope: false };
  const [{ origin }] = step1.rows;
  const step3 = { names: [{ origin, refinedName: '고객', reason: '' }], leftOut: [] };
  // Lays an edit over the rows and notes what differs, so that later runs can tell a decision of
  // the user from a mere proposal.
  const change = (rows: DecidedName[], edit: (row: DecidedName) => DecidedName) => ({
    rows: noteCorrections(rows, rows.map(edit)),
  });
  const choose = (isChosen: boolean) => (row: DecidedName) => ({ ...row, isChosen });
  const rename = (row: DecidedName) => withName(row, '거래처');

  let results: Partial<Refinement> = { step1, step3 };
  // Each call builds on the review left by the one before, so the order of the calls is part of
  // what is tested.
  const isChosenAfter = (edit: (row: DecidedName) => DecidedName) => {
    results = { ...results, step4: change(decidedNames(results), edit) };
    return decidedNames(results)[0].isChosen;
  };
  // Giving a name of his own chooses the row again, although it had been left out just before.
  expect([isChosenAfter(choose(false)), isChosenAfter(rename)]).toEqual([false, true]);
  // Without the suggestion nothing is proposed for the row, and only the noted correction keeps
  // 거래처.
  results = { ...results, step3: undefined };
  expect(decidedNames(results)).toMatchObject([{ finalName: '거래처', isChosen: true }]);
  // It waits while a run looks at other models.
  const others = { ...results, step1: { ...step1, rows: [] } };
  // Holds only what decideNames reads from a job; the cast covers the rest.
  const job = { results: others, modelKey: 'other', say: () => {} } as unknown as StepJob<Refinement>;
  expect(decidedNames({ ...results, step4: decideNames(ENTITY_NAMES, job) })[0].finalName).toBe('거래처');
  // Leaving the row out expressly wins over the name of his own, since it is the later decision.
  expect(isChosenAfter(choose(false))).toBe(false);
});

// Each entry reads as the model under whose key the review is kept and the name given there, in
// order of time. Every review is about the same entity of stock. When the last word is 고객, which
// was the suggestion at the time, he has no name of his own any more, and the later suggestion 손님
// counts. An older 거래처 in the other review must not come back.
test.each([
  ['stock 거래처', '거래처', true],
  ['stock 거래처, shop 거래처, stock 고객', '손님', false],
  ['stock 거래처, shop 거래처, shop 고객', '손님', false],
])('his last word on a name counts, in whose review he said it: %s', (said, name, isTold) => {
  const model = buildModel({ CUSTOMER: [] }, [], { key: 'stock' });
  const step1 = { rows: rowsToRefine(model), isProjectScope: true };
  const suggest = (refinedName: string) => ({
    step1,
    step3: { names: [{ origin: step1.rows[0].origin, refinedName, reason: '' }], leftOut: [] },
  });
  const reviews: Record<string, Refinement['step4']> = {};
  for (const [time, words] of said.split(', ').entries()) {
    const [of, given] = words.split(' ');
    const rows = decidedNames({ ...suggest('고객'), step4: reviews[of] });
    // The position serves as the time of the decision, so the latest one can be told without a
    // clock.
    const named = rows.map((row) => ({ ...withName(row, given), decidedAt: String(time) }));
    reviews[of] = { rows: noteCorrections(rows, named) };
  }
  const place = { workflow: ENTITY_NAMES.records, modelKey: 'stock' };
  // The review of stock is put into the store, while that of shop is handed over with the job.
  // That way both sources of decisions take part.
  store.dispatch(workflowActions.storeStep({ ...place, step: 'step4', result: reviews.stock }));
  const say = vi.fn();
  const results = { ...suggest('손님'), step4: reviews.shop };
  decideNames(ENTITY_NAMES, { results, modelKey: 'shop', say } as unknown as StepJob<Refinement>);
  // The run belongs to shop, but the name is kept under stock, the model that the entity is in.
  const written = store.getState().base.daExtension.entityRefineResult.stock;
  expect(written?.names).toMatchObject([{ refinedName: name }]);
  // The notice appears only where a name given by hand elsewhere changes the outcome. In the first
  // case the suggestion 손님 gives way to 거래처, which makes one.
  expect(say).toHaveBeenCalledWith(expect.any(String), isTold ? expect.stringContaining('1개') : undefined);
});

// URL scores 20 as an attribute name: only its length fits. It is accepted in the first case
// because the review holds it as given by hand. In the second the diagram has URL where the
// refinement had put 홈페이지, so the marks on the attribute show that it was typed.
test.each([
  ['in the review', 'URL'],
  ['in the diagram', '홈페이지'],
])('a name of his own that he gave %s needs no better one', async (_where, given) => {
  const model = buildModel({ 고객: [':HOME_PAGE'] }, [], { key: 'stock' });
  const rows = decidedNames({ step1: { rows: rowsToRefine(model, ATTRIBUTE_NAMES), isProjectScope: false } });
  const step4 = { rows: noteCorrections(rows, [withName(rows[0], given)]) };
  const place = { workflow: ATTRIBUTE_NAMES.records, modelKey: 'stock' };
  store.dispatch(workflowActions.storeStep({ ...place, step: 'step4', result: step4 }));
  // The column has no logical name, so its id ends with the dot. Applying the name leaves the
  // marks by which a later change can be recognised.
  const named = applyRefinedNames(model, [refined('고객.', given)]).model;
  const attrs = named.attrs.map((group) => ({
    ...group,
    items: group.items.map((item) => ({ ...item, text: 'URL' })),
  }));
  const { run } = defineRefinement(ATTRIBUTE_NAMES).steps.step1;
  const found = await run?.(stepJob<Refinement, Refinement['step1']>({ ...named, attrs }, { step4 }).job);
  expect(found?.rows).toMatchObject([{ name: 'URL', isValid: true, isTarget: false }]);
});

/**
 * A # marks a key column, and what follows a colon is the physical name. 고객 has a column without a
 * logical name and :PRDT is a table without one, so empty first names are covered as well.
 */
const shop = () =>
  buildNamed({ 고객: ['#고객번호', '이름', ':CUST_GRD'], 주문: ['#번호'], ':PRDT': ['#:PRDT_NO'] }, [
    ['고객', '주문', 'NR'],
  ]);
/**
 * An id with a dot means an attribute, and one without means an entity. For :PRDT the part from
 * the colon on is cut off, which leaves an empty original name.
 */
const refined = (id: string, refinedName: string): RefinedName => {
  const [entityId, name] = id.split('.');
  const about = { entityId, entityName: entityId, physicalName: '', refinedName };
  return name === undefined
    ? { ...about, originalName: entityId.replace(/:.*/, '') }
    : { ...about, attrId: id, originalName: name };
};
/**
 * Rows are looked up by the id of their entity, which stays the same when the entity is renamed.
 */
const namesIn = (model: ModelRecord) => [
  ...model.nodes.map(({ data }) => data.entityName),
  ...rowsOf(model, '고객'),
  ...rowsOf(model, '주문'),
  ...rowsOf(model, ':PRDT'),
];

test('refined names can be applied again and again, and the first ones come back', () => {
  const model = shop();
  const names = [
    ...[refined('고객', '회원'), refined('고객.고객번호', '회원번호')],
    ...[refined(':PRDT', '상품'), refined('고객.', '고객등급')],
    refined(':PRDT.', '상품번호'),
  ];
  const first = applyRefinedNames(model, names);
  expect(first).toMatchObject({ entityCount: 2, attributeCount: 3, refused: [] });
  // The inherited key in 주문 keeps the name 고객번호 although the key it comes from is now 회원번호.
  expect(namesIn(first.model).join()).toBe(
    '회원,주문,상품,#회원번호,이름,고객등급,#번호,*고객번호,#상품번호',
  );
  // Every name stands already, so nothing is left to rename and the very same model object comes
  // back.
  expect(applyRefinedNames(first.model, names).model).toBe(first.model);
  // These still give 고객번호 and an empty text as original names, although the columns are called
  // otherwise by now. They go through because the names in the model are those that the refinement
  // gave.
  const better = [refined('고객.고객번호', '회원식별번호'), refined('고객.', '회원등급')];
  const second = applyRefinedNames(first.model, better).model;
  expect(rowsOf(second, '고객')).toEqual(['#회원식별번호', '이름', '회원등급']);
  expect(faultsOf(second)).toEqual([]);
  // What comes back from a workbook has no empty texts.
  const reopened = JSON.parse(JSON.stringify(second), (_, value) => (value === '' ? undefined : value));
  const restored = restoreRefinedNames(second).model;
  expect([namesIn(restored), faultsOf(restored)]).toEqual([namesIn(model), []]);
  // Two entities and three attributes are refined. The second round replaces two of these names
  // and adds none, and the reopened model still counts five although its empty first names are
  // gone.
  expect([second, reopened, restored].map(countRefinedNames)).toEqual([5, 5, 0]);
});

test('a Latin name that gives way to a Korean one goes on naming the table or column', () => {
  const model = buildNamed({ QUOTA: ['#QUOTA_NO', 'order no'], 주문: ['#번호'] }, [['QUOTA', '주문', 'NR']]);
  // Reads the physical names of all entities, but only the columns of the first one.
  const namesOf = ({ nodes, attrs }: Pick<ModelRecord, 'nodes' | 'attrs'>) =>
    [...nodes.map(({ data }) => data), ...attrs[0].items].map(({ physicalName }) => physicalName);
  const refinedModel = applyRefinedNames(model, [
    refined('QUOTA', '쿼터'),
    refined('QUOTA.QUOTA_NO', '쿼터번호'),
    refined('QUOTA.order no', '주문번호'),
    refined('주문', 'ORDER'),
  ]).model;
  // order no becomes order_no, since a physical name has no spaces here. 주문 gets no physical name,
  // although its new logical name is Latin.
  expect([namesOf(refinedModel), faultsOf(refinedModel)]).toEqual([
    ['QUOTA', '', 'QUOTA_NO', 'order_no'],
    [],
  ]);
  // Renaming an entity directly keeps the Latin name in the same way, so this doesn't depend on
  // the refinement.
  const { nodes } = renameEntities(model.nodes, new Map([['QUOTA', '쿼터']]));
  expect(namesOf({ ...model, nodes }).slice(0, 2)).toEqual(['QUOTA', '']);
  // Taken back, the refinement leaves none, nor was any table ever called ORDER.
  const restored = restoreRefinedNames(refinedModel).model;
  // A physical name that came with the refinement is marked as such and goes with it, as long as
  // it still has the same value.
  expect([namesOf(restored), faultsOf(restored)]).toEqual([namesOf(model), []]);
});

test('what can not be named is told, and a name typed since stays', () => {
  // The names are given in one go, so 고객번호 can become 이름 while the old 이름 becomes 성명. The nameless
  // column then finds 성명 taken and is refused.
  const { model, refused } = applyRefinedNames(shop(), [
    refined('고객', '주문'),
    refined('고객.고객번호', '이름'),
    refined('상품.없음', '상품명'),
    refined('고객.이름', '성명'),
    { ...refined('고객.', '성명'), physicalName: 'CUST_GRD' },
  ]);
  // Refusals of entities come first, those of attributes after them. A column without a logical
  // name is called by its physical one, here CUST_GRD.
  expect(refused).toEqual([
    "고객: '주문' 엔터티가 이미 있습니다.",
    "고객.CUST_GRD: '성명' 속성이 이미 있습니다.",
    '상품.없음: 엔터티를 찾을 수 없습니다.',
  ]);
  // Changes the text but not the marks of the refinement, just what remains when the user types
  // over a refined name.
  const typeName = (text: string): ModelRecord => ({
    ...model,
    attrs: model.attrs.map((group) => ({
      ...group,
      items: group.items.map((item) => (item.text === '성명' ? { ...item, text } : item)),
    })),
  });
  const typed = typeName('고객성명');
  // The key gets its first name back, the typed name stays, and the column that was refused
  // earlier is still without one.
  expect(rowsOf(restoreRefinedNames(typed).model, '고객')).toEqual(['#고객번호', '고객성명', '']);
  expect(applyRefinedNames(typed, [refined('고객.이름', '이름명')])).toMatchObject({
    model: typed,
    refused: ["고객.이름: 정제한 뒤 '고객성명'으로 고친 이름이라 그대로 둡니다."],
  });
  // So does the former name, until the refinement has a better one than the one that he took back.
  const back = typeName('이름');
  // 이름 equals the original name, but it stands where the refinement had put 성명. Offering that same
  // name again would undo what the user took back.
  expect(applyRefinedNames(back, [refined('고객.이름', '성명')])).toMatchObject({
    model: back,
    refused: ["고객.이름: 정제한 뒤 '이름'으로 고친 이름이라 그대로 둡니다."],
  });
  // Another name than the one taken back is welcome, since the column bears its original name
  // again.
  expect(applyRefinedNames(back, [refined('고객.이름', '고객명')])).toMatchObject({ attributeCount: 1 });
});
