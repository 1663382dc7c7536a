import type { LlmSettings } from '@/core/state/daExtensionSlice';

/** What the settings panel needs to show and change the settings of a workflow. */
export const llmControls = (llm: LlmSettings, setLlm: (settings: Partial<LlmSettings>) => void) => ({
  selectedModel: llm.model,
  onModelChange: (model: string) => setLlm({ model }),
  skipCache: llm.skipCache,
  onSkipCacheChange: (skipCache: boolean) => setLlm({ skipCache }),
});
