/*
 * Builds the prompt that asks for naming rules: the task, the form of the reply, the limits on
 * expressions and a numbered sample for each category. The keys in the form are the category keys
 * under which the reply is read again, so both must change together.
 */
import { CATEGORIES, categories, type NameCategory } from './records';

const REPLY_FORM = {
  namingRules: {
    entityLogicalName: [
      ruleForm(
        '패턴 설명 (예: 한글 명사 조합, 접미어 ~정보/~내역)',
        '정규식 패턴 (예: ^[가-힣]+정보$|^[가-힣]+내역$)',
      ),
    ],
    entityPhysicalName: [
      ruleForm('패턴 설명 (예: TB_ 접두어 + UPPER_SNAKE_CASE)', '정규식 패턴 (예: ^TB_[A-Z][A-Z0-9_]*$)'),
    ],
    attributeLogicalName: [ruleForm('패턴 설명', '정규식 패턴')],
    attributePhysicalName: [ruleForm('패턴 설명', '정규식 패턴')],
  },
  summary: '전체 명명규칙 요약 (1-2문장)',
};

/**
 * A function declaration is hoisted, so the form above can call it while the module loads.
 */
function ruleForm(pattern: string, regex: string) {
  return { pattern, regex, example: '예시', confidence: '높음/중간/낮음' };
}

const TASK = `## 작업 목적
모델의 엔터티명과 속성명에 쓰인 명명규칙 패턴을 분석하여 추정 규칙을 도출합니다.
카테고리마다 규칙을 하나 이상 찾고, 각 규칙에 이름을 검증할 정규식을 붙여주세요.`;

/**
 * The limits follow from compileRule, which reads the expressions with RE2JS: one with looking
 * ahead or a back reference would not compile.
 */
const REGEX_RULES = `## 정규식(regex) 작성 규칙
1. RE2 문법을 사용합니다. 전방/후방 탐색((?=), (?!), (?<=))과 역참조(\\1)는 쓸 수 없습니다.
2. 이름 전체와 맞도록 ^로 시작하고 $로 끝냅니다.
3. 한글은 [가-힣]+ 로 씁니다.
4. 영문 대문자는 [A-Z], 소문자는 [a-z], 숫자는 [0-9]로 씁니다.
5. 밑줄로 나뉜 부분은 [A-Z0-9_]+ 로 씁니다.
6. 여러 패턴은 | 로 이어 씁니다.`;

const HINTS = `## 분석 포인트
1. 논리명: 한글 명명 패턴, 단어 조합 방식, 접미어와 접두어의 사용
2. 물리명: 대소문자 규칙(UPPER_SNAKE, PascalCase, camelCase), 약어 패턴, 구분자
3. 일관된 접두어와 접미어: TB_, _MST, _ID 등
4. 공통 약어: CUST(고객), NO(번호), DT(일자) 등`;

/**
 * Gives "1. TB_CUST" and so on, one name a line; an empty sample joins to an empty text and reads
 * 없음 instead.
 */
const numbered = (names: string[]) => names.map((name, i) => `${i + 1}. ${name}`).join('\n') || '없음';

/** Asks for the rules that the sampled names follow. */
export const buildNamingRulePrompt = (
  samples: Record<NameCategory, string[]>,
  isForUnmatched = false,
): string =>
  [
    '다음 데이터 모델의 명칭 샘플을 분석하여 **명명규칙**을 추정해주세요.',
    isForUnmatched && '**주의: 기존 명명규칙에 매칭되지 않는 항목들입니다. 새로운 패턴을 찾아주세요.**',
    `## 응답 형식\n반드시 아래 JSON 형식으로만 응답해주세요:\n${JSON.stringify(REPLY_FORM, null, 2)}`,
    TASK,
    REGEX_RULES,
    ...categories.map((category) => `## ${CATEGORIES[category]} 샘플\n${numbered(samples[category])}`),
    HINTS,
  ]
    .filter(Boolean)
    .join('\n\n');
