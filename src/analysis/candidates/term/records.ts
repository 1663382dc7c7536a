import type { LLMUsageInfo } from '@/analysis/asking/usage';
import type { Correctable } from '@/analysis/results/corrections';

/** One attribute on its way to a term: each step adds its names and its judgement. */
export interface TermCandidateRow extends Correctable {
  /** "attr-1", "attr-2" … over all models of a run. */
  id: string;
  modelName: string;
  entityLogicalName: string;
  entityPhysicalName: string;
  attrLogicalName: string;
  attrPhysicalName: string;
  termLogicalName: string;
  termPhysicalName: string;
  /** The whole logical name, with what stands in parentheses. */
  termDescription: string;
  /** The prefix of the entity's physical names, "일반" without one, "기타" for names without letters. */
  classification: string;
  meetsTermCriteria: boolean;
  unmetReason: string | null;
  /** The names say too little for a question to the language model, or another column of that name says enough. */
  llmExcluded: boolean;
  /** The prefix that a rule of the next step may take off. */
  removedPrefix: string | null;
  manuallyModified?: boolean;
  originalMeetsTermCriteria?: boolean;
}

interface RefinementHistoryEntry {
  ruleId: string;
  reason: string;
}

export interface RuledRow extends TermCandidateRow {
  refinedLogicalName: string;
  refinedPhysicalName: string;
  refinementHistory: RefinementHistoryEntry[];
  wasRefined: boolean;
  /** The draft missed the criteria: only then do rules touch it. */
  isRefinementTarget: boolean;
  meetsRefinedCriteria: boolean;
  manuallyModifiedCriteria?: boolean;
  originalMeetsRefinedCriteria?: boolean;
}

export interface LlmSuggestion {
  logicalName: string;
  physicalName: string;
  /** From 0 to 1, as the language model sees it. */
  confidence: number;
  reasoning: string;
}

export interface SuggestedRow extends RuledRow {
  llmRefinedLogicalName: string;
  llmRefinedPhysicalName: string;
  llmSuggestion: LlmSuggestion | null;
  llmApplied: boolean;
}

export interface DecidedRow extends RuledRow {
  finalLogicalName: string;
  finalPhysicalName: string;
  meetsFinalCriteria: boolean;
  originalMeetsFinalCriteria?: boolean;
  isSelected: boolean;
}

export interface TermUsageLocation {
  modelName: string;
  entityLogicalName: string;
  entityPhysicalName: string;
  attrLogicalName: string;
  attrPhysicalName: string;
}

/** A term with every place that uses it. */
export interface TermCandidateEntry {
  id: string;
  logicalName: string;
  physicalName: string;
  classification: string;
  usageLocations: TermUsageLocation[];
  usageCount: number;
  /** As "[판매] [고객].고객번호; [판매] [주문].고객번호". */
  usageLocationString: string;
}

export interface TermRows<Row> {
  attributeRows: Row[];
  /** Rows of attributes that the last run didn't find, with corrections or suggestions. */
  aside?: Row[];
}

/** What the steps give. Whatever can be counted from the rows is not kept beside them. */
export interface TermSurvey {
  step1: TermRows<TermCandidateRow> & {
    /** Set when the models of a project were read. */
    projectName?: string;
    modelCount: number;
    entityCount: number;
  };
  step2: TermRows<RuledRow> & {
    projectName?: string;
    appliedRuleCount: number;
  };
  step3: TermRows<SuggestedRow> & {
    llmModel: string;
    usageInfo?: LLMUsageInfo;
    /** False when not all was answered: the next run asks only for the rest. */
    completed?: boolean;
  };
  step4: TermRows<DecidedRow>;
  step5: { dictionary: TermCandidateEntry[] };
}
