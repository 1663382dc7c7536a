/*
 * Checks where a model opens, with or without a viewport to return to, and which point is centred
 * on for a picked box or row.
 */
import { expect, test } from 'vitest';
import { createNewNode } from '@/model/records/nodes';
import { openingViewport, pointToCentre } from './viewport';

/**
 * The corner comes from both boxes, left 300 from one and top 120 from the other: 50 - 300 = -250
 * and 50 - 120 = -70.
 */
const nodes = [
  createNewNode({ position: { x: 300, y: 900 } }),
  createNewNode({ position: { x: 700, y: 120 } }),
];

test.each([
  { when: 'it has a place of its own', own: { x: 1, y: 2, zoom: 0.5 }, expected: { x: 1, y: 2, zoom: 0.5 } },
  { when: 'only this machine remembers it', own: {}, expected: { x: 7, y: 8, zoom: 2 } },
])('a model opens where it was left when $when', ({ own, expected }) => {
  expect(openingViewport(nodes, own, { x: 7, y: 8, zoom: 2 })).toEqual(expected);
});

test('a model never seen before opens with its first boxes in the corner', () => {
  expect(openingViewport(nodes, {}, null)).toEqual({ x: -250, y: -70, zoom: 1 });
  expect(openingViewport([], {}, null)).toBeUndefined();
});

// Half of 150 is 75; from a height of 200 on, half the header counts, 28 / 2 = 14. The row at
// index 2 has its middle at 28 + 24 × 2.5 = 88.
test.each([
  { what: 'a short box', height: 150, y: 75 },
  { what: 'the header of a long box', height: 240, y: 14 },
  { what: 'a row', height: 240, row: { index: 2, count: 8 }, y: 88 },
])('picking shows $what in the middle', ({ height, row, y }) => {
  expect(pointToCentre({ x: 0, y: 0 }, { width: 200, height }, row)).toEqual({ x: 100, y });
});
