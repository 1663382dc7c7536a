/*
 * Chooses the handles where lines meet their boxes, from how the boxes lie to each other and which
 * handles are taken. For one line, the distance between the boxes gives two facing sides and a
 * wanted slot, and the nearest free handle wins. After a move the lines concerned go through this
 * one by one. A shared map tells later lines what earlier ones got, so their order decides who
 * chooses first.
 */
import { HANDLE_SPOTS, type HandleSpot, type Side } from '@/model/notation/handles';
import type { DiagramEdge } from '@/model/records/edges';
import { findNode, getIncomingEdges, getOutgoingEdges } from '@/model/records/lookups';
import type { DiagramNode } from '@/model/records/nodes';

export interface EdgeHandles {
  sourceHandle: string;
  targetHandle: string;
}

/** Handles given out to lines that are placed together, by entity. */
export type UsedHandles = Map<string, string[]>;

type Placed = Pick<DiagramNode, 'id' | 'position'>;

const clamp = (value: number, low: number, high: number): number => Math.min(Math.max(value, low), high);

/** The free handle of a side nearest to the wanted slot; its middle when all are taken. */
function pickHandle(role: HandleSpot['role'], side: Side, slot: number, taken: Set<unknown>): string {
  const free = HANDLE_SPOTS.filter((spot) => spot.role === role && spot.side === side && !taken.has(spot.id));
  // On a tie the lower slot wins: top and bottom have odd slots only, so a wanted 6 becomes 5 when
  // 5 and 7 are both free.
  const [nearest] = free.toSorted(
    (a, b) => Math.abs(a.slot - slot) - Math.abs(b.slot - slot) || a.slot - b.slot,
  );
  return nearest?.id ?? `${role}_${side}5`;
}

/**
 * The handles by which a line leaves its parent and enters its child on facing sides, clear of other lines.
 * `index` and `count` spread the lines that join the same two entities.
 */
export function assignEdgeHandles(
  source: Placed,
  target: Placed,
  edges: DiagramEdge[],
  edgeId: string,
  used: UsedHandles = new Map(),
  index = 0,
  count = 1,
): EdgeHandles {
  const dx = target.position.x - source.position.x;
  const dy = target.position.y - source.position.y;
  // From 90 across, a line uses the left and right sides however steep it is. A line from a box to
  // itself has dx = dy = 0, fails both tests and gets top and bottom.
  const isHorizontal = Math.abs(dx) >= 90 || Math.abs(dy) < 3 * Math.abs(dx);
  // Centred on zero: two lines get -0.5 and 0.5, a single one 0.
  const row = index - (count - 1) / 2;

  let sides: [Side, Side];
  let offset: number;
  if (isHorizontal) {
    sides = dx >= 0 ? ['right', 'left'] : ['left', 'right'];
    // Siblings lie 2 slots apart here but 4 on top and bottom, where every second slot is missing.
    // Two level lines want 4 and 6.
    offset = clamp(dy / 200, -1, 1) + row / 2;
  } else {
    sides = dy > 0 ? ['bottom', 'top'] : ['top', 'bottom'];
    offset = clamp(dx / 180, -1, 1) + row;
  }
  // `row` can push the offset past ±1, so siblings may want the same end slot; the taken handles
  // then part them.
  const slot = clamp(Math.round(5 + 4 * offset), 1, 9);
  const others = (lines: DiagramEdge[]) => lines.filter((line) => line.id !== edgeId);
  // The line's own old handle doesn't count as taken, so it may keep it.
  const takenAtSource = others(getOutgoingEdges(edges, source.id)).map((line) => line.sourceHandle);
  const takenAtTarget = others(getIncomingEdges(edges, target.id)).map((line) => line.targetHandle);
  return {
    sourceHandle: pickHandle(
      'source',
      sides[0],
      slot,
      new Set([...takenAtSource, ...(used.get(source.id) ?? [])]),
    ),
    targetHandle: pickHandle(
      'target',
      sides[1],
      slot,
      new Set([...takenAtTarget, ...(used.get(target.id) ?? [])]),
    ),
  };
}

/** Gives the lines of moved entities new handles; all other lines stay the same records. */
export function rerouteLines(
  edges: DiagramEdge[],
  nodes: DiagramNode[],
  movedIds: ReadonlySet<string>,
): DiagramEdge[] {
  const angleOf = ({ source, target }: DiagramEdge): number | undefined => {
    const from = findNode(nodes, source)?.position;
    const to = findNode(nodes, target)?.position;
    return from && to && Math.atan2(to.y - from.y, to.x - from.x);
  };
  // Lines with both ends moved choose first, then the rest by direction, so that neighbouring
  // lines choose in turn. The filter has made a new array, so sorting leaves `edges` in order.
  const candidates = edges
    .filter((edge) => movedIds.has(edge.source) || movedIds.has(edge.target))
    .map((edge) => ({
      edge,
      areBothMoved: movedIds.has(edge.source) && movedIds.has(edge.target),
      angle: angleOf(edge),
    }))
    .sort(
      (a, b) =>
        Number(b.areBothMoved) - Number(a.areBothMoved) ||
        (a.angle === undefined || b.angle === undefined
          ? a.edge.id.localeCompare(b.edge.id)
          : a.angle - b.angle),
    );
  if (candidates.length === 0) return edges;

  const used: UsedHandles = new Map();
  const use = (entityId: string, handle: string) =>
    used.set(entityId, [...(used.get(entityId) ?? []), handle]);
  const routed = new Map<string, DiagramEdge>();
  for (const { edge } of candidates) {
    const source = findNode(nodes, edge.source);
    const target = findNode(nodes, edge.target);
    // A line that lacks one of its entities keeps its record as it is.
    if (!source || !target) continue;
    // Lines in both directions count, as they share the same space between the boxes.
    const siblings = edges.filter(
      (other) =>
        (other.source === edge.source && other.target === edge.target) ||
        (other.source === edge.target && other.target === edge.source),
    );
    const handles = assignEdgeHandles(
      source,
      target,
      edges,
      edge.id,
      used,
      siblings.indexOf(edge),
      siblings.length,
    );
    // `edges` keeps the old handles during the loop, so the next lines learn of new ones only
    // through `used`.
    use(source.id, handles.sourceHandle);
    use(target.id, handles.targetHandle);
    // The handles stand both on the line and in its data, and both must change together.
    routed.set(edge.id, { ...edge, ...handles, data: { ...edge.data, ...handles } });
  }
  return edges.map((edge) => routed.get(edge.id) ?? edge);
}
