/*
 * Sends a message with its tools to the gateway and carries out what the answer asks for. What
 * holds for the whole turn is gathered before the request and handed on as one `Turn`. From there
 * an answer goes one of three ways: tool calls enter the loop of rounds, calls written into the
 * text are run from there, and plain text is returned as it came.
 */
import { chatForm, describeForm } from '@/assistant/gateway/chatForm';
import { postToGateway } from '@/assistant/gateway/postToGateway';
import {
  type ChatHistoryEntry,
  DEFAULT_MODEL_TYPE,
  type ModelType,
  type PromptSettings,
} from '@/assistant/gateway/records';
import { tokenUsage } from '@/assistant/gateway/TokenUsageService';
import { apiKeyStore } from '@/assistant/keys/ApiKeyStore';
import { maskApiKey } from '@/assistant/keys/maskApiKey';
import { getToolSchemas } from '@/assistant/tools/catalogue';
import { activeModel } from '@/core/state/store';
import { logInfo } from '@/core/support/logging';
import type { Turn } from './approveAndRun';
import { handleToolCallsLoop } from './handleToolCallsLoop';
import type { ChatCallbacks, ChatTurnResult } from './records';
import { runWrittenCalls } from './runWrittenCalls';

/**
 * One turn of a chat about the model on show: the language model may look into it and change it. For questions that
 * only need an answer there is `askModel`.
 */
export async function sendChatMessage(
  message: string,
  history: ChatHistoryEntry[] = [],
  model: ModelType | { value: ModelType } = DEFAULT_MODEL_TYPE,
  timeoutMs = 60_000,
  settings: PromptSettings = {},
  signal?: AbortSignal,
  files: File[] = [],
  callbacks: ChatCallbacks = {},
): Promise<ChatTurnResult> {
  // Takes the bare name or an option object, and falls back to the default when the name is empty.
  const modelType = (typeof model === 'string' ? model : model.value) || DEFAULT_MODEL_TYPE;
  const apiKey = apiKeyStore.getApiKeyForModel(modelType);
  const tools = getToolSchemas();
  // Read before the first await: the user may open another model while the gateway is answering,
  // and later calls need to know which one was meant.
  const modelKey = activeModel().key;
  const turn: Turn = { modelType, apiKey, tools, modelKey, signal, callbacks };

  const body = chatForm({ message, history, modelType, timeoutMs, settings, tools, apiKey, files });
  logInfo(
    apiKey
      ? `클라이언트 API 키 사용 (${modelType}): ${maskApiKey(apiKey)}`
      : `서버 기본 API 키 사용 (${modelType})`,
    describeForm(body),
  );
  const answer = await postToGateway({ path: '/api/chat', body, signal, apiKey });
  // If the answer names no model, the tokens are counted for the one that was requested.
  const reply = { ...answer, model: answer.model ?? modelType, toolResults: [] };
  tokenUsage.addUsage(reply.model, reply.usage);

  if (reply.type === 'tool_calls' && reply.toolCalls.length > 0) {
    // Shown at once, since the loop may wait for an approval. Blank text is not passed on.
    if (reply.reply.trim()) callbacks.onAnalysisText?.(reply.reply);
    return {
      ...(await handleToolCallsLoop(reply, turn)),
      toolUse: [],
      usage: reply.usage,
      model: reply.model,
    };
  }
  // Without a result from here the reply goes back unchanged.
  const written = await runWrittenCalls(reply.reply, turn);
  return written ? { ...written, toolUse: [], usage: reply.usage, model: reply.model } : reply;
}
