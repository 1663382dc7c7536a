import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

/** The server session as the page sees it. */
export interface SessionState {
  token: string;
  signedIn: boolean;
  /** Whether the user is still signed in when the page is loaded again. */
  isKept: boolean;
}

const initialState: SessionState = { token: '', signedIn: false, isKept: true };

const sessionSlice = createSlice({
  name: 'auth/session',
  initialState,
  reducers: {
    sessionSignIn: {
      prepare: (token: string, isKept = true) => ({ payload: { token, isKept } }),
      reducer: (_, { payload }: PayloadAction<Omit<SessionState, 'signedIn'>>) => ({
        ...payload,
        signedIn: true,
      }),
    },
    sessionSignOut: () => initialState,
  },
});

export const { sessionSignIn, sessionSignOut } = sessionSlice.actions;
export default sessionSlice.reducer;
