import { askInBatches } from '@/analysis/asking/askInBatches';
import { describeFailures } from '@/analysis/asking/failures';
import { readReplyJson } from '@/analysis/asking/readReplyJson';
import { replyText } from '@/analysis/asking/replyText';
import type { LLMUsageInfo } from '@/analysis/asking/usage';
import type { StepJob } from '@/analysis/workflow/defineWorkflow';
import { isRecord } from '@/core/support/nested';
import type { LlmSuggestion, RuledRow, SuggestedRow, TermSurvey } from './records';
import { buildTermRefinePrompt, TERM_REFINE_SYSTEM } from './refinePrompts';
import { checkTermNames } from './termNames';

const BATCH_SIZE = 10;
const PAUSE_MS = 500;
const LEAST_TIME_MS = 30_000;
const TIME_PER_ROW_MS = 5_000;
/** For an edited prompt, which asks about all rows at once. */
const MOST_TIME_MS = 10 * 60_000;

/** The answers by the id of their row; the later one counts. */
function parseTermRefineResponse(reply: string): Map<string, LlmSuggestion> {
  const answers = new Map<string, LlmSuggestion>();
  for (const entry of readReplyJson(reply, 'list')) {
    const id = isRecord(entry) ? replyText(entry.id) : '';
    if (!isRecord(entry) || !id) continue;
    answers.set(id, {
      logicalName: replyText(entry.suggestedLogicalName),
      physicalName: replyText(entry.suggestedPhysicalName),
      confidence: typeof entry.confidence === 'number' ? entry.confidence : 0.5,
      reasoning: replyText(entry.reasoning),
    });
  }
  return answers;
}

/** Rows that the rules could not make a term of. */
const needsNames = (row: RuledRow): boolean => {
  const [logical, physical] = [row.refinedLogicalName.trim(), row.refinedPhysicalName.trim()];
  const isTerm = checkTermNames(logical, physical) && /[가-힣]/.test(logical);
  return !row.meetsTermCriteria && !isTerm;
};

export const isLlmTarget = (row: RuledRow): boolean => needsNames(row) && !row.llmExcluded;

/** Rows that would need names but say too little for a question. */
export const isLeftOut = (row: RuledRow): boolean => needsNames(row) && row.llmExcluded;

/** The row with its suggestion taken up, or with the names it had before. */
export const applySuggestion = (row: SuggestedRow, llmApplied: boolean): SuggestedRow => ({
  ...row,
  llmApplied,
  llmRefinedLogicalName: (llmApplied && row.llmSuggestion?.logicalName) || row.refinedLogicalName,
  llmRefinedPhysicalName: (llmApplied && row.llmSuggestion?.physicalName) || row.refinedPhysicalName,
});

const suggest = (row: RuledRow, llmSuggestion: LlmSuggestion | null, isApplied: boolean): SuggestedRow =>
  applySuggestion(
    { ...row, llmSuggestion, llmApplied: isApplied, llmRefinedLogicalName: '', llmRefinedPhysicalName: '' },
    isApplied,
  );

/** Why a row that was asked about has no names from the language model. */
const withoutAnswer = (row: RuledRow): LlmSuggestion => ({
  logicalName: row.refinedLogicalName,
  physicalName: row.refinedPhysicalName,
  confidence: 0,
  reasoning: 'LLM 응답 없음',
});

/**
 * Asks for names for the rows that need them, and gives all rows back. An edited prompt is sent as it stands, in
 * one request for all rows.
 */
export async function refineTermsWithLlm(
  { results, llm, signal, report, keep, say }: StepJob<TermSurvey, TermSurvey['step3']>,
  editedPrompt?: string,
): Promise<TermSurvey['step3']> {
  const rows = results.step2?.attributeRows ?? [];
  const targets = llm.useLLM ? rows.filter(isLlmTarget) : [];
  const answers = new Map<string, LlmSuggestion>();
  const refine = (unanswered: ReadonlySet<RuledRow>, usageInfo?: LLMUsageInfo): TermSurvey['step3'] => ({
    llmModel: llm.model,
    usageInfo,
    attributeRows: rows.map((row) => {
      const answer = answers.get(row.id);
      return suggest(row, answer ?? (unanswered.has(row) ? withoutAnswer(row) : null), answer !== undefined);
    }),
  });
  const storedCount = results.step3?.attributeRows.filter((row) => row.llmSuggestion).length ?? 0;
  const asked = await askInBatches(targets, {
    ...llm,
    size: editedPrompt === undefined ? BATCH_SIZE : targets.length,
    system: TERM_REFINE_SYSTEM,
    prompt: (batch) => editedPrompt ?? buildTermRefinePrompt(batch),
    read: (reply, batch) => {
      for (const [id, answer] of parseTermRefineResponse(reply)) answers.set(id, answer);
      const found = batch.map(({ id }) => answers.get(id));
      // Who stops the run keeps what came until then, unless an earlier one brought more.
      if (found.some(Boolean) && answers.size > storedCount) keep(refine(new Set()));
      return found;
    },
    timeoutMs: (batch) => Math.min(Math.max(LEAST_TIME_MS, TIME_PER_ROW_MS * batch.length), MOST_TIME_MS),
    pauseMs: PAUSE_MS,
    signal,
    onProgress: report,
  });
  const trouble = describeFailures(asked, 'LLM 정제 중 오류가 발생했습니다.');
  if (!llm.useLLM) say('LLM 사용이 비활성화되어 있습니다.');
  else if (editedPrompt !== undefined) say(`${answers.size}개 LLM 제안 완료 (수정된 프롬프트)${trouble}`);
  else
    say(
      `${answers.size}개 LLM 제안 완료 (소모: ${(asked.usage?.totalTokens ?? 0).toLocaleString()})${trouble}`,
    );

  return refine(new Set(asked.unanswered), asked.usage);
}
