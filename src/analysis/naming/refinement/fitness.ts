export interface NameFitness {
  /** From 0 to 100. */
  score: number;
  isValid: boolean;
  /** In Korean, in the order in which they were found. */
  issues: string[];
}

export interface FitnessRules {
  /** How the names are called in messages. */
  noun: string;
  invalidPatterns: RegExp[];
  suffixes: string[];
  minLength: number;
  maxLength: number;
  /** An unfit length is told to the user as well, and doesn't only cost points. */
  tellsLength: boolean;
}

export const ENTITY_NAME_RULES: FitnessRules = {
  noun: '엔터티명',
  invalidPatterns: [/^[A-Z_]+$/, /^TB_/, /^TBL_/, /^\d/, /_/],
  suffixes: ['정보', '내역', '이력', '코드', '마스터', '상세', '목록'],
  minLength: 2,
  maxLength: 30,
  tellsLength: true,
};

export const ATTRIBUTE_NAME_RULES: FitnessRules = {
  noun: '속성명',
  invalidPatterns: [/^[A-Z_]+$/, /^\d/, /_/],
  suffixes: ['코드', '명', '번호', '일자', '일시', '내용', '금액', '수량', '율', '여부'],
  minLength: 2,
  maxLength: 50,
  tellsLength: false,
};

const POINTS = { korean: 30, suffix: 20, length: 20, pattern: 30 };
const VALID_SCORE = 70;

/** How well a logical name fits the style that the refinement aims at. */
export function validateName(name: string, rules: FitnessRules): NameFitness {
  if (!name.trim()) return { score: 0, isValid: false, issues: [`${rules.noun}이 비어있습니다.`] };
  const { minLength, maxLength } = rules;
  const isKorean = /[가-힣]/.test(name);
  const isLengthFit = name.length >= minLength && name.length <= maxLength;
  const isPatternFit = !rules.invalidPatterns.some((pattern) => pattern.test(name));
  const score =
    (isKorean ? POINTS.korean : 0) +
    (rules.suffixes.some((suffix) => name.endsWith(suffix)) ? POINTS.suffix : 0) +
    (isLengthFit ? POINTS.length : 0) +
    (isPatternFit ? POINTS.pattern : 0);
  const issues = [
    !isKorean && '한글이 포함되지 않았습니다.',
    !isLengthFit && rules.tellsLength && `길이가 적절하지 않습니다. (권장: ${minLength}-${maxLength}자)`,
    !isPatternFit && '부적합 패턴이 감지되었습니다.',
  ].filter((issue) => issue !== false);
  return { score, isValid: isPatternFit && score >= VALID_SCORE, issues };
}

export const isPassing = ({ score }: NameFitness): boolean => score >= VALID_SCORE;
