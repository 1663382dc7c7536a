import { createSlice } from '@reduxjs/toolkit';
import { initialState } from './commonState';
import { loadApiList } from './loadApiList';
import { modelReducers } from './modelReducers';
import { viewReducers } from './viewReducers';

/** The model workspace: every open model, the working copy of the active one, and the state of the diagram page. */
const commonSlice = createSlice({
  name: 'base/common',
  initialState,
  reducers: {
    ...modelReducers,
    ...viewReducers,
  },
  extraReducers: (builder) =>
    builder
      .addCase(loadApiList.pending, (state) => {
        state.status = 'loading';
        state.apiListLoaded = false;
      })
      .addCase(loadApiList.fulfilled, (state, { payload }) => {
        state.status = 'succeeded';
        state.apiList = payload;
        state.apiListLoaded = true;
      })
      .addCase(loadApiList.rejected, (state, { error }) => {
        state.status = 'failed';
        state.error = error.message;
        state.apiListLoaded = false;
      }),
});

export const commonActions = commonSlice.actions;
export default commonSlice.reducer;
