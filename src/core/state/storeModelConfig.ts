import { EventBus } from '@/core/bus/EventBus';
import type { ModelConfig } from '@/model/records/model';
import { commonActions } from './commonSlice';
import { requireCurrentModel } from './requireCurrentModel';
import { store } from './store';

/**
 * Lays `changes` over the settings that travel with the model on show, and answers with all of them. Without a
 * model the user is told to make one.
 */
export function storeModelConfig(changes: Partial<ModelConfig>, message?: string): ModelConfig | undefined {
  const model = requireCurrentModel();
  if (!model) return undefined;
  const modelConfig = { ...model.modelConfig, ...changes };
  const { key: modelKey, mdlrmdlId } = model;
  store.dispatch(commonActions.setModelConfig({ modelKey, mdlrmdlId, modelConfig }));
  if (message) EventBus.emit('SHOW-MSG', message);
  return modelConfig;
}
