import { createSlice } from '@reduxjs/toolkit';
import { hasEntries, type StandardDictionary } from '@/model/dictionary/standardDictionary';
import { reduce } from './reduce';

/** The standard dictionaries by the key of their model or project. */
export type DictionaryMap = Record<string, StandardDictionary>;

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
    /** Moves a dictionary to another model or project. If that has one with entries already, both stay in place. */
    renameDictionary: reduce((state: DictionaryMap, { from, to }: { from: string; to: string }) => {
      if (!state[from] || hasEntries(state[to])) return state;
      const { [from]: dictionary, ...others } = state;
      return { ...others, [to]: dictionary };
    }),
    /** Notes the name of a model that closes: from now on only its dictionary knows it. */
    noteModelName: reduce(
      (state: DictionaryMap, { modelKey, modelName }: { modelKey: string; modelName: string }) =>
        hasEntries(state[modelKey]) ? { ...state, [modelKey]: { ...state[modelKey], modelName } } : state,
    ),
    resetDictionaries: () => ({}),
  },
});

export const dictionaryActions = standardDictionarySlice.actions;
export default standardDictionarySlice.reducer;
