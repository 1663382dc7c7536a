import type { DiagramEdge } from '@/model/records/edges';
import { nearestFreeSpot } from '@/model/relationships/freeSpot';

/** Where a line ends that was let go somewhere over an entity, other than the one it comes from. */
export function dropSpot(event: MouseEvent | TouchEvent, edges: DiagramEdge[], fromId: string) {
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
  const spot = nearestFreeSpot(edges, box.dataset.id, size, point);
  return spot && { id: box.dataset.id, handle: spot.id };
}
