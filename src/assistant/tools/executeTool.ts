import { activeModel } from '@/core/state/store';
import { analysisTools } from './analysisTools';
import { attributeTools } from './attributeTools';
import { getToolSchemas } from './catalogue';
import { duplicateTools } from './duplicateTools';
import { entityTools } from './entityTools';
import { modelTools } from './modelTools';
import { queryTools } from './queryTools';
import type { ToolCall, ToolExecutionResult, ToolInput } from './records';
import { relationshipTools } from './relationshipTools';
import { failure, type NamedEntity, type Tool } from './tool';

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

export const canChange = (toolName: string): boolean => !!tools.get(toolName)?.changes;

/** The entities that a tool changes, as its inputs name them. */
export const changedEntities = (toolName: string): NamedEntity[] => tools.get(toolName)?.changes || [];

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

/** A call for each of the entities that the user meant, unless the tool deals with several itself. */
export function splitByEntity(call: ToolCall): ToolCall[] {
  const name = Array.isArray(call.input) ? 'chosen' : 'input';
  const { _resolvedEntityIds: ids, ...rest }: ToolInput = { ...call[name] };
  if (!Array.isArray(ids) || tools.get(call.name)?.takesSeveral) return [call];
  return ids.map((id) => ({ ...call, [name]: { ...rest, _resolvedEntityId: id } }));
}

/** Does what a language model, or a button of the chat, asks for, and tells what came of it. */
export async function executeTool(call: ToolCall): Promise<ToolExecutionResult> {
  const { name } = call;
  const tool = tools.get(name);
  const input = Array.isArray(call.input) ? (call.chosen ?? {}) : call.input;
  if (!tool || tool.needs?.some((field) => !isGiven(name, input, field))) {
    return failure(`도구 '${name}'에 대한 처리가 구현되지 않았습니다.`);
  }
  return tool.run(input, activeModel(), call);
}
