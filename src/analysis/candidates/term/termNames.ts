const HANGUL = /[가-힣ㄱ-ㅎㅏ-ㅣ]/;
const LETTER = /[A-Za-z가-힣ㄱ-ㅎㅏ-ㅣ]/;
const SPECIAL = /[!@#$%^&*()+=[\]{};:'",.<>?/\\|`~]/;

export const hasHangul = (text: string): boolean => HANGUL.test(text);
export const hasNoLetters = (text: string): boolean => !LETTER.test(text);
const hasSpecialCharacter = (text: string): boolean => SPECIAL.test(text);
export const isEmptyOrDash = (text: string): boolean => ['', '-'].includes(text.trim());

/** The name of a column, if it has one: a Korean one only repeats that of its attribute. */
export const columnNameOf = (physicalName = ''): string =>
  hasHangul(physicalName) ? '' : physicalName.trim();

/** Whether two names make a term: both are there, the logical one is Korean, and neither holds blanks or marks. */
export const checkTermNames = (logicalName: string, physicalName: string): boolean =>
  hasHangul(logicalName) &&
  [logicalName, physicalName].every((name) => name !== '' && !/\s/.test(name) && !SPECIAL.test(name));

/** What keeps two draft names from being a term. */
export function unmetReasonOf(logicalName: string, physicalName: string): string | null {
  const reasons = [
    !logicalName && '논리명 없음',
    !physicalName && '물리명 없음',
    hasSpecialCharacter(logicalName) && '논리명에 특수문자',
    hasSpecialCharacter(physicalName) && '물리명에 특수문자',
  ];
  return reasons.filter(Boolean).join(', ') || null;
}

/** `name` without `prefix` at its start, in whatever letter case. */
export const removePrefix = (name: string, prefix: string): string =>
  name.toLowerCase().startsWith(prefix.toLowerCase()) ? name.slice(prefix.length) : name;
