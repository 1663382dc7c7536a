import { type AttrGroup, type AttrItem, toEdgeIdList } from './attributes';
import { type DiagramEdge, makeEdgeId } from './edges';
import { randomId } from './ids';
import type { ModelRecord } from './model';
import { type DiagramNode, isEntity, type Point } from './nodes';

/** Boxes with the lines between them and their attributes. */
export type Clip = Pick<ModelRecord, 'nodes' | 'edges' | 'attrs'>;

/** Takes boxes out of a model to be repeated; lines to boxes outside stay behind. */
export function copyNodes({ nodes, edges, attrs }: Clip, ids: ReadonlySet<string>): Clip {
  return {
    nodes: nodes.filter((node) => ids.has(node.id)),
    edges: edges.filter((edge) => ids.has(edge.source) && ids.has(edge.target)),
    attrs: attrs.filter((group) => ids.has(group.entityId)),
  };
}

const PREFIXES: Record<DiagramNode['type'], string> = {
  entityNode: 'randomnode_',
  memoNode: 'memo_',
  imageNode: 'image_',
};

function repeatNode(node: DiagramNode, shift: Point): DiagramNode {
  const id = PREFIXES[node.type] + randomId(10);
  const position = { x: node.position.x + shift.x, y: node.position.y + shift.y };
  if (isEntity(node)) return { ...node, id, position, data: { ...node.data, entityId: id } };
  return { ...node, id, position };
}

function repeatItem(item: AttrItem, lineIds: ReadonlyMap<string, string>): AttrItem {
  const ids = toEdgeIdList(item.edgeId).flatMap((id) => lineIds.get(id) ?? []);
  return { ...item, id: randomId(10), edgeId: ids.length > 1 ? ids : (ids[0] ?? '') };
}

/** The same boxes once more, moved by `shift`, with ids of their own in everything that belongs to them. */
export function repeatClip(clip: Clip, shift: Point): Clip {
  const nodeIds = new Map<string, string>();
  const nodes = clip.nodes.map((node) => {
    const copy = repeatNode(node, shift);
    nodeIds.set(node.id, copy.id);
    return copy;
  });
  const lineIds = new Map<string, string>();
  const edges = clip.edges.flatMap((edge): DiagramEdge[] => {
    const source = nodeIds.get(edge.source);
    const target = nodeIds.get(edge.target);
    if (!source || !target) return [];
    const sourceHandle = edge.sourceHandle || 'source_right5';
    const targetHandle = edge.targetHandle || 'target_left5';
    const id = makeEdgeId({ source, target, sourceHandle, targetHandle });
    lineIds.set(edge.id, id);
    return [{ ...edge, id, source, target }];
  });
  const attrs = clip.attrs.flatMap((group): AttrGroup[] => {
    const entityId = nodeIds.get(group.entityId);
    return entityId
      ? [{ ...group, entityId, items: group.items.map((item) => repeatItem(item, lineIds)) }]
      : [];
  });
  return { nodes, edges, attrs };
}

export const addClip = (model: Clip, clip: Clip): Clip => ({
  nodes: [...model.nodes, ...clip.nodes],
  edges: clip.edges.length > 0 ? [...model.edges, ...clip.edges] : model.edges,
  attrs: clip.attrs.length > 0 ? [...model.attrs, ...clip.attrs] : model.attrs,
});
