import { activeModel } from '@/core/state/store';
import { inOneStep } from '@/editing/editModel';
import { analysisTools } from './analysisTools';
import { attributeTools } from './attributeTools';
import { getToolSchemas } from './catalogue';
import { duplicateTools } from './duplicateTools';
import { entityTools } from './entityTools';
import { modelTools } from './modelTools';
import { queryTools } from './queryTools';
import type { ToolCall, ToolExecutionResult, ToolInput } from './records';
import { relationshipTools } from './relationshipTools';
import { failure, type Tool } from './tool';

const tools = new Map(
  Object.entries<Tool>({
    ...modelTools,
    ...entityTools,
    ...attributeTools,
    ...relationshipTools,
    ...queryTools,
    ...analysisTools,
    ...duplicateTools,
  }),
);

export const canChange = (toolName: string): boolean => !!tools.get(toolName)?.canChange;

const inputTypes = new Map(
  getToolSchemas().map(({ name, parameters }) => [name, parameters.properties] as const),
);

/** Language models leave inputs out, and write texts where a number belongs. */
function isGiven(name: string, input: ToolInput, field: string): boolean {
  const value = input[field];
  const type = inputTypes.get(name)?.[field]?.type;
  if (type === 'number') return typeof value === 'number' && Number.isFinite(value);
  return type === 'array' ? Array.isArray(value) : typeof value === 'string' && value !== '';
}

/** Does what a language model, or a button of the chat, asks for, and tells what came of it. */
export async function executeTool(call: ToolCall): Promise<ToolExecutionResult> {
  const { name } = call;
  const tool = tools.get(name);
  const input = Array.isArray(call.input) ? (call.chosen ?? {}) : call.input;
  if (!tool || tool.needs?.some((field) => !isGiven(name, input, field))) {
    return failure(`도구 '${name}'에 대한 처리가 구현되지 않았습니다.`);
  }
  const { _resolvedEntityIds: chosen, ...rest } = input;
  if (!Array.isArray(chosen) || tool.takesSeveral) return tool.run(input, activeModel(), call);
  // The user meant every entity of that name.
  const results = inOneStep(() =>
    chosen.map((id) => tool.run({ ...rest, _resolvedEntityId: id }, activeModel(), call)),
  );
  return {
    success: results.every((result) => result.success),
    message: results.map((result) => result.message).join('\n'),
  };
}
