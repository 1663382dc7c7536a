/*
 * Words the questions about term candidates in Korean, once in short for a reader and once in full
 * for the language model. Both take their standards from `criteria` and join their parts with
 * blank lines. `refineTermsWithLlm` sends the full text batch by batch, together with the system
 * text, and leads the answers back to their rows by id.
 */
import type { RuledRow } from './records';

/**
 * Goes along with an edited prompt too, so a JSON array is asked for even when the user's text no
 * longer says so.
 */
export const TERM_REFINE_SYSTEM =
  '당신은 데이터 모델링 용어 표준화 전문가입니다. 속성명에서 추출한 용어 후보를 분석하여 표준화된 논리명과 물리명을 제안해주세요. 반드시 JSON 배열 형식으로만 응답하세요.';

export const PREVIEWED_ROWS = 10;

const criteria = (logicalExtras: string[] = []) =>
  [
    '## 분석 기준',
    '1. **논리명 정제**',
    '   - 명확하고 의미 있는 한글 이름으로 변환',
    '   - 약어는 전체 이름으로 풀어쓰기',
    '   - 불필요한 접두사와 접미사 제거',
    ...logicalExtras.map((line) => `   - ${line}`),
    '2. **물리명 정제**',
    '   - 일관된 명명 규칙 적용 (대문자, 단어는 언더스코어로 구분)',
    '   - 약어 표준화 (예: NUM, NO, CD, NM, DT)',
    '   - 영문 철자 확인',
    '3. **논리명-물리명 매핑 일관성**',
    '   - 같은 의미의 용어는 같은 논리명과 물리명을 사용',
    '   - 기존 패턴과 일관성 유지',
  ].join('\n');

const sections = (...parts: string[]) => parts.join('\n\n');

/** What the language model will be asked, in short: for reading, not for sending. */
export function buildTermRefinePreviewPrompt(rows: RuledRow[]): string {
  if (rows.length === 0) return '분석 대상 속성이 없습니다.';
  const lines = rows
    .slice(0, PREVIEWED_ROWS)
    .map(
      (row, i) =>
        `${i + 1}. [${row.entityLogicalName || '-'}] ${row.attrLogicalName || '-'} (${row.attrPhysicalName || '-'})` +
        ` → 현재: ${row.refinedLogicalName || '-'} / ${row.refinedPhysicalName || '-'}`,
    );
  // With 12 rows, ten are listed and this line counts the other 2; with exactly 10 it is left out.
  if (rows.length > PREVIEWED_ROWS) lines.push(`... 외 ${rows.length - PREVIEWED_ROWS}개 항목`);
  return sections(
    '# 용어 후보 정제 분석 요청',
    '## 분석 목적\n데이터 모델의 속성명에서 추출한 용어 후보를 분석하여, 논리명과 물리명을 표준화된 형태로 정제합니다.',
    `## 분석 대상 (${rows.length}개)\n${lines.join('\n')}`,
    criteria(),
    `## 응답 형식
각 항목에 대해 다음 JSON 형식으로 응답:
{
  "id": "속성ID",
  "suggestedLogicalName": "정제된 논리명",
  "suggestedPhysicalName": "정제된 물리명",
  "confidence": 0.0~1.0,
  "reasoning": "정제 이유"
}`,
  );
}

/** The question itself. The ids in it lead the answers back to their rows. */
export function buildTermRefinePrompt(rows: RuledRow[]): string {
  // An empty name is shown as "-", and `nameIn` reads a "-" in the reply back as no name.
  const items = rows.map(
    (row, i) => `${i + 1}. id: "${row.id}"
   엔터티: ${row.entityLogicalName} (${row.entityPhysicalName})
   속성논리명: ${row.attrLogicalName}
   속성물리명: ${row.attrPhysicalName}
   현재용어논리명: ${row.refinedLogicalName || '-'}
   현재용어물리명: ${row.refinedPhysicalName || '-'}`,
  );
  // `readAnswers` looks for these very keys, so a key renamed here must be renamed there as well.
  return sections(
    `다음 ${rows.length}개 속성의 용어 후보를 분석하여 표준화된 논리명과 물리명을 제안해주세요.`,
    `## 분석 대상\n${items.join('\n')}`,
    criteria([
      '숫자로만 된 이름은 문맥에서 의미를 추론',
      '예: "고객번호"는 그대로 유지, "CUST_NO"는 논리명이 아님',
    ]),
    `## 응답 형식
반드시 아래 JSON 배열 형식으로만 응답해주세요:
[
  {
    "id": "위에 제시된 id 그대로",
    "suggestedLogicalName": "한글 논리명",
    "suggestedPhysicalName": "영문 대문자 물리명 (단어는 언더스코어로 구분)",
    "confidence": 0.0~1.0,
    "reasoning": "간단한 설명"
  }
]`,
    `## 중요 사항
- 모든 항목에 대해 응답해주세요.
- 정제가 필요 없으면 현재 값을 그대로 응답해주세요.
- id 값은 제시된 그대로 사용해주세요.`,
  );
}
