import type { DictionaryList, StandardDictionary } from './standardDictionary';

/** Terms go on knowing a word or domain that has another key now. Upper and lower case don't matter to them. */
export function followNewKey(
  dictionary: StandardDictionary,
  list: DictionaryList,
  formerKey: string,
  newKey: string,
): StandardDictionary {
  if (list === 'termDictionary' || formerKey === newKey) return dictionary;
  const isMeant = (name: string | undefined) => name?.toLowerCase() === formerKey.toLowerCase();
  const termDictionary = dictionary.termDictionary.map((term) => {
    if (list === 'domainDictionary') return isMeant(term.domainName) ? { ...term, domainName: newKey } : term;
    if (!term.words?.some(isMeant)) return term;
    return { ...term, words: term.words.map((word) => (isMeant(word) ? newKey : word)) };
  });
  return { ...dictionary, termDictionary };
}
