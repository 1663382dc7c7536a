import { identityOf, type ModelRecord } from '@/model/records/model';
import { type CriteriaKey, wantsLlm } from './wantsLlm';

/** A survey that may look at several models. */
interface Survey {
  key: CriteriaKey;
  /** The model on show. Its own criteria don't count here: the user has decided about its names in the window. */
  shown: ModelRecord;
}

const keepsNames = (model: ModelRecord, { key, shown }: Survey): boolean =>
  model.key !== shown.key && !wantsLlm(model.modelConfig, key);

/** Those of the surveyed models whose names may go to the language model, and what to tell of the others. */
export function modelsForLlm(
  surveyed: ModelRecord[],
  survey: Survey,
): { models: ModelRecord[]; leftOut: string } {
  const models = surveyed.filter((model) => !keepsNames(model, survey));
  const names = surveyed.filter((model) => !models.includes(model)).map(({ modelName }) => `"${modelName}"`);
  const leftOut = `${names.join(', ')} 모델은 기준에서 LLM을 사용하지 않으므로 제외합니다.`;
  return { models, leftOut: names.length > 0 ? leftOut : '' };
}

/** The terms that may go to the language model. `usersOf` gives the models that use a term, by identity or by name. */
export function termsForLlm<Term>(
  found: Term[],
  usersOf: (term: Term) => string[],
  { openModels, isClosedKept, ...survey }: Survey & { openModels: ModelRecord[]; isClosedKept: boolean },
): { terms: Term[]; leftOut: string } {
  const isKept = new Map<string, boolean>();
  for (const model of openModels) {
    for (const name of [identityOf(model), model.modelName]) {
      isKept.set(name, !!isKept.get(name) || keepsNames(model, survey));
    }
  }
  const terms = found.filter((term) => {
    const users = usersOf(term);
    return users.length === 0 || users.some((name) => !(isKept.get(name) ?? isClosedKept));
  });
  const count = found.length - terms.length;
  const leftOut = `기준에서 LLM을 사용하지 않거나 닫힌 모델의 용어 ${count}개는 제외합니다.`;
  return { terms, leftOut: count > 0 ? leftOut : '' };
}
