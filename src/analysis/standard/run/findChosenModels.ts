import type { AnalysisTargetModel, CriteriaStep } from '@/analysis/standard/records';
import { recognize } from '@/analysis/workflow/scope';
import { keyOfProject } from '@/core/state/projectKey';
import { UserError } from '@/core/support/UserError';
import { identityOf, type ModelRecord } from '@/model/records/model';

/** What the open models know of one that was chosen. */
interface Found {
  chosen: AnalysisTargetModel;
  model?: ModelRecord;
  /** Several models could be the one: whichever was taken, its results might be those of another. */
  isUnclear?: boolean;
  /** It is open, but no longer in the project whose analysis it is. */
  moved?: ModelRecord;
}

/**
 * The models chosen in step 1, whatever is on show. One that was closed and opened again, out of a file or from the
 * server, is known by its name in the project whose analysis it is. No model stands for two of them, and none that was
 * left out for any.
 */
export function lookUpChosen(
  { selectedModels, leftOut = [] }: Pick<CriteriaStep, 'selectedModels' | 'leftOut'>,
  openModels: ModelRecord[],
  modelKey: string,
): Found[] {
  const byKey = new Map(openModels.map((model) => [identityOf(model), model]));
  const known = new Set([...selectedModels.map(({ key }) => key), ...leftOut]);
  const others = openModels.filter((model) => !known.has(identityOf(model)));
  const isHere = (model: ModelRecord) =>
    identityOf(model) === modelKey || (!!model.projectNm && keyOfProject(model.projectNm) === modelKey);
  const isNoted = recognize(openModels.filter(isHere));
  const canBe = (model: ModelRecord, chosen: AnalysisTargetModel) =>
    identityOf(model) === modelKey || (isNoted(model, chosen) && isHere(model));
  const gone = selectedModels.filter(({ key }) => !byKey.has(key));
  return selectedModels.map((chosen): Found => {
    const model = byKey.get(chosen.key);
    if (model) return isHere(model) ? { chosen, model } : { chosen, moved: model };
    const namesakes = gone.filter(({ name }) => name === chosen.name);
    const candidates = others.filter((other) => canBe(other, chosen));
    if (candidates.length > namesakes.length) return { chosen, isUnclear: true };
    const found = candidates[namesakes.indexOf(chosen)];
    if (found) return { chosen, model: found };
    return { chosen, moved: others.find((other) => isNoted(other, chosen) && !isHere(other)) };
  });
}

/** All chosen models. Fails when one isn't open, since its attributes would seem to be gone. */
export const findChosenModels = (
  criteria: CriteriaStep,
  openModels: ModelRecord[],
  modelKey: string,
): ModelRecord[] =>
  lookUpChosen(criteria, openModels, modelKey).map(({ chosen: { name }, model, isUnclear, moved }) => {
    if (model) return model;
    if (moved) {
      const place = moved.projectNm
        ? `지금 "${moved.projectNm}" 프로젝트에 있습니다`
        : '이제 프로젝트에 속하지 않습니다';
      throw new UserError(`"${name}" 모델은 ${place}. 1단계에서 분석할 모델을 다시 선택해주세요.`);
    }
    throw new UserError(
      isUnclear
        ? `"${name}" 모델이 여러 개 열려 있어 분석할 모델을 알 수 없습니다. 1단계에서 다시 선택해주세요.`
        : `분석할 모델 "${name}"이(가) 열려 있지 않습니다. 먼저 모델을 열어주세요.`,
    );
  });
