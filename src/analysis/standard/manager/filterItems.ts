import type {
  DictionaryItem,
  DictionaryList,
  TermDictionaryItem,
} from '@/model/dictionary/standardDictionary';
import { DICTIONARY_KINDS, type DictionaryKind } from './dictionaryKinds';

type Passes<List extends DictionaryList> = (item: DictionaryItem<List>) => boolean;

/** For each list, which of its entries belong to one chosen in another list. A list that is missing shows all. */
export type Links = { [List in DictionaryList]?: Passes<List> };

const lower = (text: string | undefined): string => text?.toLowerCase() ?? '';
const setOf = (texts: (string | undefined)[]) => new Set(texts.map(lower).filter(Boolean));

/** The words of a term. Files of public standards don't list them: there only the name tells. */
const wordsOf = ({ words = [], physicalName }: TermDictionaryItem): string[] =>
  words.length > 0 ? words : physicalName.split('_');

/** A term belongs to its words and its domain, and they to it. */
const LINKS: { [List in DictionaryList]: (item: DictionaryItem<List>) => Links } = {
  termDictionary(term) {
    const names = setOf(wordsOf(term));
    const domain = lower(term.domainName);
    return {
      wordDictionary:
        names.size > 0
          ? (word) =>
              names.has(lower(word.physicalWord)) ||
              names.has(lower(word.logicalWordKr)) ||
              names.has(lower(word.logicalWordEn))
          : undefined,
      domainDictionary: domain ? ({ name }) => lower(name) === domain : undefined,
    };
  },
  wordDictionary({ physicalWord, logicalWordKr, logicalWordEn }) {
    const names = setOf([physicalWord, logicalWordKr, logicalWordEn]);
    return { termDictionary: (term) => wordsOf(term).some((name) => names.has(lower(name))) };
  },
  domainDictionary(domain) {
    const name = lower(domain.name);
    return { termDictionary: ({ domainName }) => lower(domainName) === name };
  },
};

export const linksOf = <List extends DictionaryList>(list: List, item: DictionaryItem<List>): Links =>
  LINKS[list](item);

/** Whether the links of an entry of `chosen` reach into `list`, even when they hide nothing there. */
export const isLinked = (list: DictionaryList, chosen: DictionaryList): boolean =>
  (list === 'termDictionary') !== (chosen === 'termDictionary');

/** The entries that hold the searched text and belong to the chosen one. */
export function filterItems<List extends DictionaryList>(
  list: List,
  items: DictionaryItem<List>[],
  search: string,
  belongs: Passes<List> | undefined,
): DictionaryItem<List>[] {
  const sought = search.toLowerCase();
  const { linesOf }: DictionaryKind<List> = DICTIONARY_KINDS[list];
  if (!sought && !belongs) return items;
  return items.filter(
    (item) =>
      (!belongs || belongs(item)) &&
      (!sought || linesOf(item).some((text) => text.toLowerCase().includes(sought))),
  );
}
