/*
 * Copies a selection of boxes within a model or into another. `copyNodes` cuts out a clip that
 * still has the old ids, `repeatClip` gives it new ones and moves it, and `addClip` appends the
 * result. None of them changes its input, so one clip can be repeated several times. A clip has to
 * pass through `repeatClip` before it is added to the model it came from, or ids would occur twice
 * there.
 */
import { type AttrGroup, type AttrItem, toEdgeIdList } from './attributes';
import { type DiagramEdge, makeEdgeId } from './edges';
import { randomId } from './ids';
import type { ModelRecord } from './model';
import { type DiagramNode, isEntity, type Point } from './nodes';

/** Boxes with the lines between them, the groups of these lines and the boxes' attributes. */
export type Clip = Pick<ModelRecord, 'nodes' | 'edges' | 'attrs' | 'exclusiveGroups' | 'subtypeGroups'>;

/** The groups that still join lines once each line has got its new id or was left out. */
function regroup<Group extends { edgeIds: string[] }>(
  groups: Group[],
  newId: (lineId: string) => string | undefined,
): Group[] {
  // A line without a new id drops out of its group, and a group needs two lines to stay: of three
  // lines with one copied, nothing remains.
  return groups
    .map((group) => ({ ...group, edgeIds: group.edgeIds.flatMap((id) => newId(id) ?? []) }))
    .filter((group) => group.edgeIds.length > 1);
}

/** What a survey has found is about the table itself, not about copies of it. */
const withoutFigures = ({
  qualitySummary: _summary,
  inspectedAt: _time,
  ...group
}: AttrGroup): AttrGroup => ({
  ...group,
  items: group.items.map(({ qualityResult: _figures, ...item }) => item),
});

/** Takes boxes out of a model to be repeated; lines to boxes outside stay behind. */
export function copyNodes(model: Clip, ids: ReadonlySet<string>): Clip {
  // Both ends must be among the chosen boxes.
  const edges = model.edges.filter((edge) => ids.has(edge.source) && ids.has(edge.target));
  const lineIds = new Set(edges.map((edge) => edge.id));
  const keep = (id: string) => (lineIds.has(id) ? id : undefined);
  return {
    nodes: model.nodes.filter((node) => ids.has(node.id)),
    edges,
    attrs: model.attrs.filter((group) => ids.has(group.entityId)).map(withoutFigures),
    exclusiveGroups: regroup(model.exclusiveGroups, keep),
    subtypeGroups: regroup(model.subtypeGroups, keep),
  };
}

const PREFIXES: Record<DiagramNode['type'], string> = {
  entityNode: 'randomnode_',
  memoNode: 'memo_',
  imageNode: 'image_',
};

/**
 * An entity repeats its node id in `data.entityId`, so both must change together. The copy is
 * shallow: values nested in `data` are shared with the original.
 */
function repeatNode(node: DiagramNode, shift: Point): DiagramNode {
  const id = PREFIXES[node.type] + randomId(10);
  const position = { x: node.position.x + shift.x, y: node.position.y + shift.y };
  if (isEntity(node)) return { ...node, id, position, data: { ...node.data, entityId: id } };
  return { ...node, id, position };
}

function repeatItem(
  item: AttrItem,
  id: string,
  lineIds: ReadonlyMap<string, string>,
  nodeIds: ReadonlyMap<string, string>,
): AttrItem {
  // Lines that weren't copied fall out here, while the attribute itself stays.
  const ids = toEdgeIdList(item.edgeId).flatMap((id) => lineIds.get(id) ?? []);
  // Stored as '' for no line, a plain id for one, and a list only from two on.
  const copy: AttrItem = { ...item, id, edgeId: ids.length > 1 ? ids : (ids[0] ?? '') };
  // A reference to an entity outside the clip is emptied, so the copy doesn't point back at the
  // original's parent.
  if (typeof item.fkRefEntityId === 'string') copy.fkRefEntityId = nodeIds.get(item.fkRefEntityId) ?? '';
  return copy;
}

/** The same boxes once more, moved by `shift`, with ids of their own in everything that belongs to them. */
export function repeatClip(clip: Clip, shift: Point): Clip {
  // The order of steps counts: lines need the new node ids, and attributes need those of nodes and
  // lines, so each map is filled before it is read.
  const nodeIds = new Map<string, string>();
  const nodes = clip.nodes.map((node) => {
    const copy = repeatNode(node, shift);
    nodeIds.set(node.id, copy.id);
    return copy;
  });
  // New attribute ids are drawn before the lines are copied, because `symbolsBefore` on a line
  // already refers to them. The maps are kept per entity, so the same id in two entities still
  // leads to two new ones.
  const itemIds = new Map(
    clip.attrs.map(({ entityId, items }) => [entityId, new Map(items.map(({ id }) => [id, randomId(10)]))]),
  );
  // An id that isn't among the entity's items stays as it is.
  const newItem = (entityId: string, id: string) => itemIds.get(entityId)?.get(id) ?? id;
  const lineIds = new Map<string, string>();
  const edges = clip.edges.flatMap((edge): DiagramEdge[] => {
    const source = nodeIds.get(edge.source);
    const target = nodeIds.get(edge.target);
    // A line with an end outside the clip is left out and gets no entry in `lineIds`, so
    // attributes and groups lose it as well.
    if (!source || !target) return [];
    // The standard handles only fill in the new id; the copied line keeps the handle fields it
    // had.
    const sourceHandle = edge.sourceHandle || 'source_right5';
    const targetHandle = edge.targetHandle || 'target_left5';
    const id = makeEdgeId({ source, target, sourceHandle, targetHandle });
    lineIds.set(edge.id, id);
    const copy = { ...edge, id, source, target };
    // The keys of a line live in its child, so their ids are looked up under `edge.target`.
    const symbols = Object.entries(edge.data?.symbolsBefore ?? {});
    if (symbols.length === 0) return [copy];
    const symbolsBefore = Object.fromEntries(
      symbols.map(([key, symbol]) => [newItem(edge.target, key), symbol]),
    );
    return [{ ...copy, data: { ...edge.data, symbolsBefore } }];
  });
  const attrs = clip.attrs.flatMap((group): AttrGroup[] => {
    const entityId = nodeIds.get(group.entityId);
    if (!entityId) return [];
    const newId = (id: string) => newItem(group.entityId, id);
    const items = group.items.map((item) => repeatItem(item, newId(item.id), lineIds, nodeIds));
    // A group without unique keys stays without the field instead of getting an empty list.
    if (!group.uniqueKeys) return [{ ...group, entityId, items }];
    return [{ ...group, entityId, items, uniqueKeys: group.uniqueKeys.map((key) => key.map(newId)) }];
  });
  // Undefined for a line that wasn't copied, which tells `regroup` to drop it.
  const newLine = (id: string) => lineIds.get(id);
  const newNode = (id: string) => nodeIds.get(id) ?? id;
  return {
    nodes,
    edges,
    attrs,
    exclusiveGroups: regroup(clip.exclusiveGroups, newLine).map((group) => ({
      ...group,
      id: randomId(10),
      targetEntityId: newNode(group.targetEntityId),
    })),
    subtypeGroups: regroup(clip.subtypeGroups, newLine).map((group) => ({
      ...group,
      id: randomId(10),
      sourceEntityId: newNode(group.sourceEntityId),
    })),
  };
}

/**
 * With nothing to add, the very same list comes back, so a comparison by identity sees no change.
 */
const join = <Item>(list: Item[], more: Item[]): Item[] => (more.length > 0 ? [...list, ...more] : list);

export const addClip = (model: Clip, clip: Clip): Clip => ({
  nodes: join(model.nodes, clip.nodes),
  edges: join(model.edges, clip.edges),
  attrs: join(model.attrs, clip.attrs),
  exclusiveGroups: join(model.exclusiveGroups, clip.exclusiveGroups),
  subtypeGroups: join(model.subtypeGroups, clip.subtypeGroups),
});
