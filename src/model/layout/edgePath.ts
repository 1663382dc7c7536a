import { getMarkerInset } from '@/model/notation/markers';
import type { EdgeData } from '@/model/records/edges';
import { getHandleSide, moveOut, type Side } from '@/model/records/handles';
import type { Point } from '@/model/records/nodes';
import type { Curve } from './curves';

/** One end of a line: the point where it meets the box, and the side it leaves by. */
export interface LineEnd extends Point {
  side: Side;
}

export interface LineEnds {
  start: LineEnd;
  end: LineEnd;
  /** Both ends are at one entity. */
  isLoop: boolean;
  data?: EdgeData;
}

const MAX_REACH = 60;

/** How far the loop of an entity to itself swings out, by the sides it joins. */
const LOOPS: Record<string, [x: number, y: number]> = {
  'top-top': [0, -30],
  'bottom-bottom': [0, 30],
  'left-left': [-30, 0],
  'right-right': [30, 0],
  'left-bottom': [-30, 24],
  'bottom-left': [-24, 30],
  'right-bottom': [30, 24],
  'bottom-right': [24, 30],
  'top-right': [30, -24],
  'right-top': [24, -30],
  'top-left': [-30, -24],
  'left-top': [-24, -30],
};

/** The two ends moved out of the boxes, to where the markers are drawn. */
function withoutMarkers({ start, end, isLoop, data }: LineEnds): [Point, Point] {
  let from: Point = start;
  let to: Point = end;
  if (isLoop && start.x === end.x && start.y === end.y) {
    if (start.side === 'right') from = { x: start.x - 50, y: start.y };
    if (end.side === 'left') to = { x: end.x + 50, y: end.y };
  }
  const gap = 16 + (isLoop ? 2 : 0) - 8.75;
  return [
    moveOut(from, start.side, gap + getMarkerInset(data?.markerStart || '_OnlyOne', true)),
    moveOut(to, end.side, gap + getMarkerInset(data?.markerEnd || '_ZeroOneOrMore', false)),
  ];
}

export interface LineShape {
  curve: Curve;
  /** Where the line's name stands. */
  label: Point;
}

/** The curve of a relationship between two boxes, or from a box to itself. */
export function lineShape(ends: LineEnds): LineShape {
  const [from, to] = withoutMarkers(ends);
  const { start, end, isLoop, data } = ends;
  if (isLoop) {
    const sides = `${getHandleSide(data?.sourceHandle) ?? start.side}-${getHandleSide(data?.targetHandle) ?? end.side}`;
    const [x, y] = LOOPS[sides] ?? [0, -30];
    const swing = (point: Point): Point => ({ x: point.x + 1.5 * x, y: point.y + 1.5 * y });
    return {
      curve: [from, swing(from), swing(to), to],
      label: { x: (from.x + to.x) / 2 + x, y: (from.y + to.y) / 2 + y },
    };
  }
  const reach = Math.min(3 * Math.sqrt(Math.abs(to.x - from.x) + Math.abs(to.y - from.y)), MAX_REACH);
  const out = moveOut(from, start.side, reach);
  const into = moveOut(to, end.side, reach);
  return {
    curve: [from, out, into, to],
    label: {
      x: (from.x + 3 * out.x + 3 * into.x + to.x) / 8,
      y: (from.y + 3 * out.y + 3 * into.y + to.y) / 8,
    },
  };
}
