import { activeModel } from '@/core/state/store';
import type { DiagramEdge } from '@/model/records/edges';
import { findNode } from '@/model/records/lookups';
import type { Point } from '@/model/records/nodes';
import { nearestFreeSpot } from '@/model/relationships/freeSpot';

/** Where a line ends that was let go somewhere over an entity, other than the one it comes from at `from`. */
export function dropSpot(
  event: MouseEvent | TouchEvent,
  edges: DiagramEdge[],
  fromId: string,
  from: Point | null,
) {
  // A movement ends the drag as well, when it was given up.
  if (!['mouseup', 'touchend'].includes(event.type)) return undefined;
  const { clientX, clientY } = 'changedTouches' in event ? event.changedTouches[0] : event;
  const box = document
    .elementsFromPoint(clientX, clientY)
    .find((element) => element.matches('.react-flow__node-entityNode'));
  if (!(box instanceof HTMLElement) || !box.dataset.id || box.dataset.id === fromId) return undefined;
  const size = { width: box.offsetWidth, height: box.offsetHeight };
  const { left, top, width } = box.getBoundingClientRect();
  const zoom = width / size.width;
  const point = { x: (clientX - left) / zoom, y: (clientY - top) / zoom };
  const corner = findNode(activeModel().nodes, box.dataset.id)?.position;
  const start = corner && from ? { x: from.x - corner.x, y: from.y - corner.y } : point;
  const spot = nearestFreeSpot(edges, box.dataset.id, size, point, start);
  return spot && { id: box.dataset.id, handle: spot.id };
}
