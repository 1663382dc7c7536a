import { createAction } from '@reduxjs/toolkit';
import { isRecord } from '@/core/support/nested';
import type { DaExtensionState, WorkflowMap } from './daExtensionSlice';
import type { LocaleState } from './localeSlice';
import type { SessionState } from './sessionSlice';
import { initialUserState, type UserState, withReadFavorites } from './userSlice';

interface PersistedState {
  auth: { session: SessionState; user: UserState };
  locale: LocaleState;
  base: { daExtension: DaExtensionState };
}

/** Those small enough for the common record. */
const WORKFLOWS = ['attributeBatchWorkflow'] as const;

/** The records that the user chose to keep. */
export const keptRecords = (records: object): WorkflowMap =>
  Object.fromEntries(
    Object.entries(records).filter(([, record]) => isRecord(record) && record.persistWorkflow === true),
  );

/** The analyses whose results the user chose to keep. */
export function filterPersistableWorkflows(workflows: unknown): Partial<DaExtensionState> {
  const kept: Partial<DaExtensionState> = {};
  for (const name of WORKFLOWS) {
    const map = isRecord(workflows) && workflows[name];
    if (!isRecord(map)) continue;
    const records = keptRecords(map);
    if (Object.keys(records).length > 0) kept[name] = records;
  }
  return kept;
}

let lastKept: Partial<DaExtensionState> = {};

/** The kept analyses: the same object as before until one of them changes. */
function selectKeptWorkflows(workflows: DaExtensionState): Partial<DaExtensionState> {
  const kept = filterPersistableWorkflows(workflows);
  const isSame = WORKFLOWS.every((name) => isSameMap(kept[name], lastKept[name]));
  if (!isSame) lastKept = kept;
  return lastKept;
}

function isSameMap(map: WorkflowMap = {}, other: WorkflowMap = {}): boolean {
  const keys = Object.keys(map);
  return keys.length === Object.keys(other).length && keys.every((key) => map[key] === other[key]);
}

/** What of the state outlives the page. The open models have a database of their own. */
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
  daExtension: {
    select: (state: PersistedState) => selectKeptWorkflows(state.base.daExtension),
    toRecord: (kept: Partial<DaExtensionState>) => kept,
  },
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
    base: {
      ...state.base,
      daExtension: { ...state.base.daExtension, ...filterPersistableWorkflows(stored.daExtension) },
    },
  };
}
