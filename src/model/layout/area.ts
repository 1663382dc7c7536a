import type { Point } from '@/model/records/nodes';

export interface Area {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** The smallest area that holds all points. Without any, left and top are Infinity, right and bottom -Infinity. */
export function boundsOf(points: Iterable<Point>): Area {
  const area = { left: Infinity, top: Infinity, right: -Infinity, bottom: -Infinity };
  for (const { x, y } of points) {
    area.left = Math.min(area.left, x);
    area.top = Math.min(area.top, y);
    area.right = Math.max(area.right, x);
    area.bottom = Math.max(area.bottom, y);
  }
  return area;
}

export const doTouch = (a: Area, b: Area): boolean =>
  a.left <= b.right && a.right >= b.left && a.top <= b.bottom && a.bottom >= b.top;
