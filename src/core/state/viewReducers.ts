/*
 * Builds the reducers for what the user sees and where he has been, gathered in one map by action
 * name. Small factories cover the recurring cases: storing one field, storing a toggle that the
 * active model records too, and stepping through the visited places. The others copy the state
 * with the few fields they change, and some also reset a progress value or the state of a load.
 */
import { changeActive } from './changeModel';
import { type CommonState, type LocationHistoryEntry, NO_PROGRESS, type ServerList } from './commonState';
import { reduce } from './reduce';

/** An action that sets one field to its payload. */
const set = <Name extends keyof CommonState>(name: Name) =>
  reduce((state: CommonState, value: CommonState[Name]) =>
    Object.is(state[name], value) ? state : { ...state, [name]: value },
  );

/** Sets a view toggle, and notes it in the active model's settings. The store keeps it for the next start. */
const setToggle = <Name extends 'diagramMode' | 'autoAdjustEdges'>(name: Name) =>
  reduce((state: CommonState, value: CommonState[Name]) => {
    // The view changes in any case. Without a key there is no model to note the toggle in, so this
    // state is then the whole result.
    const next = { ...state, [name]: value };
    const { key, modelConfig } = state.modelInfo;
    return key ? changeActive(next, { modelConfig: { ...modelConfig, [name]: value } }) : next;
  });

const MAX_LOCATIONS = 10;

/**
 * Adds a place the way a browser's history does: whatever lay ahead of the current place is
 * dropped first. With places A, B, C and index 1, pushing D gives A, B, D and index 2.
 */
function pushLocation(state: CommonState, entry: Omit<LocationHistoryEntry, 'timestamp'>): CommonState {
  const { items, currentIndex } = state.locationHistory;
  const visited = items.slice(0, currentIndex + 1);
  const last = visited.at(-1);
  const isSame =
    last?.modelKey === entry.modelKey && last.entityId === entry.entityId && last.attrId === entry.attrId;
  // Pushing the current place again adds nothing and keeps its old timestamp, though the places
  // ahead are still dropped. An eleventh place pushes out the oldest, so the index stays at 9.
  const next = isSame ? visited : [...visited, { ...entry, timestamp: Date.now() }].slice(-MAX_LOCATIONS);
  return { ...state, locationHistory: { items: next, currentIndex: next.length - 1 } };
}

/**
 * Moves only the index and keeps the items, so a step back can be undone by a step forward until
 * pushLocation cuts the list.
 */
const stepLocation = (step: 1 | -1) =>
  reduce((state: CommonState) => {
    const { items, currentIndex } = state.locationHistory;
    const next = currentIndex + step;
    // At either end the same state object comes back: with ten places and index 9, a step forward
    // would give 10 and is ignored.
    if (next < 0 || next >= items.length) return state;
    return { ...state, locationHistory: { items, currentIndex: next } };
  });

/** How the load of one list of the server's dictionary goes. Its rows end it; without them the old ones stay. */
interface ServerListLoad {
  list: ServerList;
  load?: 'loading' | 'failed';
  rows?: CommonState['dictionary'][ServerList];
}

function setServerList(state: CommonState, { list, load, rows }: ServerListLoad): CommonState {
  const { dictionary } = state;
  // A load that is left out is stored as undefined, which clears an earlier 'loading' or 'failed'
  // for this list and leaves the other lists' entries alone.
  const loads = { ...dictionary.loads, [list]: load };
  // Only missing rows keep the old ones; an empty array replaces them. So a failed load still
  // leaves the earlier rows in place.
  return { ...state, dictionary: { ...dictionary, [list]: rows ?? dictionary[list], loads } };
}

/** View state, focus, start-up flags, participation, location history and caches. */
export const viewReducers = {
  setDiagramMode: setToggle('diagramMode'),
  setAutoAdjustEdges: setToggle('autoAdjustEdges'),
  setRelType: set('relType'),
  setViewMode: set('viewMode'),
  setEdgeLabelVisible: set('edgeLabelVisible'),
  setHoveredEdgeId: set('hoveredEdgeId'),
  setSelectionMode: set('selectionMode'),
  setAvailability: reduce(
    (state: CommonState, { canUndo, canRedo }: Pick<CommonState, 'canUndo' | 'canRedo'>) => ({
      ...state,
      canUndo,
      canRedo,
    }),
  ),
  toggleDetailVisibility: reduce((state: CommonState) => ({
    ...state,
    isDetailVisible: !state.isDetailVisible,
  })),
  setIsDetailVisible: set('isDetailVisible'),
  setFocusInfo: set('focusInfo'),
  setUserLoggingMode: set('userLoggingMode'),

  setPersistLoaded: set('persistLoaded'),
  setModelDataRestored: set('modelDataRestored'),
  setModelLoading: reduce((state: CommonState, isModelLoading: boolean) => ({
    ...state,
    isModelLoading,
    modelLoadingProgress: isModelLoading ? state.modelLoadingProgress : NO_PROGRESS,
  })),
  setModelLoadingProgress: set('modelLoadingProgress'),
  setSaving: reduce((state: CommonState, isSaving: boolean) => ({
    ...state,
    isSaving,
    savingProgress: isSaving ? state.savingProgress : NO_PROGRESS,
  })),
  setSavingProgress: set('savingProgress'),

  setLiveParticipation: set('liveParticipation'),

  pushLocationHistory: reduce(pushLocation),
  goBackLocation: stepLocation(-1),
  goForwardLocation: stepLocation(1),

  setServerList: reduce(setServerList),
};
