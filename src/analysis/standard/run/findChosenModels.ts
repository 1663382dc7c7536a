import type { CriteriaStep } from '@/analysis/standard/records';
import { UserError } from '@/core/support/UserError';
import { identityOf, type ModelRecord } from '@/model/records/model';

/** The models chosen in step 1, whatever is on show. Without one of them its attributes would seem to be gone. */
export function findChosenModels({ selectedModels }: CriteriaStep, openModels: ModelRecord[]): ModelRecord[] {
  return selectedModels.map(({ key, name }) => {
    const model = openModels.find((open) => identityOf(open) === key);
    if (!model)
      throw new UserError(`분석할 모델 "${name}"이(가) 열려 있지 않습니다. 먼저 모델을 열어주세요.`);
    return model;
  });
}
