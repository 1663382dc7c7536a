/*
 * Tests the editing functions on small models in the real store. A typical test builds a model,
 * puts it on show, edits it, answers or cancels the question this opens, and compares rows, lines
 * and faults; undo then shows how much one step holds. Store, histories and questions outlive a
 * test, so they are cleared before each one. In row texts '#' marks an identifier and '*' a
 * mandatory attribute, and a key that comes over a line stands before the attributes an entity
 * already had, unless it joins one of them or the line is not identifying.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { historyManager } from '@/core/history/historyManager';
import { isSameWork } from '@/core/history/isSameWork';
import { newestStep, undo } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import type { ExclusiveGroup, ModelRecord } from '@/model/records/model';
import { type DiagramNode, isEntity } from '@/model/records/nodes';
import { nodesOf } from '@/model/relationships/collectRecursively';
import { applyDemotion } from '@/model/relationships/demoteIdentifier';
import { answerPropagation } from '@/model/relationships/followIdentifierChange';
import { isOwnAtStake, keepBoth } from '@/model/relationships/keepBoth';
import { mergeAttributes } from '@/model/relationships/mergeAttributes';
import { resolveAttributeConflicts } from '@/model/relationships/resolveAttributeConflicts';
import { buildModel, lineOf, rowsOf, withName } from '../../test/buildModel';
import { faultsOf } from '../../test/checkModel';
import {
  addAttributes,
  deleteAttribute,
  insertRow,
  pasteNames,
  renameAttribute,
  setSymbol,
  updateAttribute,
} from './attributes';
import { editModel, editOpenModel } from './editModel';
import { addEntities, addMemo, deleteNodes, moveEntity, updateEntity } from './entities';
import { releaseGroup, saveGroup } from './groups';
import { closeModels, copyModel, createModel, openModels, showModel, showModels } from './models';
import {
  answerQuestion,
  cancelQuestion,
  forgetQuestions,
  onceAnswered,
  openQuestion,
  type Question,
  rememberDemotion,
  withoutUnanswered,
} from './questions';
import { changeLine, confirmLine, connect, deleteLine, setIdentifying, unconfirmLine } from './relationships';

const show = (model: ModelRecord) => store.dispatch(commonActions.setModelInfo(model));

/**
 * Undo works on the model on show. The 100 ms let timers that it may set fire before the next look
 * at the model or the next undo.
 */
const takeBack = () => {
  undo();
  vi.advanceTimersByTime(100);
};

// Many tests share the model key 'keys', and histories are found by key, so steps left by one test
// would be counted in the next.
beforeEach(() => {
  vi.useFakeTimers();
  store.dispatch(commonActions.resetState());
  historyManager.histories.clear();
  forgetQuestions();
});

// Runs what is still waiting while the clock is fake, so that no callback reaches into the
// following test.
afterEach(() => {
  vi.runOnlyPendingTimers();
  vi.useRealTimers();
});

test('new entities come side by side into view, on free ground, with their attributes, in one step', () => {
  // At zoom 1 an offset of -5000 means that the view begins at 5000 in both directions. New boxes
  // placed near the origin would fail the bounds below.
  show(buildModel({}, [], { key: 'places', viewport: { x: -5000, y: -5000, zoom: 1 } }));
  const attributes = [{ text: '주문번호', isIdentifier: true }, { text: '비고' }];
  const first = addEntities([{ entityName: '주문', attributes }, { entityName: '배송' }]);
  const second = addEntities([{ entityName: '반품' }]);
  const memo = addMemo({ content: '참고' });
  if (!first.isDone || !second.isDone || !memo.isDone) throw new Error('refused');
  const places = [...first.entities, ...second.entities, memo.memo].map((node) => node.position);
  // Each box is compared with those before it, which covers every pair once. Two boxes are apart
  // when they differ by 180 across or by 100 down; one of the two is enough.
  for (const [i, { x, y }] of places.entries()) {
    expect([x > 4900 && x < 6300, y > 4900 && y < 5900]).toEqual([true, true]);
    for (const other of places.slice(0, i)) {
      expect(Math.abs(other.x - x) >= 180 || Math.abs(other.y - y) >= 100).toBe(true);
    }
  }
  expect(rowsOf(activeModel(), first.entities[0].id)).toEqual(['#주문번호', '*비고']);
  // The first undo takes the memo and the second '반품'. The two entities that were added in one
  // call are still there, and the third undo removes both together.
  takeBack();
  takeBack();
  expect(activeModel().nodes.filter(isEntity)).toHaveLength(2);
  takeBack();
  expect(activeModel().nodes).toEqual([]);
});

test('new entities stand in row and column with those in view, and beside them once the view is full', () => {
  show(buildModel({ 고객: ['#고객번호'] }, [], { key: 'rows' }));
  moveEntity('고객', { x: 137, y: 61 });
  for (let i = 1; i < 20; i++) addEntities([{ entityName: `표${i}` }]);
  // Positions become cell numbers, counted from the entity at (137, 61) in cells of 240 by 260. A
  // box 240 to the right gives '1 0', while one only 120 to the right gives '0.5 0' and fails the
  // pattern. All 20 must be whole, and the set shows that no cell is used twice.
  const places = activeModel().nodes.map(({ position: { x, y } }) => `${(x - 137) / 240} ${(y - 61) / 260}`);
  expect(places.filter((place) => /^-?\d+ -?\d+$/.test(place))).toHaveLength(20);
  expect(new Set(places).size).toBe(20);
});

test('a new entity stays in view where that is full, and hides as little as it can', () => {
  const full = buildModel(Object.fromEntries(Array.from({ length: 900 }, (_, i) => [`표${i}`, []])));
  // Thirty columns, 200 apart, and thirty rows, 220 apart, fill far more than the view.
  const nodes = full.nodes.map((node, i) => ({
    ...node,
    position: { x: (i % 30) * 200, y: Math.floor(i / 30) * 220 },
  }));
  // One box is missing near the corner of the view, but the gap is too narrow to count as free.
  const viewport = { x: -2400, y: -2200, zoom: 1 };
  // Box 313 stood in column 13 and row 10, thus at (2600, 2200), just inside a view that begins at
  // (2400, 2200). The new entity must land within 20 of that gap, where it covers the least.
  show({ ...full, key: 'full', viewport, nodes: nodes.filter(({ id }) => id !== '표313') });
  const answer = addEntities([{ entityName: '주문' }]);
  if (!answer.isDone) throw new Error('refused');
  const { x, y } = answer.entities[0].position;
  expect([Math.abs(x - 2600) <= 20, Math.abs(y - 2200) <= 20]).toEqual([true, true]);
});

test('a new entity stands within the area that fills the view, and beside what is there', () => {
  show(buildModel({ 고객: [] }, [], { key: 'area' }));
  moveEntity('고객', { x: 500, y: 300 });
  // The area lies under the whole view. If it counted as occupied ground, no place would be free;
  // instead the new entity goes one cell of 240 to the right of '고객', from 500 to 740.
  addMemo({ preset: 'area', position: { x: -50, y: -50 }, width: 1300, height: 900 });
  addEntities([{ entityName: '주문' }]);
  expect(activeModel().nodes.at(-1)?.position).toEqual({ x: 740, y: 300 });
});

test('an entity is moved, renamed and deleted; an unknown one gives the reason', () => {
  show(buildModel({ 고객: ['#고객번호'] }));
  moveEntity('고객', { x: 700, y: 10 });
  updateEntity('고객', { entityName: '[회원]' });
  // Square brackets around a logical name also mark the entity as logical only. The physical view
  // treats them differently, as a later test shows.
  expect(activeModel().nodes[0]).toMatchObject({
    position: { x: 700 },
    data: { entityName: '[회원]', logicalOnly: true },
  });
  expect(deleteNodes(['고객'])).toEqual({ isDone: true, isAsking: false });
  // The entity is gone by now; an unknown id is answered with a reason and not with an exception.
  expect(updateEntity('고객', { entityName: '고객' })).toMatchObject({
    reason: '엔터티를 찾을 수 없습니다.',
  });
});

test.each(['ORDERS', '[Order]'])(
  'a new table that the physical view calls %s bears no other name',
  (name) => {
    // Two ways lead to the same result: the first table gets its physical name on creation, the
    // second is created empty and then named letter by letter.
    show(buildModel({}, [], { key: 'tables' }));
    store.dispatch(commonActions.setDiagramMode('P'));
    addEntities([{ physicalName: name }, {}]);
    const { id } = activeModel().nodes[1];
    // Each keystroke sends the name so far: 'O', 'OR', 'ORD' and so on. The logical name has to
    // follow to the end; if it stopped after the first letter, it would stay 'O'.
    for (let length = 1; length <= name.length; length++)
      updateEntity(id, { physicalName: name.slice(0, length) }, 'visit');
    const named = { entityName: name, physicalName: name, logicalOnly: false };
    // Brackets typed in the physical view are part of the name, so '[Order]' does not make the
    // table logical only.
    expect(activeModel().nodes).toMatchObject([{ data: named }, { data: named }]);
  },
);

test('names keep no character that nobody can see, however they come', () => {
  show(buildModel({ 고객: ['#고객번호', '이름'] }));
  updateEntity('고객', { entityName: '회\u000b원' });
  renameAttribute('고객', '고객.이름', '회원\u0000명');
  pasteNames('고객', ['고객.고객번호'], ['회원\u001f번호']);
  addAttributes('고객', [{ text: '주\u0007소', physicalName: 'AD\u000bDR' }]);
  addEntities([{ entityName: '주\u000b문' }]);
  expect(activeModel().nodes.map(({ data }) => data.entityName)).toEqual(['회원', '주문']);
  expect(rowsOf(activeModel(), '고객')).toEqual(['#회원번호', '회원명', '*주소']);
  expect(activeModel().attrs[0].items[2].physicalName).toBe('ADDR');
});

test('"#" taken from a foreign key changes its line in the same step', () => {
  const model = buildModel({ 고객: ['#고객번호'], 주문: ['#주문번호'] }, [['고객', '주문']]);
  // The inherited key is first in '주문'. It is set to not nullable by hand before the model is
  // shown, so that the change to nullable below can be seen.
  Object.assign(model.attrs[1].items[0], { nullable: false });
  show(model);
  const before = activeModel();
  // The symbol of a foreign key and the kind of its line must agree: without '#' the line stops
  // being identifying, and an optional key gives it an optional end at the parent.
  setSymbol('주문', '주문.고객번호', 'o');
  expect(activeModel().attrs[1].items[0]).toMatchObject({ symbol: 'o', nullable: true });
  expect(lineOf(activeModel(), '고객', '주문').data).toMatchObject({
    isIdenRel: false,
    markerStart: '_ZeroOrOne',
  });
  takeBack();
  // One undo brings back the very same array of lines, so the line changed in the step of the
  // symbol.
  expect(activeModel().edges).toBe(before.edges);
});

test('a new name of an identifier asks about its keys, a taken one leaves the old name', () => {
  show(buildModel({ 고객: ['#고객번호', '성명'], 주문: ['#주문번호'] }, [['고객', '주문']]));
  expect(renameAttribute('고객', '고객.성명', '고객번호').isDone).toBe(false);
  // Whatever the refused name may have left open is dropped, so that the next rename starts
  // without a waiting question.
  forgetQuestions();
  // The new name is in the parent before the answer; only what happens to the keys in '주문' is
  // still open.
  expect(renameAttribute('고객', '고객.고객번호', '회원번호')).toEqual({ isDone: true, isAsking: true });
  expect(rowsOf(activeModel(), '고객')).toEqual(['#회원번호', '성명']);
});

test('attributes are added once, and a foreign key is neither deleted nor left without a name', () => {
  show(buildModel({ 고객: ['#고객번호'], 주문: [] }, [['고객', '주문']]));
  // Spaces around the name are cut off. '고객번호' is skipped because the foreign key already bears
  // it, so the answer lists one new item.
  const answer = addAttributes('주문', [{ text: ' 금액 ', dataType: 'NUMBER' }, { text: '고객번호' }]);
  expect(answer).toMatchObject({ isDone: true, items: [{ text: '금액', dataType: 'NUMBER' }] });
  // A foreign key belongs to its line, so it can neither be deleted nor emptied by itself. Both
  // attempts must leave the rows as they are.
  expect(deleteAttribute('주문', '주문.고객번호')).toMatchObject({ isDone: false });
  expect(renameAttribute('주문', '주문.고객번호', '')).toMatchObject({ isDone: false });
  expect(rowsOf(activeModel(), '주문')).toEqual(['#고객번호', '*금액']);
});

test('an identifier typed by mistake in a tree can be deleted again', () => {
  show(buildModel({ 부서: ['#부서코드'] }));
  connect({
    source: '부서',
    target: '부서',
    sourceHandle: 'source_right5',
    targetHandle: 'target_top5',
    relType: 'NR',
  });
  // Taken after the line from '부서' to itself was drawn, so the rows already include the key that
  // this line brings.
  const before = rowsOf(activeModel(), '부서');
  const added = addAttributes('부서', [{ text: '지점코드', isIdentifier: true }]);
  if (!added.isDone) throw new Error(added.reason);
  // The new identifier would travel along the line back into its own entity. Deleting it must
  // remove that copy too; the rows are compared without any question being answered.
  expect(deleteAttribute('부서', added.items[0].id).isDone).toBe(true);
  expect([rowsOf(activeModel(), '부서'), faultsOf(activeModel())]).toEqual([before, []]);
});

test('an edit that says nothing of undo is one step all the same', () => {
  show(buildModel({ 고객: [], 주문: [] }, [], { key: 'keys' }));
  // No description, subject or other option is given. Both entities change in a single write,
  // which still has to be recorded, as one step.
  editModel(({ nodes }) => ({
    nodes: nodes.map((node) => ({ ...node, data: { ...node.data, lifecycle: '운영' } }) as DiagramNode),
  }));
  expect(steps()).toBe(1);
  takeBack();
  expect(activeModel().nodes.map((node) => node.data.lifecycle)).toEqual(['설계', '설계']);
});

test('what is typed in one field in one visit is one step', () => {
  show(buildModel({ 고객: ['#고객번호'] }, [], { key: 'typed' }));
  // The last argument is the subject. Three writes with 'visit 1' go on with one step, and 'visit
  // 2' begins another. Undo therefore leads from '번호' to '고객의 번호' and then to the empty text,
  // passing over '고' and '고객'.
  for (const description of ['고', '고객', '고객의 번호']) {
    updateAttribute('고객', '고객.고객번호', { description }, 'visit 1');
  }
  updateAttribute('고객', '고객.고객번호', { description: '번호' }, 'visit 2');
  takeBack();
  expect(activeModel().attrs[0].items[0].description).toBe('고객의 번호');
  takeBack();
  expect(activeModel().attrs[0].items[0].description).toBe('');
});

test('a line is drawn, changed, made a suggestion and removed, each with its keys', () => {
  show(buildModel({ 고객: ['#고객번호'], 주문: ['#주문번호'] }));
  const ends = {
    source: '고객',
    target: '주문',
    sourceHandle: 'source_right5',
    targetHandle: 'target_left5',
  };
  const answer = connect({ ...ends, relType: 'IR' });
  if (!answer.isDone) throw new Error(answer.reason);
  const { id } = answer.line;
  expect(rowsOf(activeModel(), '주문')).toEqual(['#고객번호', '#주문번호']);
  // '고객' already passes its identifier to '주문'. An identifying line back would make each depend on
  // the other, so it is refused with a reason.
  expect(connect({ ...ends, source: '주문', target: '고객', relType: 'IR' })).toMatchObject({
    reason: '순환 식별관계가 감지되었습니다',
  });
  changeLine(id, { label: '주문한다' });
  // The key keeps its place and only changes from '#' to '*'. The label set before must survive,
  // as the line is changed and not drawn anew.
  setIdentifying(id, false);
  expect(rowsOf(activeModel(), '주문')).toEqual(['*고객번호', '#주문번호']);
  expect(lineOf(activeModel(), '고객', '주문').data?.label).toBe('주문한다');
  // A suggestion brings no key, so '고객번호' leaves '주문' while the line stays.
  unconfirmLine(id);
  expect(rowsOf(activeModel(), '주문')).toEqual(['#주문번호']);
  confirmLine(id);
  // Confirming has brought the key back, and this deletion keeps it as an ordinary attribute: no
  // line is left, but two rows are.
  deleteLine(id, { keepsAttributes: true });
  expect([activeModel().edges, rowsOf(activeModel(), '주문').length]).toEqual([[], 2]);
});

test('a suggestion is confirmed, and a relationship made a suggestion, in one step each', () => {
  // A line of kind 'UR' is an unconfirmed suggestion, so '주문' starts without the key.
  show(buildModel({ 고객: ['#번호'], 주문: [] }, [['고객', '주문', 'UR']], { key: 'keys' }));
  const [{ id }] = activeModel().edges;
  const rows = () => rowsOf(activeModel(), '주문');
  confirmLine(id);
  expect([rows(), steps()]).toEqual([['*번호'], 1]);
  unconfirmLine(id);
  // An entity that loses its last attribute keeps one row with an empty name, hence [''] and not
  // an empty list.
  expect([rows(), steps()]).toEqual([[''], 2]);
  takeBack();
  expect(rows()).toEqual(['*번호']);
  takeBack();
  // With both steps undone the model also counts as unchanged again, since there is no unsaved
  // work in it.
  expect(activeModel()).toMatchObject({ changed: false, edges: [{ id, data: { isConfirmed: false } }] });
});

const GROUP_OPTIONS = {
  mergeAttributes: false,
  mergedAttributeName: '',
  hasArc: true,
  isExclusive: true,
  isComplete: false,
  discriminator: '',
};

test('a group is one step, and is released again', () => {
  const model = buildModel({ 사람: ['#번호'], 개인: [], 법인: [] }, [
    ['사람', '개인'],
    ['사람', '법인'],
  ]);
  show({ ...model, key: 'groups' });
  const options = { ...GROUP_OPTIONS, discriminator: '구분' };
  saveGroup({ kind: 'subtype', lineIds: model.edges.map((line) => line.id), options });
  const [group] = activeModel().subtypeGroups;
  // The parent entity is not passed in; it is found from the lines of the group.
  expect(group).toMatchObject({ sourceEntityId: '사람', discriminator: '구분' });
  // Saved as it is, it is no step.
  saveGroup({ kind: 'subtype', lineIds: group.edgeIds, options, group });
  releaseGroup('subtype', group.id);
  takeBack();
  expect(activeModel().subtypeGroups).toEqual([group]);
  // The group has two lines, and one alone makes no group, so deleting either dissolves it.
  deleteLine(group.edgeIds[0]);
  expect(activeModel().subtypeGroups).toEqual([]);
  // The first undo brings back the line with its group, the second takes back the saving of the
  // group. Had the unchanged save above been a step, the group would still be there after these
  // two.
  takeBack();
  takeBack();
  expect(activeModel().subtypeGroups).toEqual([]);
});

const ONE_KEY_EACH = '참조 속성(FK)이 하나씩인 관계선만 속성을 통합할 수 있습니다.';

// In the first case '계약' has a column '개인ID' already, and the merged key takes its place at the
// front. In the second the name is that of one of the keys. The third name belongs to a column
// that is not part of the merge, and in the fourth '단체' brings two keys; both are refused.
test.each([
  { name: '계약자ID', 계약: ['*개인ID', '비고'], rows: ['*계약자ID', '비고'] },
  { name: '단체ID', rows: ['비고', '*단체ID'] },
  { name: '비고', rows: ['비고', '*개인ID', '*법인ID', '*단체ID'], reason: "'비고' 속성이 이미 있습니다." },
  {
    name: '갑',
    단체: ['#갑', '#을'],
    rows: ['비고', '*개인ID', '*법인ID', '*갑', '*을'],
    reason: ONE_KEY_EACH,
  },
])('the lines of an arc bring one key called $name, or the reason why not', (given) => {
  // A case states only what differs: otherwise '단체' has one identifier and '계약' just a remark.
  const { name, 단체 = ['#단체ID'], 계약 = ['비고'], rows, reason } = given;
  const model = buildModel({ 개인: ['#개인ID'], 법인: ['#법인ID'], 단체, 계약 }, [
    ['개인', '계약', 'NR'],
    ['법인', '계약', 'NR'],
    ['단체', '계약', 'NR'],
  ]);
  show({ ...model, key: 'arc' });
  const lineIds = model.edges.map((line) => line.id);
  const options = { ...GROUP_OPTIONS, mergeAttributes: true, mergedAttributeName: name };
  const answer = saveGroup({ kind: 'exclusive', lineIds, options });
  expect(answer).toMatchObject(reason ? { reason } : { isDone: true });
  // A refusal must leave the three lines with their separate keys, not a merge that is half done.
  expect([rowsOf(activeModel(), '계약'), faultsOf(activeModel())]).toEqual([rows, []]);
  // After a refusal there is no step to undo, so this must change nothing; after a merge it must
  // restore both attributes and groups.
  takeBack();
  expect(activeModel()).toMatchObject({ attrs: model.attrs, exclusiveGroups: [] });
});

test.each<{ when: string; rows: string[]; leave: (group: ExclusiveGroup) => void }>([
  {
    when: 'the arc is released',
    rows: ['*개인ID:PSN_ID', '*회사', '비고', '*법인ID:CORP_ID', '*단체ID:GRP_ID'],
    // The first key was renamed to '당사자ID' while merged, yet it gets the name of its source,
    // '개인ID', once it stands for one parent only.
    leave: ({ id }) => releaseGroup('exclusive', id),
  },
  {
    when: 'its lines shall have a key each',
    rows: ['*개인ID:PSN_ID', '*회사', '비고', '*법인ID:CORP_ID', '*단체ID:GRP_ID'],
    leave: (group) => saveGroup({ kind: 'exclusive', lineIds: group.edgeIds, options: GROUP_OPTIONS, group }),
  },
  {
    when: 'a line is taken out',
    rows: ['*당사자ID:PSN_ID', '*회사', '비고', '*법인ID:CORP_ID'],
    // Taking out the second line gives '법인' its own key again. '개인' and '단체' still share the
    // merged one, so that keeps the name '당사자ID'.
    leave: (group) => {
      const options = { ...GROUP_OPTIONS, mergeAttributes: true, mergedAttributeName: '당사자ID' };
      saveGroup({ kind: 'exclusive', lineIds: group.edgeIds.toSpliced(1, 1), options, group });
    },
  },
])('when $when, what leaves the merged key has its own again, in one step', ({ rows, leave }) => {
  // All three parents have this identifier, and '계약' holds it as one column. Each line thus brings
  // two keys, of which only one differs from line to line, and the merge is possible.
  const tenant = '#테넌트';
  const model = buildModel(
    {
      개인: ['#개인ID:PSN_ID', tenant],
      법인: ['#법인ID:CORP_ID', tenant],
      단체: ['#단체ID:GRP_ID', tenant],
      계약: ['*개인ID', '*테넌트', '비고'],
    },
    ['개인', '법인', '단체'].map((parent) => [parent, '계약', 'NR']),
  );
  show({ ...model, key: 'left' });
  const lineIds = model.edges.map((line) => line.id);
  const options = { ...GROUP_OPTIONS, mergeAttributes: true, mergedAttributeName: '고객ID' };
  saveGroup({ kind: 'exclusive', lineIds, options });
  // Both names are changed after the merge. '회사' is no part of what was merged, so it must keep
  // its new name whichever way the group is left.
  renameAttribute('계약', '계약.개인ID', '당사자ID');
  renameAttribute('계약', '계약.테넌트', '회사');
  const before = activeModel();
  leave(before.exclusiveGroups[0]);
  // Adds the physical name to each row where there is one: '*개인ID' becomes '*개인ID:PSN_ID', while
  // '비고' stays as it is. This shows that a key gets its own column name back as well.
  const columns = activeModel().attrs[3].items.map(({ physicalName }) => physicalName && `:${physicalName}`);
  expect(rowsOf(activeModel(), '계약').map((row, i) => row + columns[i])).toEqual(rows);
  expect(faultsOf(activeModel())).toEqual([]);
  takeBack();
  expect(isSameWork(activeModel(), before)).toBe(true);
});

test('an identifier is not merged with the key that a line from its entity to itself makes of it', () => {
  // '계약' gets '고객ID' from '고객' and, over the line to itself, the same identifier once more as
  // '상위고객ID'. Merged, an identifier would be a reference to itself.
  const model = buildModel({ 고객: ['#고객ID'], 계약: [] }, [
    ['고객', '계약'],
    ['계약', '계약', 'NR', { 고객ID: '상위고객ID' }],
  ]);
  show({ ...model, key: 'own' });
  const lineIds = model.edges.map((line) => line.id);
  const options = { ...GROUP_OPTIONS, mergeAttributes: true, mergedAttributeName: '고객ID' };
  expect(saveGroup({ kind: 'exclusive', lineIds, options })).toMatchObject({ isDone: false });
  // The same array, not just an equal one: the refusal has written nothing to the attributes.
  expect(activeModel().attrs).toBe(model.attrs);
});

test('a model that is not on show is edited there, with a step in its own history', () => {
  show(buildModel({ 고객: ['#고객번호'] }, [], { key: 'other' }));
  show(buildModel({ 상품: ['#상품번호'] }, [], { key: 'shown' }));
  const isDone = editOpenModel('other', ({ nodes: [node] }) => ({
    nodes: [{ ...node, position: { x: 900, y: 900 } }],
  }));
  expect([isDone, activeModel().key]).toEqual([true, 'shown']);
  // Undo looks into the history of the model on show, which has no step. The move made in 'other'
  // must survive this.
  takeBack();
  expect(activeModel().nodes[0].id).toBe('상품');
  showModel('other');
  expect(activeModel()).toMatchObject({ changed: true, nodes: [{ position: { x: 900 } }] });
  // Now that 'other' is on show, its own history holds the step, and the position goes from 900
  // back to 0.
  takeBack();
  expect(activeModel().nodes[0].position.x).toBe(0);
});

test('models are created, opened and copied under keys of their own, each one shown', () => {
  createModel({ modelName: '판매' });
  // The same record is passed twice, and both copies need new keys, or one would replace the other
  // in the store. The first of them is put on show.
  const opened = openModels([activeModel(), activeModel()], { openMethod: 'DDL가져오기' });
  expect(activeModel().key).toBe(opened[0].key);
  // Copies a model that is open but not on show. Only a copy made this way gets the suffix '_복제'.
  copyModel(opened[1]);
  const names = Object.values(store.getState().base.common.multiModelData).map((model) => model.modelName);
  expect(names).toEqual(['판매', '판매', '판매', '판매_복제']);
});

/**
 * Fails with a clear message when no question, or one of another kind, is open, and narrows the
 * type for the caller. It only looks: the question stays open until it is answered or cancelled,
 * so two calls in a row give the same one.
 */
function asked<Kind extends Question['kind']>(kind: Kind): Extract<Question, { kind: Kind }> {
  const question = openQuestion();
  if (question?.kind !== kind) throw new Error(`No question about ${kind}`);
  return question as Extract<Question, { kind: Kind }>;
}

/**
 * Counts only the history of the model with the key 'keys'; a test that uses this must build its
 * model under that key. Tests further up may call it too, since they run after the whole module is
 * loaded.
 */
const steps = () => historyManager.getSize('keys').past;
/**
 * Both identifiers of '고객' pass to '주문' and stand before '비고', so renaming or deleting one always
 * concerns a child.
 */
const shop = () => buildModel({ 고객: ['#가', '#나'], 주문: ['비고'] }, [['고객', '주문']], { key: 'keys' });

test.each([
  { what: 'rename', edit: () => renameAttribute('고객', '고객.나', '다'), parent: ['#가', '#다'] },
  { what: 'removal', edit: () => deleteAttribute('고객', '고객.나'), parent: ['#가'] },
  { what: 'emptied name', edit: () => renameAttribute('고객', '고객.나', ''), parent: ['#가', '#'] },
])(
  'a $what of an identifier and the answer about its keys are one step; cancelled, it is none',
  ({ edit, parent }) => {
    show(shop());
    const before = activeModel();
    expect(edit()).toEqual({ isDone: true, isAsking: true });
    const first = asked('propagation');
    cancelQuestion(first);
    // The parent was changed before the question opened. Cancelling must undo that, reset the mark
    // for unsaved work and leave no step behind.
    expect([isSameWork(before, activeModel()), activeModel().changed, steps()]).toEqual([true, false, 0]);

    // The same edit again, on the model that the cancelled one has left: it must ask anew, and
    // this time every key in the trees is confirmed.
    edit();
    const question = asked('propagation');
    const ids = nodesOf(question.changes.flatMap(({ tree }) => tree)).map(({ id }) => id);
    answerQuestion(question, (model) => answerPropagation(model, question, ids));
    expect([rowsOf(activeModel(), '고객'), faultsOf(activeModel()), steps()]).toEqual([parent, [], 1]);
    // A single undo takes back the edit of the parent together with what the answer did to the
    // child.
    takeBack();
    expect(isSameWork(before, activeModel())).toBe(true);
  },
);

test('a cancelled line does not come back, also when another one waited for its answer', () => {
  // '주문' and '배송' each have a column '번호' already, so each of the two lines runs into a conflict
  // and asks.
  show(buildModel({ 고객: ['#번호'], 상품: ['#번호'], 주문: ['번호'], 배송: ['번호'] }, [], { key: 'keys' }));
  const ends = { sourceHandle: 'source_right5', targetHandle: 'target_left5', relType: 'NR' } as const;
  connect({ source: '고객', target: '주문', ...ends });
  connect({ source: '상품', target: '배송', ...ends });
  // Questions wait in the order in which they came: this is the line to '주문', and the one to '배송'
  // follows.
  const first = asked('conflict');
  answerQuestion(first, (model) => resolveAttributeConflicts(model, first, 'replace'));
  const second = asked('conflict');
  cancelQuestion(second);
  expect(activeModel().edges.map((line) => line.target)).toEqual(['주문']);
  // Undoing the answered line leads to the empty start. If the record of that step still held the
  // cancelled line, it would return here.
  takeBack();
  expect([activeModel().edges, steps()]).toEqual([[], 0]);
});

test('cancelling takes back the whole decision, and nothing that the assistant has added meanwhile', () => {
  const entities = { 고객: ['#가', '#나'], 주문: ['비고'], 배송: [] };
  const model = buildModel(
    entities,
    [
      ['고객', '주문'],
      ['주문', '배송'],
    ],
    { key: 'keys' },
  );
  show(model);
  // '주문' has passed both keys on to '배송'. When they stop being identifiers there, one question
  // comes up for '가' and then another for '나'.
  setIdentifying(lineOf(model, '고객', '주문').id, false);
  const first = asked('demotion');
  // Added while the question is open, so it joins the step that waits for the answer, as the later
  // '수량' does.
  addEntities([{ entityName: '반품' }]);
  answerQuestion(first, (now) => applyDemotion(now, first.entityId, first.itemId, 'delete'));
  addAttributes('주문', [{ text: '수량' }]);
  const second = asked('demotion');
  // Gives the model as it would be if the open question were cancelled, while the question itself
  // stays open. The loop below demands the same content from this and from the real cancellation.
  const saved = withoutUnanswered(activeModel());
  cancelQuestion(second);
  for (const { nodes, edges, attrs } of [saved, activeModel()]) {
    // Four entities, so '반품' has stayed; the lines are as at the start. In the rows '배송' has '가'
    // again, although the first answer had deleted it, and '수량' is kept.
    expect([nodes.length, edges]).toEqual([4, model.edges]);
    expect(attrs.map(({ items }) => items.map(({ text }) => text))).toEqual([
      ['가', '나'],
      ['가', '나', '비고', '수량'],
      ['가', '나'],
      [''],
    ]);
  }
  // The step began with the change of the line. With that gone, it is named after the work that
  // remains.
  expect(newestStep(activeModel())?.action).toBe('엔터티 추가: 반품');
  // '반품' and '수량' share that one step, so one undo leads back to the start.
  takeBack();
  expect(isSameWork(activeModel(), model)).toBe(true);
});

test('an answer given for all demotions to come holds until it is taken back itself', () => {
  // Two chains that do not touch: a decision in the first can be tested for its effect on the
  // second.
  const lines: [string, string][] = [
    ['고객', '주문'],
    ['주문', '배송'],
    ['부서', '직원'],
    ['직원', '급여'],
  ];
  const entities = { 고객: ['#가'], 주문: [], 배송: [], 부서: ['#나'], 직원: [], 급여: [] };
  show(buildModel(entities, lines, { key: 'keys' }));
  const loosen = (from: string, to: string) => setIdentifying(lineOf(activeModel(), from, to).id, false);
  loosen('고객', '주문');
  const question = asked('demotion');
  rememberDemotion('delete', question);
  answerQuestion(question, (model) => applyDemotion(model, question.entityId, question.itemId, 'delete'));
  // Makes the same kind of change in the second chain, notes whether it asks, and undoes it, so
  // that it can be tried repeatedly from the same state.
  const isAskedAgain = () => {
    loosen('부서', '직원');
    const isAsked = !!openQuestion();
    takeBack();
    return isAsked;
  };
  // Tried twice, because the undo inside the first try must not make the remembered answer void:
  // that undo belongs to a later step.
  expect([isAskedAgain(), isAskedAgain()]).toEqual([false, false]);
  // Takes back the decision with which the answer was given, and the answer goes with it.
  takeBack();
  expect(isAskedAgain()).toBe(true);
  // A later question of the same decision may be cancelled, and all of it is taken back.
  loosen('고객', '주문');
  rememberDemotion('delete', asked('demotion'));
  // Here the answer is remembered but its own question is then cancelled, so it must not hold for
  // later demotions either.
  cancelQuestion(asked('demotion'));
  expect(isAskedAgain()).toBe(true);
});

test('to delete the keys of all demotions leaves the columns that were there before them', () => {
  // '배송' has a column '나' of its own, which the key '나' from '주문' joins. The key '가' exists there
  // only because of the line.
  const entities = { 고객: ['#가', '#나'], 주문: [], 배송: ['나'] };
  const lines: [string, string][] = [
    ['고객', '주문'],
    ['주문', '배송'],
  ];
  show(buildModel(entities, lines, { key: 'keys' }));
  setIdentifying(lineOf(activeModel(), '고객', '주문').id, false);
  const question = asked('demotion');
  // Only the column that would be lost is listed.
  expect(question.affectedEntities.map(({ attrName }) => attrName)).toEqual(['가']);
  rememberDemotion('delete', question);
  answerQuestion(question, (model) => applyDemotion(model, question.entityId, question.itemId, 'delete'));
  // The remembered answer also settles '나', without a second question. Its column was there before
  // the key, so 'delete' spares it.
  expect([openQuestion(), rowsOf(activeModel(), '배송')]).toEqual([undefined, ['#나']]);
});

test('cancelling leaves attributes and boxes in the order that others have given them meanwhile', () => {
  show(
    buildModel({ 고객: ['#가', '#나', '다', '라'], 주문: [], 배송: [] }, [['고객', '주문']], { key: 'keys' }),
  );
  deleteAttribute('고객', '고객.나');
  const question = asked('propagation');
  // '나' is gone at this moment, so the items are 가, 다, 라, and the order 0, 2, 1 makes them 가, 라,
  // 다.
  editModel(({ nodes, attrs }) => ({
    nodes: nodes.toReversed(),
    attrs: attrs.map((group) =>
      group.entityId === '고객' ? { ...group, items: [0, 2, 1].map((i) => group.items[i]) } : group,
    ),
  }));
  // '나' must return behind '가' without resetting the rest: 가, 나, 라, 다. Putting the old lists back
  // as a whole would lose both new orders.
  cancelQuestion(question);
  expect(rowsOf(activeModel(), '고객')).toEqual(['#가', '#나', '라', '다']);
  expect(activeModel().nodes.map(({ id }) => id)).toEqual(['배송', '주문', '고객']);
});

test('cancelling the rest of a decision keeps what others have done to its lines before an answer', () => {
  const lines: [string, string][] = [
    ['고객', '주문'],
    ['주문', '배송'],
  ];
  const model = buildModel({ 고객: ['#가', '#나'], 주문: ['비고'], 배송: [] }, lines, { key: 'keys' });
  show(model);
  const { id } = lineOf(model, '고객', '주문');
  setIdentifying(id, false);
  // Changes the very line that the open question is about. Cancelling later has to restore the
  // kind of the line but not its label.
  changeLine(id, { label: '주문한다' });
  const first = asked('demotion');
  answerQuestion(first, (now) => applyDemotion(now, first.entityId, first.itemId, 'delete'));
  // The first answer is already given, so what it did has to be taken back along with the line,
  // leaving keys that fit the lines again.
  cancelQuestion(asked('demotion'));
  expect(lineOf(activeModel(), '고객', '주문').data?.label).toBe('주문한다');
  expect(faultsOf(activeModel())).toEqual([]);
});

/**
 * Agrees to pass the change on to every key in the trees of the open question, which must be a
 * propagation.
 */
const confirmAll = () => {
  const question = asked('propagation');
  const ids = nodesOf(question.changes.flatMap(({ tree }) => tree)).map(({ id }) => id);
  answerQuestion(question, (model) => answerPropagation(model, question, ids));
};

test('each model keeps its question, and what waits for it, while others are on show', () => {
  const done: string[] = [];
  show(shop());
  const before = activeModel();
  deleteAttribute('고객', '고객.나');
  const first = openQuestion();
  // Must wait, as this model has an open question.
  onceAnswered(() => done.push('keys'));

  show(buildModel({ 부서: ['#부서번호'], 직원: [] }, [['부서', '직원']], { key: 'other' }));
  expect(openQuestion()).toBeUndefined();
  // Runs at once: the question of the other model does not hold up this one.
  onceAnswered(() => done.push('other'));
  renameAttribute('부서', '부서.부서번호', '부서코드');
  onceAnswered(() => done.push('cancelled'));
  // Cancelling drops what waited for the answer, so 'cancelled' must never appear in the list.
  cancelQuestion(asked('propagation'));
  updateEntity('부서', { entityName: '조직' });
  // Undo in this model must leave the question and the waiting step of 'keys' alone.
  takeBack();
  deleteAttribute('부서', '부서.부서번호');
  // The deletion in 'keys' is already recorded as one step, though its answer is still due.
  expect([done, steps()]).toEqual([['other'], 1]);

  showModel('keys');
  // The same question object is back. Confirming it runs the waiting work and adds to the step
  // that exists, so the count stays at 1.
  expect(openQuestion()).toBe(first);
  confirmAll();
  expect([done, faultsOf(activeModel()), steps()]).toEqual([['other', 'keys'], [], 1]);
  takeBack();
  expect(isSameWork(before, activeModel())).toBe(true);

  showModel('other');
  // The deletion in 'other' has kept its question through all of this. Once confirmed, '직원' loses
  // its only key and is left with an empty row.
  confirmAll();
  expect([rowsOf(activeModel(), '직원'), faultsOf(activeModel())]).toEqual([[''], []]);
});

test.each([
  ['closed and opened again', () => closeModels(['keys'])],
  ['replaced by another version', () => {}],
])('there is nothing left to ask about a model that was %s', (_, leave) => {
  show(shop());
  deleteAttribute('고객', '고객.나');
  show(buildModel({ 상품: [] }, [], { key: 'other' }));
  leave();
  // The fresh model has the same key as the old one but none of its deletion. A question found by
  // key alone would be asked about a state that no longer exists.
  showModels([shop()]);
  expect(openQuestion()).toBeUndefined();
  expect(renameAttribute('주문', '주문.비고', '메모')).toEqual({ isDone: true, isAsking: false });
});

test('a pasted name that another key bears gets a number, so that each key keeps its source', () => {
  show(shop());
  // '가' would become a second '나'. Two identifiers with one name could not be told apart in the
  // child, so the pasted one becomes '나_dup1'.
  pasteNames('고객', ['고객.가'], ['나']);
  expect(rowsOf(activeModel(), '고객')).toEqual(['#나_dup1', '#나']);
  const question = asked('propagation');
  const ids = nodesOf(question.changes.flatMap((change) => change.tree)).map((node) => node.id);
  answerQuestion(question, (model) => answerPropagation(model, question, ids));
  // The child receives both names. Its third row, '비고', is of no interest here.
  expect(rowsOf(activeModel(), '주문').slice(0, 2)).toEqual(['#나_dup1', '#나']);
  expect(faultsOf(activeModel())).toEqual([]);
});

test('a key given a name that two attributes bear is merged with the one that lines know by it', () => {
  const model = buildModel({ 고객: ['#가'], 주문: ['비고', '#나'], 상세: [] }, [
    ['고객', '주문'],
    ['주문', '상세'],
  ]);
  // Gives the plain attribute the name of the identifier, so '주문' has two called '나', of which
  // only the identifier is passed on to '상세'.
  show(withName(model, '주문.비고', '나'));
  renameAttribute('주문', '주문.가', '나');
  const question = asked('merge');
  answerQuestion(question, (now) => mergeAttributes(now, question.mergeInfo));
  // The plain '나' is untouched and the renamed key has gone into '#나'. Merged with the plain one
  // instead, the key would not be the '나' that '상세' has from its line.
  expect([rowsOf(activeModel(), '주문'), rowsOf(activeModel(), '상세')]).toEqual([['나', '#나'], ['#나']]);
  expect(faultsOf(activeModel())).toEqual([]);
});

test.each([
  {
    what: 'a column gets the name of another one',
    id: '번호',
    name: '등급',
    left: ['#등급_dup1:no', '등급:grade', '회사:company_no', '*고유번호:id'],
  },
  {
    what: "a line's key gets that of the column that was there for it",
    id: '고유번호',
    name: 'COMPANY_NO',
    isPhysical: true,
    left: ['#번호:no', '등급:grade', '회사:company_no'],
  },
  {
    what: "a line's key gets the name that it shares with that column already",
    id: '고유번호',
    column: 'company_no',
    name: 'company_no',
    isPhysical: true,
    left: ['#번호:no', '등급:grade', '회사:company_no'],
  },
  {
    what: "a line's key gets that of the table's own key, which only seems the same",
    id: '고유번호',
    name: 'no',
    isPhysical: true,
    left: ['#번호:no', '등급:grade', '회사:company_no', '*고유번호:no_dup1'],
  },
])('when $what, Enter leaves both or joins them', ({ id, column, name, isPhysical, left }) => {
  // The line adds '*고유번호:id' as a fourth row. Its column name differs from 'company_no', so the
  // two stand side by side at first.
  const columns = ['#번호:no', '등급:grade', '회사:company_no'];
  show(buildModel({ 회사: ['#고유번호:id'], 회원: columns }, [['회사', '회원', 'NR']], { key: 'shop' }));
  // Only for the case in which both columns bear the same name before the rename. Entering that
  // name again must still ask about a merge.
  if (column) updateAttribute('회원', `회원.${id}`, { physicalName: column });
  renameAttribute('회원', `회원.${id}`, name, isPhysical);
  const question = asked('merge');
  // Follows the rule by whether a column of the table itself would be lost. '번호' renamed to '등급'
  // would cost one, so both stay, with '등급_dup1'. The key of the line renamed to 'COMPANY_NO'
  // meets 'company_no', whatever the case of the letters, and the two become one.
  const rule = isOwnAtStake(question.mergeInfo) ? keepBoth : mergeAttributes;
  answerQuestion(question, (now) => rule(now, question.mergeInfo));
  const { items } = activeModel().attrs[1];
  const rows = rowsOf(activeModel(), '회원').map((row, i) => `${row}:${items[i].physicalName}`);
  expect([rows, faultsOf(activeModel())]).toEqual([left, []]);
});

test('a line picked for the arc of two keys that are merged brings the same key, whatever else these lines bring', () => {
  const model = buildModel(
    { 개인: ['#개인ID', '#지역'], 법인: ['#법인ID', '#지점'], 단체: ['#단체ID'], 계약: [] },
    [
      ['개인', '계약', 'NR'],
      ['법인', '계약', 'NR'],
      ['단체', '계약', 'NR'],
    ],
  );
  show({ ...model, key: 'picked' });
  // '계약' holds 개인ID, 지역, 법인ID, 지점, 단체ID in this order; the gap in the pattern skips '지역'.
  const [sourceItem, , targetItem] = model.attrs[3].items;
  // The first two lines bring two keys each, but `mergeInfo` names the pair to be joined. '단체ID'
  // is the single key of the third line and goes into '법인ID' as well, while '지역' and '지점' stay.
  saveGroup({
    kind: 'exclusive',
    lineIds: model.edges.map((line) => line.id),
    options: { ...GROUP_OPTIONS, mergeAttributes: true, mergedAttributeName: '법인ID' },
    mergeInfo: { entityId: '계약', sourceItem, targetItem, oldValue: '개인ID', newValue: '법인ID' },
  });
  expect([rowsOf(activeModel(), '계약'), faultsOf(activeModel())]).toEqual([
    ['*지역', '*법인ID', '*지점'],
    [],
  ]);
  takeBack();
  expect(activeModel().attrs).toBe(model.attrs);
});

test('keys are merged only under a name that no third attribute bears', () => {
  const model = buildModel({ 주문: ['#주문번호', '#번호', '#아이디'], 배송: [] }, [['주문', '배송']]);
  show({ ...model, key: 'merge' });
  const [, sourceItem, targetItem] = activeModel().attrs[0].items;
  // No lines and no arc: this merges two attributes of one entity and makes no group of lines.
  const merge = (mergedAttributeName: string) =>
    saveGroup({
      kind: 'exclusive',
      lineIds: [],
      options: { ...GROUP_OPTIONS, mergeAttributes: true, mergedAttributeName, hasArc: false },
      mergeInfo: { entityId: '주문', sourceItem, targetItem, oldValue: '번호', newValue: '아이디' },
    });
  const before = activeModel();
  // '주문번호' is neither of the two, so a third attribute would share its name. The refusal leaves
  // the very same record in the store.
  expect(merge('주문번호')).toEqual({ isDone: false, reason: "'주문번호' 속성이 이미 있습니다." });
  expect(activeModel()).toBe(before);
  // The name of the attribute that is given up may be used, since its bearer disappears in the
  // merge.
  expect(merge('번호').isDone).toBe(true);
  expect(rowsOf(activeModel(), '주문')).toEqual(['#주문번호', '#번호']);
  expect(faultsOf(activeModel())).toEqual([]);
});

test.each([
  { kind: 'IR', ticked: 2, children: [['#주소'], ['#주소']] },
  { kind: 'IR', ticked: 1, children: [['#주소'], ['비고']] },
  { kind: 'NR', ticked: 1, children: [['주소'], ['비고']] },
] as const)(
  "a new identifier that joins a child's attribute under a line of kind $kind: $ticked ticked",
  ({ kind, ticked, children }) => {
    // '주문' has its own '주소', which the new identifier joins. Under 'IR' it becomes an identifier
    // there and goes on to '상세'; under 'NR' it stays an ordinary attribute and the path ends.
    const model = buildModel({ 고객: ['주소'], 주문: ['주소'], 상세: ['비고'] }, [
      ['고객', '주문', kind],
      ['주문', '상세'],
    ]);
    show({ ...model, key: 'joined' });
    const before = activeModel();
    setSymbol('고객', '고객.주소', '#');
    const question = asked('propagation');
    const ids = nodesOf(question.changes.flatMap((change) => change.tree)).map((node) => node.id);
    expect(ids).toHaveLength(kind === 'IR' ? 2 : 1);
    // The tree lists '주문' before '상세', so one tick under 'IR' reaches only the former, and '상세'
    // still begins with '비고'.
    answerQuestion(question, (now) => answerPropagation(now, question, ids.slice(0, ticked)));
    expect([rowsOf(activeModel(), '주문'), rowsOf(activeModel(), '상세').slice(0, 1)]).toEqual(children);
    expect(faultsOf(activeModel())).toEqual([]);
    takeBack();
    expect(isSameWork(activeModel(), before)).toBe(true);
  },
);

test.each([false, true])('a new row and the name typed into it are one step, physical: %s', (isPhysical) => {
  show(shop());
  const { id } = insertRow('주문', '주문.비고', 'after');
  // The first name completes the insertion and belongs to its step. The second name is a step of
  // its own, so undo leads to '금액' first and then removes the row.
  renameAttribute('주문', id, '금액', isPhysical);
  renameAttribute('주문', id, '총액', isPhysical);
  takeBack();
  expect(rowsOf(activeModel(), '주문')).toEqual(['#가', '#나', '비고', '금액']);
  takeBack();
  expect(rowsOf(activeModel(), '주문')).toEqual(['#가', '#나', '비고']);
});

test('the only attribute leaves a row to type in, and comes back with undo', () => {
  show(buildModel({ 고객: ['#번호'] }, [], { key: 'keys' }));
  // No line leaves '고객', so nothing is asked. The empty row that remains must not get in the way
  // when undo brings '번호' back.
  deleteAttribute('고객', '고객.번호');
  expect(rowsOf(activeModel(), '고객')).toEqual(['']);
  takeBack();
  expect(rowsOf(activeModel(), '고객')).toEqual(['#번호']);
});
