import { findWrittenCalls, type WrittenCall } from '@/assistant/gateway/findWrittenCalls';
import { canChange } from '@/assistant/tools/executeTool';
import type { ToolInput } from '@/assistant/tools/records';
import { logWarn } from '@/core/support/logging';
import { isRecord } from '@/core/support/nested';
import { approveAndRun, isComplete, type Turn } from './approveAndRun';
import { CallMemory, joinMessages } from './CallMemory';
import { convertSnakeToCamel } from './callNames';
import type { ExecutedToolRecord } from './records';

/** What each search looks for, found also in broken JSON. */
const SEARCHED: Record<string, { input: string; written: RegExp } | undefined> = {
  search_entities_by_attribute: {
    input: 'attributeName',
    written: /["']?attribute_?[nN]ame["']?\s*:\s*["']([^"']*)["']/,
  },
  search_entities: { input: 'entityName', written: /["']?entity_?[nN]ame["']?\s*:\s*["']([^"']*)["']/ },
};

function readWrittenInput({ name, input }: WrittenCall): ToolInput {
  if (!input) return {};
  try {
    const parsed: unknown = JSON.parse(input);
    return isRecord(parsed) ? convertSnakeToCamel(parsed) : {};
  } catch {
    const searched = Object.hasOwn(SEARCHED, name) ? SEARCHED[name] : undefined;
    if (searched) {
      const text = searched.written.exec(input)?.[1] ?? input.replace(/["'{}]/g, '').trim();
      return { [searched.input]: text };
    }
    logWarn(`도구 입력 파싱 실패: ${input}`);
    return {};
  }
}

/**
 * Runs the tool calls that a reply holds as text. They may as well be quoted from a name or a file, so that none of
 * them changes a model before the user has agreed. Nothing when there are none.
 */
export async function runWrittenCalls(
  text: string,
  turn: Turn,
  memory = new CallMemory(turn.modelKey, turn.callbacks.onChange),
): Promise<{ reply: string; toolResults: ExecutedToolRecord[]; isRefused: boolean } | undefined> {
  const found = findWrittenCalls(text);
  const calls = found
    .map((call, i) => ({ id: `text_tool_${i}`, name: call.name, input: readWrittenInput(call) }))
    .filter((call) => !canChange(call.name) || isComplete(call, turn.tools));
  if (calls.length === 0) return undefined;

  const { onAnalysisText } = turn.callbacks;
  const isAsking = memory.isModelOnShow && calls.some(({ name }) => canChange(name));
  const rest = text.slice(found[found.length - 1].end).trim();
  // Calls in the midst of a text may be quoted, and belong to what the user wanted to read.
  const isQuoting = isAsking && !!rest;
  let lead = (isQuoting ? text : text.slice(0, found[0].start)).trim();
  if (isAsking && lead && onAnalysisText) {
    onAnalysisText(lead);
    lead = '';
  }
  const before = memory.executed.length;
  const { isCalledOff: isRefused } = await approveAndRun(calls, memory, turn, isAsking);
  const done = joinMessages(memory.executed.slice(before));
  const reply = [lead, done, !isQuoting && rest].filter(Boolean).join('\n\n');
  return { reply, toolResults: memory.executed, isRefused };
}
