import { askInBatches } from '@/analysis/asking/askInBatches';
import { DICTIONARY_SYSTEM } from '@/analysis/asking/dictionarySystem';
import { describeFailures } from '@/analysis/asking/failures';
import { LLM_IS_OFF } from '@/analysis/asking/llmModels';
import { readReplyJson } from '@/analysis/asking/readReplyJson';
import { replyText } from '@/analysis/asking/replyText';
import type { LLMUsageInfo } from '@/analysis/asking/usage';
import { isEmptyOrDash } from '@/analysis/candidates/term/termNames';
import { termsForLlm } from '@/analysis/criteria/namesForLlm';
import type { StepJob } from '@/analysis/workflow/defineWorkflow';
import type { LlmSettings } from '@/core/state/daExtensionSlice';
import { listModels } from '@/core/state/store';
import { isRecord } from '@/core/support/nested';
import { UserError } from '@/core/support/UserError';
import type { ModelRecord } from '@/model/records/model';
import { findTargets } from './findTargets';
import { type FoundWord, mergeWords, wordKeyOf } from './mergeWords';
import type { TargetTerm, TermSource, WordSurvey } from './records';
import { buildWordExtractionPrompt } from './wordPrompt';

export const BATCH_SIZE = 30;
/** How many terms are asked about as long as the user says nothing else. */
export const USUAL_TERM_COUNT = 20;
const TIMEOUT_MS = 60_000;
const FAILURE = 'LLM 추출 중 오류가 발생했습니다.';

/** The words in a reply that have both a Korean name and an abbreviation. */
function readWords(reply: string): FoundWord[] {
  const { words } = readReplyJson(reply, 'record');
  if (!Array.isArray(words)) throw new UserError('응답에 words 배열이 없습니다.');
  const found = words.filter(isRecord).flatMap((word) => {
    const korean = replyText(word.korean) || replyText(word.logicalWord);
    const abbreviation = replyText(word.abbreviation) || replyText(word.physicalWord);
    if (!korean || isEmptyOrDash(abbreviation)) return [];
    const english = replyText(word.english) || replyText(word.englishWord);
    const attributes = [word.attributes].flat().map(replyText).filter(Boolean).join(', ');
    return [{ korean, abbreviation, english, attributes }];
  });
  // A reply without any usable word is an error, or its terms would count as asked about.
  if (words.length > 0 && found.length === 0) throw new UserError('응답에 결과가 없습니다.');
  return found;
}

type Job = StepJob<WordSurvey>;

/** The first of the terms: as many as are asked about in one run. */
export const termsForRun = <Term extends TargetTerm>(
  targets: Term[],
  { itemCount = USUAL_TERM_COUNT }: LlmSettings,
) => (itemCount === 'all' ? targets : targets.slice(0, itemCount));

/** Those of the terms that the language model may see. */
export const targetsForLlm = <Term extends TargetTerm>(
  targets: Term[],
  source: TermSource | undefined,
  shown: ModelRecord,
) =>
  termsForLlm(targets, ({ users = [] }) => users, {
    key: 'standardWordCriteria',
    shown,
    openModels: listModels(),
    isClosedKept: source === 'project',
  });

/** The terms that the language model can still be asked about. */
const findOpen = ({ step1, step2 }: Partial<WordSurvey>, shown: ModelRecord) =>
  targetsForLlm(
    findTargets(
      step1?.analysisResults ?? [],
      step1?.analysisSource ?? 'model',
      step2?.words ?? [],
      step2?.asked,
    ),
    step1?.analysisSource,
    shown,
  );

/** Adds the words of each reply to the list at once: who stops the run keeps what came until then. */
async function addWords(
  job: Job,
  terms: TargetTerm[],
  prompt: (batch: TargetTerm[]) => string,
  tell: (addedCount: number, usage: LLMUsageInfo | undefined) => string,
): Promise<WordSurvey['step2']> {
  const { words = [], refused = [], asked: askedBefore = [] } = job.results.step2 ?? {};
  const isRefused = new Set(refused);
  let found: WordSurvey['step2'] = { words, refused, asked: askedBefore };
  let addedCount = 0;
  const asked = await askInBatches(terms, {
    ...job.llm,
    size: BATCH_SIZE,
    system: job.llm.system ?? DICTIONARY_SYSTEM,
    prompt,
    read(reply, batch) {
      const given = readWords(reply).filter((word) => !isRefused.has(wordKeyOf(word)));
      const merged = mergeWords(found.words, given);
      const names = new Set(batch.map(({ termName }) => termName));
      const before = found.asked?.filter((name) => !names.has(name)) ?? [];
      found = { words: merged.words, refused, asked: [...before, ...names] };
      addedCount += merged.addedCount;
      // Found words belong to no single term, so all terms of the batch count as answered.
      return batch.map(() => true);
    },
    timeoutMs: () => job.llm.timeoutMs ?? TIMEOUT_MS,
    signal: job.signal,
    onProgress: job.report,
    onAnswers: (_, usageInfo) => job.keep({ ...found, usageInfo }),
  });
  const trouble = describeFailures(asked, FAILURE);
  const { terms: left, leftOut } = findOpen({ ...job.results, step2: found }, job.model);
  const open = left.length > 0 && `단어가 더 필요한 용어가 ${left.length}개 남았습니다.`;
  job.say(tell(addedCount, asked.usage), [trouble, open, leftOut].filter(Boolean).join(' '));
  return { ...found, usageInfo: asked.usage };
}

/** Asks for the words that are still missing, for as many terms as the user wants to spend tokens on. */
export async function extractWords(job: Job): Promise<WordSurvey['step2']> {
  const { words = [], refused, asked } = job.results.step2 ?? {};
  if (!job.llm.useLLM) {
    // The dictionary can be made of the words that are there.
    job.say('', LLM_IS_OFF);
    return { words, refused, asked };
  }
  const { terms: targets, leftOut } = findOpen(job.results, job.model);
  if (targets.length === 0) {
    job.say(leftOut ? '' : 'LLM 분석이 필요한 항목이 없습니다. 모든 용어가 이미 분해되었습니다.', leftOut);
    return { words, refused, asked };
  }
  const prompt = (batch: TargetTerm[]) => buildWordExtractionPrompt(batch, words);
  return addWords(job, termsForRun(targets, job.llm), prompt, (count, usage) => {
    const totalTokens = usage?.totalTokens ?? 0;
    const spent = totalTokens > 0 ? ` (소모: ${totalTokens.toLocaleString()} 토큰)` : '';
    return `${count}개 단어 추가 완료${spent}`;
  });
}

/** Asks once, in the user's own words. */
export function askForWords(job: Job, prompt: string): Promise<WordSurvey['step2']> {
  const question: TargetTerm = { termName: '', termPhysical: '', source: '' };
  return addWords(
    job,
    [question],
    () => prompt,
    (count) => `${count}개 단어 추가 완료 (사용자 정의 프롬프트)`,
  );
}
