/*
 * Holds the language model settings and the prompt preview for one window, and returns the current
 * settings together with a function that renders the panel. Changes made with the panel's own
 * controls are merged into `llm`, so a caller that reads `llm` sees what the panel shows. The
 * prompt is written when the preview is opened, and the dialog shows that text without letting it
 * be edited.
 */
import { type ReactNode, useState } from 'react';
import { LLMPromptPreviewDialog } from '@/analysis/asking/LLMPromptPreviewDialog';
import { LLMSettingsPanel } from '@/analysis/asking/LLMSettingsPanel';
import { llmControls } from '@/analysis/asking/llmControls';
import { DEFAULT_LLM_SETTINGS } from '@/analysis/asking/llmModels';
import type { LLMUsageInfo } from '@/analysis/asking/usage';

interface PanelProps {
  usageInfo?: LLMUsageInfo;
  /** Writes what the language model will be asked first. Without it there is no preview. */
  writePreview?: () => string;
  children?: ReactNode;
}

/** How a window asks the language model, with the panel to change it. */
export function useLlmSettings() {
  const [llm, setLlm] = useState(DEFAULT_LLM_SETTINGS);
  // Closing only turns `isOpen` off; the prompt stays until the next opening replaces it.
  const [preview, setPreview] = useState({ isOpen: false, prompt: '' });

  const panel = ({ usageInfo, writePreview, children }: PanelProps = {}) => (
    <>
      <LLMSettingsPanel
        {...llmControls(llm, (settings) => setLlm({ ...llm, ...settings }))}
        useLLM={llm.useLLM}
        onUseLLMChange={(useLLM) => setLlm({ ...llm, useLLM })}
        usageInfo={usageInfo}
        showPromptPreview={!!writePreview}
        onPromptPreview={() => setPreview({ isOpen: true, prompt: writePreview?.() ?? '' })}
      >
        {children}
      </LLMSettingsPanel>
      <LLMPromptPreviewDialog
        {...preview}
        onClose={() => setPreview({ ...preview, isOpen: false })}
        allowEdit={false}
        width={800}
        height={600}
      />
    </>
  );
  return { llm, panel };
}
