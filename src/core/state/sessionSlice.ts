import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

/** The server session as the page sees it. */
export interface SessionState {
  token: string;
  signedIn: boolean;
}

const initialState: SessionState = { token: '', signedIn: false };

const sessionSlice = createSlice({
  name: 'auth/session',
  initialState,
  reducers: {
    sessionSignIn: (_, { payload }: PayloadAction<string>) => ({ token: payload, signedIn: true }),
    sessionSignOut: () => initialState,
  },
});

export const { sessionSignIn, sessionSignOut } = sessionSlice.actions;
export default sessionSlice.reducer;
