import { useState } from 'react';
import { DEFAULT_LLM_SETTINGS } from '@/analysis/asking/llmModels';
import type { LlmSettings } from '@/core/state/daExtensionSlice';
import { useCriteriaState } from './useCriteriaState';
import { type CriteriaKey, wantsLlm } from './wantsLlm';

/**
 * How a window without steps asks the language model. Whether it does begins with the model's criteria, and which one with
 * `lastModel`, which gave the answers on show: another one would be asked about everything anew.
 */
export function useLlm(key: CriteriaKey, lastModel = DEFAULT_LLM_SETTINGS.model) {
  const [settings, setSettings] = useState<Partial<LlmSettings>>({});
  const [useLLM, setUseLLM] = useCriteriaState(key, (config) => wantsLlm(config, key));
  const setLlm = (change: Partial<LlmSettings>) => {
    setSettings({ ...settings, ...change });
    if (change.useLLM !== undefined) setUseLLM(change.useLLM);
  };
  return { llm: { ...DEFAULT_LLM_SETTINGS, model: lastModel, ...settings, useLLM }, setLlm };
}
