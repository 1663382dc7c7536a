import { postToGateway } from '@/assistant/gateway/postToGateway';
import type { ChatReply, ModelType, RequestedCall } from '@/assistant/gateway/records';
import { tokenUsage } from '@/assistant/gateway/TokenUsageService';
import type { ToolSchema } from '@/assistant/tools/records';
import { logInfo } from '@/core/support/logging';
import { CallMemory, hasChanged } from './CallMemory';
import { convertSnakeToCamel, getToolDisplayLabel } from './callNames';
import type { ChatCallbacks, ExecutedToolRecord, ToolApprovalDecision, ToolResultEntry } from './records';
import { OTHER_MODEL, type RoundQuestions, runRound } from './runRound';
import { untilAborted } from './untilAborted';

const MOST_ROUNDS = 10;
/** What some gateways write when the language model had nothing to say. */
const NOTHING_SAID = 'No content or tool calls found.';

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

let running = 0;

/** Whether tools are at work for a turn: what they did reaches the user through its end. */
export const isInToolLoop = (): boolean => running > 0;

export interface ToolLoopResult {
  reply: string;
  toolResults: ExecutedToolRecord[];
  error?: string;
}

/** Does what the language model asks for, round after round, until it has answered or nothing new is left. */
export async function handleToolCallsLoop(first: ChatReply, turn: Turn): Promise<ToolLoopResult> {
  running += 1;
  try {
    return await runRounds(first, turn);
  } finally {
    running -= 1;
  }
}

async function runRounds(first: ChatReply, turn: Turn): Promise<ToolLoopResult> {
  const { signal, callbacks } = turn;
  const memory = new CallMemory(turn.modelKey, callbacks.onChange);
  const { executed } = memory;
  const { onAmbiguityDetected } = callbacks;
  let reply = first;
  let isApproved = false;

  for (let round = 1; reply.type === 'tool_calls'; round++) {
    if (round > MOST_ROUNDS) {
      logInfo('도구 호출 루프 최대 반복 횟수 도달');
      break;
    }
    const calls = reply.toolCalls.filter((call) => isComplete(call, turn.tools));
    const decision: ToolApprovalDecision | undefined =
      calls.length > 1 && !isApproved ? await approve(calls, turn) : { mode: 'batch' };
    if (!decision || decision.mode === 'cancel') break;
    const { onStepApproval } = decision.mode === 'individual' ? decision : {};
    isApproved ||= calls.length > 1 && decision.mode === 'batch';

    const questions: RoundQuestions = {
      step: onStepApproval && ((request) => untilAborted(() => onStepApproval(request), signal)),
      entity: onAmbiguityDetected && ((request) => untilAborted(() => onAmbiguityDetected(request), signal)),
    };
    const { answers, newCount, isCalledOff } = await runRound(calls, memory, questions, signal);
    if (isCalledOff) break;
    if (answers.length === 0 || newCount === 0) {
      logInfo('새로운 도구 실행 없음 (전부 중복), 루프 종료');
      break;
    }
    if (memory.isAllDone) {
      const report = joinMessages(executed) || `${executed.length}개 작업이 완료되었습니다.`;
      return { reply: report, toolResults: executed, error: reply.error };
    }
    reply = await sendToolResults(answers, reply.conversationContext, turn);
  }
  return { reply: summarize(reply, executed), toolResults: executed, error: reply.error };
}

/** A call without any input is a slip of the language model, unless its tool needs none. */
function isComplete({ name, input }: RequestedCall, tools: ToolSchema[]): boolean {
  const schema = tools.find((tool) => tool.name === name);
  const isFine = Object.keys(input).length > 0 || (!!schema && !schema.parameters.required?.length);
  if (!isFine) logInfo(`도구 '${name}' 빈 입력값으로 스킵됨`);
  return isFine;
}

async function approve(calls: RequestedCall[], { callbacks, signal }: Turn) {
  const { onToolApprovalNeeded } = callbacks;
  if (!onToolApprovalNeeded) return { mode: 'batch' as const };
  const pending = calls.map(({ id, name, input }) => ({
    id,
    name,
    input: convertSnakeToCamel(input),
    displayLabel: getToolDisplayLabel({ name, input }),
  }));
  return untilAborted(() => onToolApprovalNeeded(pending), signal);
}

async function sendToolResults(
  toolResults: ToolResultEntry[],
  conversationContext: unknown,
  { modelType, apiKey, tools, signal }: Turn,
): Promise<ChatReply> {
  const reply = await postToGateway({
    path: '/api/chat/tool-result',
    body: { toolResults, conversationContext, modelType, clientApiKey: apiKey ?? null, clientTools: tools },
    signal,
    apiKey,
    refusal: (detail) => `도구 결과 전송 실패: ${detail}`,
  });
  tokenUsage.addUsage(reply.model ?? modelType, reply.usage);
  return reply;
}

const joinMessages = (records: ExecutedToolRecord[]): string =>
  records
    .map(({ message }) => message)
    .filter(Boolean)
    .join('\n\n');

/** The language model's last words. When it said nothing, or only announced more, the tools' words follow. */
function summarize({ type, reply }: ChatReply, executed: ExecutedToolRecord[]): string {
  const isSilent = !reply.trim() || reply === NOTHING_SAID;
  if (isSilent) return joinMessages(executed) || reply;
  const done = type === 'tool_calls' ? joinMessages(executed.filter(hasChanged)) : '';
  // The user has agreed to it, so he must read that it wasn't done, whatever the language model says.
  const isRefused = executed.some(({ result }) => result === OTHER_MODEL);
  return [reply, done, isRefused && OTHER_MODEL.message].filter(Boolean).join('\n\n');
}
