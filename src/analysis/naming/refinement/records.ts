import type { LLMUsageInfo } from '@/analysis/asking/usage';
import type { Correctable } from '@/analysis/results/corrections';
import type { NameFitness } from './fitness';

/**
 * A logical name of a model, as a refinement finds it. Its `origin` tells it apart from all others, also from those
 * of a copy of its model, and is another one as soon as it is called otherwise.
 */
export interface NameRow extends Correctable, NameFitness {
  modelKey: string;
  modelName: string;
  entityId: string;
  /** Missing where the name is the entity's own. */
  attrId?: string;
  entityName: string;
  /** The physical name of its entity. Missing in rows of earlier versions. */
  tableName?: string;
  name: string;
  physicalName: string;
  /** It was unfit when it was found: the next steps look for a better one. */
  isTarget: boolean;
}

/** What rules and dictionaries make of a name. */
export interface RuledName {
  origin: string;
  refinedName: string;
  /** Which rules changed the name, in words for the user. */
  reasons: string[];
  needsLLM: boolean;
}

export interface SuggestedName {
  origin: string;
  refinedName: string;
  reason: string;
  /** What was asked, and which language model: nobody is asked that again. Empty where it is to be asked anew. */
  question?: string;
  model?: string;
}

/** A name with what the steps have made of it so far. */
export interface ProposedName extends NameRow {
  rule?: RuledName;
  suggestion?: SuggestedName;
  /** The best name that the steps have found: the one it has where they found none. */
  proposedName: string;
  method: 'llm' | 'rule' | 'none';
}

export interface DecidedName extends ProposedName {
  finalName: string;
  isChosen: boolean;
  /** When the user last named it, picked it, or took that back. */
  decidedAt?: string;
}

/** What the steps give. */
export interface Refinement {
  step1: {
    rows: NameRow[];
    isProjectScope: boolean;
    /** Names that the user has judged and this run left out. */
    aside?: NameRow[];
  };
  step2: { names: RuledName[] };
  step3: {
    names: SuggestedName[];
    /** What was suggested for names that this run left out. */
    aside?: SuggestedName[];
    /** Names that the user doesn't want to ask about. */
    leftOut: string[];
    usageInfo?: LLMUsageInfo;
    /** False when requests failed: the next run asks about the rest. */
    completed?: boolean;
  };
  step4: { rows: DecidedName[] };
}
