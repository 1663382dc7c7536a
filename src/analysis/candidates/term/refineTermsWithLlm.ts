import { askInBatches } from '@/analysis/asking/askInBatches';
import { describeFailures } from '@/analysis/asking/failures';
import { LLM_IS_OFF } from '@/analysis/asking/llmModels';
import { placeElements } from '@/analysis/asking/placeElements';
import { readReplyJson } from '@/analysis/asking/readReplyJson';
import { replyText } from '@/analysis/asking/replyText';
import type { LLMUsageInfo } from '@/analysis/asking/usage';
import { layCorrections } from '@/analysis/results/corrections';
import type { StepJob } from '@/analysis/workflow/defineWorkflow';
import { isRecord } from '@/core/support/nested';
import { UserError } from '@/core/support/UserError';
import { formerRows, leftOutOf } from './layTermCorrections';
import type { LlmSuggestion, RuledRow, SuggestedRow, TermSurvey } from './records';
import { buildTermRefinePrompt, TERM_REFINE_SYSTEM } from './refinePrompts';
import { checkTermNames, isEmptyOrDash } from './termNames';

const BATCH_SIZE = 10;
const FAILURE = 'LLM 정제 중 오류가 발생했습니다.';
const PAUSE_MS = 500;
const LEAST_TIME_MS = 30_000;
const TIME_PER_ROW_MS = 5_000;
/** The longest time for a question: an edited prompt asks about all rows at once. */
const MOST_TIME_MS = 10 * 60_000;

interface Answer extends LlmSuggestion {
  /** Id of the row that the answer says it is about. */
  id: string;
}

/** A name from a reply. Some write "-", as the question does, where they have none. */
const nameIn = (value: unknown): string => (isEmptyOrDash(replyText(value)) ? '' : replyText(value));

const readAnswers = (reply: string): (Answer | undefined)[] =>
  readReplyJson(reply, 'list').map((entry) =>
    // A record of something else would take the place of the first row's names.
    isRecord(entry) && ('id' in entry || 'suggestedLogicalName' in entry)
      ? {
          id: replyText(entry.id),
          logicalName: nameIn(entry.suggestedLogicalName),
          physicalName: nameIn(entry.suggestedPhysicalName),
          confidence: typeof entry.confidence === 'number' ? entry.confidence : 0.5,
          reasoning: replyText(entry.reasoning),
        }
      : undefined,
  );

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

const NO_ANSWER = 'LLM 응답 없음';

/** Stands for the suggestion in a row that the language model was asked about but gave no names for. */
const withoutAnswer = (row: RuledRow): LlmSuggestion => ({
  logicalName: row.refinedLogicalName,
  physicalName: row.refinedPhysicalName,
  confidence: 0,
  reasoning: NO_ANSWER,
});

export const isUnanswered = ({ llmSuggestion }: SuggestedRow): boolean =>
  llmSuggestion?.reasoning === NO_ANSWER;

/** Rows of the same names are asked about once. */
export const subjectOf = (row: RuledRow) => JSON.stringify([row.refinedLogicalName, row.refinedPhysicalName]);

/** What the language model has said about these names before. */
function earlierAnswers(targets: RuledRow[], rows: SuggestedRow[]): Map<RuledRow, LlmSuggestion> {
  const known = new Map<string, LlmSuggestion>();
  for (const row of rows) {
    if (row.llmSuggestion && !isUnanswered(row)) known.set(subjectOf(row), row.llmSuggestion);
  }
  return new Map(
    targets.flatMap((row): [RuledRow, LlmSuggestion][] => {
      const answer = known.get(subjectOf(row));
      return answer ? [[row, answer]] : [];
    }),
  );
}

/**
 * Asks for names for the rows that need them, and gives all rows back. An edited prompt is sent as it stands, in
 * one request for all rows.
 */
export async function refineTermsWithLlm(
  { results, llm, signal, report, keep, say }: StepJob<TermSurvey, TermSurvey['step3']>,
  editedPrompt?: string,
): Promise<TermSurvey['step3']> {
  const rows = results.step2?.attributeRows ?? [];
  const before = formerRows(rows, results.step3);
  const aside = leftOutOf(
    rows,
    before.filter(({ llmSuggestion }) => llmSuggestion),
  );
  const targets = rows.filter(isLlmTarget);
  const asksFor = new Set(llm.useLLM ? targets : []);
  const earlier = earlierAnswers(targets, before);
  const refine = (
    answers: ReadonlyMap<RuledRow, LlmSuggestion>,
    usageInfo?: LLMUsageInfo,
  ): TermSurvey['step3'] => {
    const suggested = rows.map((row): SuggestedRow => {
      const answer = answers.get(row);
      const llmSuggestion = answer ?? (asksFor.has(row) ? withoutAnswer(row) : null);
      return applySuggestion({ ...row, llmSuggestion, ...NOT_APPLIED }, answer !== undefined);
    });
    const attributeRows = layCorrections(suggested, before, 'llmApplied').map((row) =>
      row.corrections?.llmApplied ? applySuggestion(row, row.llmApplied && row.llmSuggestion !== null) : row,
    );
    return { llmModel: llm.model, usageInfo, attributeRows, aside };
  };
  if (!llm.useLLM && editedPrompt === undefined) {
    say('', LLM_IS_OFF);
    return { ...refine(earlier), completed: results.step3?.completed !== false };
  }
  const asked = await askInBatches(targets, {
    ...llm,
    size: editedPrompt === undefined ? BATCH_SIZE : targets.length,
    system: TERM_REFINE_SYSTEM,
    prompt: (batch) => editedPrompt ?? buildTermRefinePrompt(batch),
    read: (reply, batch) =>
      placeElements(readAnswers(reply), batch.length, (answer) =>
        answer?.id ? batch.findIndex(({ id }) => id === answer.id) : undefined,
      ),
    subjectOf,
    earlier: {
      answers: earlier,
      isCutShort: results.step3?.completed === false && editedPrompt === undefined,
    },
    timeoutMs: (batch) => Math.min(Math.max(LEAST_TIME_MS, TIME_PER_ROW_MS * batch.length), MOST_TIME_MS),
    pauseMs: PAUSE_MS,
    signal,
    onProgress: report,
    // Who stops the run keeps what came until then.
    onAnswers: (answers, usage) => keep(refine(answers, usage)),
  });
  const trouble = describeFailures(asked, FAILURE);
  // An edited prompt is one question: the step fails with it, and the user keeps his text to ask again.
  if (editedPrompt !== undefined && trouble) throw new UserError(`${FAILURE} ${asked.failures[0]}`);
  const how =
    editedPrompt === undefined
      ? `소모: ${(asked.usage?.totalTokens ?? 0).toLocaleString()}`
      : '수정된 프롬프트';
  const { length } = asked.unanswered;
  const open = length > 0 && `응답이 없는 ${length}개는 1차 정제 결과를 유지합니다.`;
  const left = [trouble, open].filter(Boolean).join(' ');
  if (trouble && asked.answeredCount === 0) say('새 LLM 제안이 없어 이전 제안을 유지합니다.', left);
  else say(`${asked.answeredCount}개 LLM 제안 완료 (${how})`, left);

  return { ...refine(asked.answers, asked.usage), completed: asked.failures.length === 0 };
}

/** The suggestions are taken up by `applySuggestion`. */
const NOT_APPLIED = { llmApplied: false, llmRefinedLogicalName: '', llmRefinedPhysicalName: '' };
