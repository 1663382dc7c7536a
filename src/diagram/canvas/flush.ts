import type { ReactFlowInstance } from '@xyflow/react';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { commitDrafts } from '@/diagram/moving/drafts';
import { canvasState } from '@/diagram/view/canvasState';
import type { ModelRecord } from '@/model/records/model';
import type { DiagramNode } from '@/model/records/nodes';

/** What a model is known by: its key, else the server's id. */
export const shownKeyOf = (model: Pick<ModelRecord, 'key' | 'mdlrmdlId'>): string =>
  model.key || model.mdlrmdlId || '';

type Canvas = Pick<ReactFlowInstance, 'getViewport' | 'getInternalNode'>;

/** The nodes with their sizes as drawn; a node whose size is known stays the same record. */
function withSizes(nodes: DiagramNode[], canvas: Canvas): DiagramNode[] {
  let changed = false;
  const next = nodes.map((node) => {
    const measured = canvas.getInternalNode(node.id)?.measured;
    if (!measured?.width || !measured.height) return node;
    if (node.measured?.width === measured.width && node.measured.height === measured.height) return node;
    changed = true;
    return { ...node, measured: { width: measured.width, height: measured.height } };
  });
  return changed ? next : nodes;
}

/**
 * Adds to the active model what only the canvas knows: the viewport and the sizes of its boxes. `shown` is
 * the model the canvas shows; another one gets nothing, since the view is not its own.
 */
export function flushCanvas(canvas: Canvas, shown: string): void {
  // A box that is being dragged is written when it is let go.
  if (!canvasState.get().isNodeDragging) commitDrafts();
  const model = activeModel();
  if (!shownKeyOf(model) || shownKeyOf(model) !== shown) return;
  const nodes = withSizes(model.nodes, canvas);
  const viewport = canvas.getViewport();
  const { x, y, zoom } = model.viewport;
  if (nodes === model.nodes && x === viewport.x && y === viewport.y && zoom === viewport.zoom) return;
  store.dispatch(commonActions.addMultiModelData({ ...model, nodes, viewport }));
}
