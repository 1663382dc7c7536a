/*
 * Follows keys through small models while lines are drawn, moved, confirmed, restored or deleted,
 * and while identifiers are renamed, merged, emptied or demoted. An operation doesn't wait for the
 * user: it returns the next model together with the questions that are still open. A test then
 * hands a question, with the model that came with it, to the function that answers it, and
 * compares the rows of the entities as short texts such as "#고객ID". Where keys could lose their
 * source on the way, `faultsOf` checks the whole model too.
 */
import { expect, test } from 'vitest';
import { type AttrItem, marksOf } from '@/model/records/attributes';
import type { Connection } from '@/model/records/edges';
import type { ModelRecord } from '@/model/records/model';
import { inOneLine } from '@/model/records/names';
import { buildModel, lineOf, rowsOf, withName } from '../../../test/buildModel';
import { faultsOf } from '../../../test/checkModel';
import { changeAttributes } from './changeAttributes';
import { nodesOf } from './collectRecursively';
import { confirmRelationship, restoreRelationship } from './confirmRelationship';
import { connectEntities } from './createRelationship';
import { applyDemotion } from './demoteIdentifier';
import { answerPropagation, followIdentifierChange } from './followIdentifierChange';
import type { ConflictQuestion, FollowUp, PropagationQuestion } from './keyChange';
import { mergeAttributes } from './mergeAttributes';
import { reconnectRelationship } from './reconnectRelationship';
import { setIdentifying, setNullable } from './relationshipOptions';
import { getEdgeDeleteInfo, removeRelationship, removeRelationshipKeepAttrs } from './removeRelationship';
import { cancelAttributeConflicts, resolveAttributeConflicts } from './resolveAttributeConflicts';

/** A drag begins at the child and ends at the parent. */
const drag = (from: string, to: string, handles: Partial<Connection> = {}): Connection => ({
  source: to,
  target: from,
  sourceHandle: 'source_left4',
  targetHandle: 'target_right5',
  ...handles,
});

/**
 * "#" marks an identifier, and what follows the colon is the physical name. `rowsOf` doesn't show
 * that name, so tests about it look at the items or at the conflicts instead.
 */
const 고객 = ['#고객ID:CUST_ID', '이름'];
const 주문 = ['#주문번호', '메모'];
const 상세 = ['#순번', '수량'];

test('the entity where the drag ends is the parent; its identifiers come first in the child and go further down', () => {
  // 주문 has children of both kinds before the line is drawn, so its new identifier has to travel
  // on: through the solid line into the key of 상세, and through the dashed one into 이력 as a
  // mandatory attribute, written with "*".
  const model = buildModel({ 고객, 주문, 상세, 이력: ['일시'] }, [
    ['주문', '상세'],
    ['주문', '이력', 'NR'],
  ]);
  const { model: next, questions } = connectEntities(model, drag('주문', '고객'), 'IR');
  expect(questions).toEqual([]);
  expect(rowsOf(next, '주문')).toEqual(['#고객ID', '#주문번호', '메모']);
  expect(rowsOf(next, '상세')).toEqual(['#고객ID', '#주문번호', '#순번', '수량']);
  // Below the dashed line the new key stands last, behind 주문번호, whereas in 주문 and 상세 it comes
  // before the identifiers that were there.
  expect(rowsOf(next, '이력')).toEqual(['일시', '*주문번호', '*고객ID']);
  expect(next.attrs[1].items[0]).toMatchObject({ physicalName: 'CUST_ID', isWithEdge: true });
  // `toBe` asks for the very same object: the attributes of an entity that a change doesn't touch
  // are not to be copied.
  expect(next.attrs[0]).toBe(model.attrs[0]);
});

// The empty row of a new entity gives way to the key, but a row with just a physical name holds
// something of the user's: it stays, and shows as an empty text. An identifier of the parent
// without a name brings no key, and a suggestion brings none at all.
test.each([
  { when: 'the child has only an empty row', child: [], expected: ['*고객ID'] },
  { when: 'an attribute of the child has only a physical name', child: [':AMT'], expected: ['', '*고객ID'] },
  { when: 'the parent has a new identifier without a name', 고객: ['#', ...고객], expected: ['*고객ID'] },
  { when: 'the line is a suggestion', child: ['메모'], isConfirmed: false, expected: ['메모'] },
])(
  'drawing a non-identifying line when $when',
  ({ 고객: parent = 고객, child = [], isConfirmed, expected }) => {
    const model = buildModel({ 고객: parent, 주문: child });
    // `isConfirmed` is undefined in all cases but the suggestion, and a line without it counts as
    // confirmed, since it brings its key.
    const { model: next } = connectEntities(model, { ...drag('주문', '고객'), isConfirmed }, 'NR');
    expect(rowsOf(next, '주문')).toEqual(expected);
    // The suggestion has to leave a line as well, though the rows of its child are unchanged.
    expect(next.edges).toHaveLength(1);
  },
);

// In the cycle, 고객 is already the parent of 주문 by a solid line, and the drag from 고객 to 주문 would
// make 주문 the parent of 고객. The last request is an identifying line of an entity to itself too,
// yet it gives the warning and no message, so the check of the handles comes first.
test.each([
  {
    what: 'an identifying line of an entity to itself',
    request: drag('고객', '고객'),
    message: '셀프 식별관계는 허용되지 않습니다',
  },
  { what: 'a cycle', request: drag('고객', '주문'), message: '순환 식별관계가 감지되었습니다' },
  {
    what: 'a normal parent of a logical entity',
    request: drag('[공통]', '고객'),
    message: "'[공통]' 은 논리 전용 엔터티이므로 일반 엔터티에서의 관계 타겟이 될 수 없습니다.",
  },
  {
    what: 'a line to the same spot',
    request: drag('고객', '고객', { sourceHandle: 'source_right5' }),
    warning: '유효하지 않은 엣지 연결: 동일 핸들',
  },
])('$what is refused and nothing is written', ({ request, message, warning }) => {
  const model = buildModel({ 고객, 주문, '[공통]': [] }, [['고객', '주문']]);
  // `toEqual` takes an undefined `warning` for a missing one, so one expectation serves both the
  // refusals that tell the user something and the one that only goes to the log.
  expect(connectEntities(model, request, 'IR')).toEqual({
    model,
    messages: message ? [message] : [],
    questions: [],
    warning,
  });
});

test('an entity that is its own parent gets copies of its identifiers under new names', () => {
  const { model } = connectEntities(buildModel({ 직원: ['#직원ID'] }), drag('직원', '직원'), 'NR');
  // 직원ID is taken by the identifier itself. The key needs a column of its own, or each row could
  // only refer to itself.
  expect(rowsOf(model, '직원')).toEqual(['#직원ID', '*직원ID_dup1']);
});

test.each([
  { merged: ['직원ID', '직원ID_dup1'], name: '직원ID_dup1' },
  { merged: ['직원ID_dup1', '직원ID'], name: '직원ID' },
])('an identifier merged with its own key, $merged, is a key no more', ({ merged, name }) => {
  const { model } = connectEntities(buildModel({ 직원: ['#직원ID'] }), drag('직원', '직원'), 'NR');
  const [sourceItem, targetItem] = merged.map((text) => model.attrs[0].items.find((it) => it.text === text)!);
  const info = { entityId: '직원', sourceItem, targetItem, oldValue: merged[0], newValue: merged[1] };
  const { model: next } = mergeAttributes(model, info);
  // The row that is left is called as the target of the merge and stays an identifier whichever
  // side was the key. Its empty `edgeId` says that no line carries it: an identifier can't be its
  // own key.
  expect([rowsOf(next, '직원'), next.attrs[0].items[0].edgeId]).toEqual([[`#${name}`], '']);
});

test('an identifier merged with its own key keeps the key that was made of that one', () => {
  // The name map makes 을 the key of 갑 and 병 the key of 을, so 을 is a key and an identifier at once.
  const model = buildModel({ 직원: ['#갑', '#을', '병'] }, [['직원', '직원', 'NR', { 갑: '을', 을: '병' }]]);
  // The second row is the source, so 을 is merged into 갑. That ends the key of 갑, while 병, the key
  // of 을, must go on as the key of the identifier that is left.
  const [targetItem, sourceItem] = model.attrs[0].items;
  const info = { entityId: '직원', sourceItem, targetItem, oldValue: '을', newValue: '갑' };
  const { model: next } = mergeAttributes(model, info);
  expect([rowsOf(next, '직원'), faultsOf(model), faultsOf(next)]).toEqual([['#갑', '*병'], [], []]);
});

// With "replace" the child's plain 고객ID becomes the key and thus an identifier, which 상세 then gets
// too. With "duplicate" it stays as it is, and a new key 고객ID_dup1 goes down in its place.
test.each([
  { answer: 'replace', expected: ['#주문번호', '#고객ID'], below: ['#주문번호', '#고객ID', '#순번'] },
  {
    answer: 'duplicate',
    expected: ['#고객ID_dup1', '#주문번호', '고객ID'],
    below: ['#고객ID_dup1', '#주문번호', '#순번'],
  },
  { answer: 'cancel', expected: ['#주문번호', '고객ID'], below: ['#주문번호', '#순번'] },
] as const)('a clash of names waits for the user, who answers $answer', ({ answer, expected, below }) => {
  const model = buildModel({ 고객, 주문: ['#주문번호', '고객ID'], 상세: ['#순번'] }, [['주문', '상세']]);
  const asked = connectEntities(model, drag('주문', '고객'), 'IR');
  expect(rowsOf(asked.model, '주문')).toEqual(['#주문번호', '고객ID']);
  const question = asked.questions[0] as ConflictQuestion;
  // Only the names clash: the attribute in 주문 is written without a physical name, while that of 고객
  // is CUST_ID.
  expect(question.conflicts).toMatchObject([
    { attributeName: '고객ID', isTextMatch: true, isPhysicalMatch: false },
  ]);
  const { model: next } =
    answer === 'cancel'
      ? cancelAttributeConflicts(asked.model, question)
      : resolveAttributeConflicts(asked.model, question, answer);
  expect(rowsOf(next, '주문')).toEqual(expected);
  expect(rowsOf(next, '상세')).toEqual(below);
  // The single line left after cancelling is the one from 주문 to 상세; the new one goes together with
  // its question.
  expect(next.edges).toHaveLength(answer === 'cancel' ? 1 : 2);
});

test('of two attributes with the clashing name, the identifier becomes the key', () => {
  const built = buildModel({ 고객: ['#번호'], 주문: ['비고', '#번호'], 상세: [] }, [['주문', '상세']]);
  // `withName` renames 비고 only after the model is built, so 주문 has two attributes called 번호, with
  // the plain one in front.
  const asked = connectEntities(withName(built, '주문.비고', '번호'), drag('주문', '고객'), 'IR');
  const { model } = resolveAttributeConflicts(asked.model, asked.questions[0] as ConflictQuestion, 'replace');
  // Taking the first match would turn the plain attribute into an identifier, and the row would
  // begin with "#".
  expect([rowsOf(model, '주문'), faultsOf(model)]).toEqual([['번호', '#번호'], []]);
});

test('a new identifier gets a key of its own where the line gave its name to another key', () => {
  // The key of 번호 is called 이름 in 주문, so that name is already taken when the parent's own 이름
  // becomes an identifier.
  const built = buildModel({ 고객: ['#번호', '이름'], 주문: [] }, [['고객', '주문', 'NR', { 번호: '이름' }]]);
  const [number, name] = built.attrs[0].items;
  const identifier: AttrItem = { ...name, symbol: '#', isIdentifier: true, isNotNull: true };
  const promoted = changeAttributes(built, '고객', [number, identifier]);
  // A promotion first yields a follow-up that names only the attribute. `followIdentifierChange`
  // makes the question about its keys out of it, looking at the model as it is when its turn
  // comes.
  const { questions } = followIdentifierChange(promoted.model, promoted.questions[0] as FollowUp);
  const question = questions[0] as PropagationQuestion;
  const { model } = answerPropagation(promoted.model, question, idsOf(question));
  // 이름 stays the key of 번호, and the new identifier gets 이름_dup1. Sharing the column would give one
  // key two sources.
  expect([rowsOf(model, '주문'), faultsOf(model)]).toEqual([['*이름', '*이름_dup1'], []]);
});

test("identifiers merged in an entity that is its parent's parent leave no key without a source", () => {
  // The two lines form a ring: 주문 has a key from 고객, and the dashed line leads its identifiers
  // back there. A merge in 주문 therefore affects the parent that its own key comes from.
  const built = buildModel({ 고객: ['#번호'], 주문: ['#번호', '#순번'] }, [
    ['고객', '주문'],
    ['주문', '고객', 'NR'],
  ]);
  const [sourceItem, targetItem] = built.attrs[1].items;
  const info = { entityId: '주문', sourceItem, targetItem, oldValue: '번호', newValue: '순번' };
  const { model } = mergeAttributes(built, info);
  // The model is checked before the merge as well, so that a fault found afterwards can only come
  // from the merge.
  expect([rowsOf(model, '주문'), faultsOf(built), faultsOf(model)]).toEqual([['#순번'], [], []]);
});

test('a key has no default, which no parent may have, and no look of its own, which nobody could take off', () => {
  const model = buildModel({ 고객, 주문 });
  // Both are put on the identifier before the line is drawn, so that a plain copy of the item
  // would show them in the key.
  Object.assign(model.attrs[0].items[0], {
    defaultValue: 'gen_random_uuid()',
    style: { strikethrough: true },
  });
  const { model: next } = connectEntities(model, drag('주문', '고객'), 'NR');
  const key = next.attrs[1].items.at(-1);
  expect([key?.text, key?.defaultValue, key?.style]).toEqual(['고객ID', undefined, undefined]);
});

test('an attribute of the same physical name clashes too, and keeps its own name when it becomes the key', () => {
  const model = buildModel({ 고객, 주문: ['회원:CUST_ID'] });
  const asked = connectEntities(model, drag('주문', '고객'), 'NR');
  const question = asked.questions[0] as ConflictQuestion;
  expect(question.conflicts).toMatchObject([{ isTextMatch: false, conflictPhysicalName: 'CUST_ID' }]);
  const { model: next } = resolveAttributeConflicts(asked.model, question, 'replace');
  expect(rowsOf(next, '주문')).toEqual(['회원']);
  // Parent and child now use different names for the same key, and the map on the line records
  // which one belongs to which: 고객ID above is 회원 below.
  expect(lineOf(next, '고객', '주문').data?.nameMaps).toEqual([{ 고객ID: '회원' }]);
});

test('confirming a suggestion and cancelling its clash gives the suggestion back', () => {
  const model = buildModel({ 고객, 주문: ['고객ID'] }, [['고객', '주문', 'UR']]);
  const asked = confirmRelationship(model, model.edges[0].id);
  // While the question is open, the line already counts as confirmed and has the marker of a
  // confirmed one.
  expect(lineOf(asked.model, '고객', '주문').data).toMatchObject({
    isConfirmed: true,
    markerEnd: '..ZeroOneOrMore',
  });
  // The whole model is compared: the line existed before the command, so cancelling must give it
  // its old data back from `before` instead of removing it as it would a new one.
  expect(cancelAttributeConflicts(asked.model, asked.questions[0] as ConflictQuestion).model).toEqual(model);
});

test('deleting a line takes back what it brought, under any name, and nothing the user made', () => {
  // 상세 has the key under the name 주문자ID and beside it a 고객ID that the user wrote. 배송 is joined by
  // a suggestion only, so its 고객ID is the user's too.
  const model = buildModel({ 고객, 주문, 상세: ['#순번', '고객ID'], 배송: ['고객ID'] }, [
    ['고객', '주문'],
    ['주문', '상세', 'IR', { 고객ID: '주문자ID' }],
    ['주문', '배송', 'UR'],
  ]);
  const line = lineOf(model, '고객', '주문');
  expect(getEdgeDeleteInfo(model, line).affectedAttributes).toMatchObject([
    { text: '고객ID', isIdentifier: true },
    { text: '주문자ID', isIdentifier: true, entityName: '상세' },
  ]);
  const { model: next } = removeRelationship(model, line.id);
  expect(rowsOf(next, '주문')).toEqual(['#주문번호', '메모']);
  // Going by the name alone would remove the 고객ID of the user here and leave 주문자ID without a
  // source.
  expect(rowsOf(next, '상세')).toEqual(['#주문번호', '#순번', '고객ID']);
  // The line further down must no longer name the key that it has ceased to carry.
  expect(lineOf(next, '주문', '상세').data?.label).toBe('주문번호');
  expect(next.attrs[3]).toBe(model.attrs[3]);
  const kept = removeRelationshipKeepAttrs(model, line.id).model;
  expect(rowsOf(kept, '주문')).toEqual(rowsOf(model, '주문'));
  // The row stays as it was, but the empty `edgeId` makes it an attribute of 주문 itself.
  expect(kept.attrs[1].items[0].edgeId).toBe('');
});

test('a key that another line brings as well stays', () => {
  // 고객ID reaches 납품 on two ways, through 주문 and through 계약. Deleting the line to 주문 closes only
  // the first.
  const model = buildModel({ 고객, 주문, 계약: ['#계약번호'], 납품: [] }, [
    ['고객', '주문'],
    ['고객', '계약'],
    ['주문', '납품'],
    ['계약', '납품'],
  ]);
  const { model: next } = removeRelationship(model, lineOf(model, '고객', '주문').id);
  // Sorted, because the order in which the keys arrive is not what is tested.
  expect(rowsOf(next, '납품').toSorted()).toEqual(['#계약번호', '#고객ID', '#주문번호']);
});

test('deleting a line of a two-line arc dissolves the arc', () => {
  const model = buildModel({ 고객, 주문, 상세 }, [
    ['고객', '상세'],
    ['주문', '상세'],
  ]);
  const edgeIds = model.edges.map((line) => line.id);
  const arc = {
    id: 'g',
    edgeIds,
    targetEntityId: '상세',
    notation: 'BARKER',
    mergedAttributeName: '',
    createdAt: '',
  };
  const grouped = { ...model, exclusiveGroups: [{ ...arc, mergeAttributes: false }] };
  // An arc needs at least two lines to choose between, so the whole group goes and not just the id
  // of the deleted line.
  expect(removeRelationship(grouped, edgeIds[0]).model.exclusiveGroups).toEqual([]);
  // Pulling the line onto 주문 takes it away from 상세, where the arc stands, and leaves a single line
  // there, just as deleting it does.
  const moved = reconnectRelationship(grouped, edgeIds[0], {
    ...model.edges[0],
    target: '주문',
  } as Connection);
  expect(moved.model.exclusiveGroups).toEqual([]);
});

test.each([
  {
    moved: 'to another handle',
    to: { targetHandle: 'target_top1' },
    주문행: ['#고객ID', '#주문번호', '메모'],
    송장행: ['#송장번호', '비고'],
  },
  {
    moved: 'to another child',
    to: { target: '송장' },
    주문행: ['#주문번호', '메모'],
    송장행: ['#송장번호', '#고객ID', '비고'],
  },
  {
    moved: 'to another parent',
    to: { source: '거래처' },
    주문행: ['#주문번호', '#거래처ID', '메모'],
    송장행: ['#송장번호', '비고'],
  },
])('the keys follow a line moved $moved', ({ moved, to, 주문행, 송장행 }) => {
  const model = buildModel({ 고객, 거래처: ['#거래처ID'], 주문, 송장: ['#송장번호', '비고'] }, [
    ['고객', '주문'],
  ]);
  const old = model.edges[0];
  // `to` overrides one end of the old line and leaves the rest, so each case changes exactly one
  // thing.
  const { model: next } = reconnectRelationship(model, old.id, { ...old, ...to } as Connection);
  // After a change of parent, the new key stands behind 주문번호, not in front as after drawing a
  // line.
  expect(rowsOf(next, '주문')).toEqual(주문행);
  expect(rowsOf(next, '송장')).toEqual(송장행);
  expect(next.edges).toHaveLength(1);
  // A line that only changes its handle keeps its id; one with another parent or child gets a new
  // one.
  expect(next.edges[0].id === old.id).toBe(moved === 'to another handle');
});

test('a key is called after its new parent, whatever the one of the old parent was called', () => {
  // The identifiers of both parents are called 코드, so the name map of the old line would fit the
  // new parent as well and call its key 부서코드.
  const model = buildModel({ 부서: ['#코드'], 직급: ['#코드'], 직원: ['#사번'] }, [
    ['부서', '직원', 'NR', { 코드: '부서코드' }],
  ]);
  const to = { ...model.edges[0], source: '직급' } as Connection;
  const { model: next } = reconnectRelationship(model, model.edges[0].id, to);
  expect(rowsOf(next, '직원')).toEqual(['#사번', '*코드']);
});

test('a line follows the keys it carries, also those of older files that only name it', () => {
  const model = buildModel({ 고객, 주문 }, [['고객', '주문']]);
  const [key, ...others] = model.attrs[1].items;
  // `isWithEdge` is taken off here, so that only the `edgeId` of the key still tells that a line
  // carries it.
  const change = (before: ModelRecord, marks: Partial<AttrItem>) =>
    changeAttributes(before, '주문', [{ ...key, isWithEdge: false, ...marks }, ...others]).model;
  const optional = change(model, { symbol: 'o', isIdentifier: false, isNotNull: false });
  expect(optional.edges[0].data?.isIdenRel).toBe(false);
  // Without marks of its own, `key` goes in as it was at the start, an identifier, which makes the
  // line identifying again.
  expect(change(optional, {}).edges[0].data?.isIdenRel).toBe(true);
});

test('moving a suggestion carries no keys', () => {
  const model = buildModel({ 고객, 주문, 상세 }, [['고객', '주문', 'UR']]);
  const to = { ...model.edges[0], target: '상세' } as Connection;
  // The same object comes back: a suggestion has brought nothing, so there is nothing to take from
  // one child or to give to the other.
  expect(reconnectRelationship(model, model.edges[0].id, to).model.attrs).toBe(model.attrs);
});

test('restoring a line gives its keys the names they had', () => {
  const model = buildModel({ 고객, 주문 }, [['고객', '주문', 'NR', { 고객ID: '주문자' }]]);
  // The key is taken out of the rows by hand while the line stays. Only its name map still knows
  // that 고객ID was called 주문자.
  const attrs = model.attrs.map((group) => ({
    ...group,
    items: group.items.filter((item) => item.text !== '주문자'),
  }));
  const { model: next } = restoreRelationship({ ...model, attrs }, model.edges[0].id);
  expect(rowsOf(next, '주문')).toEqual(['#주문번호', '메모', '*주문자']);
});

test('a renamed identifier is followed by the ticked keys; cancelling gives it its old name back', () => {
  const built = buildModel({ 고객: ['#고객번호'], 주문, 상세 }, [
    ['고객', '주문'],
    ['주문', '상세'],
  ]);
  const { model, questions } = changeAttributes(built, '고객', [
    { ...built.attrs[0].items[0], text: '회원번호' },
  ]);
  // The identifier has its new name at once and the keys still have the old one, yet this is no
  // fault: the model must hold together however long the answer takes.
  expect(faultsOf(model), 'before the answer').toEqual([]);
  const question = questions[0] as PropagationQuestion;
  const [inOrder] = question.changes[0].tree;
  expect([inOrder.entityName, inOrder.children[0].entityName]).toEqual(['주문', '상세']);

  // `null` stands for cancelling and undoes the rename itself. An empty list would be an answer in
  // which no key is ticked.
  expect(rowsOf(answerPropagation(model, question, null).model, '고객')).toEqual(['#고객번호']);
  const upper = answerPropagation(model, question, [inOrder.id]).model;
  expect(rowsOf(upper, '주문')[0]).toBe('#회원번호');
  // Only the key in 주문 was ticked, so 상세 keeps 고객번호. The line between them has to map 회원번호 to that
  // name, or the key below would lose its source.
  expect(lineOf(upper, '주문', '상세').data?.nameMaps).toContainEqual({ 회원번호: '고객번호' });
});

test('a description that only repeats the name says the new one, also in the keys that follow', () => {
  const built = buildModel({ 고객: ['#고객번호', '비고', '고객번호_dup1', '이름'], 주문: ['#순번'] }, [
    ['고객', '주문'],
  ]);
  // Each attribute gets the same description, but it repeats the name only of those called 고객번호.
  // The blank at its end must not hide that.
  for (const item of built.attrs.flatMap(({ items }) => items)) item.description = '고객번호 ';
  const [number, note, older, name] = built.attrs[0].items;
  // 비고 keeps the description, which never repeated its name. 고객번호_dup1 counts as 고객번호, so its
  // description becomes 옛번호. The last row gets a new description along with its new name, and what
  // the user has just written stays, though it is the old name.
  const wanted = [
    { ...number, text: '회원번호' },
    { ...note, text: '메모' },
    { ...older, text: '옛번호' },
    { ...name, text: '성명', description: '이름' },
  ];
  const { model, questions } = changeAttributes(built, '고객', wanted);
  const question = questions[0] as PropagationQuestion;
  const followed = answerPropagation(model, question, [question.changes[0].tree[0].id]).model;
  expect(followed.attrs.map(({ items }) => items.map(({ description }) => description))).toEqual([
    ['회원번호', '고객번호 ', '옛번호', '이름'],
    ['회원번호', '고객번호 '],
  ]);
});

// A description gives way only if the new name says as much. Leaving out blanks loses nothing, and
// a name that has the codes itself may replace it; 성별구분 alone would lose what M and F mean.
test.each([
  ['최종 수정 일시', '최종수정일시', '최종수정일시'],
  ['성별코드 (M:남 F:여)', '성별코드', '성별코드 (M:남 F:여)'],
  ['성별코드 (M:남 F:여)', '성별구분', '성별코드 (M:남 F:여)'],
  ['성별코드 (M:남 F:여)', '성별구분 (M:남 F:여)', '성별구분 (M:남 F:여)'],
  ['구분 1개인 2법인', '구분', '구분 1개인 2법인'],
  ['상태\n1 접수\n2 완료', '접수상태', '상태\n1 접수\n2 완료'],
])(
  'a column with the comment %j that gets the name %j has the description %j',
  (description, text, expected) => {
    const built = buildModel({ 고객: ['이름'] });
    // The item starts with its own comment as its name, so each case begins with a description
    // that only repeats the name.
    const item = { ...built.attrs[0].items[0], text: inOneLine(description), description };
    const model = { ...built, attrs: [{ entityId: '고객', items: [item] }] };
    expect(changeAttributes(model, '고객', [{ ...item, text }]).model.attrs[0].items[0].description).toBe(
      expected,
    );
  },
);

test('a key never takes the name of another attribute, or the keys below would lose their source', () => {
  const built = buildModel({ 고객: ['#고객번호'], 주문, 상세: [] }, [
    ['고객', '주문'],
    ['주문', '상세'],
  ]);
  const items = [{ ...built.attrs[0].items[0], text: '주문번호' }];
  const { model, questions } = changeAttributes(built, '고객', items);
  const question = questions[0] as PropagationQuestion;
  const { model: next } = answerPropagation(model, question, idsOf(question));
  // 주문 has its own 주문번호, so the key from 고객 becomes 주문번호_dup1 there. 상세 receives both identifiers
  // and must be able to tell them apart in the same way.
  expect(rowsOf(next, '상세')).toEqual(['#주문번호_dup1', '#주문번호']);
  expect(faultsOf(next)).toEqual([]);
});

/**
 * Ticks each key at each depth of the trees. The tests above can use it before it is declared,
 * because their bodies run only after the whole module has been read.
 */
const idsOf = ({ changes }: PropagationQuestion) =>
  nodesOf(changes.flatMap((change) => change.tree)).map((node) => node.id);

test.each([
  { names: ['을', '갑'], keys: ['#을', '#갑'] },
  { names: ['을', '병'], keys: ['#을', '#병'] },
])('identifiers renamed to $names together take all their keys along', ({ names, keys }) => {
  // In the first case the two names are swapped. Renamed one after the other, the key 갑 would find
  // 을 still taken by its neighbour and end up with a number; so both changes come in one question
  // and are carried out together.
  const model = buildModel({ 고객: ['#갑', '#을'], 주문: [], 상세: [] }, [
    ['고객', '주문'],
    ['주문', '상세'],
  ]);
  const items = model.attrs[0].items.map((item, i) => ({ ...item, text: names[i] }));
  const { model: renamed, questions } = changeAttributes(model, '고객', items);
  expect([questions.length, faultsOf(renamed)]).toEqual([1, []]);
  const question = questions[0] as PropagationQuestion;
  const { model: next } = answerPropagation(renamed, question, idsOf(question));
  expect([rowsOf(next, '주문'), rowsOf(next, '상세')]).toEqual([keys, keys]);
  expect(faultsOf(next)).toEqual([]);
});

test.each([
  { ticked: true, rows: ['#갑', '비고'] },
  { ticked: false, rows: ['#갑', '*을', '비고'] },
])('an emptied identifier asks about its keys; one that is ticked: $ticked', ({ ticked, rows }) => {
  const model = buildModel({ 고객: ['#갑', '#을'], 주문: ['비고'] }, [['고객', '주문']]);
  const [first, second] = model.attrs[0].items;
  // Clearing the name of an identifier counts as taking it away, so the question is about removing
  // its keys.
  const { model: emptied, questions } = changeAttributes(model, '고객', [first, { ...second, text: '' }]);
  const question = questions[0] as PropagationQuestion;
  const { model: next } = answerPropagation(emptied, question, ticked ? idsOf(question) : []);
  // A key that isn't ticked stays in 주문 but turns from "#" to "*": with no identifier above it, it
  // is an ordinary attribute.
  expect([rowsOf(next, '주문'), faultsOf(next)]).toEqual([rows, []]);
});

test('a line that stops being identifying asks about every key it had passed further down', () => {
  const model = buildModel({ 고객: ['#법인', '#번호'], 주문, 상세 }, [
    ['고객', '주문'],
    ['주문', '상세'],
  ]);
  const { model: next, questions } = setIdentifying(model, lineOf(model, '고객', '주문').id, false);
  expect(rowsOf(next, '주문')).toEqual(['*법인', '*번호', '#주문번호', '메모']);
  // Each former identifier of 주문 gets a follow-up of its own, because 상세 has a copy of both.
  // Asking about the first alone would leave 번호 in the key below without a word.
  expect(questions).toMatchObject([
    { itemIds: ['주문.법인'], isIdentifier: false },
    { itemIds: ['주문.번호'], isIdentifier: false },
  ]);
});

// The limit lies between the two cases: 1000 copies are all deleted, while with 1001 the work
// stops with a message and the last child still has its key.
test.each([
  { copies: 1000, rows: ['메모'], warnings: 0 },
  { copies: 1001, rows: ['메모', '*번호'], warnings: 1 },
])('deleting $copies copies of a key leaves no key without its identifier', ({ copies, rows, warnings }) => {
  const children = Array.from({ length: copies }, (_, i) => `하위${i}`);
  const entities = Object.fromEntries(children.map((name) => [name, ['메모']]));
  const model = buildModel(
    { 고객: ['#번호'], ...entities },
    children.map((name) => ['고객', name, 'NR']),
  );
  const { model: next, messages } = applyDemotion(model, '고객', '고객.번호', 'delete');
  expect(messages.filter((text) => text.includes('처리를 중단했습니다'))).toHaveLength(warnings);
  // The last child shows whether the deletion got to the end; with 1001 copies it is the one
  // beyond the limit.
  expect(rowsOf(next, children[copies - 1])).toEqual(rows);
  // This holds after the early stop as well: the copies that are left must still have an
  // identifier to come from.
  expect(faultsOf(next)).toEqual([]);
});

test('the key of a line that may stay empty is optional in symbol and flag', () => {
  const model = buildModel({ 고객, 주문 }, [['고객', '주문', 'NR']]);
  const { model: next } = setNullable(model, model.edges[0].id, true);
  // Symbol and flag are stored separately and must agree, or the row would be shown as optional
  // and still be treated as mandatory.
  expect(next.attrs[1].items.at(-1)).toMatchObject({ text: '고객ID', symbol: 'o', isNotNull: false });
  expect(next.edges[0].data).toMatchObject({ nullCheck: true, markerStart: '_ZeroOrOne' });
});

test('an optional line is no longer drawn as one when it becomes identifying', () => {
  const model = buildModel({ 고객, 주문 }, [['고객', '주문', 'NR']]);
  const { id } = model.edges[0];
  // The order matters: the line is optional first and becomes identifying afterwards. Part of a
  // key can't stay empty, so the marker at the parent has to go back from `_ZeroOrOne` to
  // `_OnlyOne`.
  const { model: next } = setIdentifying(setNullable(model, id, true).model, id, true);
  expect(next.edges[0].data).toMatchObject({ isIdenRel: true, markerStart: '_OnlyOne' });
});

test('a line drawn before its child was logical only does not become identifying, with the reason', () => {
  const model = buildModel({ 고객, '[공통]': [] }, [['고객', '[공통]', 'NR']]);
  const { model: next, messages } = setIdentifying(model, model.edges[0].id, true);
  // A refusal returns the model it was given, not an equal copy.
  expect(next).toBe(model);
  expect(messages[0]).toContain("'[공통]' 은 논리 전용 엔터티이므로");
  const [{ entityId, items }] = model.attrs.slice(-1);
  // Marking the keys themselves is the other way to make a line identifying, as a line follows the
  // keys that it carries. For a child that is logical only, this way has to be closed too.
  const marked = items.map((item) => ({ ...item, ...marksOf('#') }));
  expect(changeAttributes(model, entityId, marked).model.edges[0].data?.isIdenRel).toBe(false);
});
