import type { ModelConfig } from './model';

/** Defaults of the settings that no screen writes, for models that bring none of their own. */
export const defaultModelConfig = {
  entitySummary: {
    summaryType: 'merge',
    includeCommonAttributes: true,
    includeUniqueAttributes: true,
    maxAttributeCount: 20,
    entityPrefix: '[SM]',
    appendDataType: true,
    groupedUseLogicalName: true,
  },
  termCandidateRules: {
    rules: [
      {
        id: 'trim_whitespace',
        name: '좌우 공백 제거',
        description: '논리명 및 물리명의 좌우 끝 공백만 제거 (중간 공백은 유지)',
        enabled: true,
        order: 1,
      },
      {
        id: 'remove_prefix',
        name: 'PREFIX 제거',
        description: '엔터티별로 자동 감지된 PREFIX를 논리명 및 물리명에서 제거',
        enabled: true,
        order: 2,
      },
      {
        id: 'detect_missing_logical',
        name: '논리명 누락 감지',
        description:
          '논리명이 한글이 아니면서 물리명과 동일한 경우, 논리명이 누락된 것으로 처리 (물리명으로 대체된 것으로 추정)',
        enabled: true,
        order: 3,
      },
      {
        id: 'unify_logical_by_physical',
        name: '물리명 기준 논리명 통일',
        description: '동일 물리명에 여러 논리명이 있을 경우 가장 많이 사용된 논리명으로 통일',
        enabled: true,
        order: 4,
      },
    ],
  },
};

type EntitySummarySettings = typeof defaultModelConfig.entitySummary;
type TermCandidateRule = (typeof defaultModelConfig.termCandidateRules.rules)[number];

/** How entities are summed up: a flag may be off, while an empty text or a zero counts as missing. */
export function entitySummaryOf({ entitySummary }: ModelConfig): EntitySummarySettings {
  const given = Object.entries(entitySummary ?? {}).filter(([, value]) => value || value === false);
  return { ...defaultModelConfig.entitySummary, ...Object.fromEntries(given) };
}

/** The rules that a survey of terms applies, in their order. */
export function termRulesOf({ termCandidateRules }: ModelConfig): TermCandidateRule[] {
  const { rules } = (termCandidateRules ?? {}) as Partial<typeof defaultModelConfig.termCandidateRules>;
  return (Array.isArray(rules) ? rules : defaultModelConfig.termCandidateRules.rules)
    .filter((rule) => rule?.enabled)
    .sort((a, b) => a.order - b.order);
}
