/*
 * Checks the geometry of group drawings on boxes of 200 by 100, with results small enough to work
 * out by hand. Handles are placed on a border first, then exclusive arcs are taken from their
 * points to the drawn path, and subtype symbols from their side to the connectors that start
 * there.
 */
import { expect, test } from 'vitest';
import type { DiagramEdge } from '@/model/records/edges';
import { barkerArcPath } from './arcPath';
import {
  type ArcPoint,
  frameOf,
  getExclusiveArcPoints,
  getHandlePosition,
  getSubtypeConnectorPaths,
  getSubtypeSymbolPosition,
} from './groupGeometry';

const box = (id: string, x: number, y: number) => ({ id, position: { x, y }, width: 200, height: 100 });
const line = (source: string, target: string, targetHandle: string): DiagramEdge => ({
  id: `${source}-${target}`,
  source,
  target,
  sourceHandle: 'source_bottom5',
  targetHandle,
});

// The digits are tenths of the side: left7 is 0.7 * 100 = 70 down. Without digits it is the
// middle, and without a handle the centre of the box.
test.each([
  { handle: 'target_left7', expected: { x: 0, y: 70 } },
  { handle: 'target_left', expected: { x: 0, y: 50 } },
  { handle: 'source_top3', expected: { x: 60, y: 0 } },
  { handle: undefined, expected: { x: 100, y: 50 } },
])('handle $handle sits at $expected', ({ handle, expected }) => {
  expect(getHandlePosition(frameOf(box('a', 0, 0)), handle)).toEqual(expected);
});

test('an arc runs round the corners between the sides of its lines, and never through the box', () => {
  const nodes = [box('child', 0, 0), box('a', -600, 0), box('b', 0, -600), box('c', 600, 0)];
  const lines = [
    { ...line('a', 'child', 'target_left5'), sourceHandle: 'source_right5' },
    line('b', 'child', 'target_top5'),
    { ...line('c', 'child', 'target_right5'), sourceHandle: 'source_left5' },
    { ...line('child', 'child', 'target_left7'), sourceHandle: 'source_left8' },
  ];
  const points = getExclusiveArcPoints(lines, nodes);
  // Rounded, because each point is interpolated between the chords of a sampled curve. The line
  // from the child to itself is no curve: its mark lies 35 straight out from left7.
  expect(points.map(({ x, y }) => [Math.round(x), Math.round(y)])).toEqual([
    [-35, 50],
    [100, -35],
    [235, 50],
    [-35, 70],
  ]);
  const cornersOf = (some: ArcPoint[]) => barkerArcPath(some, frameOf(nodes[0])).match(/Q \S+ \S+/g);
  expect(cornersOf(points)).toEqual(['Q -35 -35', 'Q 235 -35']);
  // From right to left the way below measures 85 + 270 + 65 = 420, the one above 460.
  expect(cornersOf([points[2], points[3]])).toEqual(['Q 235 135', 'Q -35 135']);
});

// In the last case the usual elbow at 150 + 30 = 180 would lie beyond the subtypes at 160, so the
// connectors turn halfway, at 155.
test.each([
  {
    children: [box('b', 0, 500), box('c', 300, 500)],
    direction: 'bottom',
    path: 'M 100 150 L 100 180 L 100 180 L 100 500',
  },
  {
    children: [box('b', 600, 0), box('c', 600, 300)],
    direction: 'right',
    path: 'M 250 50 L 280 50 L 280 50 L 600 50',
  },
  {
    children: [box('b', 0, 160), box('c', 300, 160)],
    direction: 'bottom',
    path: 'M 100 150 L 100 155 L 100 155 L 100 160',
  },
])('subtypes hang from a symbol on their side ($direction)', ({ children, direction, path }) => {
  const anchor = getSubtypeSymbolPosition(box('a', 0, 0), children);
  expect(anchor.direction).toBe(direction);
  // The connectors ignore these handles and end in the middle of the side that faces the symbol,
  // the left one when the direction is right.
  const lines = [line('a', 'b', 'target_top5'), line('a', 'c', 'target_top5')];
  const connectors = getSubtypeConnectorPaths(anchor, lines, children);
  expect(connectors.map((connector) => connector.edgeId)).toEqual(['a-b', 'a-c']);
  expect(connectors[0].path).toBe(path);
});
