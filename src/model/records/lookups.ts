import { type AttrGroup, type AttrItem, isNamed } from './attributes';
import type { DiagramEdge } from './edges';
import { groupBy } from './groupBy';
import { type DiagramNode, isEntity } from './nodes';

/** Makes a lookup that is built once for each list and forgotten with it. Lists must not change in place. */
export function perList<Item extends object, Index>(
  build: (list: readonly Item[]) => Index,
  indexes = new WeakMap<readonly Item[], Index>(),
) {
  return (list: readonly Item[]): Index => {
    let index = indexes.get(list);
    if (!index) {
      index = build(list);
      indexes.set(list, index);
    }
    return index;
  };
}

type LineGroups = Map<string, DiagramEdge[]>;
const lineGroups = {
  source: new WeakMap<readonly DiagramEdge[], LineGroups>(),
  target: new WeakMap<readonly DiagramEdge[], LineGroups>(),
};

const groupLinesBy = (end: 'source' | 'target') =>
  perList((edges: readonly DiagramEdge[]) => groupBy(edges, (edge) => edge[end]), lineGroups[end]);

/** `edges` and one more. What is known of them moves on to the new list: thousands may be added one after another. */
export function appendLine(edges: DiagramEdge[], line: DiagramEdge): DiagramEdge[] {
  const next = [...edges, line];
  for (const end of ['source', 'target'] as const) {
    const groups = lineGroups[end].get(edges);
    const id = line[end];
    if (!groups) continue;
    lineGroups[end].delete(edges);
    lineGroups[end].set(next, groups.set(id, [...(groups.get(id) ?? []), line]));
  }
  return next;
}

const byId = <Item extends { id: string }>(list: readonly Item[]) =>
  new Map(list.map((item) => [item.id, item]));

const NO_LINES: DiagramEdge[] = [];
const bySource = groupLinesBy('source');
const byTarget = groupLinesBy('target');
const linesById = perList(byId<DiagramEdge>);
const nodesById = perList(byId<DiagramNode>);
const groupsById = perList(
  (attrs: readonly AttrGroup[]) => new Map(attrs.map((group) => [group.entityId, group])),
);

/** The lines whose parent is `entityId`, in list order. */
export const getOutgoingEdges = (edges: DiagramEdge[], entityId: string): DiagramEdge[] =>
  bySource(edges).get(entityId) ?? NO_LINES;

/** The lines whose child is `entityId`, in list order. */
export const getIncomingEdges = (edges: DiagramEdge[], entityId: string): DiagramEdge[] =>
  byTarget(edges).get(entityId) ?? NO_LINES;

/** Whether a line leads from one of two entities to the other. */
export const areJoined = (edges: DiagramEdge[], one: string, other: string): boolean =>
  getOutgoingEdges(edges, one).some(({ target }) => target === other) ||
  getIncomingEdges(edges, one).some(({ source }) => source === other);

export const findLine = (edges: DiagramEdge[], id: string): DiagramEdge | undefined =>
  linesById(edges).get(id);
export const findNode = (nodes: DiagramNode[], id: string): DiagramNode | undefined =>
  nodesById(nodes).get(id);
export const findAttrGroup = (attrs: AttrGroup[], entityId: string): AttrGroup | undefined =>
  groupsById(attrs).get(entityId);

export const attributesOf = ({ attrs }: { attrs: AttrGroup[] }, entityId: string): AttrItem[] =>
  findAttrGroup(attrs, entityId)?.items ?? [];

/** The attributes of an entity, without the empty row that waits for a name where there are none. */
export const namedAttributesOf = (model: { attrs: AttrGroup[] }, entityId: string): AttrItem[] =>
  attributesOf(model, entityId).filter(isNamed);

/** How an entity is called in messages: its name, or its id when it has none. */
export function entityNameOf(nodes: DiagramNode[], id: string): string {
  const name = findNode(nodes, id)?.data.entityName;
  return typeof name === 'string' && name ? name : id;
}

export const countEntities = perList((nodes: readonly DiagramNode[]) => nodes.filter(isEntity).length);

export const countAttributes = perList((attrs: readonly AttrGroup[]) =>
  attrs.reduce((count, { items }) => count + items.filter(isNamed).length, 0),
);
