/*
 * Checks when a parent's identifier and a child's attribute count as one column, and what follows
 * from that verdict for the keys of the child. The first tests ask the rules directly; the later
 * ones draw a line, answer the question it raises and compare the rows of the child. Most models
 * are written as short rows, where '#' marks a key, and lines then bring further keys into them.
 * Where names tell nothing, the outcome depends on whether both attributes lead back to the same
 * identifier.
 */
import { expect, test } from 'vitest';
import { type AttrItem, marksOf } from '@/model/records/attributes';
import type { RelType } from '@/model/records/edges';
import type { ModelRecord } from '@/model/records/model';
import { buildModel, type Relation, rowsOf } from '../../../test/buildModel';
import { faultsOf } from '../../../test/checkModel';
import { changeAttributes } from './changeAttributes';
import { nodesOf } from './collectRecursively';
import { connectEntities } from './createRelationship';
import { answerPropagation, followIdentifierChange } from './followIdentifierChange';
import { isOwnAtStake } from './keepBoth';
import type { ConflictQuestion, FollowUp, PropagationQuestion } from './keyChange';
import { ModelDraft } from './modelDraft';
import { isOneColumn } from './oneColumn';
import { removeRelationshipKeepAttrs } from './removeRelationship';
import { resolveAttributeConflicts } from './resolveAttributeConflicts';

/** 회의 and 회원 have the code of their country, 회의 and 참석 one of their own. */
const COUNTRY: [Record<string, string[]>, Relation[]] = [
  { 국가: ['#코드'], 회원: ['#회원번호'], 지부: ['#지부번호'], 회의: ['#코드'], 참석: ['#순번'] },
  [
    ['국가', '회원'],
    ['국가', '지부'],
    ['지부', '회의', 'IR', { 코드: '국가코드' }],
    ['회원', '참석'],
  ],
];

// Cases without a model of their own use COUNTRY. There 참석.코드 leads back over 회원 to 국가.코드, and
// 지부.코드 leads there directly, so they are one. 회의.코드 leads back to nothing but itself, so it
// shares no origin with 참석.코드. Column names are compared first: CO and CORP differ even though
// both attributes are called 회사번호.
test.each<[what: string, isOne: boolean, one: string, other: string, typeof COUNTRY?]>([
  ['a telling name', true, '갑.회사번호', '을.회사번호', [{ 갑: ['#회사번호'], 을: ['#회사번호'] }, []]],
  ['a telling column', true, '갑.ID', '을.ID', [{ 갑: ['#ID:CUST_ID'], 을: ['#ID:cust_id'] }, []]],
  [
    'another column',
    false,
    '갑.회사번호',
    '을.회사번호',
    [{ 갑: ['#회사번호:CO'], 을: ['#회사번호:CORP'] }, []],
  ],
  ['a bare name', false, '갑.번호', '을.번호', [{ 갑: ['#번호:no'], 을: ['#번호:no'] }, []]],
  [
    'a bare name with a number',
    false,
    '갑.id_dup1',
    '을.id_dup1',
    [{ 갑: ['#id_dup1'], 을: ['#id_dup1'] }, []],
  ],
  ['a bare name passed on by two lines and by one', true, '참석.코드', '지부.코드'],
  ['a bare name from another table', false, '참석.코드', '회의.코드'],
])('%s makes one column: %s', (_what, isOne, one, other, [entities, relations] = COUNTRY) => {
  const model = buildModel(entities, relations);
  const [a, b] = [one, other].map((id) => {
    const entityId = id.split('.')[0];
    const item = model.attrs.flatMap(({ items }) => items).find((each) => each.id === id);
    // A mistyped id must stop the test here, or the rules would be asked about an attribute that
    // doesn't exist.
    if (!item) throw new Error(id);
    return { entityId, item };
  });
  const draft = new ModelDraft(model);
  // The rule looks at its two sides differently when it follows lines back, so each pair is asked
  // in both orders.
  expect([isOneColumn(draft, a, b), isOneColumn(draft, b, a)]).toEqual([isOne, isOne]);
});

// The key to be merged is 고유번호, typed in 주문 itself, or 번호, which the line from 회원 has brought. The
// column names no and member_no differ in both cases, so only the origin of the key decides.
test.each<[what: string, isAtStake: boolean, rows: string[], relations: Relation[], renamed: string]>([
  ['the key of a table', true, ['#고유번호:no', '회원번호:member_no'], [], '고유번호'],
  ['the key that a line has made', false, ['#주문', '회원번호:member_no'], [['회원', '주문', 'NR']], '번호'],
])(
  'merging %s with a column of another name loses something: %s',
  (_what, isAtStake, rows, relations, renamed) => {
    const model = buildModel({ 회원: ['#번호:no'], 주문: rows }, relations);
    const itemOf = (name: string) => model.attrs[1].items.find(({ text }) => text === name) as AttrItem;
    const names = { oldValue: renamed, newValue: '회원번호' };
    const info = { entityId: '주문', sourceItem: itemOf(renamed), targetItem: itemOf('회원번호'), ...names };
    expect(isOwnAtStake(info)).toBe(isAtStake);
  },
);

/**
 * Leaves the questions that the new line raises unanswered, so that a test can look at them or
 * choose the answer. The handles are fixed because these tests compare keys, not where a line is
 * attached.
 */
const draw = (model: ModelRecord, parent: string, child: string, kind: RelType) =>
  connectEntities(
    model,
    { source: parent, target: child, sourceHandle: 'source_left4', targetHandle: 'target_right5' },
    kind,
  );

// Each flag belongs to one conflict, in the order of the parent's keys: for 회사 and 번호, [false,
// true] means that the company is shared while the number is another one. The same pair of names
// can go either way: 번호 is another key when it is all that 을 has, but not when 순번 stands beside
// it.
test.each<[RelType, what: string, Record<string, string[]>, Relation[], isDifferent: boolean[]]>([
  ['IR', "the child's only own key", { 갑: ['#번호'], 을: ['#번호'] }, [], [true]],
  ['IR', 'one of two, typed to name the parent', { 갑: ['#번호'], 을: ['#번호', '#순번'] }, [], [false]],
  ['NR', 'a key below a dashed line', { 갑: ['#주문', '#순번'], 을: ['#반품', '#순번'] }, [], [true]],
  [
    'IR',
    'the own one beside a company',
    { 갑: ['#회사', '#번호'], 을: ['#회사', '#번호'] },
    [],
    [false, true],
  ],
  ['IR', "a subtype's key", { 갑: ['#고객번호'], 을: ['#고객번호'] }, [], [false]],
  ['IR', 'the last key of a joining table', { 갑: ['#film_id'], 을: ['#film_id'] }, [], [false]],
  ['NR', 'a key from elsewhere', { 갑: ['#번호'], 을: [], 병: ['#번호'] }, [['병', '을']], [true]],
  ['NR', 'a key of the same parent', { 갑: ['#공항'], 을: [] }, [['갑', '을', 'NR']], [true]],
  ['NR', 'what began in the child', { 갑: [], 을: ['#고객번호'] }, [['을', '갑']], [true]],
  [
    'NR',
    'a company beside another key',
    { 갑: ['#회사', '#번호'], 을: ['#회사', '#번호'] },
    [],
    [false, true],
  ],
])('%s: %s is known to be another one', (kind, _what, entities, relations, isDifferent) => {
  const { questions } = draw(buildModel(entities, relations), '갑', '을', kind);
  expect((questions[0] as ConflictQuestion).conflicts.map((conflict) => conflict.isDifferent)).toEqual(
    isDifferent,
  );
});

// After the first round 주문 has its own 번호 and the 번호_dup1 that the line made. Removing the line
// keeps both, and the second drawing must meet 번호_dup1, although 번호 is the closer match by name.
test("a line that is drawn again takes up the key that it left, and leaves its child's own alone", () => {
  const { model } = draw(buildModel({ 회원: ['#번호'], 주문: ['#번호'] }), '회원', '주문', 'IR');
  const [{ id }] = model.edges;
  const question: ConflictQuestion = { kind: 'conflict', lineId: id, conflicts: [] };
  const drawn = resolveAttributeConflicts(model, question, 'duplicate').model;
  const { questions } = draw(removeRelationshipKeepAttrs(drawn, id).model, '회원', '주문', 'IR');
  const [{ existingItem, isDifferent }] = (questions[0] as ConflictQuestion).conflicts;
  expect([existingItem.text, isDifferent]).toEqual(['번호_dup1', false]);
});

// In the second case 부서 passes on its own id and the id_dup1 it has from 회원. The id_dup1 of 직원
// leads back to 회원.id as well, so these two are one column. The own id of 부서 is new to 직원 and gets
// the next free number, id_dup2.
test.each<[what: string, Record<string, string[]>, Relation[], rows: string[]]>([
  [
    'its company',
    { 부서: ['#회사', '#번호'], 직원: ['#회사', '#번호'] },
    [],
    ['#회사', '#번호', '*번호_dup1'],
  ],
  [
    'its member, where all columns are called the same',
    { 회원: ['#id:id'], 부서: ['#id:id'], 직원: ['#id:id'] },
    [
      ['회원', '부서', 'IR', { id: 'id_dup1' }],
      ['회원', '직원', 'NR', { id: 'id_dup1' }],
    ],
    ['#id', '*id_dup1', '*id_dup2'],
  ],
])(
  'a key beside one that is known to be another keeps the column of %s',
  (_what, entities, relations, rows) => {
    const asked = draw(buildModel(entities, relations), '부서', '직원', 'NR');
    const { model: next } = resolveAttributeConflicts(
      asked.model,
      asked.questions[0] as ConflictQuestion,
      'duplicate',
    );
    expect([rowsOf(next, '직원'), faultsOf(next)]).toEqual([rows, []]);
  },
);

// A second line to 사원 may mean another member, so 사번 appears twice, but 회사 is there once for both
// lines.
test('two lines from one parent share the company that both pass on', () => {
  const built = buildModel({ 회사: ['#회사'], 사원: ['#사번'], 품의: ['#품의번호'] }, [
    ['회사', '사원'],
    ['사원', '품의', 'NR'],
  ]);
  const { model, questions } = draw(built, '사원', '품의', 'NR');
  const next = resolveAttributeConflicts(model, questions[0] as ConflictQuestion, 'duplicate').model;
  expect([rowsOf(next, '품의'), faultsOf(next)]).toEqual([['#품의번호', '*회사', '*사번', '*사번_dup1'], []]);
});

/** Makes the first attribute of an entity its key, and lets all keys below follow. */
function markKey(model: ModelRecord, entityId: string): ModelRecord {
  const [item] = model.attrs.find((group) => group.entityId === entityId)?.items ?? [];
  // The list handed over holds this attribute alone, so use the helper for entities that have no
  // other, as its callers here do.
  const { model: marked, questions } = changeAttributes(model, entityId, [{ ...item, ...marksOf('#') }]);
  const question = followIdentifierChange(marked, questions[0] as FollowUp)
    .questions[0] as PropagationQuestion;
  // Takes the nodes of all trees, so that no key below is left out of the answer.
  const ids = nodesOf(question.changes.flatMap(({ tree }) => tree)).map(({ id }) => id);
  return answerPropagation(marked, question, ids).model;
}

// A second line needs a 국가 of its own only where nothing else tells the two lines apart. If 회원
// passes on 국가 alone, there are 국가 and 국가_dup1; if it has the key 회원 too, that one is doubled as
// 손님 and 국가 is shared.
test.each<[what: string, Record<string, string[]>, Relation[], rows: string[]]>([
  [
    'is no key of another table that is called the same',
    { 국가: ['#코드'], 회원: ['#회원'], 모임: ['#코드'], 참석: [] },
    [
      ['회원', '참석'],
      ['모임', '참석'],
    ],
    ['#코드', '#코드_dup1', '#회원'],
  ],
  [
    'is a key of its own for each of two lines',
    { 국가: ['#국가'], 회원: [], 참석: [] },
    [
      ['회원', '참석'],
      ['회원', '참석'],
    ],
    ['#국가', '#국가_dup1'],
  ],
  [
    'is no key of its own rows for a tree',
    { 국가: ['#국가'], 회원: [], 참석: [] },
    [
      ['회원', '참석'],
      ['참석', '참석', 'NR'],
    ],
    ['#국가', '*국가_dup1'],
  ],
  [
    'is one column for two lines beside a key of their parent',
    { 국가: ['#국가'], 회원: ['#회원'], 참석: [] },
    [
      ['회원', '참석'],
      ['회원', '참석', 'IR', { 회원: '손님' }],
    ],
    ['#국가', '#손님', '#회원'],
  ],
])('what lines pass on %s, whether its line or its key came last', (_what, entities, relations, rows) => {
  const { model: drawn } = draw(buildModel(entities, relations), '국가', '회원', 'IR');
  // Cutting off the '#' turns the key 국가 into a plain attribute, so its line is there before it
  // has anything to pass on.
  const unmarked = { ...entities, 국가: entities.국가.map((row) => row.slice(1)) };
  const marked = markKey(buildModel(unmarked, [...relations, ['국가', '회원']]), '국가');
  for (const model of [drawn, marked]) {
    // The two ways may place keys in a different order, so the rows are sorted; '#' sorts before
    // '*'.
    expect([rowsOf(model, '참석').sort(), faultsOf(model)]).toEqual([rows, []]);
  }
});

// The tree already uses the name 회사 for the 직원 key of the upper row. The company that arrives
// through 부서 has to become 회사_dup1 instead of merging with it.
test('what lines pass on is not what a tree calls the key of its upper rows', () => {
  const model = buildModel({ 회사: ['#회사'], 부서: ['#부서'], 직원: ['#직원'] }, [
    ['부서', '직원'],
    ['직원', '직원', 'NR', { 직원: '회사', 부서: '상위부서' }],
  ]);
  const rows = rowsOf(draw(model, '회사', '부서', 'IR').model, '직원');
  expect(rows.filter((row) => row.includes('회사'))).toEqual(['#회사_dup1', '*회사']);
});

// 항공편 keeps its own 번호 and gets one more for each of its two lines. 관제탑 leads the key of 공항 back
// to 공항, where it means another row and therefore becomes 번호_dup1.
test('of lines that were there before the key, each gets its own, and none takes that of its child', () => {
  const built = buildModel({ 공항: ['번호'], 항공편: ['#번호'], 관제탑: [] }, [
    ['공항', '항공편', 'NR'],
    ['공항', '항공편', 'NR'],
    ['공항', '관제탑'],
    ['관제탑', '공항', 'NR'],
  ]);
  const next = markKey(built, '공항');
  expect([rowsOf(next, '항공편'), rowsOf(next, '공항'), faultsOf(next)]).toEqual([
    ['#번호', '*번호_dup1', '*번호_dup2'],
    ['#번호', '*번호_dup1'],
    [],
  ]);
});
