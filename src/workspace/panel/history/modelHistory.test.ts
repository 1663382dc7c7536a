/*
 * Checks how a model is counted and which entity stands for a history step. Variants of one small
 * model play the states before and after, and each row of the table reaches another rule of
 * findPreviewEntity.
 */
import { expect, test } from 'vitest';
import type { HistoryEntry } from '@/core/history/historyManager';
import type { ModelRecord } from '@/model/records/model';
import { statsOf } from '@/workspace/cloud/modelStats';
import { buildModel } from '../../../../test/buildModel';
import { countOf, findPreviewEntity } from './modelHistory';

/**
 * The expected entity is not the first one, except in the row for the fallback, so a rule that
 * fails to match cannot pass by chance.
 */
const shop = buildModel({ 고객: ['#번호'], 주문: ['#번호'], 상품: ['#번호'] });
const without = (name: string) => ({ ...shop, nodes: shop.nodes.filter((node) => node.id !== name) });
const moved = {
  ...shop,
  nodes: shop.nodes.map((node) => (node.id === '상품' ? { ...node, position: { x: 9, y: 9 } } : node)),
};
const retyped = {
  ...shop,
  attrs: shop.attrs.map((group) =>
    group.entityId === '주문' ? { ...group, items: [{ ...group.items[0], dataType: 'DATE' }] } : group,
  ),
};

// The entity still counts as a box; only its attributes add nothing.
test('an entity without attributes counts as none', () => {
  const model = buildModel({ 고객: ['#번호'], 빈표: [] });
  expect(countOf(model)).toEqual({ entities: 2, lines: 0, attributes: 1 });
  expect(statsOf(model)).toEqual({ entityCount: 2, attrCount: 1 });
});

const step = (state: ModelRecord, action = '변경'): HistoryEntry => ({ state, action, timestamp: 1 });

test.each<[string, HistoryEntry[], ModelRecord | undefined, string]>([
  ['removed by the next step', [step(shop), step(without('상품'))], undefined, '상품'],
  ['changed since, as the model shows', [step(shop)], retyped, '주문'],
  ['moved', [step(shop)], moved, '상품'],
  ['named by the last step', [step(shop, '엔터티 삭제: 주 문')], undefined, '주문'],
  ['changed before the last step', [step(without('주문')), step(shop)], undefined, '주문'],
  ['the first, when nothing tells', [step(shop)], undefined, '고객'],
])('the entity %s is shown', (_, past, live, expected) => {
  // Index 1 is used only where the second state is `shop`, to compare backwards with the step
  // before it. The other rows look at index 0.
  expect(findPreviewEntity(past, past.length === 2 && past[1].state === shop ? 1 : 0, live)?.id).toBe(
    expected,
  );
});
