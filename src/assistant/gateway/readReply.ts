/*
 * Turns whatever JSON the gateway sent into a ChatReply with a fixed shape. Each field is checked
 * by itself, so one of the wrong type becomes undefined or an empty default and the rest of the
 * answer is still used. Only a value that is no record gives nothing, which postToGateway() treats
 * as a failure.
 */
import { isRecord } from '@/core/support/nested';
import type { ChatReply, RequestedCall, TokenUsage } from './records';

/**
 * Blank text counts as missing, so a reply of " " gives way to the next field that has words. Text
 * that counts is returned untrimmed.
 */
const textOf = (value: unknown): string | undefined =>
  typeof value === 'string' && value.trim() ? value : undefined;

const numberOf = (value: unknown): number | undefined =>
  typeof value === 'number' && Number.isFinite(value) && value >= 0 ? value : undefined;

/** The gateway's answer, as far as it can be understood; nothing when it is no record at all. */
export function readReply(value: unknown): ChatReply | undefined {
  if (!isRecord(value)) return undefined;
  const { reply, message, content, response, error } = value;
  // Kept raw beside readUsage(), which drops the cache flags that some answers carry here.
  const usage = isRecord(value.usage) ? value.usage : {};
  return {
    type: value.type === 'tool_calls' ? 'tool_calls' : 'final',
    reply: [reply, message, content, response].map(textOf).find((text) => text !== undefined) ?? '',
    toolCalls: readCalls(value.toolCalls),
    toolUse: readCalls(value.toolUse),
    conversationContext: value.conversationContext,
    usage: readUsage(value.usage),
    model: textOf(value.model),
    cached: [value.cached, usage.cached, usage.cache_hit].includes(true),
    similarity: numberOf(value.similarity),
    cacheId: textOf(value.cacheId),
    error: textOf(error) ?? (isRecord(error) ? (textOf(error.message) ?? JSON.stringify(error)) : undefined),
  };
}

/**
 * Entries without a name are dropped, since nothing could be run for them. A number as id becomes
 * text, and input that is no record becomes an empty one.
 */
function readCalls(value: unknown): RequestedCall[] {
  if (!Array.isArray(value)) return [];
  return value.filter(isRecord).flatMap(({ id, name, input }) => {
    const isCall = typeof name === 'string' && name !== '';
    return isCall ? [{ id: String(id ?? ''), name, input: isRecord(input) ? input : {} }] : [];
  });
}

/** Providers name the counts in three ways, and some leave out the total. */
function readUsage(value: unknown): TokenUsage | undefined {
  if (!isRecord(value)) return undefined;
  const promptTokens = numberOf(value.prompt_tokens ?? value.promptTokens ?? value.inputTokens) ?? 0;
  const completionTokens =
    numberOf(value.completion_tokens ?? value.completionTokens ?? value.outputTokens) ?? 0;
  // "||" also replaces a total of 0: with 30 and 12 tokens it becomes 42.
  const totalTokens = numberOf(value.total_tokens ?? value.totalTokens) || promptTokens + completionTokens;
  return { promptTokens, completionTokens, totalTokens };
}
