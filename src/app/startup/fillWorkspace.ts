import { commonActions } from '@/core/state/commonSlice';
import { store } from '@/core/state/store';
import type { WorkingSet } from '@/core/storage/modelDataDB';
import { createNewModel, type ModelRecord } from '@/model/records/model';
import { EMPTY_NAME } from './sampleModels';

/** Fills the workspace with `models` and makes one of them active: the one of `activeKey`, else the first. */
export function fillWorkspace(models: ModelRecord[], activeKey?: string | null): void {
  const active = models.find((model) => model.key === activeKey) ?? models[0];
  if (!active) return;
  store.dispatch(commonActions.setMultiModelData(Object.fromEntries(models.map((each) => [each.key, each]))));
  store.dispatch(commonActions.setModelInfo(active));
}

/** From now on the canvas shows the open models, and their changes are saved. */
export function announceModels(): void {
  store.dispatch(commonActions.setPersistLoaded(true));
  store.dispatch(commonActions.setModelDataRestored(true));
}

export function createEmptyModel(): void {
  const key = crypto.randomUUID();
  fillWorkspace([createNewModel({ modelName: EMPTY_NAME, additionalData: { key, isModified: false } })]);
}

/** What to tell the user about stored models that could not be read, if there are any. */
export const damageNotice = ({ damaged }: WorkingSet): string | null =>
  damaged.length > 0 ? `저장된 모델을 읽을 수 없어 제외했습니다: ${damaged.join(', ')}` : null;
