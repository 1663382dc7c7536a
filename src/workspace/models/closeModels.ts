import { forgetHistories } from '@/core/history/historyStorage';
import { commonActions } from '@/core/state/commonSlice';
import { modelAutosave, openModels, store } from '@/core/state/store';
import { logError } from '@/core/support/logging';
import { createNewModel, type ModelRecord } from '@/model/records/model';

/** Open models with work that stands in no file yet. */
export const modelsToSave = (): ModelRecord[] =>
  openModels().filter((model) => model.changed || model.isModified);

/** Closes the models of these keys. With the last one the next start has nothing to restore. */
export function closeModels(keys: string[]): void {
  store.dispatch(commonActions.closeModels(keys));
  if (openModels().length > 0) return;
  modelAutosave
    .forget()
    .then(() => forgetHistories())
    .catch((error: unknown) => logError('[CloseModels]', error));
}

/** Closes every open model except those of `staying`. */
export function closeAllBut(staying: string[]): void {
  const keys = openModels().map((model) => model.key);
  closeModels(keys.filter((key) => !staying.includes(key)));
}

/** The same, but there is always a model to go on with: after the last one a new, empty one. */
export function closeModelsOrStartNew(keys: string[]): void {
  if (openModels().every((model) => keys.includes(model.key))) {
    store.dispatch(commonActions.addMultiModelData(createNewModel({ modelName: '새모델' })));
  }
  closeModels(keys);
}
