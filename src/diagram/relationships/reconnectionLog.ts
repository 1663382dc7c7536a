import { activeModel } from '@/core/state/store';
import { logError, logInfo, logWarn } from '@/core/support/logging';
import { boxElement } from '@/diagram/view/boxElement';
import type { DiagramEdge } from '@/model/records/edges';
import { getHandleSide, stripHandlePrefix } from '@/model/records/handles';
import { findNode } from '@/model/records/lookups';
import type { Point } from '@/model/records/nodes';
import { lineEndAt } from '@/model/relationships/curveBetween';

const DRAWN_AFTER_MS = 200;
/** A line ends a marker's length outside its handle; what is further off was drawn wrongly. */
const FAR_PX = 15;
const TOO_FAR_PX = 30;

const ENDS = [
  { name: 'source', handle: 'sourceHandle', marker: 'markerStart', attribute: 'marker-start' },
  { name: 'target', handle: 'targetHandle', marker: 'markerEnd', attribute: 'marker-end' },
] as const;

/** Tells the log how a line ran before and after one of its ends was moved, and whether it is drawn there. */
export function logReconnection(old: DiagramEdge, line: DiagramEdge): void {
  const { nodes } = activeModel();
  const describe = (edge: DiagramEdge) =>
    Object.fromEntries(
      ENDS.map(({ name, handle, marker }) => {
        const slot = /\d+$/.exec(stripHandlePrefix(edge[handle]) ?? '')?.[0] ?? '5';
        const entity = findNode(nodes, edge[name])?.data.entityName || '알 수 없음';
        const side = getHandleSide(edge[handle]);
        return [name, { entity, side, offset: `${slot}0%`, marker: edge.data?.[marker] }];
      }),
    );
  const changes = ENDS.flatMap(({ name, handle }) => {
    if (old[name] !== line[name]) return [`${name}: entity`];
    if (getHandleSide(old[handle]) !== getHandleSide(line[handle])) return [`${name}: side`];
    return old[handle] === line[handle] ? [] : [`${name}: handle`];
  });
  logInfo('[Reconnect]', line.id, changes, { before: describe(old), after: describe(line) });
  setTimeout(() => checkDrawing(line), DRAWN_AFTER_MS);
}

function checkDrawing(line: DiagramEdge): void {
  const path = document.getElementById(line.id);
  if (!(path instanceof SVGPathElement)) return;
  for (const { name, handle, attribute } of ENDS) {
    const place = handlePlace(line[name], name, line[handle]);
    // A line that leaves the view is cut, and its end is not drawn.
    if (!place || path.getAttribute(attribute) === 'none') continue;
    const end = path.getPointAtLength(name === 'source' ? 0 : path.getTotalLength());
    const gap = Math.hypot(end.x - place.x, end.y - place.y);
    const details = ['[Reconnect]', line.id, `${name} is drawn ${Math.round(gap)} px from its handle`];
    if (gap > TOO_FAR_PX) logError(...details);
    else if (gap > FAR_PX) logWarn(...details);
  }
}

/** Where a handle is on the diagram; nothing while its entity is out of view. */
function handlePlace(
  entityId: string,
  role: 'source' | 'target',
  handleId: string | null | undefined,
): Point | undefined {
  const node = findNode(activeModel().nodes, entityId);
  const box = boxElement(entityId);
  if (!node || !box) return undefined;
  const measured = { width: box.offsetWidth, height: box.offsetHeight };
  return lineEndAt({ ...node, measured }, role, handleId);
}
