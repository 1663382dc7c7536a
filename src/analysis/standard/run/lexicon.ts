import { entriesByWord } from '@/analysis/standard/dictionary/currentRows';
import type { AnalysisCriteria, AnalysisTarget, RefinementRule, WordName } from '@/analysis/standard/records';
import {
  isRegistered,
  type StandardDictionary,
  type TermDictionaryItem,
  type WordDictionaryItem,
} from '@/model/dictionary/standardDictionary';

/** What is known of words and terms, and how the user wants it to be used. */
export interface Knowledge {
  /** By the word in capitals. */
  names: ReadonlyMap<string, WordName>;
  dictionary: StandardDictionary;
  /** The words of the dictionary, by the word in capitals, where the user has corrected some since he registered them. */
  correctedWords?: ReadonlyMap<string, WordDictionaryItem>;
  criteria: AnalysisCriteria;
  rules: RefinementRule[];
}

export const hasName = (name: WordName | undefined): boolean => !!(name?.kr || name?.en);

/** Finds names: in the standard, as far as it is to be used, and then in what the language model has said. */
export function createLexicon({ names, dictionary, correctedWords, criteria }: Knowledge) {
  const terms = new Map<string, TermDictionaryItem>();
  const words = new Map<string, WordName>();
  for (const term of criteria.useExistingTermDict ? dictionary.termDictionary.filter(isRegistered) : []) {
    if (term.logicalNameKr || term.logicalNameEn) terms.set(term.physicalName.toUpperCase(), term);
  }
  const entries = correctedWords ?? entriesByWord(dictionary.wordDictionary);
  for (const [word, { logicalWordKr: kr, logicalWordEn: en }] of criteria.useExistingWordDict
    ? entries
    : []) {
    if (hasName({ kr, en })) words.set(word, { kr, en });
  }
  return {
    termOf: ({ termPhysicalName }: AnalysisTarget) => terms.get(termPhysicalName.toUpperCase()),
    nameOf: (key: string) => words.get(key) ?? names.get(key),
  };
}

export type Lexicon = ReturnType<typeof createLexicon>;
