import { commonActions } from '@/core/state/commonSlice';
import { modelAutosave, store } from '@/core/state/store';
import { historyDB } from '@/core/storage/historyDB';
import { logError } from '@/core/support/logging';
import type { ModelRecord } from '@/model/records/model';

const openModels = (): ModelRecord[] => {
  const { modelInfo, multiModelData } = store.getState().base.common;
  return Object.values(multiModelData).map((model) => (model.key === modelInfo.key ? modelInfo : model));
};

/** Open models with work that stands in no file yet. */
export const modelsToSave = (): ModelRecord[] =>
  openModels().filter((model) => model.changed || model.isModified);

/** Closes the models of these keys. With the last one the next start has nothing to restore. */
export function closeModels(keys: string[]): void {
  store.dispatch(commonActions.closeModels(keys));
  if (openModels().length > 0) return;
  modelAutosave
    .forget()
    .then(() => historyDB.clearAllHistories())
    .catch((error: unknown) => logError('[CloseModels]', error));
}

/** Closes every open model except those of `staying`. */
export function closeAllBut(staying: string[]): void {
  const keys = Object.keys(store.getState().base.common.multiModelData);
  closeModels(keys.filter((key) => !staying.includes(key)));
}
