import { addUsage, type LLMUsageInfo } from '@/analysis/asking/usage';
import type {
  AnalysisTarget,
  ExecutionRecord,
  FullRunResult,
  StandardAnalysis,
  WordCandidate,
  WordName,
} from '@/analysis/standard/records';
import type { StepJob } from '@/analysis/workflow/defineWorkflow';
import { UserError } from '@/core/support/UserError';
import { type Answer, askPatiently, MOST_ATTEMPTS } from './askPatiently';
import { createRunLog } from './createRunLog';
import { describeTargets, findOpenWords } from './describeTargets';
import type { Knowledge } from './lexicon';
import { knownWords, readAnalysis } from './readAnalysis';

export const ATTRIBUTES_PER_PASS = 100;
export const WORDS_PER_REQUEST = 50;

type Job = StepJob<StandardAnalysis, FullRunResult>;
type Analysis = ReturnType<typeof readAnalysis>;

/** What a run has gained. All else is described from it. */
interface Progress {
  analysed: number;
  names: Map<string, WordName>;
  history: ExecutionRecord[];
  usageInfo?: LLMUsageInfo;
}

const toProgress = ({ step3: stored, ...results }: Partial<StandardAnalysis>): Progress => ({
  analysed: stored?.analyzedAttributeCount ?? 0,
  names: knownWords({ ...results, step3: stored }),
  history: stored?.executionHistory ?? [],
  usageInfo: stored?.usageInfo,
});

/** What is known by now, with what the user has corrected. */
function knowledgeOf({ names }: Progress, analysis: Analysis): Knowledge {
  for (const [word, name] of analysis.corrections) names.set(word, name);
  return { ...analysis, names };
}

/** Words that were asked for least often come first: one that gets no name must not hold up the others. */
const nextWords = (open: WordCandidate[], times: Map<string, number>): WordCandidate[] => {
  const timesOf = ({ id }: WordCandidate) => times.get(id) ?? 0;
  return open
    .filter((word) => timesOf(word) < MOST_ATTEMPTS)
    .sort((a, b) => timesOf(a) - timesOf(b))
    .slice(0, WORDS_PER_REQUEST);
};

const rangeOf = (start: number, end: number) => (end > start ? `${start + 1}~${end}` : '추가 없음');

/**
 * Analyses the attributes pass by pass, and asks for the names of their words. Only these names are kept; all else is
 * described from them and the attributes as they are now, so a run can end anywhere, and the next one goes on there.
 */
export async function runFullAnalysis(job: Job, isSingleRange = false): Promise<FullRunResult> {
  const progress = toProgress(job.results);
  /** How often each word was asked for in this run. */
  const timesAsked = new Map<string, number>();
  const { log, show } = createRunLog(job.report);
  job.stopping.addEventListener('abort', () =>
    log('중지 요청됨... 현재 LLM 요청 완료 후 중지됩니다.', 'info', 'pending'),
  );
  log(isSingleRange ? '1회 범위 실행 시작' : '전체 실행 시작 (1회 범위씩 반복)');
  if (job.results.step3) {
    log(`이전 진행 상태 복원: 속성 ${progress.analysed}개 분석됨, 단어 논리명 ${progress.names.size}개`);
  }

  for (let pass = 1; ; pass++) {
    const analysis = readAnalysis(job.modelKey);
    const { targets } = analysis;
    if (pass === 1) log(`정제 규칙 ${analysis.rules.length}개 적용`);
    const start = Math.min(progress.analysed, targets.length);
    const knowledge = knowledgeOf(progress, analysis);
    const { end, open } = await takeAttributes(job, targets, start, knowledge, isSingleRange);
    const range = rangeOf(start, end);
    log(`${pass}회차: 속성 ${range}, 논리명 없는 단어 ${open.length}개`);

    // Logical names that follow a rule of their own are no language model's matter.
    const wordsToAsk = (words: WordCandidate[]) =>
      analysis.criteria.logical.enabled ? [] : nextWords(words, timesAsked);
    const words = wordsToAsk(open);
    const request = words.length > 0 ? `, LLM ${words.length}개 단어 요청` : '';
    show(
      analysis.words.size - findOpenWords(targets, knowledge).length,
      analysis.words.size,
      `${pass}회차 분석중: 속성 ${end}/${targets.length}${request}. 논리명이 있는 단어:`,
    );
    const isFirstTime = !words.some(({ id }) => timesAsked.has(id));
    const answer = words.length > 0 ? await askPatiently(job, words, isFirstTime, log) : undefined;
    for (const { id } of words) timesAsked.set(id, (timesAsked.get(id) ?? 0) + 1);
    for (const [word, name] of answer?.names ?? []) progress.names.set(word, name);
    if (answer?.usage) progress.usageInfo = addUsage(progress.usageInfo, answer.usage);
    progress.analysed = end;

    const { result, left } = await describeProgress(job, progress, readAgain(job.modelKey, analysis), {
      attributeRange: range,
      answer,
    });
    progress.history = result.executionHistory;
    log(`${pass}회차 완료: 논리명 없는 단어 ${left.length}개`, 'success');
    if (answer?.failure) {
      job.keep(result);
      throw new UserError(
        `LLM 요청이 연속 ${MOST_ATTEMPTS}회 실패하여 실행이 중지되었습니다. ${answer.failure}`,
      );
    }
    const isStopped = job.stopping.aborted;
    const hasMore = result.analyzedAttributeCount < result.totalAttributes || wordsToAsk(left).length > 0;
    if (isSingleRange || isStopped || !hasMore) {
      job.say(
        tellEnd(result, { pass, isSingleRange, isStopped, open: left.length }),
        tellWhy(result, left.length > 0 && analysis.criteria.logical.enabled),
      );
      return result;
    }
    job.keep(result);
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
  let open = findOpenWords(targets.slice(0, end), knowledge);
  while (!isSingleRange && open.length === 0 && end < targets.length && !job.stopping.aborted) {
    await job.breathe();
    const next = Math.min(end + ATTRIBUTES_PER_PASS, targets.length);
    open = findOpenWords(targets.slice(end, next), knowledge);
    end = next;
  }
  await job.breathe();
  return { end, open };
}

/**
 * Reads the analysis anew, for the user may have gone on drawing while an answer took its time. If that fails the
 * earlier one counts: what was paid for is described in any case.
 */
function readAgain(modelKey: string, earlier: Analysis): Analysis {
  try {
    return readAnalysis(modelKey);
  } catch {
    return earlier;
  }
}

/** The result of a pass, and the words that still have no name. */
async function describeProgress(
  job: Job,
  progress: Progress,
  analysis: Analysis,
  { attributeRange, answer }: { attributeRange: string; answer?: Answer },
) {
  const knowledge = knowledgeOf(progress, analysis);
  const analysed = analysis.targets.slice(0, progress.analysed);
  const left = findOpenWords(analysed, knowledge);
  const description = await describeTargets(analysed, knowledge, job.breathe);
  const record: ExecutionRecord = {
    timestamp: new Date().toISOString(),
    attributeRange,
    llmRequestCount: answer?.requestCount ?? 0,
    llmResponseCount: answer?.usage ? 1 : 0,
    wordCandidateCount: description.wordCandidates.length,
    termCandidateCount: description.termCandidates.length,
    domainCandidateCount: description.domainCandidates.length,
  };
  const result: FullRunResult = {
    ...description,
    completed: analysed.length === analysis.targets.length && left.length === 0,
    totalAttributes: analysis.targets.length,
    analyzedAttributeCount: analysed.length,
    wordLogicalMapEntries: [...progress.names],
    executionHistory: [...progress.history, record],
    usageInfo: progress.usageInfo,
    analysisCriteria: analysis.criteria,
  };
  return { result, left };
}

interface End {
  pass: number;
  isSingleRange: boolean;
  isStopped: boolean;
  open: number;
}

/** Why words have no name, or why there are none. */
function tellWhy({ wordCandidates, attributeResults }: FullRunResult, wasNotAsked: boolean) {
  if (wasNotAsked) return '논리명 명명규칙을 적용하는 동안에는 언어 모델에 논리명을 묻지 않습니다.';
  const hasNone = wordCandidates.length === 0 && attributeResults.some(({ physicalName }) => !physicalName);
  return hasNone
    ? '(물리명이 없는 속성에서는 단어가 나오지 않습니다. 한글 속성명은 단어 후보 조사에서 나눌 수 있습니다.)'
    : undefined;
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
