/*
 * Checks what becomes of the changes of two people when they are merged over the model that both
 * started from. Small models are built from rows of text, where # marks an identifier, and helpers
 * turn them into the version of either person. Some helpers replace records directly; others go
 * through the relationship functions, so that keys and lines follow. Several tests merge twice
 * with the sides swapped and expect the same result. What comes out is compared as short shapes or
 * rows, in part together with a general check by `faultsOf`.
 */
import { expect, test } from 'vitest';
import type { AttrItem } from '@/model/records/attributes';
import { moveNode } from '@/model/records/editNodes';
import { findAttrGroup } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { adjustEdgeHandles } from '@/model/relationships/assignEdgeHandles';
import { changeAttributes } from '@/model/relationships/changeAttributes';
import { connectEntities } from '@/model/relationships/createRelationship';
import { answerPropagation } from '@/model/relationships/followIdentifierChange';
import { setIdentifying } from '@/model/relationships/relationshipOptions';
import {
  removeNodes,
  removeRelationship,
  removeRelationshipKeepAttrs,
} from '@/model/relationships/removeRelationship';
import { resolveAttributeConflicts } from '@/model/relationships/resolveAttributeConflicts';
import { settleChange } from '@/model/relationships/settleChange';
import { buildModel, rowsOf } from '../../../test/buildModel';
import { faultsOf } from '../../../test/checkModel';
import { mergeModels } from './mergeModels';

/**
 * The names also serve as ids of the entities, so the helpers below can ask for 고객 directly.
 */
const base = buildModel({ 고객: ['#고객번호', '이름'], 주문: ['#주문번호'], 상품: [] }, [
  ['고객', '주문', 'NR'],
]);

/**
 * Takes away the entity with its lines and attributes, but leaves the keys that other entities got
 * through those lines. `remove` further down goes through `removeNodes` instead.
 */
const without = (model: ModelRecord, id: string): ModelRecord => ({
  ...model,
  nodes: model.nodes.filter((node) => node.id !== id),
  edges: model.edges.filter(({ source, target }) => source !== id && target !== id),
  attrs: model.attrs.filter(({ entityId }) => entityId !== id),
});
const withNode = (model: ModelRecord, id: string, patch: object): ModelRecord => ({
  ...model,
  nodes: model.nodes.map((node) => (node.id === id ? { ...node, ...patch } : node)) as ModelRecord['nodes'],
});
/**
 * Keeps the other fields of `data`, so that nothing but the patch counts as a change.
 */
const withData = (model: ModelRecord, id: string, patch: object) =>
  withNode(model, id, { data: { ...model.nodes.find((node) => node.id === id)?.data, ...patch } });
const rename = (model: ModelRecord, id: string, entityName: string) => withData(model, id, { entityName });
/**
 * `shapeOf` knows a moved box by its x of 900, so this place and the arrow there belong together.
 */
const move = (model: ModelRecord, id: string) => withNode(model, id, { position: { x: 900, y: 900 } });

const shapeOf = ({ nodes, edges, attrs }: ModelRecord) => ({
  boxes: nodes.map(({ data, position }) => `${data.entityName}${position.x === 900 ? '→' : ''}`),
  lines: edges.length,
  groups: attrs.length,
});

// A row holds own, theirs and the result. In 'one box by both' own moves 고객 and theirs renames it
// to 회원; these are different fields, so both stay and the shape is 회원→. Where both give a name,
// own wins. A box that one removes and the other changes stays, but its line to 주문 goes, since
// nobody had changed that.
test.each<[string, ModelRecord, ModelRecord, ReturnType<typeof shapeOf>]>([
  ['nothing', base, base, { boxes: ['고객', '주문', '상품'], lines: 1, groups: 3 }],
  [
    'one box by both',
    move(base, '고객'),
    rename(base, '고객', '회원'),
    { boxes: ['회원→', '주문', '상품'], lines: 1, groups: 3 },
  ],
  [
    'one name by both',
    rename(base, '고객', '내 것'),
    rename(base, '고객', '남의 것'),
    { boxes: ['내 것', '주문', '상품'], lines: 1, groups: 3 },
  ],
  [
    'removals on both sides',
    without(base, '상품'),
    without(base, '주문'),
    { boxes: ['고객'], lines: 0, groups: 1 },
  ],
  [
    'a box that others removed',
    rename(base, '고객', '회원'),
    without(base, '고객'),
    { boxes: ['회원', '주문', '상품'], lines: 0, groups: 3 },
  ],
  [
    'a box that others removed while its 구현 was chosen',
    withData(base, '고객', { isStandardCheck: 'DBMS' }),
    without(base, '고객'),
    { boxes: ['고객', '주문', '상품'], lines: 0, groups: 3 },
  ],
  [
    'a box that was removed here',
    without(base, '고객'),
    rename(base, '고객', '회원'),
    { boxes: ['회원', '주문', '상품'], lines: 0, groups: 3 },
  ],
])('two people change %s', (_, own, theirs, merged) => {
  expect(shapeOf(mergeModels(base, own, theirs))).toEqual(merged);
});

test('attributes that two people add to one entity are both there, and nobody gets the other’s view', () => {
  // Appends a copy of the second attribute under a new id. The viewport takes its x from the
  // length of the name, 2 for 주소 and 4 for 전화번호, so a view taken from the wrong side would show.
  const add = (id: string): ModelRecord => ({
    ...base,
    viewport: { x: id.length, y: 0, zoom: 1 },
    openMethod: id,
    attrs: base.attrs.map((group, index) =>
      index === 0 ? { ...group, items: [...group.items, { ...group.items[1], id, text: id }] } : group,
    ),
  });
  const own = add('주소');
  const merged = mergeModels(base, own, add('전화번호'));
  expect(merged.attrs[0].items.map(({ text }) => text)).toEqual(['고객번호', '이름', '전화번호', '주소']);
  expect(merged).toMatchObject({ viewport: own.viewport, openMethod: '주소', key: own.key });
});

test('of two boxes that two people add in the same place one moves down, the same for both', () => {
  // Both boxes get the same place but different ids. Of two that touch, the one with the greater
  // id moves; 배송 sorts before 청구, so 청구 goes down whichever side is own.
  const add = (id: string): ModelRecord => ({
    ...base,
    nodes: [...base.nodes, { ...base.nodes[0], id, position: { x: 5000, y: 0 } }],
  });
  const [own, theirs] = [add('배송'), add('청구')];
  const placesIn = (model: ModelRecord) =>
    model.nodes.filter(({ position }) => position.x === 5000).map(({ id, position }) => [id, position.y > 0]);
  for (const merged of [mergeModels(base, own, theirs), mergeModels(base, theirs, own)]) {
    // Sorted because the order of the nodes isn't tested here.
    expect(placesIn(merged).sort()).toEqual([
      ['배송', false],
      ['청구', true],
    ]);
  }
});

const draw = (parent: string, child: string) => (model: ModelRecord) => {
  const ends = { sourceHandle: 'source_right5', targetHandle: 'target_left5' };
  return connectEntities(model, { source: parent, target: child, ...ends }, 'IR').model;
};
const withItem = (id: string, fields: Partial<AttrItem>) => (model: ModelRecord) => {
  // The id of an attribute begins with that of its entity: 부서.사번 belongs to 부서.
  const [entityId] = id.split('.');
  const items = findAttrGroup(model.attrs, entityId)?.items ?? [];
  const next = items.map((item) => (item.id === id ? { ...item, ...fields } : item));
  return settleChange(changeAttributes(model, entityId, next));
};
/** The attributes of `entity`, written as for `buildModel`; a row "old→new" renames one. */
const setRows = (entity: string, rows: string[]) => (model: ModelRecord) => {
  // Drops the old name and the arrow but keeps the mark: '#사번→직원번호' becomes '#직원번호'.
  const [{ items }] = buildModel({ [entity]: rows.map((row) => row.replace(/[^#*]*→/, '')) }).attrs;
  const known = model.attrs.find(({ entityId }) => entityId === entity)?.items ?? [];
  const next = items.map((item, i) => {
    // Here the old name is wanted, without mark and arrow: '#사번→직원번호' gives '사번'.
    const name = rows[i].replace(/^[#*]|→.*/g, '');
    // A known attribute lays its id and its other fields over the new item, so it stays the same
    // attribute with another text. The mark in a row therefore counts only for attributes that are
    // new. A known attribute that has no row is dropped.
    return { ...item, ...known.find(({ text }) => text === name), text: item.text };
  });
  return settleChange(changeAttributes(model, entity, next));
};
const remove = (entity: string) => (model: ModelRecord) => removeNodes(model, [entity]).model;

const 사원 = ['#사번', '이름'];
const 부서 = ['#부서번호'];

// In the first case 부서 got 사번 when the line was drawn, and the merge has to add 입사일, which became
// an identifier meanwhile. In the second the key keeps the name it was drawn with, though the
// identifier is called 직원번호 by now.
test.each([
  {
    what: 'one makes an identifier, one draws the line that takes it on',
    one: setRows('사원', ['#사번', '#입사일', '이름']),
    other: draw('사원', '부서'),
    expected: { 사원: ['#사번', '#입사일', '이름'], 부서: ['#사번', '#부서번호', '#입사일'] },
  },
  {
    what: 'one renames an identifier, one draws the line that takes it on',
    one: setRows('사원', ['#사번→직원번호', '이름']),
    other: draw('사원', '부서'),
    expected: { 사원: ['#직원번호', '이름'], 부서: ['#사번', '#부서번호'] },
  },
  {
    what: 'both draw a line, and together they would close a circle',
    one: draw('사원', '부서'),
    other: draw('부서', '사원'),
    expected: undefined,
  },
  {
    what: 'one removes the entity in which the other types',
    one: remove('사원'),
    other: setRows('사원', ['#사번', '이름', '주소']),
    expected: { 사원: ['#사번', '이름', '주소'], 부서 },
  },
  {
    what: 'one removes the entity from which the other draws a line',
    one: remove('사원'),
    other: draw('사원', '부서'),
    expected: { 사원, 부서: ['#사번', '#부서번호'] },
  },
])('keys lead to their identifiers, the same for both, when $what', ({ one, other, expected }) => {
  const start = buildModel({ 사원, 부서 });
  const [mine, theirs] = [one(start), other(start)];
  for (const merged of [mergeModels(start, mine, theirs), mergeModels(start, theirs, mine)]) {
    expect(faultsOf(merged)).toEqual([]);
    // Without `expected` the two lines would form a circle: both have to stay, and one has to stop
    // identifying. Which one is left open.
    if (expected) expect({ 사원: rowsOf(merged, '사원'), 부서: rowsOf(merged, '부서') }).toEqual(expected);
    else expect(merged.edges.map(({ data }) => data?.isIdenRel).sort()).toEqual([false, true]);
  }
});

test('a shared key goes on identifying for the line that one makes identifying while the other frees it', () => {
  const start = buildModel({ 회사: ['#회사'], 부서: ['#회사', '#부서'], 사원: ['#사번'] }, [
    ['회사', '사원'],
    ['부서', '사원', 'NR'],
  ]);
  // Relies on the lines coming in the order in which they are given above.
  const [company, department] = start.edges;
  // 회사 reaches 사원 through both lines. Theirs frees the first while mine makes the second
  // identifying, so 회사 keeps its #, and 부서 becomes an identifier as well.
  const mine = setIdentifying(start, department.id, true).model;
  const theirs = setIdentifying(start, company.id, false).model;
  for (const merged of [mergeModels(start, mine, theirs), mergeModels(start, theirs, mine)])
    expect(rowsOf(merged, '사원')).toEqual(['#회사', '#사번', '#부서']);
});

const relate = buildModel({ 사원, 부서, 장비: ['#장비번호'] }, [['사원', '부서']]);
const [line] = relate.edges;
/**
 * The start for the table below. 사번 in 사원 has no description, so this one tells whether the old
 * key came back or a new one was made.
 */
const described = withItem('부서.사번', { description: '부서장' })(relate);
const cut = (model: ModelRecord) => removeRelationship(model, line.id).model;
const cutAndKeep = (model: ModelRecord) => removeRelationshipKeepAttrs(model, line.id).model;
/**
 * Dragging a box also changes the sides at which its lines end. The table expects that this
 * doesn't count as work on a line.
 */
const drag = (entity: string) => (model: ModelRecord) => {
  const nodes = moveNode(model.nodes, entity, { x: -900, y: 900 });
  return { ...model, nodes, edges: adjustEdgeHandles({ ...model, nodes }, new Set([entity])) };
};
const reshape = (model: ModelRecord): ModelRecord => ({
  ...model,
  edges: [{ ...line, data: { ...line.data, markerEnd: '_OneOrMore' } }],
});
/** A second line between the two, with the key of the first. */
const drawAgain = (model: ModelRecord) => {
  const next = draw('사원', '부서')(model);
  // Relies on the new line being the second in the list. Merged with `cut`, the first line goes
  // and this one holds the key, hence one line in the table.
  return resolveAttributeConflicts(next, { lineId: next.edges[1].id }, 'replace').model;
};
const renameIdentifier = (model: ModelRecord) => {
  const items = findAttrGroup(model.attrs, '사원')?.items ?? [];
  const change = changeAttributes(model, '사원', [{ ...items[0], text: '직원번호' }, ...items.slice(1)]);
  const [question] = change.questions;
  // The rename has to raise a question about the keys that follow the identifier. The check also
  // narrows the type, without which `changes` couldn't be read.
  if (question.kind !== 'propagation') throw new Error(question.kind);
  const ids = question.changes.flatMap(({ tree }) => tree.map(({ id }) => id));
  return answerPropagation(change.model, question, ids).model;
};

// Dragging a box or renaming the identifier in 사원 touches the line or the key only as a
// consequence, so the cut holds and 부서번호 is left alone. A new name, style or physical name for the
// key itself, or another marker on the line, is work on them, and both come back. `cutAndKeep` had
// not removed 사번, so that stays without a line.
test.each([
  { one: cut, other: drag('부서'), 부서: ['#부서번호'], lines: 0 },
  { one: cut, other: drag('사원'), 부서: ['#부서번호'], lines: 0 },
  { one: cut, other: renameIdentifier, 부서: ['#부서번호'], lines: 0 },
  { one: cutAndKeep, other: drag('부서'), 부서: ['#사번', '#부서번호'], lines: 0 },
  { one: remove('부서'), other: drag('부서'), 부서: [], lines: 0 },
  { one: remove('부서'), other: renameIdentifier, 부서: [], lines: 0 },
  {
    one: cut,
    other: withItem('부서.사번', { physicalName: 'HEAD' }),
    부서: ['#사번', '#부서번호'],
    lines: 1,
  },
  {
    one: cut,
    // The line comes back as what it has become, so 사번 is no longer an identifier.
    other: (model: ModelRecord) => setIdentifying(model, line.id, false).model,
    ...{ 부서: ['*사번', '#부서번호'], lines: 1 },
  },
  { one: cut, other: reshape, 부서: ['#사번', '#부서번호'], lines: 1 },
  { one: cut, other: drawAgain, 부서: ['#사번', '#부서번호'], lines: 1 },
  {
    one: cut,
    other: withItem('부서.사번', { style: { bold: true } }),
    부서: ['#사번', '#부서번호'],
    lines: 1,
  },
  {
    // Here the parent is gone as well. The renamed key brings back its line, which can't stand
    // without 사원.
    one: (model: ModelRecord) => remove('사원')(cut(model)),
    other: withItem('부서.사번', { text: '부서장' }),
    ...{ 부서: ['#부서장', '#부서번호'], lines: 1 },
  },
])('what is removed comes back only when somebody has worked on it ($#)', ({ one, other, ...expected }) => {
  const [mine, theirs] = [one(described), other(described)];
  for (const merged of [mergeModels(described, mine, theirs), mergeModels(described, theirs, mine)]) {
    expect(faultsOf(merged)).toEqual([]);
    expect({ 부서: rowsOf(merged, '부서'), lines: merged.edges.length }).toEqual(expected);
    // Finds the key by whatever name it has, since one case renames it. Where it is gone, the loop
    // below has nothing to check.
    const keys = findAttrGroup(merged.attrs, '부서')?.items.filter(({ text }) => text !== '부서번호') ?? [];
    for (const { description } of keys) expect(description).toBe('부서장');
  }
});

test('a line that only the program has changed, to open a circle, stays away once it is deleted', () => {
  const start = buildModel({ 사원, 부서 });
  const [mine, theirs] = [draw('사원', '부서')(start), draw('부서', '사원')(start)];
  const merged = mergeModels(start, mine, theirs);
  // The merge may have made either line non-identifying to open the circle, so both get their
  // turn. `known` has just its own line and `deleted` has none; the one that must be left is the
  // line of the other person.
  for (const known of [mine, theirs]) {
    const deleted = removeRelationship(known, known.edges[0].id).model;
    expect(mergeModels(known, merged, deleted).edges).toHaveLength(1);
  }
});

test('attributes typed in an entity that is new for both stay, though they had not heard of it before', () => {
  const known = buildModel({ 사원, 부서 });
  // The base doesn't have 부서 at all, so an attribute that one side lacks can't count as removed by
  // it. 위치 and 전화 both stay.
  const merged = mergeModels(
    buildModel({ 사원 }),
    setRows('부서', ['#부서번호', '위치'])(known),
    setRows('부서', ['#부서번호', '전화'])(known),
  );
  expect(rowsOf(merged, '부서').toSorted()).toEqual(['#부서번호', '위치', '전화']);
});

test('a group from which two people have taken all lines but one is gone', () => {
  // `known` is declared further down, which works because `groupOf` isn't called before that.
  const groupOf = (...edgeIds: string[]): ModelRecord => ({
    ...known,
    subtypeGroups: [{ id: 'group', edgeIds } as ModelRecord['subtypeGroups'][0]],
  });
  const known = buildModel({ 사원, 정규직: [], 계약직: [], 임원: [] }, [
    ['사원', '정규직'],
    ['사원', '계약직'],
    ['사원', '임원'],
  ]);
  const [first, second, third] = known.edges.map(({ id }) => id);
  // Own has left out the third line and theirs the first, so the second alone is in both. A group
  // of one line is none, and it goes altogether.
  const merged = mergeModels(groupOf(first, second, third), groupOf(first, second), groupOf(second, third));
  expect(merged.subtypeGroups).toEqual([]);
});
