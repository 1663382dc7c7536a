/*
 * Draws the straight line that follows the pointer during a connection drag and lets its end jump
 * to the handle that a drop would take. Canvas state names the box near the pointer, and a free
 * spot on it is sought among the edges of the active model. The search runs in coordinates
 * relative to the box, and the result is turned back into canvas coordinates for the path.
 */
import { type ConnectionLineComponentProps, useInternalNode } from '@xyflow/react';
import { activeModel, useAppSelector } from '@/core/state/store';
import { useCanvasState } from '@/diagram/view/canvasState';
import { handleCentre } from '@/model/records/handles';
import type { Point } from '@/model/records/nodes';
import { nearestFreeSpot } from '@/model/relationships/freeSpot';

/** The handle that the line would take if it were let go at this point of a box. */
function useDropPlace({ x, y }: Point, from: Point, fromId: string): Point | undefined {
  const nearNode = useCanvasState((state) => state.nearNode);
  const node = useInternalNode(nearNode ?? '');
  if (!node || node.id === fromId) return undefined;
  const corner = node.internals.positionAbsolute;
  const { width = 0, height = 0 } = node.measured;
  // With the corner at 100, 50 a pointer at 130, 80 becomes 30, 30. Points on the border still
  // count as inside.
  const point = { x: x - corner.x, y: y - corner.y };
  if (point.x < 0 || point.y < 0 || point.x > width || point.y > height) return undefined;
  const start = { x: from.x - corner.x, y: from.y - corner.y };
  const spot = nearestFreeSpot(activeModel().edges, node.id, { width, height }, point, start);
  if (!spot) return undefined;
  const centre = handleCentre(spot, { width, height });
  return { x: corner.x + centre.x, y: corner.y + centre.y };
}

/** The line that follows the pointer while a relationship is being drawn. */
export function RelationshipConnectionLine({
  fromX,
  fromY,
  toX,
  toY,
  fromNode,
  connectionStatus,
  connectionLineStyle,
}: ConnectionLineComponentProps) {
  const isDashed = useAppSelector((state) => state.base.common.relType === 'NR');
  const dropPlace = useDropPlace({ x: toX, y: toY }, { x: fromX, y: fromY }, fromNode.id);
  // A valid connection keeps the end that the canvas reports; otherwise the drop place wins, and
  // without one the line ends at the pointer.
  const end = (connectionStatus !== 'valid' && dropPlace) || { x: toX, y: toY };
  return (
    <path
      d={`M ${fromX} ${fromY} L ${end.x} ${end.y}`}
      style={connectionLineStyle}
      fill="none"
      stroke="gray"
      strokeWidth={1.5}
      strokeDasharray={isDashed ? '4,4' : '0'}
    />
  );
}
