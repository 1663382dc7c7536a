import type { ModelRecord } from '@/model/records/model';
import type { CommonState } from './commonState';

/**
 * Writes `patch` into the model of that key. What is on show and its entry among the open models are one and
 * the same record.
 */
export function changeModel(state: CommonState, key: string, patch: Partial<ModelRecord>): CommonState {
  const isActive = state.modelInfo.key === key;
  const entry = state.multiModelData[key];
  if (!key || !(entry || isActive)) return state;
  const model = { ...(isActive ? state.modelInfo : entry), ...patch };
  return {
    ...state,
    modelInfo: isActive ? model : state.modelInfo,
    multiModelData: entry ? { ...state.multiModelData, [key]: model } : state.multiModelData,
  };
}

export const changeActive = (state: CommonState, patch: Partial<ModelRecord>): CommonState =>
  changeModel(state, state.modelInfo.key, patch);
