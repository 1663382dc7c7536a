import type { AnalysisTargetModel, CriteriaStep } from '@/analysis/standard/records';
import { keyOfProject } from '@/core/state/projectKey';
import { UserError } from '@/core/support/UserError';
import { identityOf, type ModelRecord } from '@/model/records/model';

/**
 * The models chosen in step 1, whatever is on show; nothing for one that isn't open. One that was closed and opened
 * again, out of a file or from the server, is known by its name in the project whose analysis it is. No model stands
 * for two, such as for a copy of that name that has closed.
 */
export function matchChosenModels(
  chosen: AnalysisTargetModel[],
  openModels: ModelRecord[],
  modelKey: string,
): (ModelRecord | undefined)[] {
  const free = new Set(openModels);
  const take = (isMeant: (model: ModelRecord) => boolean) => {
    const model = [...free].find(isMeant);
    if (model) free.delete(model);
    return model;
  };
  const byKey = chosen.map(({ key }) => take((model) => identityOf(model) === key));
  return chosen.map(
    ({ name }, i) =>
      byKey[i] ??
      take(
        (model) =>
          identityOf(model) === modelKey ||
          (model.modelName === name && !!model.projectNm && keyOfProject(model.projectNm) === modelKey),
      ),
  );
}

/** All chosen models. Fails when one isn't open, since its attributes would seem to be gone. */
export const findChosenModels = (
  { selectedModels }: CriteriaStep,
  openModels: ModelRecord[],
  modelKey: string,
): ModelRecord[] =>
  matchChosenModels(selectedModels, openModels, modelKey).map((model, i) => {
    if (model) return model;
    throw new UserError(
      `분석할 모델 "${selectedModels[i].name}"이(가) 열려 있지 않습니다. 먼저 모델을 열어주세요.`,
    );
  });
