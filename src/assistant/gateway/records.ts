/** "deepseek" and "claude" are offered; the gateway may know more. */
export type ModelType = string;

export const DEFAULT_MODEL_TYPE: ModelType = 'deepseek';

export interface ChatHistoryEntry {
  role: 'user' | 'assistant';
  content: string;
}

/** What a language model is told beside the question. */
export interface PromptSettings {
  common?: string;
  /** For the chosen model type only. */
  modelSpecific?: string;
  /** The user's own standing instruction. */
  user?: string;
  /** Ask the model again, even if the gateway remembers an answer. */
  skipCache?: boolean;
  responseFormat?: 'json_object';
}

export interface TokenUsage {
  promptTokens: number;
  completionTokens: number;
  totalTokens: number;
}

/** A tool that the language model wants to use. */
export interface RequestedCall {
  id: string;
  name: string;
  /** Keys may be in snake_case. */
  input: Record<string, unknown>;
}

/** An answer of the gateway. */
export interface ChatReply {
  type: 'final' | 'tool_calls';
  reply: string;
  toolCalls: RequestedCall[];
  /** Calls that are only proposed: they run when the user says so. */
  toolUse: RequestedCall[];
  /** Goes back with the results of the calls, as it came. */
  conversationContext?: unknown;
  usage?: TokenUsage;
  model?: string;
  /** The answer was given before, to a question like this one. */
  cached?: boolean;
  similarity?: number;
  cacheId?: string;
  /** Something went wrong behind the gateway. */
  error?: string;
}
