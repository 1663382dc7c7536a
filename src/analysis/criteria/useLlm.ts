import { useState } from 'react';
import { DEFAULT_LLM_SETTINGS } from '@/analysis/asking/llmModels';
import type { LlmSettings } from '@/core/state/daExtensionSlice';
import { useCriteriaState } from './useCriteriaState';
import { type CriteriaKey, wantsLlm } from './wantsLlm';

/** How a window without steps asks the language model. Whether it does begins with the model's criteria. */
export function useLlm(key: CriteriaKey) {
  const [settings, setSettings] = useState(DEFAULT_LLM_SETTINGS);
  const [useLLM, setUseLLM] = useCriteriaState(key, (config) => wantsLlm(config, key));
  const setLlm = (change: Partial<LlmSettings>) => {
    setSettings({ ...settings, ...change });
    if (change.useLLM !== undefined) setUseLLM(change.useLLM);
  };
  return { llm: { ...settings, useLLM }, setLlm };
}
