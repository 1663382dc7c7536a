/*
 * Draws one row of controls for the language model and, once usage is known, a line with its cost.
 * It holds no state: values come in as props, changes go out through the callbacks, and the caller
 * has to pass the new values back in. Switching the model off disables the choice of model and
 * hides the cache and preview controls.
 */
import { Eye } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button, Checkbox, Select } from '@/ui/kit';
import { DEFAULT_LLM_MODEL, LLM_MODEL_OPTIONS } from './llmModels';
import type { LLMUsageInfo } from './usage';
import './asking.css';

interface Props {
  useLLM?: boolean;
  /**
   * Without this the checkbox is disabled, so the user can't change `useLLM`.
   */
  onUseLLMChange?: (useLLM: boolean) => void;
  selectedModel?: string;
  onModelChange?: (model: string) => void;
  skipCache?: boolean;
  onSkipCacheChange?: (skipCache: boolean) => void;
  usageInfo?: LLMUsageInfo;
  onPromptPreview?: () => void;
  /**
   * The preview button needs this, `onPromptPreview` and a `useLLM` that is on.
   */
  showPromptPreview?: boolean;
  /** Further controls at the end of the row. */
  children?: ReactNode;
}

/** How an analysis asks the language model, and what that has cost. */
export function LLMSettingsPanel({
  useLLM = true,
  onUseLLMChange,
  selectedModel = DEFAULT_LLM_MODEL,
  onModelChange,
  skipCache = false,
  onSkipCacheChange,
  usageInfo,
  onPromptPreview,
  showPromptPreview = false,
  children,
}: Props) {
  // A `selectedModel` that is not among the options becomes null, so the select shows no choice.
  return (
    <div className="llm-settings">
      <div className="llm-settings-row">
        <Checkbox checked={useLLM} disabled={!onUseLLMChange} onChange={onUseLLMChange}>
          LLM 모델:
        </Checkbox>
        <Select
          size="xs"
          className="w-40"
          aria-label="LLM 모델"
          isSearchable={false}
          isDisabled={!useLLM}
          options={LLM_MODEL_OPTIONS}
          value={LLM_MODEL_OPTIONS.find(({ value }) => value === selectedModel) ?? null}
          onChange={(option) => option && onModelChange?.(option.value)}
        />
        {useLLM && (
          <Checkbox checked={skipCache} onChange={onSkipCacheChange}>
            캐시사용안함
          </Checkbox>
        )}
        {useLLM && showPromptPreview && onPromptPreview && (
          <Button size="xs" icon={<Eye />} onClick={onPromptPreview}>
            프롬프트 미리보기
          </Button>
        )}
        {children}
      </div>
      {usageInfo && <UsageLine {...usageInfo} />}
    </div>
  );
}

/**
 * An undefined count reads as 0; digits are grouped as in the user's locale.
 */
const format = (count = 0) => count.toLocaleString();

/**
 * The cache badge is left out at zero; 2 cached answers in 5 calls read as 2/5.
 */
function UsageLine(usage: LLMUsageInfo) {
  return (
    <div className="llm-usage">
      <span className="llm-usage-badge">{usage.model}</span>
      <span>토큰: {format(usage.totalTokens)}</span>|<span>입력: {format(usage.totalPromptTokens)}</span>|
      <span>출력: {format(usage.totalCompletionTokens)}</span>
      {usage.cachedCount > 0 && (
        <span className="llm-usage-badge">
          캐시: {usage.cachedCount}/{usage.totalCalls}
        </span>
      )}
      <span>({usage.totalCalls}회 호출)</span>
    </div>
  );
}
