import type { ModelAnswer } from '@/assistant/gateway/askModel';

/** What the language models cost one step or analysis. Stored with its result as `usageInfo`. */
export interface LLMUsageInfo {
  /** The one that answered last. */
  model: string;
  totalTokens: number;
  totalPromptTokens: number;
  totalCompletionTokens: number;
  /** Calls that the gateway answered from memory. */
  cachedCount: number;
  totalCalls: number;
}

export const readUsage = ({ model, usage, cached }: ModelAnswer): LLMUsageInfo => ({
  model,
  totalTokens: usage?.totalTokens ?? 0,
  totalPromptTokens: usage?.promptTokens ?? 0,
  totalCompletionTokens: usage?.completionTokens ?? 0,
  cachedCount: cached ? 1 : 0,
  totalCalls: 1,
});

export const addUsage = (total: LLMUsageInfo | undefined, added: LLMUsageInfo): LLMUsageInfo =>
  total
    ? {
        model: added.model || total.model,
        totalTokens: total.totalTokens + added.totalTokens,
        totalPromptTokens: total.totalPromptTokens + added.totalPromptTokens,
        totalCompletionTokens: total.totalCompletionTokens + added.totalCompletionTokens,
        cachedCount: total.cachedCount + added.cachedCount,
        totalCalls: total.totalCalls + added.totalCalls,
      }
    : added;
