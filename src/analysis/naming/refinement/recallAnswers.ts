import type { LlmSettings } from '@/core/state/daExtensionSlice';
import { groupBy } from '@/model/records/groupBy';
import { isByHand, isChanged } from './proposeNames';
import type { DecidedName, ProposedName, SuggestedName } from './records';

/**
 * What is asked about a name. A column that says by its own name what it holds goes without its table: it is one
 * question for all tables, and gets one name.
 */
export function questionOf({ name, physicalName, attrId, entityName }: ProposedName): Record<string, string> {
  const goesByTable = attrId !== undefined && !(physicalName || name).includes('_');
  return { physicalName, originalName: name, ...(goesByTable && { entityName }) };
}

export const subjectOf = (row: ProposedName): string => JSON.stringify(questionOf(row));

/** `answers` as they stand, but what is asked about `rows` is open again. */
export function askAnew(answers: SuggestedName[], rows: ProposedName[]): SuggestedName[] {
  const origins = new Set(rows.map(({ origin }) => origin));
  const questions = new Set<string | undefined>(rows.map(subjectOf));
  return answers.map((answer) =>
    origins.has(answer.origin) || questions.has(answer.question) ? { ...answer, question: '' } : answer,
  );
}

/**
 * The answers to what is asked about `rows`, as far as nobody has to be asked again. After a run that was cut short only
 * the rest is open, whichever language model has answered so far.
 */
export function recallAnswers(
  rows: ProposedName[],
  answers: SuggestedName[],
  { model, skipCache }: LlmSettings,
  isCutShort: boolean,
): Map<ProposedName, SuggestedName> {
  // Earlier versions didn't note what they asked: theirs count for the names that they were given to.
  const answerTo = new Map(answers.map((answer) => [answer.question ?? answer.origin, answer]));
  const known = new Map(
    rows.flatMap((row): [ProposedName, SuggestedName][] => {
      const answer = answerTo.get(subjectOf(row)) ?? answerTo.get(row.origin);
      return answer ? [[row, answer]] : [];
    }),
  );
  if (isCutShort && known.size < rows.length) return known;
  return new Map([...known].filter(([, answer]) => answer.model === model && !skipCache));
}

/**
 * The rows for which the language model has suggested what another name of their table or model would be, too: asked about
 * one after the other, they can't be told apart. Who has refused one of them has told already.
 */
export function clashingNames(rows: DecidedName[]): DecidedName[] {
  const standing = rows.filter((row) => row.isChosen || !isChanged(row));
  const alike = groupBy(standing, ({ modelKey, entityId, attrId, finalName }) =>
    JSON.stringify([modelKey, attrId && entityId, finalName]),
  );
  return [...alike.values()]
    .filter((same) => same.length > 1 && new Set(same.map(subjectOf)).size > 1)
    .flatMap((same) => same.filter((row) => row.suggestion && !isByHand(row)));
}
