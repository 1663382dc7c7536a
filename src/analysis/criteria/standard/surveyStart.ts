import type { LlmSettings, WorkflowScope } from '@/core/state/daExtensionSlice';
import { identityOf, type ModelConfig, type ModelRecord } from '@/model/records/model';
import { readStandardCriteria } from './standardCriteria';

/** The settings take any time limit, but a run gives up a question that takes longer than this. */
const MOST_TIME_MS = 10 * 60_000;

/** How the survey of words asks the language model. What is switched off or left empty is up to the survey. */
export function wordLlmIn(config: ModelConfig): Partial<LlmSettings> {
  const { useLLM, systemPrompt, analysisOptions } = readStandardCriteria(config).standardWordCriteria;
  const { skipCache, timeout } = analysisOptions;
  return {
    useLLM,
    ...(systemPrompt.enabled && systemPrompt.content.trim() && { system: systemPrompt.content }),
    ...(analysisOptions.enabled && { skipCache }),
    ...(analysisOptions.enabled && timeout > 0 && { timeoutMs: Math.min(timeout, MOST_TIME_MS) }),
  };
}

/** Which models the survey of terms looks at. Chosen ones are ticked in its window. */
export function termScopeIn(config: ModelConfig, projectModels: ModelRecord[]): WorkflowScope {
  const { type, projectScope } = readStandardCriteria(config).standardTermCriteria.scope;
  return {
    isProject: type === 'project',
    ticked: projectScope === 'all' ? projectModels.map(identityOf) : [],
  };
}
