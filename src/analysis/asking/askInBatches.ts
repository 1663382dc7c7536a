import { askModel, type ModelAnswer } from '@/assistant/gateway/askModel';
import { logError } from '@/core/support/logging';
import { messageFor, UserError } from '@/core/support/UserError';
import { progressOf, type WorkflowProgress } from './progress';
import { addUsage, type LLMUsageInfo, readUsage } from './usage';

export interface Asking<Item, Answer> {
  /** How many items go into one request. */
  size: number;
  /** Equal batches must give equal prompts: the gateway then answers a repeated question from memory. */
  prompt(batch: Item[]): string;
  /** What the language model is told about its part. */
  system?: string;
  model: string;
  skipCache: boolean;
  /** How long the gateway may take. */
  timeoutMs(batch: Item[]): number;
  /** Rest between two requests. */
  pauseMs?: number;
  /**
   * The answers in the order of the batch, nothing where the reply has none. Throws when it can't be read, as
   * `readReplyJson` does.
   */
  read(reply: string, batch: Item[]): (Answer | undefined)[];
  signal?: AbortSignal;
  onProgress?(progress: WorkflowProgress): void;
}

export interface Asked<Item, Answer> {
  answers: Map<Item, Answer>;
  /** In their order. The caller settles them. */
  unanswered: Item[];
  /** Why requests failed, in words for the user. */
  failures: string[];
  /** How many requests it took, or would have taken. */
  batchCount: number;
  /** How many of them brought nothing, also because they were no longer sent. */
  failedCount: number;
  usage?: LLMUsageInfo;
}

/** After so many in a row nobody is there to answer. */
const MOST_FAILURES = 3;
/** The gateway ends a question in time by itself; one that doesn't is not waited for. */
const GRACE_MS = 10_000;

/** Asks a language model about many items, batch after batch. Only calling it off makes it throw. */
export async function askInBatches<Item, Answer>(
  items: Item[],
  asking: Asking<Item, Answer>,
): Promise<Asked<Item, Answer>> {
  const { size, signal, pauseMs = 0, onProgress } = asking;
  const batchCount = Math.ceil(items.length / size);
  const answers = new Map<Item, Answer>();
  const failures: string[] = [];
  let usage: LLMUsageInfo | undefined;
  let failedCount = batchCount;
  let failuresInRow = 0;

  for (let index = 0; index < batchCount && failuresInRow < MOST_FAILURES; index++) {
    if (index > 0 && pauseMs > 0) await new Promise((resolve) => setTimeout(resolve, pauseMs));
    signal?.throwIfAborted();
    const first = index * size;
    const batch = items.slice(first, first + size);
    const range = `${first + 1}-${first + batch.length}/${items.length}`;
    const message = `배치 ${index + 1}/${batchCount} 처리 중... (${range})`;
    onProgress?.(progressOf(index + 1, batchCount, message));
    try {
      const answer = await askOnce(batch, asking);
      usage = addUsage(usage, readUsage(answer));
      if (answer.error) throw new UserError(answer.error);
      const read = asking.read(answer.reply, batch);
      batch.forEach((item, i) => {
        const found = read[i];
        if (found !== undefined) answers.set(item, found);
      });
      if (!batch.some((item) => answers.has(item))) throw new UserError('응답에 결과가 없습니다.');
      failedCount--;
      failuresInRow = 0;
    } catch (error) {
      signal?.throwIfAborted();
      logError(`배치 ${index + 1} 처리 오류:`, error);
      failures.push(messageFor(error, '언어 모델에 연결할 수 없습니다.'));
      failuresInRow++;
    }
  }
  const unanswered = items.filter((item) => !answers.has(item));
  return { answers, unanswered, failures, batchCount, failedCount, usage };
}

async function askOnce<Item>(batch: Item[], asking: Asking<Item, unknown>): Promise<ModelAnswer> {
  const { system = '', skipCache, signal } = asking;
  const timeoutMs = asking.timeoutMs(batch);
  const tooLate = new AbortController();
  const clock = setTimeout(() => tooLate.abort(), timeoutMs + GRACE_MS);
  try {
    return await askModel({
      prompt: asking.prompt(batch),
      modelType: asking.model,
      timeoutMs,
      settings: { common: system, modelSpecific: '', user: '', skipCache },
      signal: signal ? AbortSignal.any([signal, tooLate.signal]) : tooLate.signal,
    });
  } catch (error) {
    throw tooLate.signal.aborted ? new UserError('언어 모델이 제때 응답하지 않았습니다.') : error;
  } finally {
    clearTimeout(clock);
  }
}
