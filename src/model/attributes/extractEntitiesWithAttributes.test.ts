/*
 * Checks which nodes of a mixed model are passed on to analyses, under which names, and how a list
 * of ids narrows them.
 */
import { expect, test } from 'vitest';
import { createNewImageNode, createNewMemoNode, createNewNode } from '@/model/records/nodes';
import { buildModel } from '../../../test/buildModel';
import { extractEntitiesWithAttributes } from './extractEntitiesWithAttributes';

test('analyses see entities with their named attributes, and neither memos nor pictures', () => {
  const shop = buildModel({ 주문: ['#주문번호', '메모'], 고객: [] });
  const position = { x: 0, y: 0 };
  const unnamed = createNewNode({ id: 'x', position });
  unnamed.data.entityName = '';
  const memo = createNewMemoNode({ position });
  const model = { ...shop, nodes: [memo, ...shop.nodes, unnamed, createNewImageNode({ position })] };
  const names = (entityIds?: string[]) =>
    extractEntitiesWithAttributes(model, { entityIds }).map(({ entityName, attributes }) => [
      entityName,
      ...attributes.map(({ text }) => text),
    ]);
  expect(names()).toEqual([['주문', '주문번호', '메모'], ['고객'], ['알 수 없음']]);
  // The result follows the order of the model, not that of the ids, and an id that matches no
  // entity is skipped without an error.
  expect(names(['고객', '주문', '없음'])).toEqual([['주문', '주문번호', '메모'], ['고객']]);
});
