/*
 * Asks a language model by which rules names are built and turns its reply into the result of step
 * 1. There are three ways in: extractRules samples all names, extractFurtherRules samples those
 * without a rule, and askForRules sends a prompt as the user wrote it. All three pass through
 * ask() and readRules(), and differ in how they join the reply with the earlier step 1: the
 * further rules are merged into it, while the other two replace it unless the reply holds no rule.
 */
import { askInBatches } from '@/analysis/asking/askInBatches';
import { DICTIONARY_SYSTEM } from '@/analysis/asking/dictionarySystem';
import { describeFailures } from '@/analysis/asking/failures';
import { progressOf } from '@/analysis/asking/progress';
import { readReplyJson } from '@/analysis/asking/readReplyJson';
import { replyText } from '@/analysis/asking/replyText';
import { addUsage, type LLMUsageInfo } from '@/analysis/asking/usage';
import { modelsForLlm } from '@/analysis/criteria/namesForLlm';
import type { StepJob } from '@/analysis/workflow/defineWorkflow';
import { isNewerThan, type Stored } from '@/analysis/workflow/records';
import { isRecord } from '@/core/support/nested';
import { UserError } from '@/core/support/UserError';
import type { ModelRecord } from '@/model/records/model';
import { appendNamingRules } from './appendNamingRules';
import { buildNamingRulePrompt } from './namingRulePrompt';
import {
  byCategory,
  categories,
  countRules,
  type NameCategory,
  type NamingRuleSurvey,
  type NamingRules,
} from './records';
import { canShowRule, sampleNames } from './sampleNames';

const TIMEOUT_MS = 60_000;
const FAILURE = '분석 중 오류가 발생했습니다.';

type Job = StepJob<NamingRuleSurvey, NamingRuleSurvey['step1']>;
type Found = NamingRuleSurvey['step1'];

/**
 * Reads a reply leniently. If namingRules is no record, each category ends up empty. A category
 * may hold a list or a single rule: wrapping and flattening makes a list of both, and a missing
 * one becomes [undefined], which isRecord drops. A rule needs a pattern or an expression to stay.
 */
function readRules(reply: string): Found {
  const { namingRules, summary } = readReplyJson(reply, 'record');
  const lists = isRecord(namingRules) ? namingRules : {};
  const rulesFor = (category: NameCategory) =>
    [lists[category]]
      .flat()
      .filter(isRecord)
      .map((rule) => ({
        pattern: replyText(rule.pattern),
        regex: replyText(rule.regex),
        example: replyText(rule.example),
        confidence: replyText(rule.confidence),
      }))
      .filter(({ pattern, regex }) => pattern || regex);
  // Merging into an empty set drops rules that the reply gives twice within a category.
  return {
    namingRules: appendNamingRules({}, byCategory(rulesFor)),
    summary: replyText(isRecord(summary) ? summary.message : summary) || '분석 완료',
  };
}

/**
 * Sends the prompt as a batch of one, so the reply is read as a whole and belongs to that prompt.
 */
async function ask(job: Job, prompt: string): Promise<Found & { usage?: LLMUsageInfo }> {
  job.report(progressOf(30, 100, 'LLM 분석 요청 중...'));
  const asked = await askInBatches([prompt], {
    ...job.llm,
    size: 1,
    system: DICTIONARY_SYSTEM,
    prompt: ([question]) => question,
    read: (reply) => [readRules(reply)],
    timeoutMs: () => TIMEOUT_MS,
    signal: job.signal,
  });
  describeFailures(asked, FAILURE);
  // The answer is spread over the empty rules, so these remain when there is no answer for the
  // prompt, and callers can count them without a test.
  return { namingRules: {}, ...asked.answers.get(prompt), usage: asked.usage };
}

/** A reply without any rule doesn't take the place of rules that are there. */
const betterOf = (found: Found, earlier: Found | undefined): Found =>
  earlier && countRules(found.namingRules) === 0 ? earlier : found;

/** Those of the surveyed models that the language model may see. */
export const targetsForLlm = ({ model, targetModels }: Pick<Job, 'model' | 'targetModels'>) =>
  modelsForLlm(targetModels, { key: 'standardNameCriteria', shown: model });

/**
 * Stops before anything is asked. When no model remains, the explanation of what was left out goes
 * before the general reason; a model without nodes counts as empty, but one filled model is enough
 * to go on.
 */
function checkTargets(job: Job): ReturnType<typeof targetsForLlm> {
  const targets = targetsForLlm(job);
  if (targets.models.length === 0) {
    const reason = job.isProjectScope ? '분석할 모델을 선택해주세요.' : '분석할 모델이 없습니다.';
    throw new UserError(targets.leftOut || reason);
  }
  if (targets.models.every(({ nodes }) => nodes.length === 0)) {
    throw new UserError('선택된 모델에 엔터티가 없습니다.');
  }
  return targets;
}

export const promptFor = (models: ModelRecord[]): string => buildNamingRulePrompt(sampleNames(models));

/** Finds out by which rules the models name things. */
export async function extractRules(job: Job): Promise<Found> {
  const { models, leftOut } = checkTargets(job);
  const { usage, ...found } = await ask(job, promptFor(models));
  job.say(`${countRules(found.namingRules)}개 명명규칙 도출 완료`, leftOut);
  // The usage is that of this request alone, even when an empty reply leaves the earlier rules in
  // place.
  return { ...betterOf(found, job.results.step1), usageInfo: usage };
}

/**
 * The names that follow no rule but could show one, while no rule has been found since they were checked. Nothing when
 * there are none.
 */
export function unmatchedNames({
  step1,
  step2,
}: Partial<{ [Step in 'step1' | 'step2']: Stored<NamingRuleSurvey[Step]> }>) {
  // If step 1 is newer than step 2, the check knew older rules, and its unmatched names may have
  // found a rule since.
  if (!step1 || !step2?.summary?.unmatchedItems || isNewerThan(step1, step2)) return undefined;
  const names = byCategory((category) =>
    step2.verificationResult[category]
      .filter(({ name, matched }) => !matched && canShowRule(category, name))
      .map(({ name }) => name),
  );
  return categories.some((category) => names[category].length > 0) ? names : undefined;
}

/** Asks about the names that follow no rule yet, and adds what it finds to the rules. */
export async function extractFurtherRules(
  job: Job,
  unmatched: Record<NameCategory, string[]>,
): Promise<Found> {
  const { models, leftOut } = checkTargets(job);
  const { step1 } = job.results;
  const samples = sampleNames(models, unmatched);
  // The samples come from the models that may be shown, so they can be empty although unmatched
  // holds names.
  if (categories.every((category) => samples[category].length === 0)) {
    throw new UserError(`추가로 분석할 명칭이 없습니다. ${leftOut}`.trimEnd());
  }
  const { namingRules, usage } = await ask(job, buildNamingRulePrompt(samples, true));
  job.say(`${countRules(namingRules)}개 추가 명명규칙 도출 완료 (기존 규칙에 병합)`, leftOut);
  // Spreading step 1 first keeps its summary; the one in the new reply is not used. Known rules
  // stay in front, so they are also tried first.
  return {
    ...step1,
    namingRules: appendNamingRules((step1?.namingRules ?? {}) as NamingRules, namingRules),
    usageInfo: usage && addUsage(step1?.usageInfo, usage),
  };
}

/** Asks once, in the user's own words. */
export async function askForRules(job: Job, prompt: string): Promise<Found> {
  const { step1 } = job.results;
  const { usage, ...found } = await ask(job, prompt);
  job.say(`수정된 프롬프트로 ${countRules(found.namingRules)}개 명명규칙 도출 완료`);
  // Unlike in extractRules, the usage is added to that of the earlier step 1.
  return { ...betterOf(found, step1), usageInfo: usage && addUsage(step1?.usageInfo, usage) };
}
