import { executeTool, splitByEntity } from '@/assistant/tools/executeTool';
import type { ToolCall, ToolExecutionResult } from '@/assistant/tools/records';
import { failure } from '@/assistant/tools/tool';
import { isSameWork } from '@/core/history/isSameWork';
import { activeModel } from '@/core/state/store';
import { currentItems } from '@/editing/attributes';
import { inOneStep } from '@/editing/editModel';
import { openQuestion, untilAnswered } from '@/editing/questions';
import type { AttrMergeInfo } from '@/model/relationships/mergeAttributes';
import { getToolDisplayLabel } from './callNames';
import { untilAborted } from './untilAborted';

/**
 * Runs a tool and waits for the user's answer to what it raises about keys: only then is it certain what was done.
 * Of several entities that he meant the next one changes only then, too. `subject`: the edits go on with its undo step.
 */
export async function runTool(
  call: ToolCall,
  signal?: AbortSignal,
  subject = Symbol(),
): Promise<ToolExecutionResult> {
  const { key } = activeModel();
  const results: ToolExecutionResult[] = [];
  for (const one of splitByEntity(call)) {
    const isOver = signal?.aborted || activeModel().key !== key;
    if (results.length > 0 && isOver) break;
    results.push(await runUntilAnswered(one, signal, subject));
  }
  if (results.length === 1) return results[0];
  return {
    success: results.every(({ success }) => success),
    message: results.map(({ message }) => message).join('\n'),
  };
}

async function runUntilAnswered(
  call: ToolCall,
  signal: AbortSignal | undefined,
  subject: symbol,
): Promise<ToolExecutionResult> {
  const before = activeModel();
  const earlier = openQuestion();
  const result = await inOneStep(() => executeTool(call), subject);
  const question = openQuestion();
  if (!question) return result;
  await untilAborted(() => untilAnswered(activeModel().key), signal);
  const isDone = !isSameWork(before, activeModel());
  // A refusal that asked is settled by the answer; one under an earlier question has reasons of its own.
  if (result.success ? isDone : earlier) return result;
  const input = Array.isArray(call.input) ? (call.chosen ?? {}) : call.input;
  const label = getToolDisplayLabel({ name: call.name, input });
  if (!isDone) return failure(`${label} - 질문의 답에 따라 반영하지 않았습니다.`);
  // Only a name that is taken is refused with a question: once it is answered, nothing else was done.
  const name = question.kind === 'merge' ? nameKeptApart(question.mergeInfo) : '';
  return {
    success: true,
    message: `${label} - 질문의 답에 따라 이름만 ${name}반영하고 다른 내용은 바꾸지 않았습니다.`,
  };
}

/** What an attribute is called that didn't become one with its namesake: the next call must not mean the other one. */
function nameKeptApart({ entityId, sourceItem }: AttrMergeInfo): string {
  const kept = currentItems(entityId).find(({ id }) => id === sourceItem.id);
  return kept ? `"${kept.text}"(으)로 ` : '';
}
