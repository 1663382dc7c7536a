import { createSlice } from '@reduxjs/toolkit';
import {
  hasEntries,
  isUnchangedSince,
  partedAt,
  type StandardDictionary,
} from '@/model/dictionary/standardDictionary';
import { reduce } from './reduce';

/** The standard dictionaries by the key of their model or project. */
export type DictionaryMap = Record<string, StandardDictionary>;

/** Whether a dictionary is a copy that was left behind: since they parted, somebody has gone on with `used` only. */
function isLeftBehind(copy: StandardDictionary, used: StandardDictionary): boolean {
  const time = partedAt(copy, used);
  return !!time && isUnchangedSince(copy, time) && !isUnchangedSince(used, time);
}

const standardDictionarySlice = createSlice({
  name: 'base/standardDictionary',
  initialState: {} as DictionaryMap,
  reducers: {
    storeDictionary: reduce(
      (
        state: DictionaryMap,
        { modelKey, dictionary }: { modelKey: string; dictionary: StandardDictionary },
      ) => ({
        ...state,
        // What is frozen already is not searched for change proxies.
        [modelKey]: Object.freeze(dictionary),
      }),
    ),
    /** Adds dictionaries from the disk. One that the state has already is newer. */
    restoreDictionaries: reduce((state: DictionaryMap, stored: DictionaryMap) => ({ ...stored, ...state })),
    /**
     * Gives a dictionary to another model or project. The old one has it no more, unless this is a copy. If the other
     * has one with entries already, both stay in place, unless that is a copy left behind.
     */
    renameDictionary: reduce(
      (state: DictionaryMap, { from, to, isCopy }: { from: string; to: string; isCopy?: boolean }) => {
        if (!state[from] || (hasEntries(state[to]) && !isLeftBehind(state[to], state[from]))) return state;
        const { [from]: dictionary, ...others } = state;
        const formerKeys = { ...dictionary.formerKeys, [from]: new Date().toISOString() };
        // A model that was closed has it back now, or it belongs to a project.
        const moved = { ...dictionary, formerKeys, modelMark: undefined };
        // Both tell when they parted: of older files, the one that has kept the key is meant.
        return { ...(isCopy ? { ...state, [from]: moved } : others), [to]: moved };
      },
    ),
    /** Notes what tells a model again that closes: from now on only its dictionary knows it. */
    noteClosed: reduce(
      (
        state: DictionaryMap,
        {
          modelKey,
          ...marks
        }: { modelKey: string; modelName: string; sourceFileName?: string; modelMark?: string },
      ) => (hasEntries(state[modelKey]) ? { ...state, [modelKey]: { ...state[modelKey], ...marks } } : state),
    ),
    resetDictionaries: () => ({}),
  },
});

export const dictionaryActions = standardDictionarySlice.actions;
export default standardDictionarySlice.reducer;
