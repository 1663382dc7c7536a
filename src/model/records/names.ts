/** `value` if it is a text, else an empty one. */
export const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');

/** Names pasted from slides and documents bring characters along that nobody sees and no file can hold. */
export const withoutControls = (name: string): string => name.replace(/\p{Cc}/gu, '');

/** `text` without line breaks, for names and other places that a line break would end. */
export const inOneLine = (text: string): string => text.replace(/[\s\p{Cc}]+/gu, ' ').trim();

/** A name as people take it: blanks and case don't matter. */
export const looseName = (name: unknown): string =>
  String(name ?? '')
    .replace(/\s/g, '')
    .toLowerCase();

export const withoutBlanks = (name: string): string => name.trim().replace(/\s+/g, '_');

/** A name as scripts write most, and as names of tables and columns are compared: capitals and blanks make no difference. */
export const toSqlName = (name: string): string => withoutBlanks(name).toUpperCase();

export const isSameName = (a: string, b: string): boolean => toSqlName(a) === toSqlName(b);

const HANGUL = /\p{Script=Hangul}/u;
const JAMO = /[\u1100-\u11FF\u3130-\u318F\uA960-\uA97F\uD7B0-\uD7FF]/;
const GOOD_START = /^[A-Za-z0-9_\uAC00-\uD7A3]/;

/** False while a Korean syllable is being composed, or when the name starts with anything but a letter, digit or "_". */
export const isCompleteName = (name: string | null | undefined): boolean =>
  !!name && !JAMO.test(name) && GOOD_START.test(name);

/** A name without the numbers that tell it from others. */
export const withoutNumber = (name: string): string => name.replace(/(_dup\d+)+$/, '');

/**
 * Whether a logical name only repeats the physical one, perhaps with a number because it was taken: nobody has given it.
 * One in Korean says more than a column or table. Scripts write columns in capitals, and their comments as typed.
 */
export const isRepeatedName = (name: string, physicalName = ''): boolean =>
  !!name &&
  [name, withoutNumber(name)].some((own) => own.toUpperCase() === physicalName.toUpperCase()) &&
  !HANGUL.test(name);

/**
 * The physical name beside a new logical one. Without one, the table or column bore the logical name: a Latin one stays its
 * name when a Korean one takes its place.
 */
export const physicalNameAfter = (name: string, next: string, physicalName?: string): string | undefined =>
  !physicalName?.trim() && HANGUL.test(next) && !HANGUL.test(name) && /[a-z]/i.test(name)
    ? withoutBlanks(name)
    : physicalName;

/** What the user knows a thing by: the physical view shows the names of tables and columns instead of the logical ones. */
export const nameInView = (isPhysical: boolean, name: string, physicalName?: string): string =>
  (isPhysical && physicalName) || name;

/** A name that begins with a bracketed tag marks an entity without a physical table. */
export const isLogicalOnlyName = (value: unknown): boolean =>
  typeof value === 'string' && value.trimStart().startsWith('[');

/** The final consonant of the last syllable as its number, 0 without one; nothing when the name isn't Korean. */
function finalConsonant(name: string): number | undefined {
  const syllable = name.charCodeAt(name.length - 1) - 0xac00;
  return syllable >= 0 && syllable < 11172 ? syllable % 28 : undefined;
}

/** "을" after a name that ends in a consonant, "를" after a vowel. */
export function objectParticle(name: string): string {
  const final = finalConsonant(name);
  if (final === undefined) return '을(를)';
  return final > 0 ? '을' : '를';
}

const RIEUL = 8;

/** "으로" after a name that ends in a consonant, "로" after a vowel or "ㄹ". */
export function directionParticle(name: string): string {
  const final = finalConsonant(name);
  if (final === undefined) return '(으)로';
  return final > 0 && final !== RIEUL ? '으로' : '로';
}

/** "고객, 주문, 상품 외 2개": the first of some texts, and how many more there are. */
export function listFirst(texts: string[], { most = 3, separator = ', ', counter = '개' } = {}): string {
  const more = texts.length - most;
  return texts.slice(0, most).join(separator) + (more > 0 ? ` 외 ${more}${counter}` : '');
}
