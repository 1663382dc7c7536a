import type { LlmSettings } from '@/core/state/daExtensionSlice';

/** The language models that analyses offer; `value` is what the gateway is asked for. */
export const LLM_MODEL_OPTIONS = [
  { value: 'deepseek', label: 'DeepSeek v3', providerId: 'deepseek' },
  { value: 'claude', label: 'Claude AI', providerId: 'anthropic' },
];

/** How the user knows a language model. */
export const llmLabelOf = (model: string): string =>
  LLM_MODEL_OPTIONS.find(({ value }) => value === model)?.label ?? model;

export const DEFAULT_LLM_MODEL = 'deepseek';

/** Tells the user why no language model is asked. */
export const LLM_IS_OFF = 'LLM 사용이 비활성화되어 있습니다.';

export const DEFAULT_LLM_SETTINGS: LlmSettings = { useLLM: true, model: DEFAULT_LLM_MODEL, skipCache: false };
