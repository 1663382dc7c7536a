/*
 * Holds the default criteria of the four surveys and completes what is stored with a model from
 * them. The defaults also give StandardCriteria its shape, so a field added here becomes part of
 * the type and turns up for models saved without it. The settings form and the start of a survey
 * both read through readStandardCriteria, which lets them agree on what an incomplete config
 * means.
 */
import { completeFrom } from '@/core/support/nested';
import type { ModelConfig } from '@/model/records/model';

/**
 * The given patterns are spread last, so they add to the common ones or replace them. Attribute
 * names pass `{}` as logical patterns and keep lengths 2 to 50; entity names add `requireMeaning`
 * to the same set.
 */
const naming = (description: string, logical: object, physical: object) => ({
  enabled: true,
  description,
  rules: {
    logicalName: {
      enabled: true,
      description: '논리명 규칙',
      patterns: { required: true, minLength: 2, maxLength: 50, allowKorean: true, ...logical },
    },
    physicalName: {
      enabled: true,
      description: '물리명 규칙',
      patterns: { required: true, minLength: 2, maxLength: 30, format: 'UPPER_SNAKE_CASE', ...physical },
    },
  },
});

const standardNameCriteria = {
  useLLM: true,
  entityNameRules: naming(
    '엔터티/테이블명 명명 규칙',
    { requireMeaning: true },
    {
      prefixes: ['TB_', 'TBL_'],
      suffixes: [],
      standardAbbreviations: ['MST', 'DTL', 'HST', 'LOG', 'TMP', 'REL'],
    },
  ),
  attributeNameRules: naming(
    '속성/컬럼명 명명 규칙',
    {},
    {
      standardAbbreviations: ['ID', 'NO', 'NM', 'CD', 'DT', 'YN', 'AMT', 'QTY', 'CNT', 'SEQ', 'DESC', 'STAT'],
    },
  ),
  result: { minScore: 70, showAllEntities: false, highlightIssues: true },
};

/**
 * The logical name is the same in each example, so that they differ only in the style of the
 * physical name.
 */
const example = (name: string, physicalName: string, words: string[]) => ({
  name,
  logicalName: '고객번호',
  physicalName,
  words,
});

/**
 * Each group has its own `enabled`. Switching one off leaves its values in place, so they are
 * there again when it is switched on.
 */
const standardWordCriteria = {
  useLLM: true,
  systemPrompt: {
    enabled: true,
    description: 'LLM 시스템 프롬프트',
    content:
      '당신은 데이터 모델링 단어 사전 전문가입니다. 속성명과 컬럼명을 분석하여 단어 사전을 생성합니다. 반드시 JSON 형식으로만 응답하세요.',
  },
  responseFormat: {
    enabled: true,
    description: '응답 JSON 형식',
    fields: [
      { key: 'korean', label: '한글 단어', description: '분리된 한글 단어' },
      { key: 'abbreviation', label: '권장 약어', description: '물리명으로 사용된 것을 대문자로' },
      { key: 'english', label: '영문 풀네임', description: '영어는 소문자' },
      { key: 'attributes', label: '사용된 속성명', description: '이 단어가 사용된 속성명' },
    ],
  },
  analysisOptions: {
    enabled: true,
    description: '분석 옵션',
    maxAttributes: 100,
    /** Milliseconds. */
    timeout: 60_000,
    skipCache: false,
  },
  conversionExamples: {
    enabled: true,
    description: '프롬프트에 포함될 변환 예시',
    examples: [
      example('언더스코어 + 대문자 약어', 'CUST_NO', ['고객, CUST, customer', '번호, NO, number']),
      example('CamelCase 형식', 'CustNo', ['고객, CUST, customer', '번호, NO, number']),
      example('언더스코어 + 풀네임', 'customer_number', ['고객, CUSTOMER, customer', '번호, NUMBER, number']),
    ],
  },
  result: { showUnmappedWords: true, groupByFrequency: true },
};

/**
 * `selectedModels` needs its cast, as an empty list alone wouldn't tell the type that it holds
 * strings. It is meant for `selected`; the settings form empties it under `all`.
 */
const standardTermCriteria = {
  scope: { type: 'model', projectScope: 'all', selectedModels: [] as string[] },
  targets: { includeEntityNames: true, includeAttributeNames: true },
  result: {
    showUsageLocations: true,
    groupByLogicalName: true,
    sortBy: 'logicalName',
    sortDirection: 'asc',
  },
};

interface CommonDomain {
  name: string;
  dataType: string;
  /**
   * Missing for types that need no length, such as DATE; the table of domains then shows "-".
   */
  length?: number;
  precision?: number;
  description: string;
}

/**
 * A length or precision that isn't given is left out altogether instead of being set to undefined.
 * `NO` gets neither field, `NO10` only length 10, and `NO15_2` length 15 with precision 2. The
 * test is for undefined, so a 0 would be kept.
 */
const domain = (
  name: string,
  dataType: string,
  description: string,
  length?: number,
  precision?: number,
): CommonDomain => ({
  name,
  dataType,
  ...(length !== undefined && { length }),
  ...(precision !== undefined && { precision }),
  description,
});

/**
 * The abbreviations are typed as an open map, so a stored config may hold data types that aren't
 * listed here. Several types may share one: VARCHAR and VARCHAR2 both give `VC`, which is also how
 * the names of the common domains begin, as in `VC10`.
 */
const standardDomainCriteria = {
  useLLM: true,
  dataTypeAbbreviations: {
    enabled: true,
    description: '데이터타입 약어 매핑',
    mappings: {
      VARCHAR: 'VC',
      VARCHAR2: 'VC',
      CHAR: 'CH',
      NUMBER: 'NO',
      NUMERIC: 'NO',
      INTEGER: 'IN',
      INT: 'IN',
      BIGINT: 'BI',
      SMALLINT: 'SI',
      DECIMAL: 'DE',
      FLOAT: 'FL',
      DOUBLE: 'DB',
      DATE: 'DT',
      DATETIME: 'DTM',
      TIMESTAMP: 'TS',
      TIME: 'TM',
      BOOLEAN: 'BL',
      BOOL: 'BL',
      TEXT: 'TX',
      CLOB: 'CL',
      BLOB: 'BB',
    } as Record<string, string>,
  },
  domainNaming: {
    enabled: true,
    description: '도메인 명명 규칙',
    rules: {
      namePattern: {
        enabled: true,
        description: '도메인명 = 데이터타입약어 + 길이 + 정밀도',
        format: '{typeAbbr}{length}_{precision}_{scale}',
      },
      commonDomains: {
        enabled: true,
        description: '공통 도메인 정의',
        domains: [
          domain('VC10', 'VARCHAR', '짧은 코드성 문자열', 10),
          domain('VC20', 'VARCHAR', '코드성 문자열', 20),
          domain('VC50', 'VARCHAR', '이름/명칭', 50),
          domain('VC100', 'VARCHAR', '제목/설명', 100),
          domain('VC200', 'VARCHAR', '긴 설명', 200),
          domain('VC500', 'VARCHAR', '상세 설명', 500),
          domain('VC1000', 'VARCHAR', '비고/메모', 1000),
          domain('VC4000', 'VARCHAR', '최대 문자열', 4000),
          domain('NO', 'NUMBER', '숫자'),
          domain('NO10', 'NUMBER', '정수', 10),
          domain('NO15_2', 'NUMBER', '금액', 15, 2),
          domain('NO18_6', 'NUMBER', '단가/비율', 18, 6),
          domain('DT', 'DATE', '날짜'),
          domain('TS', 'TIMESTAMP', '타임스탬프'),
          domain('CH1', 'CHAR', 'Y/N 플래그', 1),
        ],
      },
    },
  },
  result: { showUndefinedDomains: true, suggestDomainMerge: true, minUsageForMerge: 3 },
};

/** What the surveys of names, words, terms and domains look for, by the setting that holds it. */
export const DEFAULT_CRITERIA = {
  standardNameCriteria,
  standardWordCriteria,
  standardTermCriteria,
  standardDomainCriteria,
};

/**
 * Taken from the values and not written out, so choices such as `type` or `sortBy` are plain
 * strings here, and the compiler won't notice a misspelt one.
 */
export type StandardCriteria = typeof DEFAULT_CRITERIA;

/** The criteria stored with a model; what they lack is taken from the defaults. */
export function readStandardCriteria(config: ModelConfig): StandardCriteria {
  // Picks only the four settings of the surveys, so that others in the config, such as
  // `candidateKeyCriteria`, don't get into the criteria and are not saved back with them. A
  // setting the model lacks comes through as undefined and is filled from the defaults.
  const stored = Object.keys(DEFAULT_CRITERIA).map((key) => [key, config[key]]);
  return completeFrom(DEFAULT_CRITERIA, Object.fromEntries(stored), ['mappings']);
}
