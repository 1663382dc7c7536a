import { askForWordNames } from '@/analysis/standard/names/wordNames';
import type {
  AnalysisTarget,
  Description,
  ExecutionRecord,
  FullRunResult,
  StandardAnalysis,
  WordCandidate,
  WordName,
} from '@/analysis/standard/records';
import type { StepJob } from '@/analysis/workflow/defineWorkflow';
import { messageFor, UserError } from '@/core/support/UserError';
import { createRunLog } from './createRunLog';
import { describeTargets, findWords, type Knowledge } from './describeTargets';
import { readAnalysis } from './readAnalysis';

export const ATTRIBUTES_PER_PASS = 100;
export const WORDS_PER_REQUEST = 50;
const MOST_ATTEMPTS = 3;
const RETRY_DELAY_MS = 1000;

type Job = StepJob<StandardAnalysis, FullRunResult>;

/** What a run has gained. All else is described from it. */
interface Progress {
  analysed: number;
  names: Map<string, WordName>;
}

const toProgress = (stored: FullRunResult | undefined): Progress => ({
  analysed: stored?.analyzedAttributeCount ?? 0,
  names: new Map(stored?.wordLogicalMapEntries),
});

/** Those asked least often come first: a word that gets no name must not hold up the others. */
const nextWords = (open: WordCandidate[], times: Map<string, number>): WordCandidate[] => {
  const timesOf = ({ id }: WordCandidate) => times.get(id) ?? 0;
  return open
    .filter((word) => timesOf(word) < MOST_ATTEMPTS)
    .sort((a, b) => timesOf(a) - timesOf(b))
    .slice(0, WORDS_PER_REQUEST);
};

const rangeOf = (start: number, end: number) => (end > start ? `${start + 1}~${end}` : '추가 없음');

/**
 * Analyses the attributes pass by pass, and asks for the names of their words. It goes on where the last run ended.
 * What a pass has gained is stored at its end.
 */
export async function runFullAnalysis(job: Job, isSingleRange = false): Promise<FullRunResult> {
  const stored = job.results.step3;
  const progress = toProgress(stored);
  let history = stored?.executionHistory ?? [];
  /** How often each word was asked for in this run. */
  const timesAsked = new Map<string, number>();
  const { log, show } = createRunLog(job.report);
  log(isSingleRange ? '1회 범위 실행 시작' : '전체 실행 시작 (1회 범위씩 반복)');
  if (stored) {
    log(`이전 진행 상태 복원: 속성 ${progress.analysed}개 분석됨, 단어 논리명 ${progress.names.size}개`);
  }

  for (let pass = 1; ; pass++) {
    const analysis = readAnalysis(job.modelKey);
    const { targets } = analysis;
    for (const [word, name] of analysis.corrections) progress.names.set(word, name);
    const knowledge = { ...analysis, names: progress.names };
    if (pass === 1) log(`정제 규칙 ${analysis.rules.length}개 적용`);
    const start = Math.min(progress.analysed, targets.length);
    const { end, open } = await takeAttributes(job, targets, start, knowledge, isSingleRange);
    progress.analysed = end;
    log(`${pass}회차: 속성 ${rangeOf(start, end)}, 논리명 없는 단어 ${open.length}개`);

    // Logical names that follow a rule of their own are no language model's matter.
    const canAsk = !analysis.criteria.logical.enabled;
    const words = canAsk ? nextWords(open, timesAsked) : [];
    show(
      end,
      targets.length,
      `${pass}회차 분석중${words.length > 0 ? ` (LLM ${words.length}개 단어 요청)` : ''}`,
    );
    const isFirstTime = !words.some(({ id }) => timesAsked.has(id));
    const asked = words.length > 0 ? await askPatiently(job, words, isFirstTime, log) : undefined;
    for (const { id } of words) timesAsked.set(id, (timesAsked.get(id) ?? 0) + 1);
    for (const [word, name] of asked?.names ?? []) progress.names.set(word, name);

    const analysed = targets.slice(0, end);
    const left = findWords(analysed, knowledge).open;
    const description = describeTargets(analysed, knowledge);
    history = [...history, recordOf(description, rangeOf(start, end), asked)];
    const result: FullRunResult = {
      ...description,
      completed: end === targets.length && left.length === 0,
      totalAttributes: targets.length,
      analyzedAttributeCount: end,
      wordLogicalMapEntries: [...progress.names],
      executionHistory: history,
      analysisCriteria: analysis.criteria,
    };
    log(`${pass}회차 완료: 논리명 없는 단어 ${left.length}개`, 'success');

    const isStopped = job.stopping.aborted;
    const hasMore = end < targets.length || (canAsk && nextWords(left, timesAsked).length > 0);
    if (!asked?.failure && (isSingleRange || isStopped || !hasMore)) {
      job.say(tellEnd(result, { pass, isSingleRange, isStopped, open: left.length }));
      return result;
    }
    job.keep(result);
    if (asked?.failure) {
      throw new UserError(
        `LLM 요청이 연속 ${MOST_ATTEMPTS}회 실패하여 실행이 중지되었습니다. ${asked.failure}`,
      );
    }
  }
}

/** Goes on to the next attributes: in a full run as far as it takes to find words without a name. */
async function takeAttributes(
  job: Job,
  targets: AnalysisTarget[],
  start: number,
  knowledge: Knowledge,
  isSingleRange: boolean,
) {
  let end = Math.min(start + ATTRIBUTES_PER_PASS, targets.length);
  let { open } = findWords(targets.slice(0, end), knowledge);
  while (!isSingleRange && open.length === 0 && end < targets.length && !job.stopping.aborted) {
    await job.breathe();
    const next = Math.min(end + ATTRIBUTES_PER_PASS, targets.length);
    ({ open } = findWords(targets.slice(end, next), knowledge));
    end = next;
  }
  await job.breathe();
  return { end, open };
}

interface Answer {
  names: [word: string, name: WordName][];
  requestCount: number;
  /** Why the last attempt failed, too. */
  failure?: string;
}

/** Asks up to three times. A run that is asked to stop makes no further attempt. */
async function askPatiently(
  { llm, signal, stopping }: Job,
  words: WordCandidate[],
  isFirstTime: boolean,
  log: ReturnType<typeof createRunLog>['log'],
): Promise<Answer> {
  log(`LLM 요청: ${words.length}개 단어 (${llm.model})`, 'batch', 'pending');
  for (let attempt = 1; ; attempt++) {
    try {
      // A remembered answer that lacked a word would lack it again.
      const skipCache = llm.skipCache || !isFirstTime || attempt > 1;
      const { names } = await askForWordNames(words, { model: llm.model, skipCache, signal });
      log(`LLM 응답: ${names.length}개 단어의 논리명`, 'response');
      return { names, requestCount: attempt };
    } catch (error) {
      signal.throwIfAborted();
      const failure = messageFor(error, '언어 모델에 연결할 수 없습니다.');
      log(`LLM 요청 실패 (${attempt}/${MOST_ATTEMPTS}): ${failure}`, 'error');
      if (attempt === MOST_ATTEMPTS) return { names: [], requestCount: attempt, failure };
      if (stopping.aborted) return { names: [], requestCount: attempt };
      await new Promise((resolve) => setTimeout(resolve, RETRY_DELAY_MS));
    }
  }
}

const recordOf = (found: Description, attributeRange: string, asked?: Answer): ExecutionRecord => ({
  timestamp: new Date().toISOString(),
  attributeRange,
  llmRequestCount: asked?.requestCount ?? 0,
  llmResponseCount: asked && asked.names.length > 0 ? 1 : 0,
  wordCandidateCount: found.wordCandidates.length,
  termCandidateCount: found.termCandidates.length,
  domainCandidateCount: found.domainCandidates.length,
});

interface End {
  pass: number;
  isSingleRange: boolean;
  isStopped: boolean;
  open: number;
}

function tellEnd(result: FullRunResult, { pass, isSingleRange, isStopped, open }: End): string {
  const { totalAttributes, analyzedAttributeCount, wordCandidates, completed } = result;
  const words = wordCandidates.length;
  const openText = open > 0 ? ` 단어 ${open}개는 아직 논리명이 없습니다.` : '';
  if (isSingleRange) {
    const named = wordCandidates.filter(({ status }) => status === 'completed').length;
    return completed
      ? `1회 범위 완료: 전체 ${words}개 단어 처리 완료`
      : `1회 범위 완료: ${named}/${words}개 단어 처리됨`;
  }
  if (isStopped && !completed) {
    const remaining = totalAttributes - analyzedAttributeCount;
    return `전체 실행 중지: ${pass}회차 완료, ${remaining}개 속성 남음.${openText}`;
  }
  const done = `${pass}회차에 걸쳐 ${totalAttributes}개 속성, ${words}개 단어 분석`;
  return completed ? `전체 실행 완료: ${done}` : `전체 실행 종료: ${done}.${openText}`;
}
