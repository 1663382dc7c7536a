import type { AnalysisTargetModel, CriteriaStep } from '@/analysis/standard/records';
import { keyOfProject } from '@/core/state/projectKey';
import { UserError } from '@/core/support/UserError';
import { identityOf, type ModelRecord } from '@/model/records/model';

/**
 * A model chosen in step 1, whatever is on show. One that was closed and opened again, out of a file or from the server,
 * is known by its name in the project whose analysis it is.
 */
export const findChosenModel = (
  { key, name }: AnalysisTargetModel,
  openModels: ModelRecord[],
  modelKey: string,
): ModelRecord | undefined =>
  openModels.find((model) => identityOf(model) === key) ??
  openModels.find(
    (model) =>
      identityOf(model) === modelKey ||
      (model.modelName === name && !!model.projectNm && keyOfProject(model.projectNm) === modelKey),
  );

/** All chosen models. Fails when one isn't open, since its attributes would seem to be gone. */
export const findChosenModels = (
  { selectedModels }: CriteriaStep,
  openModels: ModelRecord[],
  modelKey: string,
): ModelRecord[] =>
  selectedModels.map((chosen) => {
    const model = findChosenModel(chosen, openModels, modelKey);
    if (model) return model;
    throw new UserError(`분석할 모델 "${chosen.name}"이(가) 열려 있지 않습니다. 먼저 모델을 열어주세요.`);
  });
