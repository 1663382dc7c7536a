import type { LLMUsageInfo } from '@/analysis/asking/usage';
import type { RefinedName } from '@/core/state/daExtensionSlice';
import type { NameFitness } from './fitness';

/** A logical name of a model, as a refinement finds it. */
export interface NameRow {
  /** Tells the name apart from all others, also from those of a copy of its model. */
  id: string;
  modelKey: string;
  modelName: string;
  entityId: string;
  /** Missing where the name is the entity's own. */
  attrId?: string;
  entityName: string;
  name: string;
  physicalName: string;
  /** The user may judge otherwise than the rules. */
  validation: NameFitness;
  /** It was unfit when it was found: the next steps look for a better one. */
  isTarget: boolean;
}

/** What rules and dictionaries make of a name. */
export interface RuleResult {
  refinedName: string;
  /** Which rules changed the name, in words for the user. */
  reasons: string[];
  needsLLM: boolean;
}

/** Whose answer it is. One to a name that has changed since says nothing any more. */
type About = Pick<NameRow, 'id' | 'name' | 'physicalName'>;

export interface RuledName extends About {
  rule: RuleResult;
}

export interface SuggestedName extends About {
  refinedName: string;
  reason: string;
}

/** A final name that was typed by hand. */
export interface OwnName extends About {
  finalName: string;
}

/** What the steps give. */
export interface Refinement {
  step1: { rows: NameRow[]; isProjectScope: boolean };
  step2: { names: RuledName[] };
  step3: {
    names: SuggestedName[];
    /** The names that were chosen for the language model. */
    chosenIds: string[];
    /** Requests failed, or the run was stopped: the next one asks about the rest. */
    isCutShort: boolean;
    usageInfo?: LLMUsageInfo;
  };
  step4: { changed: RefinedName[]; ownNames: OwnName[] };
}
