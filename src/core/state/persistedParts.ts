import { createAction } from '@reduxjs/toolkit';
import { isRecord } from '@/core/support/nested';
import type { LocaleState } from './localeSlice';
import { oldBatches } from './oldBatches';
import type { SessionState } from './sessionSlice';
import { initialUserState, type UserState, withReadFavorites } from './userSlice';

interface PersistedState {
  auth: { session: SessionState; user: UserState };
  locale: LocaleState;
}

/** What of the state outlives the page. The open models and the analyses have databases of their own. */
export const persistedParts = {
  auth: {
    select: (state: PersistedState) => state.auth,
    // The session lives in the browser's cookies; its token is never written to disk.
    toRecord: ({ session, user }: PersistedState['auth']) =>
      session.isKept ? { session: { signedIn: session.signedIn }, user } : {},
  },
  locale: {
    select: (state: PersistedState) => state.locale,
    toRecord: (locale: LocaleState) => locale,
  },
  daExtension: { select: oldBatches.get, toRecord: (left: unknown) => left },
};

export const restoreParts = createAction<Record<string, unknown>>('persist/restore');

const kindOf = (value: unknown) => (Array.isArray(value) ? 'list' : value === null ? 'null' : typeof value);

/**
 * `stored` with every field of `initial` that is missing in it, or of another kind, as it is there. Lists lose what is
 * no entry.
 */
function sound<Shape extends object>(initial: Shape, stored: unknown): Shape {
  if (!isRecord(stored)) return initial;
  const fields = Object.entries(initial).map(([name, value]) => {
    const kept = stored[name];
    if (kindOf(kept) !== kindOf(value)) return [name, value];
    return [name, Array.isArray(kept) ? kept.filter((entry) => entry !== null) : kept];
  });
  return { ...stored, ...Object.fromEntries(fields) } as Shape;
}

/** The state with the stored parts in it. What is missing or damaged keeps its place in `state`. */
export function withRestoredParts<State extends PersistedState>(
  state: State,
  stored: Record<string, unknown>,
): State {
  const auth = isRecord(stored.auth) ? stored.auth : {};
  return {
    ...state,
    auth: {
      session: sound(state.auth.session, auth.session),
      user: { ...withReadFavorites(sound(initialUserState, auth.user)), shareGroupsLoading: false },
    },
    locale: sound(state.locale, stored.locale),
  };
}
