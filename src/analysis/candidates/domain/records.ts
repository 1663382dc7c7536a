import type { LLMUsageInfo } from '@/analysis/asking/usage';

/** What the question is made of; "custom" is one in the user's own words. */
export type DomainSource = 'termResult' | 'model' | 'project' | 'custom';

/** A kind of data: the word that terms of this kind end with, and the data type that goes with it. */
export interface DomainCandidateEntry {
  id: string;
  classifierWord: string;
  abbreviation: string;
  dataType: string;
  length: string;
  precision: string;
  /** Separated by " / ". */
  usedTerms: string;
}

export interface DomainSurveyResult {
  domains: DomainCandidateEntry[];
  source: DomainSource;
  /** Of this run, and of those before it when the user went on asking in his own words. */
  usageInfo?: LLMUsageInfo;
}
