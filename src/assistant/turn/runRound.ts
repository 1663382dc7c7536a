import type { RequestedCall } from '@/assistant/gateway/records';
import type { ToolCall, ToolExecutionResult, ToolInput } from '@/assistant/tools/records';
import { failure } from '@/assistant/tools/tool';
import { logError, logInfo } from '@/core/support/logging';
import { messageOf } from '@/core/support/UserError';
import type { CallMemory } from './CallMemory';
import { convertSnakeToCamel, getToolDisplayLabel } from './callNames';
import { chooseEntity } from './chooseEntity';
import type {
  AmbiguityDecision,
  AmbiguityRequest,
  ExecutedToolRecord,
  StepApprovalDecision,
  StepApprovalRequest,
  ToolResultEntry,
} from './records';
import { runTool } from './runTool';
import { untilAborted } from './untilAborted';

/** How a round asks the user. No answer means that the turn is called off. */
export interface RoundQuestions {
  step?: (request: StepApprovalRequest) => Promise<StepApprovalDecision | undefined>;
  entity?: (request: AmbiguityRequest) => Promise<AmbiguityDecision | undefined>;
}

export interface Round {
  answers: ToolResultEntry[];
  /** How many calls were no repeats. */
  newCount: number;
  isCalledOff: boolean;
}

/** How long the page may stand still while many calls run: the user must see them, and be able to stop. */
const SLICE_MS = 12;

/** Runs the calls of one reply one after another. What fails is an answer like any other. */
export async function runRound(
  calls: RequestedCall[],
  memory: CallMemory,
  ask: RoundQuestions,
  signal?: AbortSignal,
): Promise<Round> {
  const round: Round = { answers: [], newCount: 0, isCalledOff: false };
  const answer = ({ id, name }: RequestedCall, result: string, success: boolean) =>
    round.answers.push({ toolCallId: id, name, result, success });
  const newEntities = calls.filter(({ name }) => name === 'add_entity').length;
  let entityIndex = 0;
  let sliceEnd = performance.now() + SLICE_MS;

  for (const [stepIndex, call] of calls.entries()) {
    if (performance.now() > sliceEnd) {
      await new Promise((resolve) => setTimeout(resolve));
      sliceEnd = performance.now() + SLICE_MS;
    }
    await untilAborted(() => memory.untilAnswered(), signal);
    if (signal?.aborted) return { ...round, isCalledOff: true };
    const { id, name } = call;
    const given = convertSnakeToCamel(call.input);
    const repeated = memory.findRepeated(name, given);
    if (repeated) {
      logInfo(`중복 도구 호출 스킵: ${name}`);
      if (repeated.record) answer(call, repeated.record.resultJson, repeated.record.success);
      continue;
    }

    if (ask.step) {
      const toolCall = { id, name, input: given, displayLabel: getToolDisplayLabel({ name, input: given }) };
      const completedResults = round.answers.filter(({ success }) => success);
      const decision = await ask.step({ toolCall, stepIndex, totalSteps: calls.length, completedResults });
      if (!decision) return { ...round, isCalledOff: true };
      if (decision.action === 'cancelRemaining') return round;
      if (decision.action === 'skip') {
        answer(call, JSON.stringify({ skipped: true, message: '사용자가 건너뜀' }), false);
        continue;
      }
      memory.showModel();
    }

    round.newCount += 1;
    // Namesakes in another model are not the ones that were meant.
    const input = memory.isModelOnShow ? await chooseEntity({ id, name, input: given }, ask.entity) : given;
    if (!input) return { ...round, isCalledOff: true };
    if (input === 'cancel') {
      memory.remember(name, given);
      answer(call, JSON.stringify({ error: '사용자가 취소했습니다.' }), false);
      continue;
    }
    if (input !== given) memory.showModel();
    const isOneOfSeveral = name === 'add_entity' && newEntities > 1;
    const batch = isOneOfSeveral ? { index: entityIndex++, total: newEntities } : undefined;
    const record = await execute({ id, name, input, ...(batch && { batch }) }, input, memory, signal);
    memory.remember(name, given, record);
    answer(call, record.resultJson, record.success);
  }
  return round;
}

/** The answer to what was meant for a data model that the user has turned away from. */
export const OTHER_MODEL = failure('요청한 뒤 다른 모델이 열려 실행하지 않았습니다.');

/** Runs a tool, unless its data model is no longer on show. One that throws has failed, and the turn goes on. */
async function execute(
  call: ToolCall,
  input: ToolInput,
  memory: CallMemory,
  signal?: AbortSignal,
): Promise<ExecutedToolRecord> {
  const run = async () => (memory.isModelOnShow ? runTool(call, signal, memory.subject) : OTHER_MODEL);
  const result = await run().catch((error: unknown): ToolExecutionResult => {
    logError(`도구 '${call.name}' 실행 오류:`, error);
    return failure(messageOf(error));
  });
  const { success, message, data } = result;
  const resultJson = JSON.stringify(success ? (data ?? { message }) : { error: message });
  return { toolName: call.name, input, result, resultJson, success, message };
}
