import type { TermCandidateEntry } from '@/analysis/candidates/term/records';
import { describeType } from '@/analysis/standard/names/domainName';
import { limitsOf } from '@/model/attributes/typeText';
import type { ModelRecord } from '@/model/records/model';

/** How many terms, and how many data types, one question can hold. */
const MOST_LINES = 30;

/** What the language model is to find domains in: a line for each term and each data type. */
export interface DomainEvidence {
  terms: string[];
  dataTypes: string[];
}

/** The different terms of a dictionary that have both names. */
export const termLines = (dictionary: TermCandidateEntry[]): string[] => [
  ...new Set(
    dictionary
      .filter(({ logicalName, physicalName }) => logicalName && physicalName)
      .map(({ logicalName, physicalName }) => `한글: "${logicalName}", 약어: "${physicalName}"`),
  ),
];

/** The different data types in the models, each with some attributes that use it. */
export function dataTypeLines(models: ModelRecord[]): string[] {
  const users = new Map<string, Set<string>>();
  for (const { text, dataType, ...sizes } of models
    .flatMap(({ attrs }) => attrs)
    .flatMap(({ items }) => items)) {
    if (!dataType) continue;
    const type = describeType({ dataType, ...limitsOf(sizes) });
    const names = users.get(type);
    if (names) names.add(text);
    else users.set(type, new Set([text]));
  }
  return [...users].map(([type, names]) => `타입: ${type}, 사용속성: "${[...names].slice(0, 3).join(', ')}"`);
}

const numbered = (lines: string[]) =>
  lines
    .slice(0, MOST_LINES)
    .map((line, i) => `${i + 1}. ${line}`)
    .join('\n');

/** Says how much of the evidence finds no room in the question. */
export const describeLimits = ({ terms, dataTypes }: DomainEvidence): string =>
  Object.entries({ 용어: terms.length, 데이터타입: dataTypes.length })
    .filter(([, count]) => count > MOST_LINES)
    .map(([label, count]) => `${label} ${count}개 중 ${MOST_LINES}개`)
    .join(', ');

/** Asks for the domains that the terms and the data types of a model make. */
export const buildDomainCandidatePrompt = ({ terms, dataTypes }: DomainEvidence): string =>
  `다음 용어 후보와 데이터타입 정보를 분석하여 **도메인 사전**을 생성해주세요.

## 응답 형식
반드시 아래 JSON 형식으로만 응답해주세요:
{
  "domains": [
    {
      "classifierWord": "분류어(한글)",
      "abbreviation": "분류어 약어",
      "dataType": "데이터타입",
      "length": "길이 (없으면 빈 문자열)",
      "precision": "정밀도 (없으면 빈 문자열)",
      "usedTerms": "이 도메인을 사용하는 용어들 (슬래시로 구분)"
    }
  ],
  "summary": "총 N개 도메인 분석 완료"
}

## 작업 목적
모델의 분류어와 데이터타입으로 도메인 사전을 만듭니다.
- 도메인 = 분류어 + 데이터타입 + 길이 + 정밀도
- 분류어는 용어의 끝에 오는 단어로, 데이터의 성격을 나타냅니다.

## 용어 후보 목록 (분류어 후보)
${numbered(terms) || '(용어 후보 없음 - 모델에서 직접 분석)'}

## 데이터타입 정보
${numbered(dataTypes)}

## 도메인 추출 규칙
1. 도메인은 분류어와 데이터타입의 조합으로 정의합니다.
2. 분류어가 같아도 데이터타입이 다르면 별도의 도메인입니다.
3. 사용 용어는 해당 도메인을 사용하는 속성명에서 가져옵니다.

## 예시 응답
{
  "domains": [
    {"classifierWord": "일자", "abbreviation": "DT", "dataType": "date", "length": "", "precision": "", "usedTerms": "주문일자 / 가입일자"},
    {"classifierWord": "ID", "abbreviation": "ID", "dataType": "varchar", "length": "20", "precision": "", "usedTerms": "고객ID / 상품ID"},
    {"classifierWord": "금액", "abbreviation": "AMT", "dataType": "number", "length": "15", "precision": "2", "usedTerms": "주문금액 / 결제금액 / 할인금액"},
    {"classifierWord": "번호", "abbreviation": "NO", "dataType": "varchar", "length": "10", "precision": "", "usedTerms": "고객번호 / 주문번호"}
  ],
  "summary": "총 4개 도메인 분석 완료"
}`;
