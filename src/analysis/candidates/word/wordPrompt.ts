/*
 * Writes the Korean prompt that asks a language model for the words behind a list of terms, as
 * JSON whose entries have the fields of `FoundWord`. It only builds the text; sending it and
 * reading the answer are left to the caller.
 */
import { columnNameOf } from '@/analysis/candidates/term/termNames';
import type { TargetTerm, WordCandidate } from './records';

/**
 * Limits how many known words are spelled out, however long the list grows.
 */
const MOST_KNOWN_WORDS = 50;

/** Asks for the words that the terms are made of; the known ones need not come again. */
export function buildWordExtractionPrompt(terms: TargetTerm[], words: WordCandidate[]): string {
  const items = terms.map(
    ({ termName, termPhysical }, i) =>
      `${i + 1}. 속성명: "${termName}", 컬럼명: "${columnNameOf(termPhysical)}"`,
  );
  const known = words
    .slice(0, MOST_KNOWN_WORDS)
    .map(({ korean, abbreviation }) => `- ${korean}: ${abbreviation}`);
  // Of 53 words the first 50 are listed and the rest become "... 외 3개". The answer may therefore
  // repeat a word that was not listed; `mergeWords` joins such a repeat to the known one if the
  // abbreviation is the same.
  if (words.length > MOST_KNOWN_WORDS) known.push(`... 외 ${words.length - MOST_KNOWN_WORDS}개`);
  return `다음 속성명(논리명)과 컬럼명(물리명) 목록을 분석하여 **단어 사전**을 생성해주세요.

## 응답 형식
반드시 아래 JSON 형식으로만 응답해주세요:
{
  "words": [
    {
      "korean": "한글 단어",
      "abbreviation": "권장 약어 (물리명으로 사용된것을 대문자로)",
      "english": "물리명 풀네임 (영어는 소문자)",
      "attributes": "이 단어가 사용된 속성명"
    }
  ],
  "summary": "총 N개 단어 변환 완료"
}

## 작업 목적
논리명과 물리명을 바탕으로 한글 단어, 영문 약어, 영문 풀네임으로 이루어진 단어 사전을 만듭니다.

## 이미 식별된 단어 (중복 제외 필요)
${known.join('\n')}

위 단어들은 이미 사전에 등록되어 있으므로 응답에 포함하지 마세요.

## 속성명(논리명), 컬럼명(물리명) 목록
${items.join('\n')}

## 변환 예시
### 예시 1: 언더스코어 + 대문자 약어 형식
속성명 "고객번호", 컬럼명 "CUST_NO"
- 고객, CUST, customer
- 번호, NO, number

### 예시 2: CamelCase 형식
속성명 "고객번호", 컬럼명 "CustNo"
- 고객, CUST, customer
- 번호, NO, number`;
}
