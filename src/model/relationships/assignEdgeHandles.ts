import type { DiagramEdge } from '@/model/records/edges';
import { groupBy } from '@/model/records/groupBy';
import { HANDLE_SPOTS, type HandleSpot, type Side } from '@/model/records/handles';
import { findNode, getIncomingEdges, getOutgoingEdges } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import type { DiagramNode } from '@/model/records/nodes';

type PlacedNode = Pick<DiagramNode, 'id' | 'position'>;
type Handles = { sourceHandle: string; targetHandle: string };

/** Handles given out in the present pass, by entity. */
export type UsedHandles = Map<string, Set<string>>;

const clamp = (value: number, low: number, high: number): number => Math.min(Math.max(value, low), high);

/** The free handle on `side` that is nearest to the slot `wanted`. */
function findFreeHandle(
  role: HandleSpot['role'],
  side: Side,
  wanted: number,
  taken: Set<unknown>,
): string | undefined {
  const free = HANDLE_SPOTS.filter((spot) => spot.role === role && spot.side === side && !taken.has(spot.id));
  const distance = (spot: HandleSpot) => Math.abs(spot.slot - wanted);
  const [first, ...others] = free;
  return first && others.reduce((best, spot) => (distance(spot) < distance(best) ? spot : best), first).id;
}

/** The sides of two entities that face each other, and how far along them the other one lies: from -1 to 1. */
function findFacingSides(parent: PlacedNode, child: PlacedNode) {
  const dx = child.position.x - parent.position.x;
  const dy = child.position.y - parent.position.y;
  const isHorizontal = Math.abs(dx) >= 90 || Math.abs(dy) < 3 * Math.abs(dx);
  const isForward = isHorizontal ? dx >= 0 : dy > 0;
  const [near, far]: [Side, Side] = isHorizontal ? ['right', 'left'] : ['bottom', 'top'];
  return {
    isHorizontal,
    leaves: isForward ? near : far,
    enters: isForward ? far : near,
    slide: isHorizontal ? clamp(dy / 200, -1, 1) : clamp(dx / 180, -1, 1),
  };
}

/**
 * The handles for the line `edgeId`: on the sides that face each other, moved along them towards the other
 * entity, and free. `index` and `count` spread the lines that join the same two entities.
 */
export function assignEdgeHandles(
  parent: PlacedNode,
  child: PlacedNode,
  edges: DiagramEdge[],
  edgeId: string,
  used: UsedHandles = new Map(),
  index = 0,
  count = 1,
): Handles {
  const { isHorizontal, leaves, enters, slide } = findFacingSides(parent, child);
  const place = count > 1 ? index - (count - 1) / 2 : 0;
  const wanted = clamp(Math.round(5 + 4 * (slide + (isHorizontal ? place / 2 : place))), 1, 9);

  const isOther = (line: DiagramEdge) => line.id !== edgeId;
  const leaving = getOutgoingEdges(edges, parent.id).filter(isOther);
  const entering = getIncomingEdges(edges, child.id).filter(isOther);
  const takenAtParent = new Set([
    ...leaving.map((line) => line.sourceHandle),
    ...(used.get(parent.id) ?? []),
  ]);
  const takenAtChild = new Set([...entering.map((line) => line.targetHandle), ...(used.get(child.id) ?? [])]);
  return {
    sourceHandle: findFreeHandle('source', leaves, wanted, takenAtParent) ?? `source_${leaves}5`,
    targetHandle: findFreeHandle('target', enters, wanted, takenAtChild) ?? `target_${enters}5`,
  };
}

const OTHER_SIDES: Side[] = ['left', 'right', 'top', 'bottom'];

/**
 * The handles for a line that the program draws itself, next to those that stand. At top and bottom a line
 * moves from handle to handle. On a full side it takes the first free handle of another one.
 */
export function determineOptimalHandles(
  parent: PlacedNode,
  child: PlacedNode,
  edges: DiagramEdge[],
): Partial<Handles> {
  const { isHorizontal, leaves, enters, slide } = findFacingSides(parent, child);
  const wanted = isHorizontal ? Math.round(5 + 4 * slide) : 2 * Math.round(3 + 2 * slide) - 1;
  const find = (role: HandleSpot['role'], side: Side, taken: Set<unknown>) =>
    findFreeHandle(role, side, wanted, taken) ??
    OTHER_SIDES.map((other) => findFreeHandle(role, other, 1, taken)).find(Boolean);
  const leaving = getOutgoingEdges(edges, parent.id).map((line) => line.sourceHandle);
  const entering = getIncomingEdges(edges, child.id).map((line) => line.targetHandle);
  // A line from an entity to itself can't run straight through the box.
  const entersBy = parent.id === child.id ? 'right' : enters;
  return {
    sourceHandle: find('source', leaves, new Set(leaving)),
    targetHandle: find('target', entersBy, new Set(entering)),
  };
}

/** The model's lines after entities moved: those that touch them leave and enter on the sides that now face. */
export function adjustEdgeHandles(
  { nodes, edges }: Pick<ModelRecord, 'nodes' | 'edges'>,
  movedIds: ReadonlySet<string>,
): DiagramEdge[] {
  const touched = edges.flatMap((line) => {
    if (!movedIds.has(line.source) && !movedIds.has(line.target)) return [];
    const parent = findNode(nodes, line.source);
    const child = findNode(nodes, line.target);
    if (!parent?.position || !child?.position || parent === child) return [];
    const angle = Math.atan2(child.position.y - parent.position.y, child.position.x - parent.position.x);
    const haveBothMoved = movedIds.has(line.source) && movedIds.has(line.target);
    return [{ line, parent, child, angle, haveBothMoved }];
  });
  const joined = groupBy(touched, ({ line }) => [line.source, line.target].sort().join(' '));
  const places = new Map(
    [...joined.values()].flatMap((lines) =>
      lines.map(({ line }, index) => [line, { index, count: lines.length }] as const),
    ),
  );
  touched.sort((a, b) => Number(b.haveBothMoved) - Number(a.haveBothMoved) || a.angle - b.angle);

  const used: UsedHandles = new Map();
  const give = (entityId: string, handle: string) =>
    used.set(entityId, (used.get(entityId) ?? new Set()).add(handle));
  const changed = new Map<string, DiagramEdge>();
  for (const { line, parent, child } of touched) {
    const { index, count } = places.get(line) ?? {};
    const handles = assignEdgeHandles(parent, child, edges, line.id, used, index, count);
    give(parent.id, handles.sourceHandle);
    give(child.id, handles.targetHandle);
    if (line.sourceHandle === handles.sourceHandle && line.targetHandle === handles.targetHandle) continue;
    changed.set(line.id, { ...line, ...handles, data: { ...line.data, ...handles } });
  }
  return changed.size > 0 ? edges.map((line) => changed.get(line.id) ?? line) : edges;
}
