/*
 * Runs `copyNodes`, `repeatClip` and `addClip` in the order a copy needs them, on small models
 * from `buildModel`. The checks follow the references between boxes, lines, attributes and groups,
 * which must all point into the copy.
 */
import { expect, test } from 'vitest';
import { buildModel, rowsOf } from '../../../test/buildModel';
import { addClip, copyNodes, repeatClip } from './copyNodes';

test('a copied pair has its own line and key; what led outside stays behind', () => {
  const model = buildModel({ 고객: ['#고객번호'], 주문: [], 배송: ['#배송번호'] }, [
    ['고객', '주문'],
    ['배송', '주문'],
  ]);
  // Unique keys and `symbolsBefore` refer to attributes by id, so both must change along with the
  // ids of the items.
  model.attrs[0].uniqueKeys = [['고객.고객번호']];
  Object.assign(model.edges[0].data ?? {}, { symbolsBefore: { '주문.고객번호': 'o' } });
  const clip = repeatClip(copyNodes(model, new Set(['고객', '주문'])), { x: 30, y: 40 });
  expect(clip.attrs[0].uniqueKeys).toEqual([[clip.attrs[0].items[0].id]]);
  expect(clip.edges[0].data?.symbolsBefore).toEqual({ [clip.attrs[1].items[1].id]: 'o' });
  const [customer, order] = clip.nodes;
  expect(order.position).toEqual({
    x: model.nodes[1].position.x + 30,
    y: model.nodes[1].position.y + 40,
  });
  expect(order.data).toMatchObject({ entityId: order.id, entityName: '주문' });
  expect(clip.edges).toHaveLength(1);
  expect(clip.edges[0]).toMatchObject({ source: customer.id, target: order.id });
  // The handles are part of the line's id.
  expect(clip.edges[0].id).toContain(`${customer.id}source_right5-${order.id}target_left5-`);

  const next = addClip(model, clip);
  // Apart from ids, the copied child must show the same rows as its original.
  expect(rowsOf(next, order.id)).toEqual(rowsOf(model, '주문'));
  const lines = clip.attrs[1].items.map((item) => [item.text, item.edgeId]);
  // 배송 wasn't copied, so its key stays in the child as an attribute but names no line.
  expect(Object.fromEntries(lines)).toEqual({ 고객번호: clip.edges[0].id, 배송번호: '' });
  const ids = next.attrs.flatMap((group) => group.items.map((item) => item.id));
  // One id used twice would make the set smaller than the list.
  expect(new Set(ids).size).toBe(ids.length);
});

test('subtypes and arcs are copied with their lines, unless fewer than two of these come along', () => {
  const model = buildModel({ 고객: ['#고객번호'], 개인: [], 법인: [], 외국인: [] }, [
    ['고객', '개인'],
    ['고객', '법인'],
    ['고객', '외국인'],
  ]);
  // All three lines form one subtype group. Copying two of the children leaves two lines, enough
  // for a group; copying one child leaves a single line, and the group goes.
  const edgeIds = model.edges.map((edge) => edge.id);
  const group = { id: 'g', edgeIds, notation: 'BARKER', createdAt: '' };
  const kinds = { isExclusive: true, isComplete: false, discriminator: '구분' };
  model.subtypeGroups = [{ ...group, ...kinds, sourceEntityId: '고객' }];

  const clip = repeatClip(copyNodes(model, new Set(['고객', '개인', '법인'])), { x: 0, y: 0 });
  expect(clip.subtypeGroups).toMatchObject([
    { ...kinds, sourceEntityId: clip.nodes[0].id, edgeIds: clip.edges.map((edge) => edge.id) },
  ]);
  expect(clip.subtypeGroups[0].id).not.toBe('g');
  expect(copyNodes(model, new Set(['고객', '개인'])).subtypeGroups).toEqual([]);
});
