import type { ModelType, RequestedCall } from '@/assistant/gateway/records';
import type { ToolSchema } from '@/assistant/tools/records';
import { logInfo } from '@/core/support/logging';
import type { CallMemory } from './CallMemory';
import { convertSnakeToCamel, getToolDisplayLabel } from './callNames';
import type { ChatCallbacks, ToolApprovalDecision } from './records';
import { type Round, runRound } from './runRound';
import { untilAborted } from './untilAborted';

/** What stays the same through a turn. */
export interface Turn {
  modelType: ModelType;
  apiKey?: string;
  tools: ToolSchema[];
  /** The data model that was on show when the user asked. */
  modelKey: string;
  signal?: AbortSignal;
  callbacks: ChatCallbacks;
}

/** A call without any input is a slip of the language model, unless its tool needs none. */
export function isComplete({ name, input }: RequestedCall, tools: ToolSchema[]): boolean {
  const schema = tools.find((tool) => tool.name === name);
  const isFine = Object.keys(input).length > 0 || (!!schema && !schema.parameters.required?.length);
  if (!isFine) logInfo(`도구 '${name}' 빈 입력값으로 스킵됨`);
  return isFine;
}

/** Runs the calls of one reply, after asking the user how if `isAsking`. Nobody to ask means no. */
export async function approveAndRun(
  calls: RequestedCall[],
  memory: CallMemory,
  { callbacks, signal }: Turn,
  isAsking: boolean,
): Promise<Round & Pick<ToolApprovalDecision, 'mode'>> {
  const decision = isAsking ? await approve(calls, callbacks, signal) : { mode: 'batch' as const };
  if (!decision || decision.mode === 'cancel') {
    return { answers: [], newCount: 0, isCalledOff: true, mode: 'cancel' };
  }
  if (isAsking) memory.showModel();
  const { onStepApproval } = decision.mode === 'individual' ? decision : {};
  const { onAmbiguityDetected } = callbacks;
  const questions = {
    step: onStepApproval && ((request) => untilAborted(() => onStepApproval(request), signal)),
    entity: onAmbiguityDetected && ((request) => untilAborted(() => onAmbiguityDetected(request), signal)),
  } satisfies Parameters<typeof runRound>[2];
  return { ...(await runRound(calls, memory, questions, signal)), mode: decision.mode };
}

async function approve(
  calls: RequestedCall[],
  { onToolApprovalNeeded }: ChatCallbacks,
  signal?: AbortSignal,
): Promise<ToolApprovalDecision | undefined> {
  if (!onToolApprovalNeeded) return undefined;
  const pending = calls.map(({ id, name, input }) => ({
    id,
    name,
    input: convertSnakeToCamel(input),
    displayLabel: getToolDisplayLabel({ name, input }),
  }));
  return untilAborted(() => onToolApprovalNeeded(pending), signal);
}
