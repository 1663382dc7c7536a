import { columnNameOf } from '@/analysis/candidates/term/termNames';
import { isLogical } from './checkTargets';
import type { TermSource, WordCandidate, WordTargetRow } from './records';
import { logicalSplitter, physicalSplitter } from './splitTerms';

/** No word explains what has neither, such as the blank between two others. */
const LETTER_OR_DIGIT = /[\p{L}\p{N}]/u;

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
  const usable = words.filter(({ abbreviation }) => abbreviation);
  const [splitName, splitColumn] = [logicalSplitter(usable), physicalSplitter(usable)];
  // Also terms of a dictionary may be split like columns, where they have no Korean name.
  const abbreviations = new Set(words.map(({ abbreviation }) => abbreviation.toUpperCase()));
  // An attribute without a column name is left to its namesake that has one.
  const named = new Set(rows.filter((row) => columnNameOf(row.termPhysical)).map(({ termName }) => termName));
  const seen = new Set<string>();
  const targets = rows.filter((row) => {
    const { termName, termPhysical, state, unmatchedWords } = row;
    const split = isLogical(source, row) ? splitName : splitColumn;
    const isOpen = (piece: string) =>
      !abbreviations.has(piece.toUpperCase()) &&
      split(piece).some(({ word, matched }) => !matched && LETTER_OR_DIGIT.test(word));
    const needsWords = state !== '완전' && unmatchedWords.some(isOpen);
    if (!needsWords || seen.has(termName)) return false;
    if (!columnNameOf(termPhysical) && named.has(termName)) return false;
    seen.add(termName);
    return true;
  });
  return targets.sort((a, b) => orderOf(a) - orderOf(b));
}
