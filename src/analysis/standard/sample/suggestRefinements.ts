/*
 * Suggests refinement rules for logical names by looking at a sample. With logical naming off, the
 * answer is a fixed chain that builds the logical name from the physical one. With it on, each
 * name is assigned to the first problem it fits, and the rules of each problem that occurs often
 * enough are returned in the order of the problem list. The order within a chain matters too: the
 * copy comes first, and the prefix must go before underscores become spaces, since its pattern
 * needs the underscore.
 */
import type { AnalysisTarget, NamingConfig, RefinementRule } from '@/analysis/standard/records';

/**
 * A problem found in a single name of the sample brings no suggestion.
 */
const LEAST_COUNT = 2;

const onLogicalName = (rule: Omit<RefinementRule, 'target'>): RefinementRule => ({
  ...rule,
  target: 'logicalName',
});

/** Rules that make a logical name of the physical one. */
const FROM_PHYSICAL: RefinementRule[] = [
  onLogicalName({
    id: 'physical_to_logical',
    name: '물리명으로 논리명 대체',
    description: '현재 논리명을 물리명으로 대체합니다',
    type: 'copy_field',
    example: { before: 'Date', after: 'PHYS_Date' },
    autoSelected: true,
  }),
  onLogicalName({
    id: 'remove_prefix_from_physical',
    name: 'Prefix 제거 (물리명)',
    description: '물리명에서 첫 번째 언더스코어 앞 Prefix 제거',
    type: 'regex_replace',
    pattern: '^[A-Z]+_',
    example: { before: 'PHYS_Date', after: 'Date' },
    autoSelected: true,
  }),
  onLogicalName({
    id: 'underscore_to_space_physical',
    name: '언더스코어를 공백으로 (물리명)',
    description: '물리명에서 언더스코어를 공백으로 변환',
    type: 'regex_replace',
    pattern: '_',
    replacement: ' ',
    example: { before: 'CHG_CD', after: 'CHG CD' },
    autoSelected: true,
  }),
  onLogicalName({
    id: 'pascalcase_to_space_physical',
    name: 'PascalCase 단어 분리 (물리명)',
    description: '대문자 앞에 공백 추가하여 단어 분리',
    type: 'pascalcase_split',
    example: { before: 'PhysDate', after: 'Phys Date' },
    autoSelected: true,
  }),
];

/** What is wrong with logical names, and the rules that mend it. The first that fits a name counts. */
const PROBLEMS: { isIn(name: string): boolean; rules: RefinementRule[] }[] = [
  {
    isIn: (name) => name === '',
    rules: [
      {
        id: 'copy_physical_to_logical',
        name: '물리명을 논리명으로 복사',
        description: '논리명이 없는 경우 물리명을 논리명으로 복사',
        type: 'copy_field' as const,
      },
      {
        id: 'remove_prefix',
        name: 'Prefix 제거',
        description: '논리명에서 첫 번째 언더스코어 앞 Prefix 제거',
        type: 'regex_replace' as const,
        pattern: '^[A-Z]+_',
      },
      {
        id: 'underscore_to_space',
        name: '언더스코어를 공백으로',
        description: '논리명에서 언더스코어를 공백으로 변환',
        type: 'regex_replace' as const,
        pattern: '_',
        replacement: ' ',
      },
      {
        id: 'pascalcase_to_space',
        name: 'PascalCase 단어 분리',
        description: '대문자 앞에 공백 추가하여 단어 분리 (연속 대문자는 하나로 유지, 최소 2자)',
        type: 'pascalcase_split' as const,
      },
    ].map(onLogicalName),
  },
  {
    // The underscore is not counted as special here, so a name such as A_B falls through to the
    // next problem. The rule's own pattern does match it, so A-B_C loses both the hyphen and the
    // underscore.
    isIn: (name) => /[^A-Za-z가-힣0-9\s_]/.test(name),
    rules: [
      onLogicalName({
        id: 'remove_special_characters',
        name: '특수문자 제거',
        description: '논리명에서 특수문자를 제거',
        type: 'regex_replace',
        pattern: '[^A-Za-z가-힣0-9\\s]',
      }),
    ],
  },
  {
    // Reached only by names without other special characters, as the entry before takes those
    // first.
    isIn: (name) => name.includes('_'),
    rules: [
      onLogicalName({
        id: 'remove_underscore',
        name: '언더스코어 제거',
        description: '논리명에서 언더스코어를 제거',
        type: 'regex_replace',
        pattern: '_',
      }),
    ],
  },
];

/** The rules for every problem that more than one name has. Where logical naming is off, those names aren't judged. */
export const suggestRefinements = (sample: AnalysisTarget[], { logical }: NamingConfig): RefinementRule[] => {
  // This is the same module-level array on each call, so callers must not change it.
  if (!logical.enabled) return FROM_PHYSICAL;
  // One entry per name: the very object from PROBLEMS, or undefined for a name that fits none.
  const problems = sample.map(({ logicalName }) => PROBLEMS.find(({ isIn }) => isIn(logicalName)));
  // Compares by identity, so names without a problem add to no count. Three empty names, one with
  // a hyphen and two with an underscore give the four rules of the first problem and the one of
  // the third.
  return PROBLEMS.filter(
    (problem) => problems.filter((found) => found === problem).length >= LEAST_COUNT,
  ).flatMap(({ rules }) => rules);
};
