/*
 * Runs `placeMenu` over a table of toggles in one window of 1400 by 900, with a menu that is 300
 * high in each case. The rows cover alignment, the shift back from the left and right edges, and
 * the change to the other side when the room runs out.
 */
import { expect, test } from 'vitest';
import { type Placement, placeMenu } from './placeMenu';

const PAGE = { width: 1400, height: 900 };
const toggleAt = (left: number, width = 80, top = 20) => ({
  left,
  right: left + width,
  top,
  bottom: top + 30,
});

// Near the bottom edge, a toggle from 850 to 880 leaves 10 below and 840 above, so the menu is
// fixed by `bottom` at 900 - 850 = 50. A menu aligned for 200 starts at 1380 - 200 = 1180, but its
// real 340 would end at 1520, so it moves to 1400 - 340 - 10 = 1050.
test.each<{
  when: string;
  placement: Placement;
  toggle: ReturnType<typeof toggleAt>;
  width: number;
  alignedWidth?: number;
  expected: object;
}>([
  {
    when: 'there is room',
    placement: 'bottom-start',
    toggle: toggleAt(50),
    width: 220,
    expected: { left: 50, top: 50 },
  },
  {
    when: 'it would pass the right edge',
    placement: 'bottom-start',
    toggle: toggleAt(1300),
    width: 220,
    expected: { left: 1170, top: 50 },
  },
  {
    when: 'it would pass the left edge',
    placement: 'bottom-end',
    toggle: toggleAt(70),
    width: 200,
    expected: { left: 10, top: 50 },
  },
  {
    when: 'it is centred',
    placement: 'bottom-center',
    toggle: toggleAt(400, 100),
    width: 200,
    expected: { left: 350, top: 50 },
  },
  {
    when: 'it opens upwards',
    placement: 'top-start',
    toggle: toggleAt(50, 80, 600),
    width: 200,
    expected: { left: 50, bottom: 300 },
  },
  {
    when: 'it opens beside the toggle',
    placement: 'middle-end-top',
    toggle: toggleAt(500, 100, 300),
    width: 200,
    expected: { left: 400, top: 300 },
  },
  {
    when: 'the toggle is near the bottom edge',
    placement: 'bottom-start',
    toggle: toggleAt(50, 80, 850),
    width: 200,
    expected: { left: 50, bottom: 50 },
  },
  {
    when: 'it is wider than it was aligned for',
    placement: 'bottom-end',
    toggle: toggleAt(1300),
    width: 340,
    alignedWidth: 200,
    expected: { left: 1050, top: 50 },
  },
])('a menu stays in the window when $when', ({ placement, toggle, width, alignedWidth, expected }) => {
  // An `alignedWidth` left undefined falls back to the menu's own width. The match is partial
  // because the rows do not list `maxHeight`.
  expect(placeMenu(placement, toggle, { width, height: 300 }, PAGE, alignedWidth)).toMatchObject(expected);
});
