import type { WordCandidateEntry, WordSurvey, WordTargetRow } from './records';

/** The words that can go into the dictionary: those of the list, or without one the pieces of the terms. */
export function wordCandidates({ step1, step2 }: Partial<WordSurvey>): WordCandidateEntry[] {
  if (!step2?.words.length) return wordsInTerms(step1?.analysisResults ?? []);
  return step2.words
    .map(({ korean, abbreviation, english, attributes }, index) => ({
      id: `word-${index}`,
      logicalWord: korean,
      physicalWord: abbreviation,
      englishWord: english,
      attributes,
    }))
    .filter(({ logicalWord, physicalWord }) => logicalWord.trim() || physicalWord.trim());
}

function wordsInTerms(rows: WordTargetRow[]): WordCandidateEntry[] {
  const found = new Map<string, WordCandidateEntry & { terms: Set<string> }>();
  for (const { termName, decomposition } of rows) {
    for (const { word, abbreviation, originalWord = '' } of decomposition) {
      // A piece of a Korean name that no word explains has no abbreviation to offer.
      if (!abbreviation) continue;
      const entry = found.get(abbreviation) ?? {
        id: `word-${found.size}`,
        logicalWord: word,
        physicalWord: abbreviation,
        englishWord: originalWord,
        attributes: '',
        terms: new Set<string>(),
      };
      found.set(abbreviation, entry);
      entry.terms.add(termName);
    }
  }
  return [...found.values()].map(({ terms, ...entry }) => ({ ...entry, attributes: [...terms].join(', ') }));
}
