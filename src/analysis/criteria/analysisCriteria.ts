/*
 * Gathers the default criteria of the analyses and reads those of a model against them. Three sets
 * are defined here and two are imported; `DEFAULT_ANALYSIS_CRITERIA` joins them under the names
 * that the model's settings use. `readCriteria` takes one such name, looks it up in both the
 * defaults and the settings, and lets `completeFrom` put the two together. The forms address these
 * values by dotted paths, which the compiler doesn't check, so a renamed field must be changed
 * there by hand.
 */
import { completeFrom } from '@/core/support/nested';
import type { ModelConfig } from '@/model/records/model';
import { defaultEntityClassificationCriteria } from './classificationCriteria';
import { defaultCoreEntityCriteria } from './coreEntityCriteria';

/**
 * Two scales meet here: `weight` is a fraction from 0 to 1, `threshold` a percentage from 0 to
 * 100. `minConfidence` names one of the levels under `confidence`. The suffixes are split at
 * single spaces, so a doubled space would add an empty suffix. The name `rules` matters as well:
 * `readCriteria` passes it to `completeFrom`, so renaming such a group changes how stored settings
 * are completed.
 */
export const defaultRelationshipCriteria = {
  fkPatterns: {
    enabled: true,
    weight: 0.4,
    patterns: {
      suffixes: 'ID Id id _ID _id 코드 CODE Code _CODE _code 번호 NO No _NO _no'.split(' '),
      prefixes: ['FK_', 'fk_', 'REF_', 'ref_'],
      useEntityNameMatch: true,
    },
  },
  confidence: {
    high: { threshold: 80, description: '높음: PK와 정확히 일치하거나 엔터티명+접미어 패턴' },
    medium: { threshold: 50, description: '보통: 유사한 명칭 패턴' },
    low: { threshold: 30, description: '낮음: 일부 패턴만 일치' },
  },
  relationType: {
    identifying: {
      enabled: true,
      description: '식별 관계로 추정되는 조건',
      rules: { fkInChildPk: true, requiredAttribute: true },
    },
    defaultToNonIdentifying: true,
  },
  exclusions: {
    enabled: true,
    rules: {
      selfRelation: true,
      existingRelation: true,
      historyTables: { enabled: true, patterns: ['이력', '로그', 'HIST', 'LOG', 'History', 'Log'] },
    },
  },
  result: { maxSuggestions: 30, minConfidence: 'low', sortBy: 'confidence' },
};

/**
 * `{entityName}` stands in plain quotes, so it is stored as written and not filled in here.
 * `llmModel` and `defaultDataType` must be keys of the choices in the form, and both key counts, 3
 * and 2, lie within its range of 1 to 10.
 */
export const defaultCandidateKeyCriteria = {
  useLLM: true,
  llmModel: 'deepseek-chat',
  analysis: {
    naturalKeyPatterns: {
      enabled: true,
      patterns: ['코드', '번호', 'CODE', 'NO', 'ID', 'KEY', 'NUM'],
      description: '자연키로 간주할 수 있는 속성 패턴',
    },
    maxCompositeKeyColumns: 3,
    surrogateKeyRecommendation: { enabled: true, compositeKeyThreshold: 2, businessLogicDependency: true },
  },
  surrogateKey: {
    namingPattern: '{entityName}_SEQ',
    defaultDataType: 'BIGINT',
    autoIncrement: true,
    descriptionTemplate: '{entityName} 대체키 (시퀀스)',
  },
  result: { showAllEntities: false, sortBy: 'entityName' },
};

/**
 * `similarNameMatch.threshold` is a fraction, unlike the percentages of the relationship criteria.
 * `summaryType.default` has to be one of the `options` beside it, and `maxAttributes` has to lie
 * within the form's range of 10 to 100.
 */
export const defaultSummaryCriteria = {
  useLLM: true,
  llmModel: 'deepseek-chat',
  summaryType: { default: 'merge', options: ['merge', 'abstract', 'representative'] },
  attributeAnalysis: {
    commonAttributeDetection: {
      enabled: true,
      exactNameMatch: true,
      similarNameMatch: { enabled: true, threshold: 0.8 },
    },
    includeUniqueAttributes: true,
    preserveRequiredAttributes: true,
    pkHandling: 'merge',
  },
  summaryEntity: {
    entityPrefix: '[SM]',
    namingPattern: '{firstEntity}_요약',
    maxAttributes: 30,
    pkGeneration: 'new',
  },
  result: {
    showAttributeMapping: true,
    includeSourceInfo: true,
    appendDataType: true,
    groupedUseLogicalName: true,
  },
};

/** What the analyses of a model go by, under the names it has in the model's settings. */
export const DEFAULT_ANALYSIS_CRITERIA = {
  analysisRuleset: defaultCoreEntityCriteria,
  relationshipCriteria: defaultRelationshipCriteria,
  entityClassificationCriteria: defaultEntityClassificationCriteria,
  candidateKeyCriteria: defaultCandidateKeyCriteria,
  summaryCriteria: defaultSummaryCriteria,
};

/**
 * Derived from the defaults, so a field added there is part of the type at once. Choices such as
 * `minConfidence` are plain strings in it, not unions, and the compiler won't catch a misspelt
 * one.
 */
export type AnalysisCriteria = typeof DEFAULT_ANALYSIS_CRITERIA;

/** The criteria of a model. Groups that an older file lacks are those of the default; rules are never mixed. */
export const readCriteria = <Key extends keyof AnalysisCriteria>(
  modelConfig: ModelConfig,
  key: Key,
): AnalysisCriteria[Key] => completeFrom(DEFAULT_ANALYSIS_CRITERIA[key], modelConfig[key], ['rules']);
