import { EventBus } from '@/core/bus/EventBus';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { identityOf, type ModelRecord } from '@/model/records/model';
import { describeChange } from './describeChange';
import { diagramOf, type HistoryEntry, historyManager, stateOf } from './historyManager';
import { restoreHistory, scheduleHistorySave } from './historyStorage';
import { isSameWork } from './isSameWork';

/** The shortest time between two steps, so that the eye can follow while the key is held down. */
const LOCK_MS = 100;

/** Set while an undone or redone step reaches the screen; until then there is no next one. */
export const isUndoRedoInProgress = { current: false };

/** Each open model as it was last opened or saved. */
const cleanModels = new Map<string, ModelRecord>();
let lastSeen: unknown;
store.subscribe(() => {
  const { multiModelData } = store.getState().base.common;
  if (multiModelData === lastSeen) return;
  lastSeen = multiModelData;
  for (const [key, model] of Object.entries(multiModelData)) if (!model.changed) cleanModels.set(key, model);
  for (const key of cleanModels.keys()) if (!multiModelData[key]) cleanModels.delete(key);
});

/** The model was saved as it stood in `model`, whatever has been done to it since. */
export const noteSaved = (model: ModelRecord): void => void cleanModels.set(model.key, model);

/** Whether something is to be saved: nothing is once the model is back where it was opened or saved. */
export function hasUnsavedWork(model: ModelRecord): boolean {
  const clean = cleanModels.get(model.key);
  return !clean || !isSameWork(clean, model);
}

/** Tells the menus whether there is anything to undo or redo in the model on show. */
export function updateAvailability(): void {
  const historyId = identityOf(activeModel());
  const { canUndo, canRedo } = store.getState().base.common;
  const now = { canUndo: historyManager.canUndo(historyId), canRedo: historyManager.canRedo(historyId) };
  if (now.canUndo !== canUndo || now.canRedo !== canRedo) store.dispatch(commonActions.setAvailability(now));
}

/** Where the next undo of this model goes. */
export const newestStep = (model: ModelRecord): HistoryEntry | undefined =>
  historyManager.get(identityOf(model))?.past.at(-1);

/** Makes `model`, as it stands, the state that the next undo brings back. */
export function recordStep(model: ModelRecord, description: string): void {
  record(model, (historyId) => historyManager.push(historyId, model, description));
}

/** Records the step by which the server's version is about to take the place of `model`. */
export function recordReload(model: ModelRecord): void {
  record(model, (historyId) => historyManager.push(historyId, model, '다시 불러오기', true));
}

/** Records that boxes of `model` are about to move by so little that no list of steps shows it. */
export function recordNudge(model: ModelRecord): void {
  record(model, (historyId) => historyManager.pushNudge(historyId, model));
}

function record(model: ModelRecord, push: (historyId: string) => void): void {
  const historyId = identityOf(model);
  if (!historyId) return;
  // The steps saved for a model that was never on show come before this one.
  if (historyId !== identityOf(activeModel())) void restoreHistory(historyId, model);
  push(historyId);
  scheduleHistorySave(historyId);
  updateAvailability();
}

/** Calls the newest step by what has become of it. */
export function renameStep(model: ModelRecord): void {
  const newest = newestStep(model);
  const description = newest && describeChange(stateOf(newest), model);
  if (!description || newest.action === description) return;
  newest.action = description;
  scheduleHistorySave(identityOf(model));
}

/** Nothing that was done to `model` so far can be undone or redone any more. */
export function forgetSteps(model: ModelRecord): void {
  const historyId = identityOf(model);
  if (!historyManager.get(historyId)) return;
  historyManager.restore(historyId, {});
  scheduleHistorySave(historyId);
  updateAvailability();
}

/** When `model` is back where its newest undo step began, nothing has happened, and the step goes. */
export function dropDetour(model: ModelRecord): void {
  const newest = newestStep(model);
  if (!newest || !isSameWork(stateOf(newest), model)) return;
  const historyId = identityOf(model);
  historyManager.dropNewest(historyId);
  scheduleHistorySave(historyId);
  updateAvailability();
}

/** What `model` knows of the version that the server holds. */
const versionOf = ({ dgrmVerNo, unsureSaves, sharedStates }: ModelRecord) => ({
  ...{ dgrmVerNo, unsureSaves, sharedStates },
});

function step(type: 'undo' | 'redo'): void {
  const model = activeModel();
  const historyId = identityOf(model);
  if (isUndoRedoInProgress.current || !historyId) return;
  const reached = historyManager[type](historyId, model);
  if (!reached) return;

  isUndoRedoInProgress.current = true;
  setTimeout(() => {
    isUndoRedoInProgress.current = false;
  }, LOCK_MS);
  scheduleHistorySave(historyId);

  const state = stateOf(reached);
  const restored: ModelRecord = { ...model, ...diagramOf(state) };
  // This state was made from another version of the server's: with its number, the next save asks before it overwrites.
  if (reached.isReload) Object.assign(restored, versionOf(state));
  restored.changed = hasUnsavedWork(restored);
  store.dispatch(commonActions.setModelInfo(restored));
  const { nodes, edges } = restored;
  EventBus.emit('UNDO-REDO-APPLIED', { nodes, edges, action: reached.action ?? null, type });
  updateAvailability();
}

export const undo = () => step('undo');
export const redo = () => step('redo');
