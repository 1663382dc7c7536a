import type { DictionaryList, StandardDictionary } from './standardDictionary';

/** Writes the new key of a word or domain into all terms that refer to it, in whatever case they write it. */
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
