import { postToGateway } from '@/assistant/gateway/postToGateway';
import type { ChatReply } from '@/assistant/gateway/records';
import { tokenUsage } from '@/assistant/gateway/TokenUsageService';
import { canChange } from '@/assistant/tools/executeTool';
import { logInfo } from '@/core/support/logging';
import { approveAndRun, isComplete, type Turn } from './approveAndRun';
import { CallMemory, hasChanged, joinMessages } from './CallMemory';
import { claimsSuccess } from './claimsChange';
import { isSilent } from './isSilent';
import type { ExecutedToolRecord, ToolResultEntry } from './records';
import { OTHER_MODEL } from './runRound';
import { runWrittenCalls } from './runWrittenCalls';

const MOST_ROUNDS = 10;

/** The user has refused every call, or none could run. */
export const NOTHING_DONE = '실행한 작업이 없습니다.';

const STOPPED = "한 번에 할 수 있는 만큼 진행하고 멈췄으니, 이어서 하려면 '계속해줘'라고 요청해주세요.";

let running = 0;

/** Whether tools are at work for a turn: what they did reaches the user through its end. */
export const isInToolLoop = (): boolean => running > 0;

export interface ToolLoopResult {
  reply: string;
  toolResults: ExecutedToolRecord[];
  error?: string;
  isRefused?: boolean;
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
  const memory = new CallMemory(turn.modelKey, turn.callbacks.onChange);
  const { executed } = memory;
  let reply = first;
  let isApproved = false;
  let isRefused = false;
  let stopped = '';
  /** What the last round that was to change something could not do. */
  let failed: ExecutedToolRecord[] = [];

  for (let round = 1; reply.type === 'tool_calls'; round++) {
    if (round > MOST_ROUNDS) {
      logInfo('도구 호출 루프 최대 반복 횟수 도달');
      stopped = STOPPED;
      break;
    }
    const calls = reply.toolCalls.filter((call) => isComplete(call, turn.tools));
    const isAsking: boolean = calls.length > 1 && !isApproved && !!turn.callbacks.onToolApprovalNeeded;
    const before = executed.length;
    const { answers, newCount, isCalledOff, mode } = await approveAndRun(calls, memory, turn, isAsking);
    // Nobody knows what a tool that doesn't exist was to do: most likely to change something.
    const isKnown = (toolName: string) => turn.tools.some(({ name }) => name === toolName);
    const changes = executed
      .slice(before)
      .filter(({ toolName }) => canChange(toolName) || !isKnown(toolName));
    if (changes.length > 0) failed = changes.filter(({ success }) => !success);
    if (isCalledOff) {
      isRefused = true;
      break;
    }
    isApproved ||= isAsking && mode === 'batch';
    if (answers.length === 0 || newCount === 0) {
      logInfo('새로운 도구 실행 없음 (전부 중복), 루프 종료');
      break;
    }
    if (memory.isAllDone) {
      const done = executed.length > 0 ? `${executed.length}개 작업이 완료되었습니다.` : NOTHING_DONE;
      const report = joinMessages(executed) || done;
      return { reply: report, toolResults: executed, error: reply.error };
    }
    reply = await sendToolResults(answers, reply.conversationContext, turn);
  }
  const written = reply.type === 'final' && (await runWrittenCalls(reply.reply, turn, memory));
  if (written) return { ...written, error: reply.error };
  const nothing = reply.type === 'tool_calls' && !isRefused ? NOTHING_DONE : '';
  const told = isRefused ? executed.filter(hasChanged) : executed;
  const words = summarize(reply, stopped, told, failed) || nothing;
  return { reply: words, toolResults: executed, error: reply.error, isRefused };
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

/**
 * The language model's last words. When it said nothing, or only announced more, the tools' words follow. `stopped` tells
 * that nothing will come of what it announced.
 */
function summarize(
  { type, reply }: ChatReply,
  stopped: string,
  executed: ExecutedToolRecord[],
  failed: ExecutedToolRecord[],
): string {
  if (isSilent(reply)) return [stopped, joinMessages(executed)].filter(Boolean).join('\n\n');
  const done = type === 'tool_calls' ? joinMessages(executed.filter(hasChanged)) : '';
  // The user has agreed to the change: he must read that it wasn't done, whatever the language model says.
  const undone = executed.filter(({ result }) => result === OTHER_MODEL);
  if (claimsSuccess(reply)) undone.push(...failed);
  return [...new Set([reply, stopped, done, ...undone.map(({ message }) => message)])]
    .filter(Boolean)
    .join('\n\n');
}
