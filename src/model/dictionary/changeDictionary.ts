import {
  type DictionaryItem,
  type DictionaryList,
  EMPTY_DICTIONARY,
  isComplete,
  isRegistered,
  keyOf,
  MIGRATED,
  type StandardDictionary,
  textAt,
} from './standardDictionary';

/** From where an entry comes or was changed last. */
export type DictionaryOrigin = '표준분석' | '표준사전' | '표준사전(Excel)' | typeof MIGRATED;

/** Whether an entry of this origin was entered in the window of the dictionaries, by hand or with a file. */
export const isFromManager = (origin = ''): boolean => origin.startsWith('표준사전');

const LISTS = ['termDictionary', 'wordDictionary', 'domainDictionary'] as const;

const now = () => new Date().toISOString();

/** Equal lists stay the same object, so that nothing is drawn or written again. */
const withList = (dictionary: StandardDictionary, list: DictionaryList, items: DictionaryItem[]) =>
  items.length === dictionary[list].length && items.every((item, i) => item === dictionary[list][i])
    ? dictionary
    : { ...dictionary, [list]: items };

/**
 * Puts `rows` into a list. An entry gives its place to the row it came from, or to one with its key, unless it is
 * registered: then it also keeps out its row once the user has changed it here. Also tells how many rows found a place.
 */
function enter(
  dictionary: StandardDictionary,
  list: DictionaryList,
  rows: DictionaryItem[],
  entryOf: (row: DictionaryItem, old?: DictionaryItem) => DictionaryItem | undefined,
): { dictionary: StandardDictionary; count: number } {
  const rowIds = new Set(rows.map((row) => row.id));
  const rowKeys = new Set(rows.map((row) => keyOf(list, row)));
  /** Places that are free for the rows, by id and by key. */
  const places = new Map<string, number>();
  const taken = new Set<string>();
  const next: (DictionaryItem | undefined)[] = dictionary[list].map((entry, index) => {
    const key = keyOf(list, entry);
    const isFree = !isRegistered(entry) && ((entry.id && rowIds.has(entry.id)) || rowKeys.has(key));
    if (!isFree) {
      taken.add(key);
      return entry;
    }
    places.set(`key ${key}`, index);
    if (entry.id) places.set(`id ${entry.id}`, index);
    return undefined;
  });
  const changes = new Map(
    dictionary[list].filter(isRegistered).map(({ id, updatedAt = '' }) => [id, updatedAt]),
  );
  let count = 0;
  for (const row of rows) {
    const key = keyOf(list, row);
    const isReplaced = !!row.id && (changes.get(row.id) ?? '') > (row.updatedAt ?? '');
    if (!key || taken.has(key) || isReplaced) continue;
    const place = places.get(`id ${row.id}`) ?? places.get(`key ${key}`);
    const isFree = place !== undefined && next[place] === undefined;
    const entry = entryOf(row, isFree ? dictionary[list][place] : undefined);
    if (!entry) continue;
    if (isFree) next[place] = entry;
    else next.push(entry);
    taken.add(key);
    count++;
  }
  const items = next.filter((entry) => entry !== undefined);
  return { dictionary: withList(dictionary, list, items), count };
}

/** What a deleted entry is known by. It may have had another key than its row. */
const marksOf = (list: DictionaryList, item: DictionaryItem): string[] => [
  `${list} ${keyOf(list, item)}`,
  ...(item.id ? [item.id] : []),
];

/** Whether the user has deleted the entry of a row, and not changed the row since. */
export const isRemoved = (
  { removed = {} }: StandardDictionary,
  list: DictionaryList,
  row: DictionaryItem,
): boolean => marksOf(list, row).some((mark) => (removed[mark] ?? '') > (row.updatedAt ?? ''));

/** The fields that a row of an analysis can correct in an entry; those of `IN_FILES` only if it came from a file. */
export const TEXTS: Record<DictionaryList, readonly string[]> = {
  termDictionary: ['logicalNameKr', 'logicalNameEn', 'description', 'changeReason'],
  wordDictionary: ['logicalWordKr', 'logicalWordEn', 'description'],
  domainDictionary: ['dataType', 'length', 'precision'],
};
export const IN_FILES: Record<DictionaryList, readonly string[]> = {
  termDictionary: ['words', 'domainName'],
  wordDictionary: [],
  domainDictionary: [],
};

/**
 * Lets the entries that nobody has registered yet follow the rows of an analysis, as far as these are complete. What
 * the user has deleted stays out.
 */
export function followRows(
  dictionary: StandardDictionary,
  list: DictionaryList,
  rows: DictionaryItem[],
): StandardDictionary {
  const entryOf = (row: DictionaryItem, old?: DictionaryItem): DictionaryItem | undefined => {
    if (!isComplete(list, row)) return undefined;
    if (!old?.registeredAt) return row;
    const { registeredAt, registeredFrom } = old;
    // A file from before this change is behind the entry.
    const isChanged = [...TEXTS[list], ...IN_FILES[list]].some(
      (field) => textAt(row, field) !== textAt(old, field),
    );
    const { updatedAt, updatedFrom } = isChanged ? { updatedAt: now(), updatedFrom: '표준분석' } : old;
    return { ...row, registeredAt, registeredFrom, updatedAt, updatedFrom };
  };
  const wanted = rows.filter((row) => !isRemoved(dictionary, list, row));
  return enter(dictionary, list, wanted, entryOf).dictionary;
}

/** Registers items for good. `count` tells how many were added or changed; what is registered already stays. */
export function registerItems(
  dictionary: StandardDictionary,
  list: DictionaryList,
  items: DictionaryItem[],
  registeredFrom: DictionaryOrigin = '표준분석',
) {
  const stamp = { registeredAt: now(), registeredFrom };
  // A file has ids of its own. What it takes the place of goes on standing for its row, whatever it is called later.
  const entryOf = (item: DictionaryItem, old?: DictionaryItem) => ({
    ...item,
    id: (isFromManager(registeredFrom) && old?.id) || item.id,
    ...stamp,
  });
  return enter(dictionary, list, items, entryOf);
}

/** Lays `changes` over the entry known as `formerKey`. Whether the new key is free is for the caller to ask. */
export function updateItem<List extends DictionaryList>(
  dictionary: StandardDictionary,
  list: List,
  formerKey: string,
  changes: Partial<DictionaryItem<List>>,
  updatedFrom: DictionaryOrigin = '표준분석',
): StandardDictionary {
  const place = dictionary[list].findIndex((item) => keyOf(list, item) === formerKey);
  if (place < 0) return dictionary;
  const items: DictionaryItem[] = [...dictionary[list]];
  const changed = { ...items[place], ...changes, updatedAt: now(), updatedFrom } as DictionaryItem;
  // Without a key the entry would be lost.
  if (!keyOf(list, changed)) return dictionary;
  items[place] = changed;
  return withList(dictionary, list, items);
}

/** Takes an entry out, and notes that, since the next analysis finds it again. */
export function removeItem(
  dictionary: StandardDictionary,
  list: DictionaryList,
  key: string,
): StandardDictionary {
  const items: DictionaryItem[] = dictionary[list];
  const item = items.find((each) => keyOf(list, each) === key);
  if (!item) return dictionary;
  const marks = marksOf(list, item).map((mark) => [mark, now()]);
  const { removedItems = EMPTY_DICTIONARY } = dictionary;
  const others: DictionaryItem[] = removedItems[list].filter((each) => keyOf(list, each) !== key);
  return {
    ...dictionary,
    [list]: items.filter((each) => each !== item),
    removed: { ...dictionary.removed, ...Object.fromEntries(marks) },
    removedItems: { ...removedItems, [list]: [...others, item] },
  };
}

/** Lists what analyses have left unregistered with a time and an origin, and drops what has no key. */
export function settleDictionary(dictionary: StandardDictionary): StandardDictionary {
  const stamp = { registeredAt: now(), registeredFrom: MIGRATED };
  return LISTS.reduce((settled, list) => {
    const items: DictionaryItem[] = settled[list];
    const sound = items.filter((item) => keyOf(list, item));
    return withList(
      settled,
      list,
      sound.map((item) => (item.registeredAt ? item : { ...item, ...stamp })),
    );
  }, dictionary);
}
