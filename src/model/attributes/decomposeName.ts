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
  /** The same without what the model puts before and after all its names. */
  bareName: string;
  description: string;
  englishWord: string;
  /** False when a part of the name wasn't found: each of its letters is an "X" then. */
  isComplete: boolean;
}

/** One way to write a logical name, and the physical name that follows from it. */
export type NameSuggestion = Record<string, SuggestedName>;

/** The physical name that the first suggestion gives, if there is one. */
export const firstPhysicalName = ([first = {}]: NameSuggestion[]): string =>
  Object.values(first)[0]?.physicalName ?? '';

/** Whether that name has no gaps. */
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

/** A name with what the model puts before and after all of them. */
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
  longest: number;
}

const indexes = new WeakMap<StandardName[], Index>();

function indexOf(list: StandardName[]): Index {
  let index = indexes.get(list);
  if (!index) {
    // The first entry of a name counts, unless it has nothing to say.
    const named = list.filter(({ abbreviation }) => abbreviation);
    index = {
      byName: new Map(named.toReversed().map((entry) => [entry.name, entry])),
      longest: named.reduce((longest, { name }) => Math.max(longest, name.length), 0),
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
 * Suggestions with each word of the dictionary that `name` holds; what stands around it is looked up whole. Those
 * without a gap come first.
 */
function splitIntoWords(name: string, words: StandardName[], rule: NamingRule): NameSuggestion[] {
  const whole = find(words, name);
  const suggestions = whole ? [suggest(whole.name, whole.abbreviation, whole, rule)] : [];
  const longest = Math.min(indexOf(words).longest, name.length - 2);
  for (let length = 2; length <= longest; length++) {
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
  if (suggestions.length === 0) return unknown(name);
  return [...suggestions.filter(isWhole), ...suggestions.filter((each) => !isWhole(each))];
}

/** Physical names for a logical one. */
export function decomposeName(
  name: string,
  rule: NamingRule,
  { words, terms }: NameDictionary,
): NameSuggestion[] {
  const { option } = rule;
  if (!name) return plain(name, name);
  if (option?.endsWith('_option2')) return splitIntoWords(name, words, rule);
  if (option?.endsWith('_option3')) {
    const term = find(terms, name);
    return term ? [suggest(term.name, term.abbreviation, term, rule)] : unknown(name);
  }
  return plain(name, option?.endsWith('_option4') ? '' : name);
}
