import type { Point } from '@/model/records/nodes';
import type { Area } from './area';

/** A cubic curve: start, two control points, end. Each further piece adds two control points and its end. */
export type Curve = Point[];

export const curvePath = ([start, ...others]: Curve): string =>
  `M ${start.x} ${start.y} C ${others.map(({ x, y }) => `${x} ${y}`).join(', ')}`;

/** The point at `share` of the way; all pieces count alike. */
export function pointOn(curve: Curve, share: number): Point {
  const pieces = (curve.length - 1) / 3;
  const piece = Math.min(Math.floor(share * pieces), pieces - 1);
  const [a, b, c, d] = pieces > 1 ? curve.slice(3 * piece) : curve;
  const t = share * pieces - piece;
  const s = 1 - t;
  const [k0, k1, k2, k3] = [s * s * s, 3 * s * s * t, 3 * s * t * t, t * t * t];
  return {
    x: k0 * a.x + k1 * b.x + k2 * c.x + k3 * d.x,
    y: k0 * a.y + k1 * b.y + k2 * c.y + k3 * d.y,
  };
}

const between = (p: Point, q: Point, t: number): Point => ({
  x: p.x + (q.x - p.x) * t,
  y: p.y + (q.y - p.y) * t,
});

function split([a, b, c, d]: Curve, t: number): [Curve, Curve] {
  const ab = between(a, b, t);
  const bc = between(b, c, t);
  const cd = between(c, d, t);
  const abc = between(ab, bc, t);
  const bcd = between(bc, cd, t);
  const middle = between(abc, bcd, t);
  return [
    [a, ab, abc, middle],
    [middle, bcd, cd, d],
  ];
}

export interface CutCurve {
  curve: Curve;
  /** Length of the piece cut off at the start, for the dashes to stay where they were. */
  skipped: number;
  hasStart: boolean;
  hasEnd: boolean;
}

const SAMPLES = 40;
/** Shorter curves are cheap to draw whole. */
const LONG = 2500;

const touches = (p: Point, q: Point, area: Area): boolean =>
  Math.max(p.x, q.x) >= area.left &&
  Math.min(p.x, q.x) <= area.right &&
  Math.max(p.y, q.y) >= area.top &&
  Math.min(p.y, q.y) <= area.bottom;

/**
 * The piece of a long curve that lies in `area`, or nothing when none does. The browser computes the dashes
 * of a whole line for each tile it paints, so a line of 10,000 px makes every movement of the view stall.
 */
export function cutCurve(curve: Curve, area: Area): CutCurve | undefined {
  const whole = { curve, skipped: 0, hasStart: true, hasEnd: true };
  if (curve.length > 4 || Math.hypot(curve[3].x - curve[0].x, curve[3].y - curve[0].y) <= LONG) return whole;

  let first = -1;
  let last = -1;
  let length = 0;
  let skipped = 0;
  let before = curve[0];
  for (let i = 1; i <= SAMPLES; i++) {
    const point = pointOn(curve, i / SAMPLES);
    if (touches(before, point, area)) {
      if (first < 0) {
        first = i - 1;
        skipped = length;
      }
      last = i;
    }
    length += Math.hypot(point.x - before.x, point.y - before.y);
    before = point;
  }
  if (first < 0) return undefined;

  const from = first / SAMPLES;
  const to = last / SAMPLES;
  const tail = from > 0 ? split(curve, from)[1] : curve;
  const piece = to < 1 ? split(tail, (to - from) / (1 - from))[0] : tail;
  return { curve: piece, skipped, hasStart: first === 0, hasEnd: last === SAMPLES };
}
