import type { ModelConfig } from '@/model/records/model';

/** An entry of the standard dictionary, whichever list it comes from. */
export interface StandardName {
  name: string;
  abbreviation: string;
  description: string;
  englishWord: string;
}

interface SuggestedName {
  physicalName: string;
  /** The physical name without the prefix and suffix that the model gives to all its names. */
  bareName: string;
  description: string;
  englishWord: string;
  /** False when a part of the name wasn't found: each of its letters is an "X" then. */
  isComplete: boolean;
}

/** One suggestion: the only key is the logical name split into words, the value its physical name. */
export type NameSuggestion = Record<string, SuggestedName>;

/** The physical name that the first suggestion gives, if there is one. */
export const firstPhysicalName = ([first = {}]: NameSuggestion[]): string =>
  Object.values(first)[0]?.physicalName ?? '';

/** Whether the first suggestion has no unknown part, which would be written as "X". */
export const isFirstComplete = ([first = {}]: NameSuggestion[]): boolean =>
  Object.values(first)[0]?.isComplete ?? false;

export type NameDictionary = Record<'words' | 'terms', StandardName[]>;

/** How a model wants its physical names. */
export interface NamingRule {
  /**
   * Such as "tableName_option2": by the words (2) or the terms (3) of the dictionary, none at all (4), or the logical
   * name itself.
   */
  option?: string;
  prefix?: string;
  suffix?: string;
  /** Stands between two words. */
  separator?: string;
}

/** What the user calls the ways to make physical names. */
export const NAMING_OPTIONS = {
  option1: '논리 명칭 그대로 사용',
  option2: '표준단어 연계',
  option3: '표준용어 연계',
  option4: '사용자 직접 입력',
};

/** The option in force. Where it is missing or unknown, the logical name is taken as it is. */
export const optionOf = ({ option = '' }: NamingRule): keyof typeof NAMING_OPTIONS => {
  const way = option.slice(option.lastIndexOf('_') + 1);
  return Object.hasOwn(NAMING_OPTIONS, way) ? (way as keyof typeof NAMING_OPTIONS) : 'option1';
};

/** The rule that a model's settings hold. What is set for another option than the chosen one doesn't count. */
export function readNamingRule(config: ModelConfig, kind: 'table' | 'column'): NamingRule {
  const option = config[`${kind}Name`];
  const settings = config[`${kind}NameSettings`] as Record<string, unknown> | undefined;
  const read = (field: string, ...options: string[]) => {
    const value = options.some((each) => option?.endsWith(each)) && settings?.[field];
    return typeof value === 'string' ? value.trim() : undefined;
  };
  return {
    option,
    prefix: read(`${kind}NamePrefix`, '_option2', '_option3'),
    suffix: read(`${kind}NameSuffix`, '_option2', '_option3'),
    separator: read('wordSeparator', '_option2'),
  };
}

export const joinWords = (words: string[], { separator = '_' }: NamingRule): string => words.join(separator);

/** Adds the prefix and suffix that the model gives to all its names. */
export const dressName = (bareName: string, { prefix = '', suffix = '' }: NamingRule): string =>
  bareName && `${prefix}${bareName}${suffix}`;

const plain = (name: string, physicalName: string, isComplete = physicalName !== ''): NameSuggestion[] => [
  { [name]: { physicalName, bareName: physicalName, description: '', englishWord: '', isComplete } },
];

/** Stands for a part of a name that the dictionary doesn't know. */
export const placeholderFor = (name: string): string => 'X'.repeat(name.length);

const unknown = (name: string) => plain(name, placeholderFor(name), false);

interface Index {
  byName: Map<string, StandardName>;
  /** The lengths of the names, each once, the shortest first. */
  lengths: number[];
}

const indexes = new WeakMap<StandardName[], Index>();

function indexOf(list: StandardName[]): Index {
  let index = indexes.get(list);
  if (!index) {
    // Of several entries for a name, the first that has an abbreviation counts.
    const named = list.filter(({ abbreviation }) => abbreviation);
    index = {
      byName: new Map(named.toReversed().map((entry) => [entry.name, entry])),
      lengths: [...new Set(named.map(({ name }) => name.length))].sort((a, b) => a - b),
    };
    indexes.set(list, index);
  }
  return index;
}

const find = (list: StandardName[], text: string): StandardName | undefined => indexOf(list).byName.get(text);

const suggest = (
  name: string,
  bareName: string,
  { description, englishWord }: StandardName,
  rule: NamingRule,
  isComplete = true,
): NameSuggestion => ({
  [name]: { physicalName: dressName(bareName, rule), bareName, description, englishWord, isComplete },
});

const isWhole = (suggestion: NameSuggestion): boolean => isFirstComplete([suggestion]);

/**
 * The words that `text` is made of, without a gap: from the left the longest after which the rest can still be
 * covered.
 */
function coverWithWords(text: string, words: StandardName[]): StandardName[] | undefined {
  const { lengths } = indexOf(words);
  // From the end backwards, the word that each rest of the text begins with.
  const first: (StandardName | undefined)[] = [];
  for (let start = text.length - 1; start >= 0; start--) {
    for (const length of lengths) {
      const end = start + length;
      if (end > text.length) break;
      if (end < text.length && !first[end]) continue;
      first[start] = find(words, text.slice(start, end)) ?? first[start];
    }
  }
  const cover: StandardName[] = [];
  for (let start = 0; start < text.length; ) {
    const word = first[start];
    if (!word) return undefined;
    cover.push(word);
    start += word.name.length;
  }
  return cover;
}

/** The name as a row of words of any length, when the dictionary has all of them. */
function suggestCover(name: string, words: StandardName[], rule: NamingRule): NameSuggestion[] {
  const pieces = name.split(/[\s_]+/).filter(Boolean);
  const covers = pieces.map((piece) => coverWithWords(piece, words) ?? []);
  if (pieces.length === 0 || covers.some(({ length }) => length === 0)) return [];
  const cover = covers.flat();
  const bareName = joinWords(
    cover.map(({ abbreviation }) => abbreviation),
    rule,
  );
  return [suggest(cover.map((word) => word.name).join('_'), bareName, cover[0], rule)];
}

/**
 * Suggestions with each word of the dictionary that `name` holds; what stands around it is looked up whole. Those
 * without a gap come first.
 */
function splitIntoWords(name: string, words: StandardName[], rule: NamingRule): NameSuggestion[] {
  const whole = find(words, name);
  const suggestions = whole ? [suggest(whole.name, whole.abbreviation, whole, rule)] : [];
  for (const length of indexOf(words).lengths) {
    if (length < 2 || length > name.length - 2) continue;
    for (let start = 0; start + length <= name.length; start++) {
      const word = find(words, name.slice(start, start + length));
      if (!word) continue;
      const around = [name.slice(0, start), name.slice(start + length)];
      const parts = [around[0], word.name, around[1]].filter(Boolean);
      const entries = parts.map((part) => find(words, part));
      const bareName = joinWords(
        parts.map((part, i) => entries[i]?.abbreviation ?? placeholderFor(part)),
        rule,
      );
      suggestions.push(suggest(parts.join('_'), bareName, word, rule, entries.every(Boolean)));
    }
  }
  const gapless = suggestions.filter(isWhole);
  const best = gapless.length > 0 ? gapless : suggestCover(name, words, rule);
  const all = [...best, ...suggestions.filter((each) => !isWhole(each))];
  return all.length > 0 ? all : unknown(name);
}

/** Physical names for a logical one. */
export function decomposeName(
  name: string,
  rule: NamingRule,
  { words, terms }: NameDictionary,
): NameSuggestion[] {
  const option = optionOf(rule);
  if (!name) return plain(name, name);
  if (option === 'option2') return splitIntoWords(name, words, rule);
  if (option === 'option3') {
    const term = find(terms, name);
    return term ? [suggest(term.name, term.abbreviation, term, rule)] : unknown(name);
  }
  return plain(name, option === 'option4' ? '' : name);
}
