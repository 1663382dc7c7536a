import { getMarkerInset } from '@/model/notation/markers';
import type { EdgeData } from '@/model/records/edges';
import { moveOut, type Side } from '@/model/records/handles';
import type { Point, Size } from '@/model/records/nodes';
import { type Curve, pointOn } from './curves';

/** One end of a line: the point where it meets the box, and the side it leaves by. */
export interface LineEnd extends Point {
  side: Side;
}

export interface LineEnds {
  start: LineEnd;
  end: LineEnd;
  /** Where the entity lies, when both ends are at the same one. */
  loopAround?: Point & Size;
  data?: EdgeData;
}

const MAX_REACH = 60;

/** The two ends moved out of the boxes, to where the markers are drawn. */
function withoutMarkers({ start, end, loopAround, data }: LineEnds): [LineEnd, LineEnd] {
  const gap = 16 + (loopAround ? 2 : 0) - 8.75;
  const outOf = (place: LineEnd, inset: number) => ({ ...place, ...moveOut(place, place.side, gap + inset) });
  return [
    outOf(start, getMarkerInset(data?.markerStart || '_OnlyOne', true)),
    outOf(end, getMarkerInset(data?.markerEnd || '_ZeroOneOrMore', false)),
  ];
}

const isAcross = (side: Side): boolean => side === 'top' || side === 'bottom';

/** How far from a box its loops turn: the buttons of a line fit in between. */
const CLEARANCE = 35;
const LOOP_REACH = 25;
const ROUNDING = 15;

/** From a box back to it, around the corners between the two sides: over the top or the right of opposite ones. */
function loopCurve(from: LineEnd, to: LineEnd, { x, y, width, height }: Point & Size): Curve {
  const isOpposite = from.side !== to.side && isAcross(from.side) === isAcross(to.side);
  const way = isOpposite
    ? ([from.side, isAcross(from.side) ? 'right' : 'top', to.side] as const)
    : [from.side, to.side];
  const turns = way.slice(1).flatMap((side, i) => {
    const before = way[i];
    if (side === before) return [];
    const shift = (point: Point, away: number, on: number) => moveOut(moveOut(point, before, away), side, on);
    const corner = {
      x: before === 'left' || side === 'left' ? x : x + width,
      y: before === 'top' || side === 'top' ? y : y + height,
    };
    const turn = shift(corner, CLEARANCE, CLEARANCE);
    return [shift(turn, ROUNDING, -ROUNDING), turn, shift(turn, -ROUNDING, ROUNDING)];
  });
  return [from, moveOut(from, from.side, LOOP_REACH), ...turns, moveOut(to, to.side, LOOP_REACH), to];
}

export interface LineShape {
  curve: Curve;
  /** Where the line's name stands. */
  label: Point;
}

/** The curve of a relationship between two boxes, or from a box to itself. */
export function lineShape(ends: LineEnds): LineShape {
  const [from, to] = withoutMarkers(ends);
  const reach = Math.min(3 * Math.sqrt(Math.abs(to.x - from.x) + Math.abs(to.y - from.y)), MAX_REACH);
  const curve = ends.loopAround
    ? loopCurve(from, to, ends.loopAround)
    : [from, moveOut(from, from.side, reach), moveOut(to, to.side, reach), to];
  return { curve, label: pointOn(curve, 0.5) };
}
