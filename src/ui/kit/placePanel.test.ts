/*
 * Checks the panel arithmetic with plain numbers: the opening size and place, the limits of
 * dragging and resizing, and the search for a spot that leaves something else in sight. No element
 * is drawn, since these functions take sizes and points only.
 */
import { expect, test } from 'vitest';
import { boundPanel, fitPanel, placeClearOf, resizePanel } from './placePanel';

/**
 * A plain size that hides the global `window` in this module.
 */
const window = { width: 1400, height: 900 };

test.each([
  [{ width: 800, height: 600 }, 'center', window, { width: 800, height: 600, x: 300, y: 150 }],
  [
    { width: 1000, height: 680 },
    'center',
    { width: 900, height: 700 },
    { width: 860, height: 660, x: 20, y: 20 },
  ],
  [{ width: '800px', height: 'auto' }, 'top-right', window, { width: 800, height: 600, x: 580, y: 20 }],
  [{ width: 800, height: 600 }, 'bottom-right', window, { width: 800, height: 600, x: 580, y: 280 }],
] as const)('a panel of %o opens at %s of %o', (wanted, position, size, expected) => {
  expect(fitPanel(wanted, position, size)).toEqual(expected);
});

// At a width of 800, 100 pixels stay in reach sideways: x runs from 100 - 800 = -700 to 1400 - 100
// = 1300. y stops at 900 - 50 = 850.
test.each([
  ['far left and up', { x: -5000, y: -5000 }, { x: -700, y: 0 }],
  ['far right and down', { x: 5000, y: 5000 }, { x: 1300, y: 850 }],
])('a panel dragged %s stays within reach', (_way, wanted, expected) => {
  expect(boundPanel(wanted, 800, window)).toEqual(expected);
});

// At x 1300 only 1400 - 1300 - 20 = 80 is left, which outweighs the least width of 400.
test.each([
  ['keeps its least size', { x: 100, y: 100 }, { width: 400, height: 300 }],
  ['gives way to the edge', { x: 1300, y: 100 }, { width: 80, height: 300 }],
])('a panel made too small %s', (_what, corner, expected) => {
  const least = { width: 400, height: 300 };
  expect(resizePanel({ width: 10, height: 10 }, least, corner, window)).toEqual(expected);
});

const box = { width: 400, height: 500 };
const view = { left: 0, top: 0, right: 1400, bottom: 900 };

// Right of the second area the box starts at 650 + 10 = 660. For the third, the right side has no
// room, so it goes to 850 - 10 - 400 = 440. When each place covers equally much, distance decides
// and the box stays.
test.each([
  ['stays', { left: 100, top: 100, right: 300, bottom: 300 }, { x: 500, y: 100 }],
  ['goes to the right', { left: 450, top: 50, right: 650, bottom: 300 }, { x: 660, y: 100 }],
  ['goes to the left', { left: 850, top: 50, right: 1050, bottom: 880 }, { x: 440, y: 100 }],
  ['covers what is everywhere', view, { x: 500, y: 100 }],
])('a box wanted at (500, 100) %s, beside %o', (_way, free, expected) => {
  expect(placeClearOf(free, box, { x: 500, y: 100 }, view)).toEqual(expected);
});
