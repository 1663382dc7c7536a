import type { Area } from '@/model/layout/area';
import type { Point } from '@/model/records/nodes';

/** Beside the left edge of a box stand its warnings. */
const MARK_WIDTH = 20;

const into = (start: number, end: number, low: number, high: number) =>
  Math.max(low - start, Math.min(0, high - end));

/** How far a thing has to move to lie in `view`; its left and upper edges count most. */
export const shiftInto = (thing: Area, view: Area): Point => ({
  x: into(thing.left, thing.right, view.left, view.right),
  y: into(thing.top, thing.bottom, view.top, view.bottom),
});

/** How far tools have to move to be in view: to the other side of their box, else along with the edge. */
export function shiftIntoView(tools: Area, box: Area, view: Area, zoom = 1): Point {
  const { x, y } = shiftInto(tools, view);
  if (x === 0) return { x, y };
  const across = box.left + box.right - tools.left - tools.right - (x < 0 ? MARK_WIDTH * zoom : 0);
  const isFree = tools.left + across >= view.left && tools.right + across <= view.right;
  return { x: isFree ? across : x, y };
}
