import { splitterFor } from './checkTargets';
import type { TermSource, WordCandidate, WordTargetRow } from './records';
import { isComplete } from './splitTerms';

/** The terms with pieces that no word explains yet, each name once. */
export function findTargets(
  rows: WordTargetRow[],
  source: TermSource,
  words: WordCandidate[],
): WordTargetRow[] {
  const split = splitterFor(
    source,
    words.filter(({ abbreviation }) => abbreviation),
  );
  const seen = new Set<string>();
  return rows.filter(({ termName, state, unmatchedWords }) => {
    const needsWords = state !== '완전' && unmatchedWords.some((piece) => !isComplete(split(piece)));
    if (!needsWords || seen.has(termName)) return false;
    seen.add(termName);
    return true;
  });
}
