import type { EdgeChange, NodeChange } from '@xyflow/react';
import type { CanvasState, Draft } from '@/diagram/view/canvasState';

/** `ids` after the selection changes of a batch; the same set when it holds none. */
function applySelection(ids: ReadonlySet<string>, changes: (NodeChange | EdgeChange)[]): ReadonlySet<string> {
  const next = new Set(ids);
  let changed = false;
  for (const change of changes) {
    if (change.type !== 'select' || next.has(change.id) === change.selected) continue;
    changed = true;
    if (change.selected) next.add(change.id);
    else next.delete(change.id);
  }
  return changed ? next : ids;
}

/** Takes a batch of changes of boxes into the view. Nothing of it reaches the model yet. */
export function applyNodeChanges(state: CanvasState, changes: NodeChange[]): Partial<CanvasState> {
  const drafts = new Map(state.drafts);
  const fittedWidths = new Map(state.fittedWidths);
  const draft = (id: string, part: Draft) => drafts.set(id, { ...drafts.get(id), ...part });
  let hasDrafts = false;
  let hasWidths = false;
  for (const change of changes) {
    if (change.type === 'position' && change.position) {
      draft(change.id, { position: change.position });
      hasDrafts = true;
    } else if (change.type === 'dimensions' && change.dimensions) {
      // Only a resize by hand carries this mark; all other sizes are measured.
      if (change.resizing !== undefined) {
        draft(change.id, { size: change.dimensions });
        hasDrafts = true;
      } else {
        fittedWidths.set(change.id, change.dimensions.width);
        hasWidths = true;
      }
    }
  }
  return {
    selectedNodes: applySelection(state.selectedNodes, changes),
    ...(hasDrafts ? { drafts } : {}),
    ...(hasWidths ? { fittedWidths } : {}),
  };
}

export const applyEdgeSelection = (state: CanvasState, changes: EdgeChange[]): Partial<CanvasState> => ({
  selectedEdges: applySelection(state.selectedEdges, changes),
});

/** Whether a box is still being dragged or resized after this batch; nothing when the batch doesn't say. */
export function isStillMoving(changes: NodeChange[]): boolean | undefined {
  let answer: boolean | undefined;
  for (const change of changes) {
    if (change.type === 'position') answer = answer || !!change.dragging;
    if (change.type === 'dimensions' && change.resizing !== undefined) answer = answer || change.resizing;
  }
  return answer;
}
