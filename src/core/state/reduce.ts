import { type CaseReducer, original, type PayloadAction } from '@reduxjs/toolkit';

/**
 * A reducer as a plain function from state to state. Change proxies would visit every record of a big
 * model; a plain function replaces only the path it touches and may return `state` itself when there is
 * nothing to do.
 */
export const reduce =
  <State, Payload = void>(
    next: (state: State, payload: Payload) => State,
  ): CaseReducer<State, PayloadAction<Payload>> =>
  (draft, action) =>
    next((original(draft) ?? draft) as State, action.payload);
