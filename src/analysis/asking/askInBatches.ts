import { askModel, type ModelAnswer } from '@/assistant/gateway/askModel';
import type { PromptSettings } from '@/assistant/gateway/records';
import { logError, logWarn } from '@/core/support/logging';
import { messageFor, UserError } from '@/core/support/UserError';
import { wait } from '@/core/support/wait';
import { groupBy } from '@/model/records/groupBy';
import { LLM_IS_OFF } from './llmModels';
import { progressOf, type WorkflowProgress } from './progress';
import { addUsage, type LLMUsageInfo, readUsage } from './usage';

export interface Asking<Item, Answer> {
  /** How many items go into one request. */
  size: number;
  /** Equal batches must give equal prompts: the gateway then answers a repeated question from memory. */
  prompt(batch: Item[]): string;
  /** What the language model is told about its part. */
  system?: string;
  /** False when the user wants no language model: then it throws, whatever led here. */
  useLLM?: boolean;
  model: string;
  skipCache: boolean;
  responseFormat?: PromptSettings['responseFormat'];
  /** How long the gateway may take. */
  timeoutMs(batch: Item[]): number;
  /** Rest between two requests. */
  pauseMs?: number;
  /**
   * The answers in the order of the batch, nothing where the reply has none. Throws when it can't be read, as
   * `readReplyJson` does.
   */
  read(reply: string, batch: Item[]): (Answer | undefined)[];
  /** What is asked about an item: equal ones are asked about once and share the answer. */
  subjectOf?(item: Item): unknown;
  /** What an earlier run was answered. It stands wherever no newer answer comes. */
  earlier?: EarlierAnswers<Item, Answer>;
  signal?: AbortSignal;
  onProgress?(progress: WorkflowProgress): void;
  /**
   * Gets all answers there are, earlier ones too, and what they have cost, each time new ones have come: to keep them if
   * the rest fails.
   */
  onAnswers?(answers: ReadonlyMap<Item, Answer>, usage: LLMUsageInfo | undefined): void;
}

export interface EarlierAnswers<Item, Answer> {
  /** The answers to items that haven't changed since. */
  answers: ReadonlyMap<Item, Answer>;
  /** The run was stopped, or requests of it failed: only what it left open is asked now. */
  isCutShort: boolean;
}

export interface Asked<Item, Answer> {
  /** Also those of an earlier run that no newer one replaces. */
  answers: Map<Item, Answer>;
  /** The items without any answer, in their order. What becomes of them is up to the caller. */
  unanswered: Item[];
  /** Why requests failed, in words for the user. */
  failures: string[];
  /** How many items were asked about now, and how many of them got an answer. */
  askedCount: number;
  answeredCount: number;
  /** How many requests were sent. */
  batchCount: number;
  /** How many of them brought nothing. */
  failedCount: number;
  /** How many more requests it would have taken. They were not sent, because nobody answered. */
  unsentCount: number;
  usage?: LLMUsageInfo;
}

/** After so many failed requests in a row no more are sent: nobody seems to be there to answer. */
const MOST_FAILURES = 3;
/** How like a remembered question has to be: those of one run differ in nothing but the names that they ask about. */
const SAME_QUESTION = 0.9999;
/** The gateway ends a question in time by itself; one that doesn't is not waited for. */
const GRACE_MS = 10_000;
/** How much of an unusable answer is logged: enough to see what is wrong with it. */
const LOGGED_LENGTH = 1000;

/**
 * Asks a language model about many items, batch after batch. It throws when the user wants no language model or calls
 * it off; requests that fail are only counted.
 */
export async function askInBatches<Item, Answer>(
  items: Item[],
  asking: Asking<Item, Answer>,
): Promise<Asked<Item, Answer>> {
  const { size, signal, pauseMs = 0, onProgress } = asking;
  const answers = new Map(asking.earlier?.answers);
  const wanted = itemsToAsk(items, asking.earlier);
  const alike = groupBy(wanted, asking.subjectOf ?? ((item): unknown => item));
  const subjects = [...alike.values()];
  const total = Math.ceil(subjects.length / size);
  if (asking.useLLM === false && total > 0) throw new UserError(LLM_IS_OFF);
  const failures: string[] = [];
  let usage: LLMUsageInfo | undefined;
  let answeredCount = 0;
  let failuresInRow = 0;
  let vainRepeats = 0;
  /** Whether somebody has answered the last request, of whatever use that was. */
  let isAnswered = false;
  let batchCount = 0;

  async function answersTo(batch: Item[], skipCache = asking.skipCache): Promise<(Answer | undefined)[]> {
    isAnswered = false;
    const answer = await askOnce(batch, { ...asking, skipCache }).catch((error) => {
      const model = usage?.model ?? asking.model;
      usage = addUsage(usage, readUsage({ reply: '', model, cached: false }));
      throw error;
    });
    usage = addUsage(usage, readUsage(answer));
    isAnswered = !answer.error;
    const isRemembered = answer.cached && !skipCache;
    let read: (Answer | undefined)[] = [];
    try {
      if (answer.error) throw new UserError(answer.error);
      const isForOthers = answer.cached && (answer.similarity ?? 1) < SAME_QUESTION;
      if (!isForOthers) read = asking.read(answer.reply, batch);
      if (read.every((given) => given === undefined)) throw new UserError('응답에 결과가 없습니다.');
    } catch (error) {
      if (answer.reply) logWarn('사용할 수 없는 응답:', answer.reply.slice(0, LOGGED_LENGTH));
      // The gateway would give the same useless answer from memory again, so it is asked for a new one.
      if (isRemembered) return answersTo(batch, true);
      throw error;
    }
    const open = batch.filter((item, i) => read[i] === undefined && !answers.has(item));
    if (open.length === 0 || !isRemembered || vainRepeats >= MOST_FAILURES) return read;
    // What it left out, it would leave out again: only that is asked anew. A question in the user's own words has no parts.
    const rest = asking.prompt(open) === asking.prompt(batch) ? batch : open;
    const anew = await answersTo(rest, true).catch((error): typeof read => {
      logError('빠진 답을 다시 묻지 못했습니다:', error);
      if (!isAnswered) vainRepeats++;
      return [];
    });
    const found = new Map(rest.map((item, i) => [item, anew[i]]));
    return batch.map((item, i) => found.get(item) ?? read[i]);
  }

  while (batchCount < total && failuresInRow < MOST_FAILURES) {
    if (batchCount > 0 && pauseMs > 0) await wait(pauseMs);
    signal?.throwIfAborted();
    const first = batchCount * size;
    const asked = subjects.slice(first, first + size);
    const batch = asked.map(([item]) => item);
    const range = `${first + 1}-${first + batch.length}/${subjects.length}`;
    const message = `배치 ${batchCount + 1}/${total} 처리 중... (${range})`;
    onProgress?.(progressOf(batchCount, total, message));
    batchCount++;
    try {
      const read = await answersTo(batch);
      const found = asked.flatMap((same, i) => {
        const given = read[i];
        return given === undefined ? [] : same.map((item): [Item, Answer] => [item, given]);
      });
      for (const [item, given] of found) answers.set(item, given);
      answeredCount += found.length;
      failuresInRow = 0;
      asking.onAnswers?.(answers, usage);
      signal?.throwIfAborted();
    } catch (error) {
      signal?.throwIfAborted();
      logError(`배치 ${batchCount} 처리 오류:`, error);
      failures.push(messageFor(error, '언어 모델에 연결할 수 없습니다.'));
      failuresInRow++;
    }
    onProgress?.(progressOf(batchCount, total, message));
  }
  return {
    answers,
    unanswered: items.filter((item) => !answers.has(item)),
    failures,
    askedCount: wanted.length,
    answeredCount,
    batchCount,
    failedCount: failures.length,
    unsentCount: total - batchCount,
    usage,
  };
}

/** The items to ask about: after a run that was cut short only what it left open, else all. */
function itemsToAsk<Item>(items: Item[], earlier?: EarlierAnswers<Item, unknown>): Item[] {
  const open = earlier?.isCutShort ? items.filter((item) => !earlier.answers.has(item)) : [];
  return open.length > 0 ? open : items;
}

async function askOnce<Item>(batch: Item[], asking: Asking<Item, unknown>): Promise<ModelAnswer> {
  const { system = '', skipCache, responseFormat, signal } = asking;
  const timeoutMs = asking.timeoutMs(batch);
  const tooLate = new AbortController();
  const clock = setTimeout(() => tooLate.abort(), timeoutMs + GRACE_MS);
  try {
    return await askModel({
      prompt: asking.prompt(batch),
      modelType: asking.model,
      timeoutMs,
      settings: { common: system, modelSpecific: '', user: '', skipCache, responseFormat },
      signal: signal ? AbortSignal.any([signal, tooLate.signal]) : tooLate.signal,
    });
  } catch (error) {
    throw tooLate.signal.aborted ? new UserError('언어 모델이 제때 응답하지 않았습니다.') : error;
  } finally {
    clearTimeout(clock);
  }
}
