import { type ReactNode, useState } from 'react';
import type { LlmSettings } from '@/core/state/daExtensionSlice';
import { LLMPromptPreviewDialog } from './LLMPromptPreviewDialog';
import { LLMSettingsPanel } from './LLMSettingsPanel';
import type { LLMUsageInfo } from './usage';

/** A prompt to show, where it is only a part of what is asked. */
interface PromptPart {
  prompt: string;
  /** The whole of it, for whoever wants to edit it. */
  fullPrompt?: () => string;
  /** How many items are asked about in all, and how many of them `prompt` holds. */
  totalItems: number;
  previewItems: number;
}

interface Props {
  llm: LlmSettings;
  /** Gets what the user has changed. */
  setLlm: (change: Partial<LlmSettings>) => void;
  /** Without the language model there is nothing that the analysis could do. */
  isNeeded?: boolean;
  usageInfo?: LLMUsageInfo;
  /** Writes what will be asked. Nothing is shown when it gives nothing. */
  writePrompt?: () => string | PromptPart | undefined;
  /** What that prompt is called, and what it is for. */
  title?: string;
  description?: string;
  /** Runs the analysis with the prompt as the user has edited it. */
  onRun?: (prompt: string) => Promise<{ isDone: boolean }>;
  /** Further controls at the end of the row. */
  children?: ReactNode;
}

/** How an analysis asks the language model, what it asks, and what that has cost. */
export function LlmBar({
  llm,
  setLlm,
  isNeeded,
  usageInfo,
  writePrompt,
  title,
  description,
  onRun,
  children,
}: Props) {
  const [isOpen, setIsOpen] = useState(false);
  const [part, setPart] = useState<Partial<PromptPart>>({});
  const show = () => {
    const written = writePrompt?.();
    if (written === undefined) return;
    setPart(typeof written === 'string' ? { prompt: written } : written);
    setIsOpen(true);
  };
  return (
    <>
      <LLMSettingsPanel
        useLLM={isNeeded || llm.useLLM}
        onUseLLMChange={isNeeded ? undefined : (useLLM) => setLlm({ useLLM })}
        selectedModel={llm.model}
        onModelChange={(model) => setLlm({ model })}
        skipCache={llm.skipCache}
        onSkipCacheChange={(skipCache) => setLlm({ skipCache })}
        usageInfo={usageInfo}
        showPromptPreview={!!writePrompt}
        onPromptPreview={show}
      >
        {children}
      </LLMSettingsPanel>
      <LLMPromptPreviewDialog
        {...part}
        prompt={part.prompt ?? ''}
        isOpen={isOpen}
        onClose={() => setIsOpen(false)}
        title={title}
        description={description}
        modelName={llm.model}
        allowEdit={!!onRun}
        onRun={onRun}
      />
    </>
  );
}
