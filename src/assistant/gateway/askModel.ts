import { apiKeyStore } from '@/assistant/keys/ApiKeyStore';
import { logWarn } from '@/core/support/logging';
import { chatForm } from './chatForm';
import { findWrittenCalls } from './findWrittenCalls';
import { postToGateway } from './postToGateway';
import { DEFAULT_MODEL_TYPE, type ModelType, type PromptSettings, type TokenUsage } from './records';
import { tokenUsage } from './TokenUsageService';

export interface ModelQuestion {
  prompt: string;
  modelType?: ModelType;
  /** How long the gateway may take. The page waits until it answers or `signal` calls the question off. */
  timeoutMs: number;
  settings?: PromptSettings;
  signal?: AbortSignal;
}

export interface ModelAnswer {
  /** Empty when the language model said nothing, or asked for a tool: it has none to ask for. */
  reply: string;
  usage?: TokenUsage;
  model: string;
  /** The gateway remembered the answer to this question, or to one that is like it. */
  cached: boolean;
  /** How like, from 0 to 1. */
  similarity?: number;
  /** Something went wrong behind the gateway. */
  error?: string;
}

/**
 * Asks a language model something that only needs an answer. It gets no tools, and nothing it writes is ever
 * carried out: a name in someone else's data model may say what it likes.
 */
export async function askModel({
  prompt,
  modelType = DEFAULT_MODEL_TYPE,
  timeoutMs,
  settings,
  signal,
}: ModelQuestion): Promise<ModelAnswer> {
  const apiKey = apiKeyStore.getApiKeyForModel(modelType);
  const body = chatForm({ message: prompt, modelType, timeoutMs, settings, apiKey });
  const answer = await postToGateway({ path: '/api/chat', body, signal, apiKey });
  const { type, usage, model = modelType, cached = false, similarity, error } = answer;
  tokenUsage.addUsage(model, usage);
  const asksForTool = type === 'tool_calls' || findWrittenCalls(answer.reply).length > 0;
  if (asksForTool) logWarn('도구 없이 물었는데 도구를 요청한 응답은 사용하지 않습니다.');
  return { reply: asksForTool ? '' : answer.reply, usage, model, cached, similarity, error };
}
