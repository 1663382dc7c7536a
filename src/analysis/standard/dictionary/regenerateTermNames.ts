import type { TermCandidate, WordCandidate } from '@/analysis/standard/records';

/** Puts the names of terms together again from those of their words. One that was written by hand stays. */
export function regenerateTermNames(terms: TermCandidate[], words: WordCandidate[]): TermCandidate[] {
  const byKey = new Map(words.map((word) => [word.physicalWord.toUpperCase(), word]));
  const translate = (
    term: TermCandidate,
    field: 'logicalWordKr' | 'logicalWordEn',
    joiner: string,
  ): string => {
    const names = term.words.map((word) => byKey.get(word.toUpperCase())?.[field]);
    return names.some(Boolean) ? names.map((name, i) => name || term.words[i]).join(joiner) : '';
  };
  return terms.map((term) => {
    if (term.manuallyEdited) return term;
    return {
      ...term,
      logicalNameKr: translate(term, 'logicalWordKr', ' ') || term.logicalNameKr,
      logicalNameEn: translate(term, 'logicalWordEn', '') || term.logicalNameEn,
    };
  });
}
