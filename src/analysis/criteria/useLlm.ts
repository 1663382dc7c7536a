import { useState } from 'react';
import { DEFAULT_LLM_SETTINGS } from '@/analysis/asking/llmModels';
import { useStateFor } from '@/analysis/structure/frame/useStateFor';
import type { LlmSettings } from '@/core/state/daExtensionSlice';
import { useAppSelector } from '@/core/state/store';
import { useCriteriaState } from './useCriteriaState';
import { type CriteriaKey, wantsLlm } from './wantsLlm';

/**
 * How a window without steps asks the language model. Whether it does begins with the model's criteria, and which one with
 * `lastModel`, which gave the answers on show: another one would be asked about everything anew.
 */
export function useLlm(key: CriteriaKey, lastModel?: string) {
  const modelKey = useAppSelector((state) => state.base.common.modelInfo.key);
  const [settings, setSettings] = useStateFor<Partial<LlmSettings>>(modelKey, {});
  /** For models without answers. */
  const [newest, setNewest] = useState(DEFAULT_LLM_SETTINGS.model);
  const [useLLM, setUseLLM] = useCriteriaState(key, (config) => wantsLlm(config, key));
  const setLlm = (change: Partial<LlmSettings>) => {
    setSettings({ ...settings, ...change });
    if (change.model) setNewest(change.model);
    if (change.useLLM !== undefined) setUseLLM(change.useLLM);
  };
  return { llm: { ...DEFAULT_LLM_SETTINGS, model: lastModel ?? newest, ...settings, useLLM }, setLlm };
}
