import type { DiagramEdge } from '@/model/records/edges';
import { HANDLE_SPOTS, type HandleSpot, handleCentre, stripHandlePrefix } from '@/model/records/handles';
import { getIncomingEdges, getOutgoingEdges } from '@/model/records/lookups';
import type { Point, Size } from '@/model/records/nodes';

export const placeOf = ({ side, slot }: HandleSpot): string => side + slot;

/** The places on an entity's border where lines are. */
export const usedPlaces = (edges: DiagramEdge[], entityId: string): ReadonlySet<string | undefined> =>
  new Set([
    ...getOutgoingEdges(edges, entityId).map((edge) => stripHandlePrefix(edge.sourceHandle)),
    ...getIncomingEdges(edges, entityId).map((edge) => stripHandlePrefix(edge.targetHandle)),
  ]);

/** How much a longer way for the line counts, compared with the distance from the pointer. */
const LENGTH_WEIGHT = 0.4;

/**
 * The place for a line from `from` that is let go over an entity: the nearest free one, and where several are about
 * as near that on the line's own side. Both points are seen from the entity's corner.
 */
export function nearestFreeSpot(
  edges: DiagramEdge[],
  entityId: string,
  size: Size,
  point: Point,
  from: Point,
): HandleSpot | undefined {
  const used = usedPlaces(edges, entityId);
  let found: HandleSpot | undefined;
  let nearest = Infinity;
  for (const spot of HANDLE_SPOTS) {
    if (spot.role !== 'target' || used.has(placeOf(spot))) continue;
    const { x, y } = handleCentre(spot, size);
    const distance =
      Math.hypot(x - point.x, y - point.y) + LENGTH_WEIGHT * Math.hypot(x - from.x, y - from.y);
    if (distance >= nearest) continue;
    nearest = distance;
    found = spot;
  }
  return found;
}
