/*
 * Lays one change at a time over a small model and pins the text, or null, that comes out. The
 * helpers copy only what they alter: untouched nodes and groups stay the same objects, as
 * `describeChange` compares by identity before it looks at fields.
 */
import { expect, test } from 'vitest';
import type { ModelRecord } from '@/model/records/model';
import { createNewMemoNode, createNewNode } from '@/model/records/nodes';
import { buildModel } from '../../../test/buildModel';
import { describeChange } from './describeChange';

const shop = buildModel({ 고객: ['#고객번호', '이름'], 주문: ['#주문번호'], 상품: [] }, [
  ['고객', '주문', 'NR'],
]);

/**
 * Only x changes, so the distance is exactly the number given: 30 is just enough to be told, 29 is
 * not.
 */
const move = (id: string, x: number) =>
  shop.nodes.map((node) =>
    node.id === id ? { ...node, position: { x: node.position.x + x, y: node.position.y } } : node,
  );

const memo = createNewMemoNode({ position: { x: 0, y: 0 } });
const withItems = (entityId: string, items: ModelRecord['attrs'][0]['items']) =>
  shop.attrs.map((group) => (group.entityId === entityId ? { entityId, items } : group));
const customer = shop.attrs[0].items;

// The id decides between the attribute texts: an item under a new id is an addition, and the one
// it replaces a deletion, while a new `text` under the old id is a change. A new `description`
// alone gives null.
test.each<[string | null, Partial<ModelRecord>]>([
  [
    '엔터티 추가: 배송',
    { nodes: [...shop.nodes, memo, createNewNode({ entityName: '배송', position: { x: 0, y: 0 } })] },
  ],
  ['메모 추가 (1개)', { nodes: [...shop.nodes, memo] }],
  ['엔터티 삭제: 상품', { nodes: shop.nodes.slice(0, 2) }],
  [
    '엔터티 추가: 배송 / 엔터티 삭제: 상품',
    { nodes: [...shop.nodes.slice(0, 2), createNewNode({ entityName: '배송', position: { x: 0, y: 0 } })] },
  ],
  ['관계 추가: 고객→상품', { edges: [...shop.edges, { ...shop.edges[0], id: 'new', target: '상품' }] }],
  ['관계 삭제 (1개)', { edges: [] }],
  ['속성 추가: 고객 (1개)', { attrs: withItems('고객', [...customer, { ...customer[1], id: 'new' }]) }],
  [
    '속성 추가: 고객 (1개) / 속성 삭제: 고객 (1개)',
    { attrs: withItems('고객', [customer[0], { ...customer[1], id: 'new' }]) },
  ],
  ['속성 삭제: 고객 (2개)', { attrs: withItems('고객', []) }],
  ['속성 변경: 고객', { attrs: withItems('고객', [customer[0], { ...customer[1], text: '성명' }]) }],
  ['속성 삭제: 고객 (전체)', { attrs: shop.attrs.slice(1) }],
  [null, { attrs: withItems('고객', [customer[0], { ...customer[1], description: '본명' }]) }],
  ['위치 이동: 고객', { nodes: move('고객', 30) }],
  [null, { nodes: move('고객', 29) }],
  [null, { modelName: '다른 이름' }],
])('a changed model is described as %s', (text, change) => {
  expect(describeChange(shop, { ...shop, ...change })).toBe(text);
});
