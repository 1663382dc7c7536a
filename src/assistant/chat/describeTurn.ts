import type { RequestedCall } from '@/assistant/gateway/records';
import type { ToolExecutionResult } from '@/assistant/tools/records';
import { hasChanged } from '@/assistant/turn/CallMemory';
import { claimsChange } from '@/assistant/turn/claimsChange';
import { NOTHING_DONE } from '@/assistant/turn/handleToolCallsLoop';
import { isSilent } from '@/assistant/turn/isSilent';
import type { ChatTurnResult } from '@/assistant/turn/records';
import { textOf } from '@/model/records/names';
import type { ChatCsv, ChatMessage, ChatSender, PendingToolCall } from './records';

const WARNING = '⚠️ 주의: AI가 도구를 호출하지 않아 실제로 반영되지 않았을 수 있습니다. 다시 시도해 주세요.';

const NO_ANSWER = '언어 모델이 답변을 보내지 않았습니다. 다시 시도하거나 질문을 바꿔 보세요.';

export const describeError = (reason: string, lead: string): string =>
  /timeout|시간 초과/i.test(reason)
    ? '요청 처리 시간이 초과되었습니다. 타임아웃 시간을 늘리거나 더 간단한 요청을 시도해보세요.'
    : `${lead}: ${reason}`;

/** The table among what a tool found, if it has one. */
export function csvIn({ data }: ToolExecutionResult): ChatCsv | undefined {
  const content = textOf(data?.csvContent);
  if (!content) return undefined;
  return {
    content,
    searchType: textOf(data?.searchType) || undefined,
    searchTerm: textOf(data?.searchTerm) || undefined,
  };
}

/**
 * What the user reads at the end of a turn; nothing when he has read or sees it all. `shown` are the words of the
 * language model that he has read before its tools ran.
 */
export function describeTurn(
  result: ChatTurnResult,
  shown = '',
): [ChatSender, string, Partial<ChatMessage>?] | undefined {
  const { reply, toolUse, toolResults, usage, model, cached, similarity, cacheId } = result;
  // What was only looked up for a change is of no interest once that is refused.
  const told = result.isRefused ? toolResults.filter(hasChanged) : toolResults;
  const said = (!isSilent(reply) && reply) || told.flatMap(({ message }) => message || []).join('\n');
  const isEmptyClaim = toolResults.length === 0 && toolUse.length === 0 && claimsChange(said);
  const text = [said === shown ? '' : said, isEmptyClaim ? WARNING : ''].filter(Boolean).join('\n\n');
  if (!text) {
    const isTold = result.isRefused || toolUse.length > 0 || toolResults.length > 0;
    if (isTold) return undefined;
    // In the assistant's words, so that the language model hears what became of its plan.
    return shown ? ['assistant', NOTHING_DONE] : ['system', NO_ANSWER];
  }
  const csvData = toolResults.map((entry) => csvIn(entry.result)).find((csv) => csv);
  return [
    'assistant',
    text,
    { csvData, ...(usage && { usage, model }), ...(cached && { cached, similarity, cacheId }) },
  ];
}

/** Proposed calls as the user decides on them: attributes for the same entity come as one group. */
export function groupProposedCalls(proposed: RequestedCall[], modelKey: string): PendingToolCall[] {
  const calls = proposed.map((call) => ({ ...call, modelKey }));
  const groups = new Map<string, typeof calls>();
  const others: PendingToolCall[] = [];
  for (const call of calls) {
    const entityName = call.name === 'add_attribute' ? textOf(call.input.entityName) : '';
    if (entityName) groups.set(entityName, [...(groups.get(entityName) ?? []), call]);
    else others.push(call);
  }
  const attributes = [...groups].map(([entityName, group]): PendingToolCall => {
    if (group.length === 1) return group[0];
    const input = group.map((call) => call.input);
    return { name: 'add_attribute', input, isGroup: true, entityName, modelKey };
  });
  return [...attributes, ...others];
}

/** Tells by what they do which calls are the same: a gateway may leave out their ids, or give new ones. */
export const keyOfCall = ({ modelKey, name, input }: PendingToolCall): string =>
  modelKey + name + JSON.stringify(input);
