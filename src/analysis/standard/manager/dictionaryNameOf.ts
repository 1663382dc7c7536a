import { projectIn } from '@/core/state/projectKey';
import type { DictionaryMap } from '@/core/state/standardDictionarySlice';
import { labelModels } from '@/model/records/labelModels';
import type { ModelRecord } from '@/model/records/model';

/** Names the project or model that a dictionary belongs to. Open models are called as in other lists. */
export function dictionaryNameOf(
  modelKey: string,
  openModels: Record<string, ModelRecord>,
  dictionaries: DictionaryMap,
): string {
  const projectNm = projectIn(modelKey);
  if (projectNm !== undefined) return `프로젝트: ${projectNm}`;
  const openLabel = labelModels(Object.values(openModels)).get(modelKey);
  if (openLabel) return `모델: ${openLabel}`;
  const closed = Object.entries(dictionaries)
    .filter(([key]) => projectIn(key) === undefined && !openModels[key])
    .map(([key, { modelName = key, sourceFileName }]) => ({ key, modelName, sourceFileName }));
  return `닫은 모델: ${labelModels(closed).get(modelKey) ?? modelKey}`;
}
