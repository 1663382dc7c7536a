import type { LLMUsageInfo } from '@/analysis/asking/usage';
import type { LeftOutModel } from '@/core/state/daExtensionSlice';

/** Where the terms of a survey come from. */
export type TermSource = 'dictionary' | 'termDictionary' | 'model' | 'project';

/** What the user wants to survey. */
export interface TargetChoice {
  source: TermSource;
  /** Identities of the chosen models of the project. */
  selectedModels: string[];
  /** Those that the user took out: any other one counts as chosen. */
  leftOut?: LeftOutModel[];
  /** What earlier versions noted instead: the models that could be chosen then. */
  offered?: string[];
}

export interface TargetTerm {
  termName: string;
  termPhysical: string;
  /** Where it was found, in words for the user. */
  source: string;
  /** The models that use it, by identity or by name, where these may be others than the one on show. */
  users?: string[];
}

/** A piece of a term: a known word, or what stands between known words. */
export interface TermPart {
  /** The Korean word; the piece as written when it is unknown. */
  word: string;
  /** Empty for an unknown piece of a Korean name. */
  abbreviation: string;
  matched: boolean;
  /** The piece as written in a physical name. */
  originalWord?: string;
}

export interface WordTargetRow extends TargetTerm {
  id: string;
  decomposition: TermPart[];
  /** As "고객 + [명칭]". */
  decompositionString: string;
  /** As "CUST_XX". */
  physicalDecomposition: string;
  state: '완전' | '부분' | '미분해';
  unmatchedWords: string[];
}

export interface WordCandidate {
  id: string;
  korean: string;
  abbreviation: string;
  english: string;
  /** The attributes that use the word, joined with ", ". */
  attributes: string;
}

export interface WordCandidateEntry {
  id: string;
  logicalWord: string;
  physicalWord: string;
  englishWord: string;
  attributes: string;
  /** False for a piece of a name that no word explains: it has only itself for a name. */
  matched?: boolean;
}

export interface WordSurvey {
  step1: {
    /** Without rows only the choice for the next run is known. */
    choice?: TargetChoice;
    analysisSource?: TermSource;
    analysisResults: WordTargetRow[];
    /** How many words the terms were compared with. */
    existingWordCount: number;
  };
  step2: {
    words: WordCandidate[];
    /** The words that the user took out or corrected, as `wordKeyOf` names them: no extraction brings them back. */
    refused?: string[];
    /** The names of the terms that were asked about, the latest last. */
    asked?: string[];
    usageInfo?: LLMUsageInfo;
  };
  step3: {
    /** Empty until it is built. */
    dictionary: WordCandidateEntry[];
    /** The words that the user left out, by all names that `leftNamesOf` gives them. */
    left?: string[];
  };
}
