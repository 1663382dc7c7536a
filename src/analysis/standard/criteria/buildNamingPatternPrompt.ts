/*
 * Builds the question that asks a language model how the names of a model are written. A sample of
 * names is taken with listNames, its pairs pass through withoutCopy, and the result stands as
 * indented JSON between fixed instructions. The answer format at the end is a contract:
 * deriveNamingCriteria looks its keys up by path, such as `physical.separators` or
 * `prefix.logical`, so renaming a key here means renaming it there too.
 */
import { distinctLogicalName } from '@/analysis/standard/names/distinctLogicalName';
import type { ModelRecord } from '@/model/records/model';
import { listNames, type NamePair } from './listNames';

/**
 * At most 20 entities with 5 attributes, so no more than 120 name pairs go into the question.
 * detectNaming samples again with larger limits for what is worked out without the language model,
 * so these numbers change only what the language model sees.
 */
const ENTITY_COUNT = 20;
const ATTRIBUTE_COUNT = 5;

/**
 * Rebuilds a pair from its two fields alone. An entity loses its attributes here, which is why the
 * caller sets them again after the spread.
 */
const withoutCopy = ({ logicalName, physicalName }: NamePair): NamePair => ({
  logicalName: distinctLogicalName(logicalName, physicalName),
  physicalName,
});

/** Asks how the names of a model are written. */
export function buildNamingPatternPrompt(model: ModelRecord): string {
  const names = listNames(model, ENTITY_COUNT, ATTRIBUTE_COUNT).map((entity) => ({
    ...withoutCopy(entity),
    attributes: entity.attributes.map(withoutCopy),
  }));
  // JSON.stringify escapes quotes and line breaks, so a name that holds either still reads as one
  // string in the data block.
  return `다음 엔터티와 속성의 명명규칙 패턴을 분석해주세요.

## 데이터:
${JSON.stringify(names, null, 2)}

## 분석 항목

### 1. 논리명 활성화 여부 판별
- "physical": 명명규칙이 물리명에만 적용됩니다. 논리명이 자유롭거나 비어 있거나 물리명과 같거나 단어 구조가 없습니다.
- "physical_logical": 논리명의 단어가 물리명의 단어와 순서대로 대응합니다. 예: 변경 코드 ↔ CHG_CD

### 2. 물리명 표기법 판별 (physicalSeparators)
| 값 | 특징 | 예 |
|---|---|---|
| "snake_case" | 단어 사이에 언더스코어 | CHG_CD, chg_cd |
| "camelCase" | 소문자로 시작하고 소문자 뒤에 대문자 | chgCd |
| "PascalCase" | 대문자로 시작하고 소문자 뒤에 대문자 | ChgCd |
| "Hungarian" | 타입 접두어 뒤에 대문자 | strChgCd, sChgCd |
- 섞여 있으면 발견한 표기법을 모두 적어주세요.
- 긴 헝가리안 접두어: str, int, bln, bool, dbl, lng, flt, obj, arr, fn, dt, num
- 짧은 헝가리안 접두어(대문자 앞의 소문자 한 글자): s, i, b, d, l, f, o, a, n

### 3. 논리명 구분자 판별 (logicalSeparators) - 논리명 활성화 시에만 해당
- "space": 단어를 띄어 씁니다. "none": 단어를 붙여 씁니다. 둘 다 있으면 둘 다 적어주세요.

### 4. Prefix/Postfix 패턴 감지
- 물리명: 속성명에 공통으로 나타나는 접두어("USR_", "ORD_")와 접미어("_CD", "_NM", "_DT", "_NO")
- 논리명: 공통 접두어("사용자 ", "주문 ")와 접미어("코드", "명", "일자", "번호")

### 5. 단어 제외 패턴 감지 (wordExclusionRules)
- 단어로 나눌 때 버려야 할 짧은 패턴을 언더스코어로 나뉜 부분마다 찾아주세요. 4번의 접두어, 접미어와는 다릅니다.
- 대문자 앞의 타입을 나타내는 소문자 한 글자: dDate, vName, nCount, VOC_vCheck → 패턴 "^[a-z](?=[A-Z])"
- 헝가리안 타입 접두어와 그 밖의 뜻이 없는 조각

## 응답 형식 (JSON)
{
  "namingRuleCase": "physical",
  "physical": {
    "separators": ["snake_case"],
    "wordExclusionRules": [
      { "type": "prefix", "pattern": "", "enabled": true, "description": "접두어 제외" },
      { "type": "postfix", "pattern": "", "enabled": true, "description": "접미어 제외" }
    ]
  },
  "logical": {
    "enabled": false,
    "separators": ["space"],
    "wordExclusionRules": [
      { "type": "prefix", "pattern": "", "enabled": true, "description": "접두어 제외" },
      { "type": "postfix", "pattern": "", "enabled": true, "description": "접미어 제외" }
    ]
  },
  "prefix": {
    "physical": { "hasPrefix": false, "patterns": [], "description": "" },
    "logical": { "hasPrefix": false, "patterns": [], "description": "" }
  },
  "postfix": {
    "physical": { "hasPostfix": true, "patterns": ["_CD", "_NM"], "description": "" },
    "logical": { "hasPostfix": false, "patterns": [], "description": "" }
  },
  "wordExclusionRules": [
    {
      "id": "exclusion_single_lowercase_prefix",
      "name": "단일 소문자 타입 접두사",
      "description": "데이터 타입을 나타내는 1글자 소문자 접두사",
      "pattern": "^[a-z](?=[A-Z])",
      "patternType": "prefix",
      "examples": ["dDate → Date"],
      "enabled": true,
      "confidence": "high"
    }
  ],
  "confidence": {
    "namingRuleCase": "high",
    "physicalSeparators": "high",
    "logicalSeparators": "medium",
    "prefix": "medium",
    "postfix": "high",
    "wordExclusionRules": "medium"
  },
  "reasoning": "판별 근거",
  "examples": {
    "physicalWords": ["CHG", "CD"],
    "logicalWords": ["변경", "코드"],
    "wordPairs": [{ "physical": "CHG", "logical": "변경" }],
    "prefixExamples": [],
    "postfixExamples": ["CHG_CD"],
    "wordExclusionExamples": []
  }
}

중요: 반드시 위 JSON 형식으로만 응답하세요.`;
}
