import type { EdgeChange, NodeChange } from '@xyflow/react';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { applyEdgeSelection, applyNodeChanges, isStillMoving } from './applyChanges';
import { canvasState } from './canvasState';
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
  if (isMoving === true) holdDrafts();
  else if (isMoving === false) commitDraftsSoon();
}

function onEdgesChange(changes: EdgeChange[]): void {
  canvasState.set(applyEdgeSelection(canvasState.get(), changes));
  const selections = changes.filter((change) => change.type === 'select');
  const { focusInfo } = store.getState().base.common;
  if (
    selections.length > 0 &&
    selections.every((change) => !change.selected) &&
    focusInfo.focusArea === 'edge'
  ) {
    focusModel();
  }
}

/** A box never goes by itself, and never takes its lines along. */
const onBeforeDelete = async (): Promise<boolean> => false;

export const changeHandlers = { onNodesChange, onEdgesChange, onBeforeDelete };
