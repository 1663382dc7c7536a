/*
 * Asks the language model for the names of a batch of words and tries again after a pause when
 * that fails. A failed batch comes back as an `Answer` without names, so the caller can go on;
 * only an abort through `signal` is thrown. Progress and failures go to the run log.
 */
import type { LLMUsageInfo } from '@/analysis/asking/usage';
import { askForWordNames } from '@/analysis/standard/names/wordNames';
import type { WordCandidate, WordName } from '@/analysis/standard/records';
import type { StepJob } from '@/analysis/workflow/defineWorkflow';
import { messageFor } from '@/core/support/UserError';
import { wait } from '@/core/support/wait';
import type { createRunLog } from './createRunLog';

export const MOST_ATTEMPTS = 3;
const RETRY_DELAY_MS = 1000;

export interface Answer {
  names: [word: string, name: WordName][];
  usage?: LLMUsageInfo;
  requestCount: number;
  /** Why the last attempt failed, too. */
  failure?: string;
}

/** Asks up to three times. A run that is asked to stop makes no further attempt. */
export async function askPatiently(
  { llm, signal, stopping }: Pick<StepJob<unknown>, 'llm' | 'signal' | 'stopping'>,
  words: WordCandidate[],
  isFirstTime: boolean,
  log: ReturnType<typeof createRunLog>['log'],
): Promise<Answer> {
  log(`LLM 요청: ${words.length}개 단어 (${llm.model})`, 'batch', 'pending');
  // The loop has no condition of its own: it ends by a return or a throw.
  for (let attempt = 1; ; attempt++) {
    try {
      // A remembered answer that lacked a word would lack it again.
      const skipCache = llm.skipCache || !isFirstTime || attempt > 1;
      const { names, usage } = await askForWordNames(words, { model: llm.model, skipCache, signal });
      log(`LLM 응답: ${names.length}개 단어의 논리명`, 'response');
      return { names, usage, requestCount: attempt };
    } catch (error) {
      // Must come first, or an aborted request would be logged and retried like a failed one.
      signal.throwIfAborted();
      const failure = messageFor(error, '언어 모델에 연결할 수 없습니다.');
      log(`LLM 요청 실패 (${attempt}/${MOST_ATTEMPTS}): ${failure}`, 'error');
      const isLast = attempt === MOST_ATTEMPTS;
      if (isLast || stopping.aborted) {
        // A failure is reported only after the third attempt. When a stop cuts the attempts short,
        // the names are empty but `failure` stays undefined.
        return { names: [], requestCount: attempt, failure: isLast ? failure : undefined };
      }
      await wait(RETRY_DELAY_MS);
    }
  }
}
