import type { DiagramEdge } from '@/model/records/edges';
import type { ModelRecord } from '@/model/records/model';
import type { DiagramNode } from '@/model/records/nodes';

/** What the canvas measures and marks: it finds these out anew when it shows the model. */
export const NODE_VIEW_FIELDS = [
  'measured',
  'selected',
  'dragging',
  'resizing',
  'width',
  'height',
  'style',
  'sourcePosition',
  'targetPosition',
  'zIndex',
  'draggable',
  'selectable',
  'connectable',
  'deletable',
  'focusable',
];
export const EDGE_VIEW_FIELDS = ['selected', 'animated', 'style', 'zIndex'];

function without<Item extends object>(item: Item, fields: string[]): Item {
  const copy = { ...item };
  for (const field of fields) delete copy[field as keyof Item];
  return copy;
}

export const withoutNodeView = (node: DiagramNode): DiagramNode => without(node, NODE_VIEW_FIELDS);
export const withoutEdgeView = (edge: DiagramEdge): DiagramEdge => without(edge, EDGE_VIEW_FIELDS);

/** The model as it is stored: without what only the canvas of this moment knows. */
export const lightenModel = (model: ModelRecord): ModelRecord => ({
  ...model,
  nodes: model.nodes.map(withoutNodeView),
  edges: model.edges.map(withoutEdgeView),
});
