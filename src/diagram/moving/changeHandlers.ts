/*
 * Takes batches of box and line changes into the view state. Moved boxes stay drafts while a drag
 * or resize runs; the batch that ends it starts the timer that writes them to the model.
 */
import type { EdgeChange, NodeChange } from '@xyflow/react';
import { focusModel } from '@/core/state/focusModel';
import { store } from '@/core/state/store';
import { canvasState } from '@/diagram/view/canvasState';
import { applyEdgeSelection, applyNodeChanges, isStillMoving } from './applyChanges';
import { commitDraftsSoon, holdDrafts } from './drafts';
import { isHeldBack, leaveCopies } from './dragCopies';

function onNodesChange(all: NodeChange[]): void {
  const changes = all.filter((change) => change.type !== 'position' || !isHeldBack(change.id));
  canvasState.set(applyNodeChanges(canvasState.get(), changes));
  const isMoving = isStillMoving(changes);
  if (isMoving !== undefined) canvasState.set({ isNodeDragging: isMoving });
  if (isMoving === true) {
    // The model still has the places from before the drag, so copies land there.
    leaveCopies();
    holdDrafts();
  } else if (isMoving === false) {
    commitDraftsSoon();
  }
}

function onEdgesChange(changes: EdgeChange[]): void {
  canvasState.set(applyEdgeSelection(canvasState.get(), changes));
  const selections = changes.filter((change) => change.type === 'select');
  const { focusInfo } = store.getState().base.common;
  // `every` is true for an empty list, hence the length check. Switching from one line to another
  // includes a `selected: true`, so focus stays.
  if (
    selections.length > 0 &&
    selections.every((change) => !change.selected) &&
    focusInfo.focusArea === 'edge'
  ) {
    focusModel();
  }
}

export const changeHandlers = { onNodesChange, onEdgesChange };
