import type { ModelRecord } from '@/model/records/model';
import type { CommonState } from './commonState';

/** Writes `patch` into the working copy and its entry among the open models. */
export function changeActive(state: CommonState, patch: Partial<ModelRecord>): CommonState {
  const { modelInfo, multiModelData } = state;
  const entry = multiModelData[modelInfo.key];
  return {
    ...state,
    modelInfo: { ...modelInfo, ...patch },
    multiModelData: entry ? { ...multiModelData, [modelInfo.key]: { ...entry, ...patch } } : multiModelData,
  };
}
