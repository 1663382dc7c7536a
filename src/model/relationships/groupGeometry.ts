import { type Curve, pointOn } from '@/model/layout/curves';
import type { DiagramEdge } from '@/model/records/edges';
import { borderPoint, getHandleSide, moveOut, type Side } from '@/model/records/handles';
import type { Point, Size } from '@/model/records/nodes';

/** What the drawings of groups need of a box: its corner and its size. */
export interface GroupBox {
  id: string;
  position: Point;
  measured?: { width?: number; height?: number };
  width?: number;
  height?: number;
}

export interface Frame extends Point, Size {}

export const frameOf = ({ position, measured, width, height }: GroupBox): Frame => ({
  x: position.x,
  y: position.y,
  width: measured?.width || width || 150,
  height: measured?.height || height || 100,
});

const centreOf = ({ x, y, width, height }: Frame): Point => ({ x: x + width / 2, y: y + height / 2 });

const findBox = (nodes: GroupBox[], id: string): GroupBox | undefined => nodes.find((node) => node.id === id);

/** Where a handle sits on the border of a box. */
export function getHandlePosition(frame: Frame, handleId: string | null | undefined): Point {
  const side = getHandleSide(handleId);
  if (!side) return centreOf(frame);
  const slot = /\d+$/.exec(handleId ?? '')?.[0];
  const { x, y } = borderPoint(frame, side, slot ? Number(slot) / 10 : undefined);
  return { x: frame.x + x, y: frame.y + y };
}

const CHORDS = 50;

/** The point of a line that lies `distance` before its end at the child, measured along the line. */
export function getPointNearTarget(
  line: DiagramEdge,
  child: GroupBox,
  parent: GroupBox,
  distance = 35,
): Point {
  const sourceHandle = line.sourceHandle ?? line.data?.sourceHandle;
  const targetHandle = line.targetHandle ?? line.data?.targetHandle;
  const start = getHandlePosition(frameOf(parent), sourceHandle);
  const end = getHandlePosition(frameOf(child), targetHandle);
  // A line around its own box comes straight to it.
  if (line.source === line.target) return moveOut(end, getHandleSide(targetHandle) ?? 'left', distance);
  const reach = Math.hypot(end.x - start.x, end.y - start.y) / 2;
  const curve: Curve = [
    start,
    moveOut(start, getHandleSide(sourceHandle) ?? 'right', reach),
    moveOut(end, getHandleSide(targetHandle) ?? 'left', reach),
    end,
  ];
  const points = Array.from({ length: CHORDS + 1 }, (_, i) => pointOn(curve, i / CHORDS));
  const lengths = points.slice(1).map((point, i) => Math.hypot(point.x - points[i].x, point.y - points[i].y));
  let left = lengths.reduce((sum, length) => sum + length, 0) - distance;
  if (left <= 0) return pointOn(curve, 0.5);
  for (const [i, length] of lengths.entries()) {
    if (left <= length) return pointOn(curve, (i + left / length) / CHORDS);
    left -= length;
  }
  return end;
}

/** The mark of an arc on one of its lines. */
export interface ArcPoint extends Point {
  edgeId: string;
  side: Side | undefined;
}

export const getExclusiveArcPoints = (lines: DiagramEdge[], nodes: GroupBox[], distance = 35): ArcPoint[] =>
  lines.flatMap((line) => {
    const child = findBox(nodes, line.target);
    const parent = findBox(nodes, line.source);
    if (!child || !parent) return [];
    const side = getHandleSide(line.targetHandle ?? line.data?.targetHandle);
    return [{ edgeId: line.id, side, ...getPointNearTarget(line, child, parent, distance) }];
  });

/** Where the symbol of a subtype group stands, and to which side of the supertype. */
export interface SubtypeAnchor extends Point {
  direction: Side;
}

/** Beside the supertype, on the side where most of its subtypes lie. */
export function getSubtypeSymbolPosition(
  parent: GroupBox,
  children: GroupBox[],
  distance = 50,
): SubtypeAnchor {
  const frame = frameOf(parent);
  const centre = centreOf(frame);
  const below = { x: centre.x, y: frame.y + frame.height + distance, direction: 'bottom' } as const;
  if (children.length === 0) return below;
  const centres = children.map((child) => centreOf(frameOf(child)));
  const dx = centres.reduce((sum, { x }) => sum + x, 0) / centres.length - centre.x;
  const dy = centres.reduce((sum, { y }) => sum + y, 0) / centres.length - centre.y;
  if (Math.abs(dx) > Math.abs(dy)) {
    return dx > 0
      ? { x: frame.x + frame.width + distance, y: centre.y, direction: 'right' }
      : { x: frame.x - distance, y: centre.y, direction: 'left' };
  }
  return dy > 0 ? below : { x: centre.x, y: frame.y - distance, direction: 'top' };
}

const middleOf = (frame: Frame, side: Side): Point => getHandlePosition(frame, `source_${side}`);

const OPPOSITE: Record<Side, Side> = { top: 'bottom', bottom: 'top', left: 'right', right: 'left' };

/** The start of the line from the supertype to the symbol. */
export const getSupertypeLineStart = (parent: GroupBox, anchor: SubtypeAnchor): Point =>
  middleOf(frameOf(parent), anchor.direction);

export interface SubtypeConnector {
  edgeId: string;
  path: string;
  endPoint: Point;
}

const ELBOW = 30;
const CLEARANCE = 20;

/** Where all connectors turn: a little out from the symbol, but never too near to the closest subtype. */
function elbowAt(from: number, ends: number[], sign: 1 | -1): number {
  const nearest = Math.min(...ends.map((end) => end * sign)) * sign;
  const elbow = from + ELBOW * sign;
  return (nearest - elbow) * sign < CLEARANCE ? (from + nearest) / 2 : elbow;
}

/** One elbow path from the symbol to each subtype. */
export function getSubtypeConnectorPaths(
  anchor: SubtypeAnchor,
  lines: DiagramEdge[],
  nodes: GroupBox[],
): SubtypeConnector[] {
  const ends = lines.flatMap((line) => {
    const child = findBox(nodes, line.target);
    return child ? [{ edgeId: line.id, endPoint: middleOf(frameOf(child), OPPOSITE[anchor.direction]) }] : [];
  });
  const sign = anchor.direction === 'bottom' || anchor.direction === 'right' ? 1 : -1;
  const isVertical = anchor.direction === 'bottom' || anchor.direction === 'top';
  const elbow = isVertical
    ? elbowAt(
        anchor.y,
        ends.map((end) => end.endPoint.y),
        sign,
      )
    : elbowAt(
        anchor.x,
        ends.map((end) => end.endPoint.x),
        sign,
      );
  return ends.map(({ edgeId, endPoint }) => {
    const turns = isVertical
      ? `L ${anchor.x} ${elbow} L ${endPoint.x} ${elbow}`
      : `L ${elbow} ${anchor.y} L ${elbow} ${endPoint.y}`;
    return { edgeId, endPoint, path: `M ${anchor.x} ${anchor.y} ${turns} L ${endPoint.x} ${endPoint.y}` };
  });
}
