/*
 * Passes the canvas's change events on to the view state, the drafts and the delete questions. Box
 * and line changes are folded into `canvasState`, and box changes also decide whether drafts are
 * held or soon committed. Deletion is taken out of the canvas's hands and goes through `deletion`.
 */
import type { Edge, EdgeChange, Node, NodeChange } from '@xyflow/react';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { applyEdgeSelection, applyNodeChanges, isStillMoving } from './applyChanges';
import { canvasState } from './canvasState';
import { confirmNodeDelete, deleteLines } from './deletion';
import { commitDraftsSoon, holdDrafts } from './drafts';

/** Puts the model itself into the side panel. */
export function focusModel(): void {
  const { key, modelName, modelDescription } = activeModel();
  if (!key) return;
  store.dispatch(
    commonActions.setFocusInfo({
      focusArea: 'model',
      id: key,
      focusName: modelName ?? '',
      focusDescription: modelDescription ?? '',
    }),
  );
}

function onNodesChange(changes: NodeChange[]): void {
  canvasState.set(applyNodeChanges(canvasState.get(), changes));
  const isMoving = isStillMoving(changes);
  // A batch that says nothing about movement gives undefined and leaves flag and drafts alone.
  // `flushCanvas` commits no drafts while this flag is true.
  if (isMoving !== undefined) canvasState.set({ isNodeDragging: isMoving });
  if (isMoving === true) holdDrafts();
  else if (isMoving === false) commitDraftsSoon();
}

function onEdgesChange(changes: EdgeChange[]): void {
  canvasState.set(applyEdgeSelection(canvasState.get(), changes));
  const selections = changes.filter((change) => change.type === 'select');
  const { focusInfo } = store.getState().base.common;
  // `every` is true for an empty list, hence the check of the length. When one line is deselected
  // and another selected in the same batch, the side panel stays as it is.
  if (
    selections.length > 0 &&
    selections.every((change) => !change.selected) &&
    focusInfo.focusArea === 'edge'
  ) {
    focusModel();
  }
}

/**
 * The delete keys. Nothing goes by itself: boxes only after a question, and lines as `deleteLines` does it.
 * Lines of selected boxes are left out, since they go with their box.
 */
async function onBeforeDelete({ nodes, edges }: { nodes: Node[]; edges: Edge[] }): Promise<boolean> {
  const ids = new Set(nodes.map((node) => node.id));
  const { selectedEdges } = canvasState.get();
  deleteLines(
    edges
      .filter(({ id, source, target }) => selectedEdges.has(id) && !ids.has(source) && !ids.has(target))
      .map((edge) => edge.id),
  );
  confirmNodeDelete([...ids]);
  // False keeps the canvas from removing anything itself.
  return false;
}

export const changeHandlers = { onNodesChange, onEdgesChange, onBeforeDelete };
