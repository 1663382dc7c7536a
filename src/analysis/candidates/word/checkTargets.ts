import { columnNameOf, hasHangul } from '@/analysis/candidates/term/termNames';
import type { TargetTerm, TermSource, WordTargetRow } from './records';
import { isComplete, type KnownWord, logicalSplitter, physicalSplitter } from './splitTerms';

/** Terms of a dictionary are split by their Korean names, attributes by the names of their columns if they have any. */
export const isLogical = (source: TermSource, { termPhysical }: TargetTerm): boolean =>
  source === 'dictionary' || source === 'termDictionary' || !columnNameOf(termPhysical);

/** Finds out which terms are made of known words alone. */
export function checkTargets(terms: TargetTerm[], source: TermSource, words: KnownWord[]): WordTargetRow[] {
  const splitName = logicalSplitter(words);
  const splitColumn = physicalSplitter(words);
  return terms.map((term, index) => {
    // A term that nobody has named in Korean is no more than its column.
    const hasName = isLogical(source, term) && hasHangul(term.termName);
    const parts = hasName ? splitName(term.termName) : splitColumn(term.termPhysical);
    const unmatched = parts.filter(({ matched }) => !matched);
    const isPartial = unmatched.length > 0 && unmatched.length < parts.length;
    return {
      ...term,
      id: `term_${index}`,
      decomposition: parts,
      decompositionString: parts.map(({ word, matched }) => (matched ? word : `[${word}]`)).join(' + '),
      physicalDecomposition: parts.map(({ abbreviation }) => abbreviation || 'XX').join('_'),
      state: isComplete(parts) ? '완전' : isPartial ? '부분' : '미분해',
      unmatchedWords: unmatched.map(({ word }) => word),
    };
  });
}
