/*
 * Checks which sides and slots of two boxes a line is joined to: for one pair of positions, after
 * an entity has moved, and when other lines already occupy handles. The handle names hold the end,
 * the side and a slot number, so each expected pair can be read as a place on the box.
 */
import { expect, test } from 'vitest';
import { buildModel, lineOf } from '../../../test/buildModel';
import { createNewEdge } from '../records/edges';
import { HANDLE_SPOTS } from '../records/handles';
import { adjustEdgeHandles, assignEdgeHandles, determineOptimalHandles } from './assignEdgeHandles';

// Without index and count a line gets its place from the offset alone; with them, lines of one
// side are spread, as slot 6 for the second of two shows.
test.each([
  { dx: 300, dy: 0, expected: ['source_right5', 'target_left5'] },
  { dx: -300, dy: 0, expected: ['source_left5', 'target_right5'] },
  { dx: 50, dy: 100, expected: ['source_right7', 'target_left7'] },
  { dx: 20, dy: 100, expected: ['source_bottom5', 'target_top5'] },
  { dx: 300, dy: 0, index: 1, count: 2, expected: ['source_right6', 'target_left6'] },
  { dx: 0, dy: 300, index: 0, count: 2, expected: ['source_bottom3', 'target_top3'] },
  { dx: -45, dy: 300, expected: ['source_bottom3', 'target_top3'] },
])('a child at $dx, $dy is joined on the facing sides ($expected)', ({ dx, dy, index, count, expected }) => {
  const at = (id: string, x: number, y: number) => ({ id, position: { x, y } });
  const handles = assignEdgeHandles(at('a', 0, 0), at('b', dx, dy), [], 'e', undefined, index, count);
  // Relies on the result listing the source handle before the target handle.
  expect(Object.values(handles)).toEqual(expected);
});

test('lines follow a moved entity and keep away from the handles of other lines', () => {
  const model = buildModel({ 고객: [], 주문: [], 상세: [] }, [
    ['고객', '주문'],
    ['고객', '상세'],
    ['주문', '상세'],
  ]);
  const nodes = model.nodes.map((node) =>
    node.id === '고객' ? { ...node, position: { x: 2000, y: 0 } } : node,
  );
  const edges = adjustEdgeHandles({ nodes, edges: model.edges }, new Set(['고객']));
  const handles = edges.slice(0, 2).map((line) => [line.sourceHandle, line.data?.targetHandle]);
  // Both lines now leave 고객 on its left; the second takes slot 4 because the first holds slot 5.
  expect(handles).toEqual([
    ['source_left5', 'target_right5'],
    ['source_left4', 'target_right5'],
  ]);
  // A line between two unmoved entities must stay the same object, not just an equal one.
  expect(edges[2]).toBe(lineOf(model, '주문', '상세'));
});

/**
 * These lines end at 'c', so they occupy handles of 'a' while those of 'b' stay free.
 */
const drawnFrom = (...handles: string[]) =>
  handles.map((sourceHandle, i) => ({
    ...createNewEdge({ source: 'a', target: 'c', sourceHandle, targetHandle: '' }, true),
    id: `${i}`,
  }));
const allRight = [1, 2, 3, 4, 5, 6, 7, 8, 9].map((slot) => `source_right${slot}`);

// A taken slot 5 gives way to 4, a full side to another side. With every spot taken the source
// gets undefined, and the target is still chosen.
test.each([
  { dx: 300, dy: 0, expected: ['source_right5', 'target_left5'] },
  { dx: 50, dy: 400, expected: ['source_bottom7', 'target_top7'] },
  { dx: 0, dy: -300, expected: ['source_top5', 'target_bottom5'] },
  { dx: 300, dy: 1000, expected: ['source_right9', 'target_left9'] },
  { dx: 300, dy: 0, taken: ['source_right5'], expected: ['source_right4', 'target_left5'] },
  { dx: 300, dy: 0, taken: allRight, expected: ['source_left1', 'target_left5'] },
  {
    dx: 300,
    dy: 0,
    taken: HANDLE_SPOTS.map((spot) => spot.id),
    expected: [undefined, 'target_left5'],
  },
])(
  'a line drawn by the program to a child at $dx, $dy takes $expected',
  ({ dx, dy, taken = [], expected }) => {
    const at = (id: string, x: number, y: number) => ({ id, position: { x, y } });
    const handles = determineOptimalHandles(at('a', 0, 0), at('b', dx, dy), drawnFrom(...taken));
    expect(Object.values(handles)).toEqual(expected);
  },
);
