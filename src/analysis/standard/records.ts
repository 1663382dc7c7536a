import type { LLMUsageInfo } from '@/analysis/asking/usage';
import type {
  DictionaryItem,
  DictionaryList,
  DomainDictionaryItem,
  TermDictionaryItem,
  WordDictionaryItem,
} from '@/model/dictionary/standardDictionary';
import type { SizedType } from './names/domainName';

/** Where the results are kept, and with them the dictionary that they make. */
export const STANDARD_RECORDS = { records: 'standardAnalysisWorkflow', keptFor: 'project' } as const;

export type PhysicalSeparator = 'snake_case' | 'camelCase' | 'PascalCase' | 'Hungarian';
export type LogicalSeparator = 'space' | 'none';

/** Fragments of names that are no words. */
export interface WordExclusionRule {
  type: 'prefix' | 'postfix' | 'pattern';
  /** Fragments joined by ", ", or a regular expression. */
  pattern: string;
  enabled: boolean;
  description: string;
  examples?: string[];
  fromLLM?: boolean;
  confidence?: string;
}

/** How names of one kind are written. */
interface NamingSide<Separator> {
  /** Never empty; the first one leads. */
  separators: Separator[];
  wordExclusionRules: WordExclusionRule[];
}

export interface NamingConfig {
  physical: NamingSide<PhysicalSeparator>;
  /** Enabled when logical names follow the physical ones word by word. */
  logical: NamingSide<LogicalSeparator> & { enabled: boolean };
  /** Most columns of a table begin with a prefix of its own, which is no part of the term. */
  physicalHasPrefix: boolean;
}

export interface AnalysisCriteria extends NamingConfig {
  useExistingTermDict: boolean;
  useExistingWordDict: boolean;
  useExistingDomainDict: boolean;
  filterOnlyEmptyOrSameLogicalName: boolean;
}

/** A model to be analysed. It is found again by its identity, whatever is on show. */
export interface AnalysisTargetModel {
  key: string;
  name: string;
}

export interface CriteriaStep {
  scope: 'model' | 'project';
  /** Empty until the user has confirmed what is analysed. */
  selectedModels: AnalysisTargetModel[];
  /** The keys of models that were open then and not chosen. */
  leftOut?: string[];
  analysisCriteria: AnalysisCriteria;
  /** What was set since, and is not confirmed yet. */
  draft?: AnalysisCriteria;
  /** Names of words from analyses of models that were chosen before: nobody pays for them twice. */
  knownWords?: [word: string, name: WordName][];
}

/** One attribute to be analysed. */
export interface AnalysisTarget extends SizedType {
  modelName: string;
  entityLogicalName: string;
  entityPhysicalName: string;
  /** Empty when it only repeats the physical name. */
  logicalName: string;
  physicalName: string;
  /** The physical name without the prefix of its table. */
  termPhysicalName: string;
  /** The words of the physical name. */
  extractedWords: string[];
}

export interface WordName {
  kr: string;
  en: string;
}

type Status = 'completed' | 'pending';

export interface AttributeAnalysisResult extends AnalysisTarget {
  /** Its place among the attributes, from 1 on. */
  index: number;
  /** Put together from the names of the words; empty as long as none of them has one. */
  reconstructedLogicalNameKr: string;
  reconstructedLogicalNameEn: string;
  /** What the refinement rules make of the names, where they change something. */
  refinedLogicalName?: string;
  refinedPhysicalName?: string;
  matchedBy: 'term_dict' | 'word_combo' | 'no_words';
  /** Complete when every word has a name. */
  status: Status;
}

export interface WordSource {
  physicalName: string;
  logicalName: string;
}

export type WordCandidate = WordDictionaryItem & { id: string; status?: Status; sources?: WordSource[] };
export type TermCandidate = TermDictionaryItem & { id: string; status?: Status };
export type DomainCandidate = DomainDictionaryItem & { id: string; status?: Status };

/** What can be told of attributes once their words have names. */
export interface Description {
  attributeResults: AttributeAnalysisResult[];
  wordCandidates: WordCandidate[];
  termCandidates: TermCandidate[];
  domainCandidates: DomainCandidate[];
}

export interface RefinementRule {
  id: string;
  name: string;
  description: string;
  type:
    | 'copy_field'
    | 'regex_replace'
    | 'pascalcase_split'
    | 'prefix_remove'
    | 'suffix_remove'
    | 'case_convert';
  /** A regular expression, a fragment, or the way of writing, depending on the type. */
  pattern?: string;
  replacement?: string;
  flags?: string;
  target: 'logicalName' | 'physicalName';
  example?: { before: string; after: string };
  /** Offered as chosen from the start. */
  autoSelected?: boolean;
}

export interface SampleStep extends Description {
  suggestedRefinements: RefinementRule[];
  usageInfo?: LLMUsageInfo;
}

/** One pass of the full run. */
export interface ExecutionRecord {
  timestamp: string;
  /** The numbers of the attributes it took, as "101~200". */
  attributeRange: string;
  llmRequestCount: number;
  llmResponseCount: number;
  wordCandidateCount: number;
  termCandidateCount: number;
  domainCandidateCount: number;
}

export interface FullRunResult extends Description {
  /** False while attributes or words are left. */
  completed: boolean;
  totalAttributes: number;
  /** How many attributes are analysed, counted from the first one. */
  analyzedAttributeCount: number;
  /** What the language model said, by the word in capitals. All else follows from it. */
  wordLogicalMapEntries: [word: string, name: WordName][];
  executionHistory: ExecutionRecord[];
  /** What all passes have cost. */
  usageInfo?: LLMUsageInfo;
  analysisCriteria: NamingConfig;
}

/** The rows of one list, as corrected by the user. */
export interface DictionaryStep<List extends DictionaryList = DictionaryList> {
  rows: CandidateOf<List>[];
  /** The time of the full run that the rows are taken from. */
  takenFrom?: string;
}

/** A row of steps 4 to 6. */
export type CandidateOf<List extends DictionaryList = DictionaryList> = DictionaryItem<List> & {
  id: string;
  status?: Status;
};

/** What the steps of a standard analysis give. */
export type StandardAnalysis = {
  step1: CriteriaStep;
  step2: SampleStep;
  step3: FullRunResult;
  step4: DictionaryStep<'wordDictionary'>;
  step5: DictionaryStep<'termDictionary'>;
  step6: DictionaryStep<'domainDictionary'>;
};
