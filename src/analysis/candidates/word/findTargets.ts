import { splitterFor } from './checkTargets';
import type { TermSource, WordCandidate, WordTargetRow } from './records';
import { isComplete } from './splitTerms';

/**
 * The terms with pieces that no word explains yet, each name once. Those that were `asked` about come last: no words
 * were found for them.
 */
export function findTargets(
  rows: WordTargetRow[],
  source: TermSource,
  words: WordCandidate[],
  asked: string[] = [],
): WordTargetRow[] {
  const order = new Map(asked.map((name, index) => [name, index + 1]));
  const orderOf = ({ termName }: WordTargetRow) => order.get(termName) ?? 0;
  const split = splitterFor(
    source,
    words.filter(({ abbreviation }) => abbreviation),
  );
  // Also terms of a dictionary may be split like columns, where they have no Korean name.
  const abbreviations = new Set(words.map(({ abbreviation }) => abbreviation.toUpperCase()));
  const isOpen = (piece: string) => !abbreviations.has(piece.toUpperCase()) && !isComplete(split(piece));
  const seen = new Set<string>();
  const targets = rows.filter(({ termName, state, unmatchedWords }) => {
    const needsWords = state !== '완전' && unmatchedWords.some(isOpen);
    if (!needsWords || seen.has(termName)) return false;
    seen.add(termName);
    return true;
  });
  return targets.sort((a, b) => orderOf(a) - orderOf(b));
}
