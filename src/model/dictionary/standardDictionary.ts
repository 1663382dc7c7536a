/** What all entries of a standard dictionary tell of themselves. Times are ISO texts. */
type Entry = {
  /** The row of the analysis, or of the file, that the entry came from. */
  id?: string;
  description?: string;
  /** How many attributes gave it. */
  usageCount?: number;
  manuallyEdited?: boolean;
  /** Read from a file. */
  imported?: boolean;
  /** Without it the entry still follows its row in the analysis. */
  registeredAt?: string;
  registeredFrom?: string;
  updatedAt?: string;
  updatedFrom?: string;
};

export type WordDictionaryItem = Entry & {
  physicalWord: string;
  logicalWordKr: string;
  logicalWordEn: string;
};

export type TermDictionaryItem = Entry & {
  physicalName: string;
  logicalNameKr: string;
  logicalNameEn: string;
  /** Physical words, in order. */
  words: string[];
  domainName: string;
  changeReason?: string;
  /** Where the term comes from, in the user's words. */
  sources?: string[];
  /** The name of the attribute it was found in: stands in for a missing description. */
  originalLogicalName?: string;
};

export type DomainDictionaryItem = Entry & {
  name: string;
  dataType: string;
  length: string | number;
  precision: string | number;
  /** Attributes that use the domain. */
  matchingAttributes?: string[];
};

/** The standard of a model, or of all models of a project. */
export interface StandardDictionary {
  termDictionary: TermDictionaryItem[];
  wordDictionary: WordDictionaryItem[];
  domainDictionary: DomainDictionaryItem[];
}

export type DictionaryList = keyof StandardDictionary;
export type DictionaryItem<List extends DictionaryList = DictionaryList> = StandardDictionary[List][number];

export const EMPTY_DICTIONARY: StandardDictionary = {
  termDictionary: [],
  wordDictionary: [],
  domainDictionary: [],
};

/** By what the entries of a list are known, and what else a complete one has. */
const FIELDS = {
  termDictionary: ['physicalName', 'logicalNameKr'],
  wordDictionary: ['physicalWord', 'logicalWordKr'],
  domainDictionary: ['name', 'dataType'],
} as const satisfies Record<DictionaryList, readonly string[]>;

const textAt = (item: Record<string, unknown>, field: string) => String(item[field] ?? '').trim();

/** Upper and lower case count. An entry without a key is none. */
export const keyOf = (list: DictionaryList, item: DictionaryItem): string => textAt(item, FIELDS[list][0]);

/** Whether the item has all that an entry of the list must have. */
export const isComplete = (list: DictionaryList, item: DictionaryItem): boolean =>
  FIELDS[list].every((field) => textAt(item, field) !== '');

/** A dictionary from the disk. An entry that is damaged is left out. */
export function readDictionary(stored: unknown): StandardDictionary {
  const read = <List extends DictionaryList>(list: List) => {
    const items = (stored as Partial<Record<DictionaryList, unknown>> | null)?.[list];
    const isSound = (item: Record<string, unknown> | null) =>
      typeof item?.[FIELDS[list][0]] === 'string' && (!item.words || Array.isArray(item.words));
    return (Array.isArray(items) ? items.filter(isSound) : []) as StandardDictionary[List];
  };
  return {
    termDictionary: read('termDictionary'),
    wordDictionary: read('wordDictionary'),
    domainDictionary: read('domainDictionary'),
  };
}
