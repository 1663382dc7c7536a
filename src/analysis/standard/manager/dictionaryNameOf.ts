import type { DictionaryMap } from '@/core/state/standardDictionarySlice';
import { identityOf, type ModelRecord } from '@/model/records/model';

const PROJECT = 'project_';

/** Whose dictionary it is. */
export function dictionaryNameOf(
  modelKey: string,
  openModels: Record<string, ModelRecord>,
  dictionaries: DictionaryMap,
): string {
  if (modelKey.startsWith(PROJECT)) return `프로젝트: ${modelKey.slice(PROJECT.length)}`;
  const model = Object.values(openModels).find((each) => identityOf(each) === modelKey);
  return `모델: ${model?.modelName || dictionaries[modelKey]?.modelName || modelKey}`;
}
