import { projectIn } from '@/core/state/projectKey';
import type { DictionaryMap } from '@/core/state/standardDictionarySlice';
import { identityOf, type ModelRecord } from '@/model/records/model';

/** Names the project or model that a dictionary belongs to. */
export function dictionaryNameOf(
  modelKey: string,
  openModels: Record<string, ModelRecord>,
  dictionaries: DictionaryMap,
): string {
  const projectNm = projectIn(modelKey);
  if (projectNm !== undefined) return `프로젝트: ${projectNm}`;
  const model = Object.values(openModels).find((each) => identityOf(each) === modelKey);
  return `모델: ${model?.modelName || dictionaries[modelKey]?.modelName || modelKey}`;
}
