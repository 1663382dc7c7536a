/** An entry of the standard dictionary, whichever list it comes from. */
export interface StandardName {
  name: string;
  abbreviation: string;
  description: string;
  englishWord: string;
}

interface SuggestedName {
  physicalName: string;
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

const plain = (name: string, physicalName: string, isComplete = physicalName !== ''): NameSuggestion[] => [
  { [name]: { physicalName, description: '', englishWord: '', isComplete } },
];

/** Stands for a part of a name that the dictionary doesn't know. */
export const placeholderFor = (name: string): string => 'X'.repeat(name.length);

const unknown = (name: string) => plain(name, placeholderFor(name), false);

const indexes = new WeakMap<StandardName[], Map<string, StandardName>>();

function find(list: StandardName[], text: string): StandardName | undefined {
  let index = indexes.get(list);
  if (!index) {
    // The first entry of a name counts, unless it has nothing to say.
    const named = list.filter(({ abbreviation }) => abbreviation);
    index = new Map(named.toReversed().map((entry) => [entry.name, entry]));
    indexes.set(list, index);
  }
  return index.get(text);
}

const suggest = (
  name: string,
  physicalName: string,
  { description, englishWord }: StandardName,
  isComplete = true,
): NameSuggestion => ({ [name]: { physicalName, description, englishWord, isComplete } });

const isWhole = (suggestion: NameSuggestion): boolean => isFirstComplete([suggestion]);

/**
 * Suggestions with each word of the dictionary that `name` holds; what stands around it is looked up whole. Those
 * without a gap come first.
 */
function splitIntoWords(name: string, words: StandardName[]): NameSuggestion[] {
  const whole = find(words, name);
  const suggestions = whole ? [suggest(whole.name, whole.abbreviation, whole)] : [];
  for (let length = 2; length <= name.length - 2; length++) {
    for (let start = 0; start + length <= name.length; start++) {
      const word = find(words, name.slice(start, start + length));
      if (!word) continue;
      const around = [name.slice(0, start), name.slice(start + length)];
      const parts = [around[0], word.name, around[1]].filter(Boolean);
      const entries = parts.map((part) => find(words, part));
      const physicalName = parts.map((part, i) => entries[i]?.abbreviation ?? placeholderFor(part)).join('_');
      suggestions.push(suggest(parts.join('_'), physicalName, word, entries.every(Boolean)));
    }
  }
  if (suggestions.length === 0) return unknown(name);
  return [...suggestions.filter(isWhole), ...suggestions.filter((each) => !isWhole(each))];
}

/**
 * Physical names for a logical one. The model's setting, such as "tableName_option2", says how: by the words
 * (2) or the terms (3) of the dictionary, none at all (4), or the logical name itself.
 */
export function decomposeName(
  name: string,
  option: string | undefined,
  { words, terms }: NameDictionary,
): NameSuggestion[] {
  if (!name) return plain(name, name);
  if (option?.endsWith('_option2')) return splitIntoWords(name, words);
  if (option?.endsWith('_option3')) {
    const term = find(terms, name);
    return term ? [suggest(term.name, term.abbreviation, term)] : unknown(name);
  }
  return plain(name, option?.endsWith('_option4') ? '' : name);
}
