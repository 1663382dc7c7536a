import type { UnknownAction } from '@reduxjs/toolkit';
import { EventBus } from '@/core/bus/EventBus';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import type { ModelRecord } from '@/model/records/model';
import { describeHistoryAction } from './describeHistoryAction';
import { type HistoryEntry, historyManager, stateOf } from './historyManager';
import { restoreHistory, scheduleHistorySave } from './historyStorage';
import { isSameWork, isUntouched } from './isSameWork';

const RECORDED_TYPES = new Set(
  [
    'setModelInfo',
    'replaceAttrs',
    'addAttrs',
    'addOrReplaceAttrs',
    'replaceAttrItems',
    'mergeItems',
    'removeEdgeItem',
    'setModelInfoEdges',
    'updateEntityPhysicalNames',
    'commitNodeChanges',
    'commitEdgeChanges',
  ].map((name) => `base/common/${name}`),
);

/** A key held down goes back no faster than the eye can follow. */
const LOCK_MS = 100;

/** Set while an undone or redone step reaches the screen; until then there is no next one. */
export const isUndoRedoInProgress = { current: false };

/** The id under which a model's steps are kept: its server's, else its own. */
export const historyIdOf = (model: ModelRecord): string => model.mdlrmdlId || model.key;

/** Each open model as it was last opened or saved: an undo that leads back there leaves nothing to save. */
const cleanModels = new Map<string, ModelRecord>();
let lastSeen: unknown;
store.subscribe(() => {
  const { multiModelData } = store.getState().base.common;
  if (multiModelData === lastSeen) return;
  lastSeen = multiModelData;
  for (const [key, model] of Object.entries(multiModelData)) if (!model.changed) cleanModels.set(key, model);
  for (const key of cleanModels.keys()) if (!multiModelData[key]) cleanModels.delete(key);
});

/** Tells the menus whether there is anything to undo or redo. */
export function updateAvailability(historyId: string): void {
  const { isUndo, isRedo } = store.getState().base.common;
  const cannotUndo = !historyManager.canUndo(historyId);
  const cannotRedo = !historyManager.canRedo(historyId);
  if (isUndo !== cannotUndo) store.dispatch(commonActions.setIsUndo(cannotUndo));
  if (isRedo !== cannotRedo) store.dispatch(commonActions.setIsRedo(cannotRedo));
}

/** Where the next undo of this model goes. */
export const newestStep = (model: ModelRecord): HistoryEntry | undefined =>
  historyManager.get(historyIdOf(model))?.past.at(-1);

/** Makes `model`, as it stands, the state that the next undo brings back. */
export function recordStep(model: ModelRecord, description: string): void {
  const historyId = historyIdOf(model);
  if (!historyId) return;
  const newest = newestStep(model);
  const isDouble = newest && isUntouched(newest.state, model);
  // A caller that took a snapshot and then writes means one step, not two.
  if (!isDouble || historyManager.canRedo(historyId)) {
    // The steps saved for a model that was never on show come before this one.
    if (historyId !== historyIdOf(activeModel())) void restoreHistory(historyId, model);
    historyManager.push(historyId, model, description);
    scheduleHistorySave(historyId);
    refreshAvailability();
  }
}

const refreshAvailability = (): void => updateAvailability(historyIdOf(activeModel()));

/**
 * Dispatches an edit of the active model and makes it one undo step. What tells of no change in boxes, lines
 * or attributes is a step only when it comes with a description of its own.
 */
export function wrappedDispatch<Action extends UnknownAction>(action: Action, ownDescription = ''): Action {
  const model = activeModel();
  const historyId = historyIdOf(model);
  if (!historyId || !RECORDED_TYPES.has(action.type)) return store.dispatch(action);
  if (commonActions.setModelInfo.match(action)) {
    const payloadId = historyIdOf(action.payload);
    if (payloadId && payloadId !== historyId) return store.dispatch(action);
  }
  const description = describeHistoryAction(action, model) ?? ownDescription;
  if (description) {
    recordStep(model, description);
    store.dispatch(commonActions.markCurrentModelChanged());
  }
  return store.dispatch(action);
}

/** When the model is back where one of the last `steps` undo steps began, nothing has happened, and they go. */
export function dropDetour(steps: number, model = activeModel()): void {
  const historyId = historyIdOf(model);
  const newestFirst = historyManager.get(historyId)?.past.slice(-steps).reverse() ?? [];
  historyManager.drop(historyId, newestFirst.findIndex((step) => isSameWork(stateOf(step), model)) + 1);
  scheduleHistorySave(historyId);
  refreshAvailability();
}

/** Finishes what the newest undo step began: no step of its own. */
export function amendModel(model: ModelRecord): void {
  store.dispatch(commonActions.setModelInfo({ ...model, changed: true }));
  dropDetour(1);
}

/** Makes the model as it stands an undo step; the caller changes it afterwards. */
export function takeSnapshot(description = '수동 스냅샷'): void {
  const model = activeModel();
  if (!historyIdOf(model)) return;
  recordStep(model, description);
  store.dispatch(commonActions.markCurrentModelChanged());
}

function step(type: 'undo' | 'redo'): void {
  const model = activeModel();
  const historyId = historyIdOf(model);
  if (isUndoRedoInProgress.current || !historyId) return;
  const reached = historyManager[type](historyId, model);
  if (!reached) return;

  isUndoRedoInProgress.current = true;
  setTimeout(() => {
    isUndoRedoInProgress.current = false;
  }, LOCK_MS);
  scheduleHistorySave(historyId);

  // The model's name, project and settings are no steps of the diagram: they stay as they are now.
  const { nodes, edges, attrs, exclusiveGroups, subtypeGroups } = stateOf(reached);
  const restored: ModelRecord = { ...model, nodes, edges, attrs, exclusiveGroups, subtypeGroups };
  const clean = cleanModels.get(model.key);
  restored.changed = !clean || !isSameWork(clean, restored);
  store.dispatch(commonActions.setModelInfo(restored));
  EventBus.emit('UNDO-REDO-APPLIED', { nodes, edges, action: reached.action ?? null, type });
  updateAvailability(historyId);
}

export const undo = () => step('undo');
export const redo = () => step('redo');
