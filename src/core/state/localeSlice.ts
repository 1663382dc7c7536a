/*
 * Holds the language code, `ko` until another is set; `persistedParts` selects this state, so the
 * choice outlives the page.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

export interface LocaleState {
  currentLang: string;
}

const initialState: LocaleState = { currentLang: 'ko' };

const localeSlice = createSlice({
  name: 'locale',
  initialState,
  reducers: {
    setLang: (_, { payload }: PayloadAction<string>) => ({ currentLang: payload }),
  },
});

export const { setLang } = localeSlice.actions;
export default localeSlice.reducer;
