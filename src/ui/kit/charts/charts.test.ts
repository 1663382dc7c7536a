/*
 * Checks the arithmetic behind the charts without drawing anything: axis ticks, ring shares and
 * country outlines.
 */
import { expect, test } from 'vitest';
import { sharesOf, ticksFor } from './chartRules';
import { projectPlace, worldShapes } from './worldShapes';

// No values still give two ticks. For 0.1 and 0.25 the rough step is 0.25 / 5 = 0.05, and the
// ticks must come out without floating-point remainders.
test.each([
  { values: [], expected: [0, 1] },
  { values: [3, 9], expected: [0, 2, 4, 6, 8, 10] },
  { values: [0.1, 0.25], expected: [0, 0.05, 0.1, 0.15, 0.2, 0.25] },
  { values: [-40, 60], expected: [-40, -20, 0, 20, 40, 60] },
])('an axis for $values has round steps', ({ values, expected }) => {
  expect(ticksFor(values)).toEqual(expected);
});

test('shares of a ring follow each other, and nothing has no share', () => {
  expect(sharesOf([1, 3])).toEqual([
    { start: 0, length: 25 },
    { start: 25, length: 75 },
  ]);
  // A total of zero must give a length of 0 and not NaN.
  expect(sharesOf([0])).toEqual([{ start: 0, length: 0 }]);
});

test('countries are put together from shared lines, also walked backwards', () => {
  // Each line is stored as steps from the point before, so the second one runs through (0, 0), (0,
  // 10) and (10, 0). In the ring, ~1 asks for it backwards.
  const topology = {
    transform: { scale: [1, 1] as [number, number], translate: [0, 0] as [number, number] },
    arcs: [
      [
        [0, 0],
        [10, 0],
      ] as [number, number][],
      [
        [0, 0],
        [0, 10],
        [10, -10],
      ] as [number, number][],
    ],
    objects: {
      countries: {
        geometries: [{ type: 'Polygon' as const, arcs: [[0, ~1]], properties: { name: 'Here' } }],
      },
    },
  };
  // Uses the real projection, so the test is about joining the lines and not about the formula.
  const at = (x: number, y: number) =>
    projectPlace([x, y])
      .map((part) => (part * 100).toFixed(1))
      .join(' ');
  // The corner where the two lines meet appears twice, once from each.
  const corners = [at(0, 0), at(10, 0), at(10, 0), at(0, 10), at(0, 0)];
  expect(worldShapes(topology, 100)).toEqual([{ name: 'Here', path: `M${corners.join('L')}Z` }]);
});
