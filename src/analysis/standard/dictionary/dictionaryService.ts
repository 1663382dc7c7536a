import { dictionaryActions } from '@/core/state/standardDictionarySlice';
import { store } from '@/core/state/store';
import { type DictionaryOrigin, registerItems } from '@/model/dictionary/changeDictionary';
import {
  type DictionaryItem,
  type DictionaryList,
  EMPTY_DICTIONARY,
  type StandardDictionary,
} from '@/model/dictionary/standardDictionary';

/** The dictionary of a model or project: an empty one where nothing has entered yet. */
export const dictionaryOf = (modelKey: string): StandardDictionary =>
  store.getState().base.standardDictionary[modelKey] ?? EMPTY_DICTIONARY;

/** Changes a dictionary by one of the rules of `model/dictionary/`, and makes it when there is none. */
export function changeDictionary(
  modelKey: string,
  change: (dictionary: StandardDictionary) => StandardDictionary,
): void {
  const dictionary = dictionaryOf(modelKey);
  const next = change(dictionary);
  if (next !== dictionary) {
    store.dispatch(dictionaryActions.storeDictionary({ modelKey, dictionary: next }));
  }
}

/** Answers how many items were added or changed: those that are registered already stay as they are. */
export function registerInDictionary<List extends DictionaryList>(
  modelKey: string,
  list: List,
  items: DictionaryItem<List>[],
  registeredFrom?: DictionaryOrigin,
): number {
  const { dictionary, count } = registerItems(dictionaryOf(modelKey), list, items, registeredFrom);
  changeDictionary(modelKey, () => dictionary);
  return count;
}
