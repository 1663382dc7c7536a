/*
 * Checks with plain rectangles, without a page, when tools stay, change to the other side of their
 * box or only move along with the edge.
 */
import { expect, test } from 'vitest';
import { shiftIntoView } from './shiftIntoView';

const view = { left: 50, top: 100, right: 800, bottom: 700 };
const at = (left: number, top: number, width: number, height: number) => ({
  left,
  top,
  right: left + width,
  bottom: top + height,
});

// At the right edge, mirroring gives 600 + 780 - 794 - 860 - 20 = -294, the 20 leaving room for
// the warnings. Beside the wide box it would end at 890, past 800, so the tools move just 70.
test.each([
  { where: 'in view', box: at(300, 200, 180, 200), tools: at(240, 180, 56, 80), shift: { x: 0, y: 0 } },
  {
    where: 'at the left edge',
    box: at(60, 200, 180, 200),
    tools: at(0, 180, 56, 80),
    shift: { x: 244, y: 0 },
  },
  { where: 'above', box: at(300, 90, 180, 200), tools: at(240, 64, 56, 80), shift: { x: 0, y: 36 } },
  {
    where: 'at the right edge',
    box: at(600, 200, 180, 200),
    tools: at(794, 240, 66, 24),
    shift: { x: -294, y: 0 },
  },
  {
    where: 'beside a box as wide as the view',
    box: at(40, 200, 790, 200),
    tools: at(-20, 200, 56, 80),
    shift: { x: 70, y: 0 },
  },
])('tools $where move by $shift', ({ box, tools, shift }) => {
  expect(shiftIntoView(tools, box, view)).toEqual(shift);
});
