import { executeTool } from '@/assistant/tools/executeTool';
import type { ToolCall, ToolExecutionResult } from '@/assistant/tools/records';
import { failure } from '@/assistant/tools/tool';
import { isSameWork } from '@/core/history/isSameWork';
import { activeModel } from '@/core/state/store';
import { inOneStep } from '@/editing/editModel';
import { openQuestion, untilAnswered } from '@/editing/questions';
import { getToolDisplayLabel } from './callNames';
import { untilAborted } from './untilAborted';

/**
 * Runs a tool and waits for the user's answer to what it raises about keys: only then is it certain what was done.
 * `subject`: its edits go on with the undo step of that subject.
 */
export async function runTool(
  call: ToolCall,
  signal?: AbortSignal,
  subject?: symbol,
): Promise<ToolExecutionResult> {
  const before = activeModel();
  const result = await inOneStep(() => executeTool(call), subject);
  if (!openQuestion()) return result;
  await untilAborted(() => untilAnswered(activeModel().key), signal);
  if (!result.success || !isSameWork(before, activeModel())) return result;
  // Cancelled with the question, the change is gone.
  const input = Array.isArray(call.input) ? (call.chosen ?? {}) : call.input;
  const label = getToolDisplayLabel({ name: call.name, input });
  return failure(`${label} - 키에 대한 질문의 답에 따라 반영하지 않았습니다.`);
}
