import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

/** The settings drawer: any screen can open it on a given page. */
export interface SettingsState {
  isOpen: boolean;
  selectedMenu: string;
}

const initialState: SettingsState = { isOpen: false, selectedMenu: 'saveOption' };

const settingsSlice = createSlice({
  name: 'settings',
  initialState,
  reducers: {
    /** Without a page the one last shown stays selected. */
    openSettings(state, { payload }: PayloadAction<{ menu?: string } | undefined>) {
      state.isOpen = true;
      if (payload?.menu) state.selectedMenu = payload.menu;
    },
    closeSettings(state) {
      state.isOpen = false;
    },
    setSelectedMenu(state, { payload }: PayloadAction<string>) {
      state.selectedMenu = payload;
    },
  },
});

export const { openSettings, closeSettings, setSelectedMenu } = settingsSlice.actions;
export default settingsSlice.reducer;
