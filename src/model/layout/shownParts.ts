import type { DiagramEdge } from '@/model/records/edges';
import type { SubtypeGroup } from '@/model/records/model';
import { type DiagramNode, isEntity } from '@/model/records/nodes';

/** The part of a model that a diagram mode shows: the physical view leaves out entities without a physical table. */
export function visibleParts(
  nodes: DiagramNode[],
  edges: DiagramEdge[],
  diagramMode: string,
): { nodes: DiagramNode[]; edges: DiagramEdge[] } {
  const ids = new Set<string>();
  const hidden = new Set<string>();
  for (const node of nodes) {
    ids.add(node.id);
    if (diagramMode === 'P' && isEntity(node) && node.data.logicalOnly === true) hidden.add(node.id);
  }
  const isDrawn = (id: string) => ids.has(id) && !hidden.has(id);
  return {
    nodes: hidden.size > 0 ? nodes.filter((node) => !hidden.has(node.id)) : nodes,
    edges: edges.filter((edge) => isDrawn(edge.source) && isDrawn(edge.target)),
  };
}

/** The lines drawn one by one: those of a supertype to its subtypes are drawn together, as their group. */
export function plainLines(edges: DiagramEdge[], subtypeGroups: SubtypeGroup[] = []): DiagramEdge[] {
  const shown = new Set(subtypeGroups.length > 0 ? edges.map((edge) => edge.id) : []);
  const grouped = new Set(
    subtypeGroups.flatMap((group) => {
      const members = group.edgeIds.filter((id) => shown.has(id));
      return members.length < 2 ? [] : members;
    }),
  );
  return grouped.size > 0 ? edges.filter((edge) => !grouped.has(edge.id)) : edges;
}
