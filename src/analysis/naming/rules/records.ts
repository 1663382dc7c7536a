import type { LLMUsageInfo } from '@/analysis/asking/usage';

/** What names a rule can be for, as it is called on the screen. */
export const CATEGORIES = {
  entityLogicalName: '엔터티 논리명',
  entityPhysicalName: '엔터티 물리명',
  attributeLogicalName: '속성 논리명',
  attributePhysicalName: '속성 물리명',
};

export type NameCategory = keyof typeof CATEGORIES;

export const categories = Object.keys(CATEGORIES) as NameCategory[];

export const byCategory = <Value>(valueFor: (category: NameCategory) => Value) =>
  Object.fromEntries(categories.map((category) => [category, valueFor(category)])) as Record<
    NameCategory,
    Value
  >;

export interface NamingRule {
  /** The rule in words. */
  pattern: string;
  /** A regular expression that fits the names which follow the rule. */
  regex?: string;
  example?: string;
  /** "높음", "중간" or "낮음". */
  confidence?: string;
}

/** Naming rules by what they are for. */
export type NamingRules = Partial<Record<NameCategory, NamingRule[]>>;

/** A name as it stands in a model. */
export interface NameInModel {
  name: string;
  /** The entity that bears the name, or has the attribute that does. */
  entityId: string;
  /** The name of that entity, where the name is an attribute's. */
  entityName?: string;
  modelName: string;
  type: NameCategory;
}

export interface NameValidationRow extends NameInModel {
  /** Tells the rows apart. */
  id: number;
  matched: boolean;
  matchedRule?: Pick<NamingRule, 'pattern' | 'regex'>;
}

export interface MatchCount {
  total: number;
  matched: number;
  unmatched: number;
  /** In per cent, whole. */
  matchRate: number;
}

/** A rule of the dictionary. */
export interface NamingRuleEntry {
  id: string;
  modelName: string;
  category: NameCategory;
  categoryLabel: string;
  pattern: string;
  regex: string;
  examples: string[];
  confidence: string;
  /** Whether it is registered and written to files. */
  isActive: boolean;
}

/** What the steps of the survey give. */
export interface NamingRuleSurvey {
  step1: { namingRules: NamingRules; summary?: string; usageInfo?: LLMUsageInfo };
  step2: {
    verificationResult: Record<NameCategory, NameValidationRow[]>;
    statistics: Record<NameCategory, MatchCount>;
    summary: { totalItems: number; matchedItems: number; unmatchedItems: number };
    /** What the names were checked against, to be compared. */
    rulesMark?: string;
  };
  step3: {
    /** The rules as the user has them before him, registered or not. */
    entries: NamingRuleEntry[];
    /** Found rules that he has had before him: what he has thrown out or rewritten doesn't come back. */
    offered: string[];
    /** What is registered. */
    dictionary?: NamingRuleEntry[];
    summary?: { totalRules: number; byCategory: Record<NameCategory, number> };
    registeredAt?: string;
  };
}

export const countRules = (rules: NamingRules = {}): number =>
  categories.reduce((count, category) => count + (rules[category]?.length ?? 0), 0);
