/** An entry of the standard dictionary, whichever list it comes from. */
export interface StandardName {
  name: string;
  abbreviation: string;
  description: string;
  englishWord: string;
}

/** One way to write a logical name, and the physical name that follows from it. */
export type NameSuggestion = Record<
  string,
  { physicalName: string; description: string; englishWord: string }
>;

/** The physical name that the first suggestion gives, if there is one. */
export const firstPhysicalName = ([first = {}]: NameSuggestion[]): string =>
  Object.values(first)[0]?.physicalName ?? '';

export type NameDictionary = Record<'words' | 'terms', StandardName[]>;

const plain = (name: string, physicalName: string): NameSuggestion[] => [
  { [name]: { physicalName, description: '', englishWord: '' } },
];

const unknown = (name: string) => plain(name, 'X'.repeat(name.length));

const indexes = new WeakMap<StandardName[], Map<string, StandardName>>();

function find(list: StandardName[], text: string): StandardName | undefined {
  let index = indexes.get(list);
  if (!index) {
    // The first entry of a name counts.
    index = new Map(list.toReversed().map((entry) => [entry.name, entry]));
    indexes.set(list, index);
  }
  return index.get(text);
}

const suggest = (name: string, physicalName: string, of: StandardName): NameSuggestion => ({
  [name]: { physicalName, description: of.description, englishWord: of.englishWord },
});

/** Suggestions with each word of the dictionary that `name` holds; what stands around it is looked up whole. */
function splitIntoWords(name: string, words: StandardName[]): NameSuggestion[] {
  const whole = find(words, name);
  const suggestions = whole ? [suggest(whole.name, whole.abbreviation, whole)] : [];
  for (let length = 2; length <= name.length - 2; length++) {
    for (let start = 0; start + length <= name.length; start++) {
      const word = find(words, name.slice(start, start + length));
      if (!word) continue;
      const around = [name.slice(0, start), name.slice(start + length)].map((text) => ({
        name: text,
        abbreviation: 'X'.repeat(text.length),
        ...find(words, text),
      }));
      const parts = [around[0], word, around[1]].filter((part) => part.name);
      const physicalName = parts.map((part) => part.abbreviation).join('_');
      suggestions.push(suggest(parts.map((part) => part.name).join('_'), physicalName, word));
    }
  }
  return suggestions.length > 0 ? suggestions : unknown(name);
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
