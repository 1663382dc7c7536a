import { findWrittenCalls, type WrittenCall } from '@/assistant/gateway/findWrittenCalls';
import type { ToolInput } from '@/assistant/tools/records';
import { logWarn } from '@/core/support/logging';
import { isRecord } from '@/core/support/nested';
import { convertSnakeToCamel } from './callNames';
import type { ExecutedToolRecord } from './records';
import { execute } from './runRound';

/** What each search looks for, found also in broken JSON. */
const SEARCHED: Record<string, { input: string; written: RegExp } | undefined> = {
  search_entities_by_attribute: {
    input: 'attributeName',
    written: /["']?attribute_?[nN]ame["']?\s*:\s*["']([^"']*)["']/,
  },
  search_entities: { input: 'entityName', written: /["']?entity_?[nN]ame["']?\s*:\s*["']([^"']*)["']/ },
};

export function readWrittenInput({ name, input }: WrittenCall): ToolInput {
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

/** Runs the tool calls that a reply holds as text. Nothing when there are none. */
export async function runWrittenCalls(
  text: string,
  isModelOnShow: boolean,
): Promise<{ reply: string; toolResults: ExecutedToolRecord[] } | undefined> {
  const calls = findWrittenCalls(text);
  if (calls.length === 0) return undefined;
  const start = text.indexOf('TOOL_START');
  const lead = text.slice(0, start < 0 ? calls[0].index : start).trim();
  const toolResults: ExecutedToolRecord[] = [];
  for (const call of calls) {
    const input = readWrittenInput(call);
    toolResults.push(
      await execute({ id: `text_tool_${Date.now()}`, name: call.name, input }, input, isModelOnShow),
    );
  }
  const reply = [lead, ...toolResults.map(({ message }) => message)].filter(Boolean).join('\n\n');
  return { reply, toolResults };
}
