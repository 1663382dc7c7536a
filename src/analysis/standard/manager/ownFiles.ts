import { type Heading, writeItems } from '@/analysis/standard/dictionary/dictionaryFiles';
import { isRemoved } from '@/model/dictionary/changeDictionary';
import {
  type DictionaryItem,
  type DictionaryList,
  isRegistered,
  keyOf,
  MIGRATED,
  type StandardDictionary,
} from '@/model/dictionary/standardDictionary';

/** The columns of the files that are written here of each list. */
export const HEADINGS: { [List in DictionaryList]: readonly Heading<List>[] } = {
  termDictionary: ['논리명(한글)', '논리명(영어)', '물리명', '구성단어', '도메인명', '설명', '변경사유'],
  wordDictionary: ['논리명(한글)', '논리명(영어)', '물리명', '설명'],
  domainDictionary: ['도메인명', '데이터타입', '길이', '소수점', '설명'],
};

/** Stands in workbooks beside these. */
export const ORIGIN = '등록경로';

export const byKey = <List extends DictionaryList>(list: List, entries: DictionaryItem<List>[] = []) =>
  new Map(entries.map((entry) => [keyOf(list, entry), entry]));

/** Whether an item says nothing else than an entry. What it leaves empty says nothing. */
export function repeats<List extends DictionaryList>(
  list: List,
  item: DictionaryItem<List>,
  entry: DictionaryItem<List>,
): boolean {
  const [texts, known] = writeItems<List>(list, HEADINGS[list], [item, entry]).map((cells) =>
    cells.map((cell) => String(cell ?? '').trim()),
  );
  return texts.every((text, column) => !text || text === known[column]);
}

/**
 * The items of a file that make a standard. A file that was written here also has proposals, and entries that were deleted
 * since: it decides only on what was registered there, or changed in it. `writtenAt` tells when: a proposal that was
 * corrected after that isn't behind the file but ahead of it.
 */
export function findDecided<List extends DictionaryList>(
  list: List,
  [headings = [], ...rows]: string[][],
  items: DictionaryItem<List>[],
  dictionary: StandardDictionary,
  writtenAt = '',
): Set<DictionaryItem<List>> {
  const originAt = headings.indexOf(ORIGIN);
  // Spreadsheet programs add empty columns.
  const named = headings.filter((heading) => heading.trim());
  if (originAt < 0 && named.join() !== HEADINGS[list].join()) return new Set(items);
  const [entries, removed] = [byKey(list, dictionary[list]), byKey(list, dictionary.removedItems?.[list])];
  const isDecided = (item: DictionaryItem<List>, i: number) => {
    const [entry, gone] = [entries, removed].map((each) => each.get(keyOf(list, item)));
    // Of what was deleted by earlier versions only the key is known.
    if (gone ? repeats(list, item, gone) : !entry && isRemoved(dictionary, list, item)) return false;
    const isProposal = [undefined, '', MIGRATED].includes(rows[i][originAt]);
    if (!isProposal || !entry || isRegistered(entry)) return true;
    const isCorrectedSince = !!writtenAt && (entry.updatedAt ?? '') > writtenAt;
    return !isCorrectedSince && !repeats(list, item, entry);
  };
  return new Set(items.filter(isDecided));
}
