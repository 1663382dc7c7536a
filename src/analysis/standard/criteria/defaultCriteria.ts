/*
 * Criteria to start from; fillRules in deriveNamingCriteria also takes its prefix and postfix
 * lines, and their order, from here.
 */
import type { AnalysisCriteria, WordExclusionRule } from '@/analysis/standard/records';

/**
 * Both sides below share this one array, so changing it in place would change both.
 */
const NO_EXCLUSIONS: WordExclusionRule[] = [
  { type: 'prefix', pattern: '', enabled: true, description: '접두어 제외' },
  { type: 'postfix', pattern: '', enabled: true, description: '접미어 제외' },
];

export const DEFAULT_CRITERIA: AnalysisCriteria = {
  physical: { separators: ['snake_case'], wordExclusionRules: NO_EXCLUSIONS },
  logical: { enabled: false, separators: ['space'], wordExclusionRules: NO_EXCLUSIONS },
  physicalHasPrefix: false,
  useExistingTermDict: false,
  useExistingWordDict: false,
  useExistingDomainDict: false,
  filterOnlyEmptyOrSameLogicalName: false,
};
