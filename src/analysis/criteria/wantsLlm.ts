import { getAt } from '@/core/support/nested';
import type { ModelConfig } from '@/model/records/model';
import type { AnalysisCriteria } from './analysisCriteria';
import type { StandardCriteria } from './standard/standardCriteria';

export type CriteriaKey = keyof AnalysisCriteria | keyof StandardCriteria;

/** Whether a language model may be asked, by the criteria of the model. Without any it may. */
export const wantsLlm = (config: ModelConfig, key: CriteriaKey): boolean =>
  getAt(config, `${key}.useLLM`) !== false;
