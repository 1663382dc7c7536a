import type { HistoryEntry } from '@/core/history/historyManager';
import { addModel } from '@/editing/models';
import { createNewModel } from '@/model/records/model';

/** Makes a new model of what `modelName` was before a step, shows it, and answers with its name. */
export function openEarlierState(modelName: string, { state, action }: HistoryEntry): string {
  const { nodes, edges, attrs, exclusiveGroups, subtypeGroups } = state;
  const copy = createNewModel({
    modelName: `${modelName}_복제_${new Date().toLocaleString('ko-KR')}`,
    modelDescription: `${modelName}의 히스토리에서 복제됨 (${action})`,
    // The new model stands in no file: closing it has to ask.
    additionalData: { nodes, edges, attrs, exclusiveGroups, subtypeGroups, isModified: true },
  });
  addModel(copy);
  return copy.modelName;
}
