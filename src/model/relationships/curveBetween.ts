import type { Curve } from '@/model/layout/curves';
import { type LineEnd, lineShape } from '@/model/layout/edgePath';
import type { DiagramEdge } from '@/model/records/edges';
import { getHandleSide, HANDLE_RIM, moveOut } from '@/model/records/handles';
import { frameOf, type GroupBox, getHandlePosition } from './groupGeometry';

const USUAL_SIDE = { source: 'right', target: 'left' } as const;

/** Where a line meets the outer rim of its handle. */
export function lineEndAt(
  box: GroupBox,
  role: 'source' | 'target',
  handleId: string | null | undefined,
): LineEnd {
  const side = getHandleSide(handleId) ?? USUAL_SIDE[role];
  return { side, ...moveOut(getHandlePosition(frameOf(box), handleId), side, HANDLE_RIM) };
}

/** The curve of a line between two boxes as they stand. */
export const curveBetween = (edge: DiagramEdge, source: GroupBox, target: GroupBox): Curve =>
  lineShape({
    start: lineEndAt(source, 'source', edge.sourceHandle),
    end: lineEndAt(target, 'target', edge.targetHandle),
    loopAround: source === target ? frameOf(source) : undefined,
    data: edge.data,
  }).curve;
