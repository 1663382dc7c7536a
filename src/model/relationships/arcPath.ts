import { moveOut, type Side } from '@/model/records/handles';
import type { Point } from '@/model/records/nodes';
import { type ArcPoint, type Frame, getHandlePosition } from './groupGeometry';

const OVERHANG = 12;
const TICK = 8;
const CORNER = 35;
const ROUNDING = 20;

/** The way along each side, clockwise around the box. */
const ONWARD: Record<Side, Point> = {
  top: { x: 1, y: 0 },
  right: { x: 0, y: 1 },
  bottom: { x: -1, y: 0 },
  left: { x: 0, y: -1 },
};

const NEXT: Record<Side, Side> = { top: 'right', right: 'bottom', bottom: 'left', left: 'top' };

const isAcross = (side: Side | undefined): boolean => side === 'top' || side === 'bottom';

const along = (point: ArcPoint, by: number): ArcPoint => {
  const { x, y } = point.side ? ONWARD[point.side] : { x: 0, y: 0 };
  return { ...point, x: point.x + x * by, y: point.y + y * by };
};

/** The end of a short stroke from `end` that leans towards the box. */
function tickAt(end: Point, neighbour: Point, centre: Point): Point {
  const length = Math.hypot(end.x - neighbour.x, end.y - neighbour.y) || 1;
  const x = (end.x - neighbour.x) / length;
  const y = (end.y - neighbour.y) / length;
  const turned = [1, -1].map((sign) => ({
    x: (x - sign * y) * Math.SQRT1_2,
    y: (sign * x + y) * Math.SQRT1_2,
  }));
  const inward = (direction: Point) => direction.x * (centre.x - end.x) + direction.y * (centre.y - end.y);
  const [tick] = turned.toSorted((a, b) => inward(b) - inward(a));
  return { x: end.x + tick.x * TICK, y: end.y + tick.y * TICK };
}

/** The corner outside the box between two adjacent sides. */
function getBarkerArcCorner({ x, y, width, height }: Frame, a: Side, b: Side): Point {
  const sides = [a, b];
  return {
    x: sides.includes('right') ? x + width + CORNER : x - CORNER,
    y: sides.includes('bottom') ? y + height + CORNER : y - CORNER,
  };
}

const towards = (corner: Point, point: Point, side: Side | undefined): Point =>
  isAcross(side)
    ? { x: corner.x + Math.sign(point.x - corner.x) * ROUNDING, y: corner.y }
    : { x: corner.x, y: corner.y + Math.sign(point.y - corner.y) * ROUNDING };

const text = ({ x, y }: Point): string => `${x} ${y}`;

/** The points in their order around the box, beginning behind the widest gap. */
function clockwise(points: ArcPoint[], centre: Point): ArcPoint[] {
  const placed = points
    .map((point) => ({ point, angle: Math.atan2(point.y - centre.y, point.x - centre.x) }))
    .sort((a, b) => a.angle - b.angle);
  const gaps = placed.map(({ angle }, i) =>
    i === 0 ? angle - placed[placed.length - 1].angle + 2 * Math.PI : angle - placed[i - 1].angle,
  );
  const first = gaps.indexOf(Math.max(...gaps));
  return [...placed.slice(first), ...placed.slice(0, first)].map(({ point }) => point);
}

/** Between marks on opposite sides one more, on the side between them: straight on, the arc would cross the box. */
const roundBox = (points: ArcPoint[], child: Frame): ArcPoint[] =>
  points.flatMap((point, i) => {
    const before = points[i - 1]?.side;
    if (!before || !point.side || NEXT[NEXT[before]] !== point.side) return [point];
    const side = NEXT[before];
    const middle = getHandlePosition(child, `target_${side}`);
    return [{ ...point, side, ...moveOut(middle, side, CORNER) }, point];
  });

/** An arc around the child through the marks of its lines, with a small tick at each end. */
export function barkerArcPath(points: ArcPoint[], child: Frame): string {
  if (points.length < 2) return '';
  const centre = { x: child.x + child.width / 2, y: child.y + child.height / 2 };
  const sorted = roundBox(clockwise(points, centre), child);
  const way = [along(sorted[0], -OVERHANG), ...sorted, along(sorted[sorted.length - 1], OVERHANG)];
  const last = way.length - 1;

  const parts = [`M ${text(tickAt(way[0], way[1], centre))}`, `L ${text(way[0])}`];
  for (const [i, point] of way.slice(1).entries()) {
    const before = way[i];
    const corner =
      before.side && point.side && before.side !== point.side
        ? getBarkerArcCorner(child, before.side, point.side)
        : undefined;
    if (corner) {
      parts.push(
        `L ${text(towards(corner, before, before.side))}`,
        `Q ${text(corner)} ${text(towards(corner, point, point.side))}`,
      );
    }
    parts.push(`L ${text(point)}`);
  }
  parts.push(`L ${text(tickAt(way[last], way[last - 1], centre))}`);
  return parts.join(' ');
}

/** Other notations than the usual one get a small curved mark in the middle of their lines. */
export function arcPath(notation: string, points: ArcPoint[], child: Frame): string {
  if (notation === 'BARKER') return barkerArcPath(points, child);
  const sorted = points.toSorted((a, b) => a.x - b.x);
  const [first, last] = [sorted[0], sorted[sorted.length - 1]];
  const angle = Math.atan2(last.y - first.y, last.x - first.x);
  const x = points.reduce((sum, point) => sum + point.x, 0) / points.length;
  const y = points.reduce((sum, point) => sum + point.y, 0) / points.length;
  const turn = (dx: number, dy: number) =>
    `${x + dx * Math.cos(angle) - dy * Math.sin(angle)} ${y + dx * Math.sin(angle) + dy * Math.cos(angle)}`;
  return `M ${turn(-25, -15)} Q ${x} ${y} ${turn(-25, 15)}`;
}
