/*
 * Holds the look of the page: colour, text direction, mode, navigation style and layout. Two
 * setters do more than store their payload: a change of mode may recolour the navigation, and a
 * change of layout also decides the card borders and, for most layouts, the navigation style. The
 * remaining setters write one field each.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

export type ThemeMode = 'light' | 'dark';
export type NavMode = ThemeMode | 'themed' | 'transparent';
export type LayoutType = 'classic' | 'modern' | 'stackedSide' | 'decked' | 'simple' | 'blank';

export interface ThemeState {
  themeColor: string;
  /** A step of the ladder 50, 100, 200 … 900. */
  primaryColorLevel: string | number;
  direction: 'ltr' | 'rtl';
  mode: ThemeMode;
  navMode: NavMode;
  layout: {
    type: LayoutType;
    /** The layout to return to when a page has asked for one of its own; empty for none. */
    previousType: LayoutType | '';
    sideNavCollapse: boolean;
  };
  cardBordered: boolean;
}

const initialState: ThemeState = {
  themeColor: 'blue',
  primaryColorLevel: 600,
  direction: 'ltr',
  mode: 'light',
  navMode: 'transparent',
  layout: { type: 'modern', previousType: '', sideNavCollapse: false },
  cardBordered: true,
};

/** Layouts whose navigation takes the colour of the page. */
const followsMode = (type: LayoutType) => type === 'classic' || type === 'stackedSide' || type === 'decked';

const themeSlice = createSlice({
  name: 'theme',
  initialState,
  reducers: {
    setMode(state, { payload }: PayloadAction<ThemeMode>) {
      state.mode = payload;
      // Here 'transparent' gives way to the new mode but 'themed' stays: classic with 'themed' is
      // still 'themed' after a switch to dark.
      if (followsMode(state.layout.type) && state.navMode !== 'themed') state.navMode = payload;
    },
    setLayout(state, { payload }: PayloadAction<LayoutType>) {
      // Set anew at each change of layout, so leaving modern for any other layout takes the
      // borders off.
      state.cardBordered = payload === 'modern';
      // The layouts 'simple' and 'blank' match neither branch and inherit the navigation: going
      // from modern to blank leaves it 'transparent'.
      if (payload === 'modern') state.navMode = 'transparent';
      else if (followsMode(payload)) state.navMode = state.mode;
      state.layout.type = payload;
    },
    // Only notes the layout. The one on show changes through setLayout, which doesn't touch this
    // note.
    setPreviousLayout(state, { payload }: PayloadAction<LayoutType | ''>) {
      state.layout.previousType = payload;
    },
    setSideNavCollapse(state, { payload }: PayloadAction<boolean>) {
      state.layout.sideNavCollapse = payload;
    },
    setThemeColor(state, { payload }: PayloadAction<string>) {
      state.themeColor = payload;
    },
    setThemeColorLevel(state, { payload }: PayloadAction<string | number>) {
      state.primaryColorLevel = payload;
    },
  },
});

export const {
  setMode,
  setLayout,
  setPreviousLayout,
  setSideNavCollapse,
  setThemeColor,
  setThemeColorLevel,
} = themeSlice.actions;
export default themeSlice.reducer;
