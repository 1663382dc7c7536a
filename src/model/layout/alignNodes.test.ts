/*
 * Checks the new places of boxes against numbers worked out by hand, for lining up, spreading and
 * laying out in rows.
 */
import { expect, test } from 'vitest';
import { type Alignment, alignNodes, layOutInRows } from './alignNodes';

const box = (id: string, x: number, y: number, width = 100, height = 100) => ({ id, x, y, width, height });
/**
 * The widths differ, so that left edges, right edges and middles each call for other places.
 */
const boxes = [box('a', 0, 0, 50), box('b', 400, 30, 200), box('c', 100, 90)];

// For the horizontal centre the middles 25, 500 and 150 average 225, less half of each width.
// Spreading goes by x, not by list order: `c` lands halfway between 0 and 400.
test.each<{ kind: Alignment; axis: 'x' | 'y'; expected: number[] }>([
  { kind: 'left', axis: 'x', expected: [0, 0, 0] },
  { kind: 'right', axis: 'x', expected: [550, 400, 500] },
  { kind: 'center-horizontal', axis: 'x', expected: [200, 125, 175] },
  { kind: 'top', axis: 'y', expected: [0, 0, 0] },
  { kind: 'bottom', axis: 'y', expected: [90, 90, 90] },
  { kind: 'center-vertical', axis: 'y', expected: [40, 40, 40] },
  { kind: 'distribute-horizontal', axis: 'x', expected: [0, 400, 200] },
])('$kind', ({ kind, axis, expected }) => {
  const places = alignNodes(boxes, kind);
  expect(boxes.map(({ id }) => places.get(id)?.[axis])).toEqual(expected);
});

test('spreading twice moves nothing the second time, and one box has nothing to line up with', () => {
  const once = alignNodes(boxes, 'distribute-horizontal');
  const spread = boxes.map((b) => ({ ...b, ...once.get(b.id) }));
  expect(alignNodes(spread, 'distribute-horizontal')).toEqual(once);
  expect(alignNodes([boxes[0]], 'left').size).toBe(0);
});

test('boxes of about one height end in one row, 80 px apart', () => {
  // The old heights allow a row 50 px of difference, so `b` at 40 joins `a`. The new sizes set the
  // steps: 120 + 80 across, 150 + 80 down.
  const places = layOutInRows([box('b', 300, 40), box('a', 10, 0), box('c', 0, 200)], () => ({
    width: 120,
    height: 150,
  }));
  expect(Object.fromEntries(places)).toEqual({
    a: { x: 0, y: 0 },
    b: { x: 200, y: 0 },
    c: { x: 0, y: 230 },
  });
});
