import { type LoggingMode, logInfo } from '@/core/support/logging';
import type { RelType } from '@/model/records/edges';
import type { ModelRecord } from '@/model/records/model';
import type { IdentifierChange } from '@/model/relationships/identifierRecords';
import { changeActive } from './changeActive';
import {
  type ApiRegistryEntry,
  type CommonState,
  type DictionaryTerm,
  type DictionaryWord,
  type EntityInfo,
  type FocusInfo,
  type LocationHistoryEntry,
  NO_PROGRESS,
  type Progress,
  type RefineResult,
} from './commonState';
import { reduce } from './reduce';
import { type Toggles, writeToggle } from './toggles';

/** An action that sets one field to its payload. */
const set = <Name extends keyof CommonState>(name: Name) =>
  reduce((state: CommonState, value: CommonState[Name]) =>
    Object.is(state[name], value) ? state : { ...state, [name]: value },
  );

/** Sets a view toggle, remembers it for the next start, and notes it in the active model's settings. */
const setToggle = <Name extends 'diagramMode' | 'autoAdjustEdges'>(name: Name) =>
  reduce((state: CommonState, value: CommonState[Name]) => {
    writeToggle(name, value as Toggles[Name]);
    const next = { ...state, [name]: value };
    const { key, modelConfig } = state.modelInfo;
    return key ? changeActive(next, { modelConfig: { ...modelConfig, [name]: value } }) : next;
  });

const MAX_LOCATIONS = 10;

function pushLocation(state: CommonState, entry: Omit<LocationHistoryEntry, 'timestamp'>): CommonState {
  const { items, currentIndex } = state.locationHistory;
  const visited = items.slice(0, currentIndex + 1);
  const last = visited.at(-1);
  const isSame =
    last?.modelKey === entry.modelKey && last.entityId === entry.entityId && last.attrId === entry.attrId;
  const next = isSame ? visited : [...visited, { ...entry, timestamp: Date.now() }].slice(-MAX_LOCATIONS);
  return { ...state, locationHistory: { items: next, currentIndex: next.length - 1 } };
}

const stepLocation = (step: 1 | -1) =>
  reduce((state: CommonState) => {
    const { items, currentIndex } = state.locationHistory;
    const next = currentIndex + step;
    if (next < 0 || next >= items.length) return state;
    return { ...state, locationHistory: { items, currentIndex: next } };
  });

const setDictionary = <Name extends 'words' | 'terms' | 'domainGroup' | 'infotype'>(name: Name) =>
  reduce((state: CommonState, list: CommonState['dictionary'][Name]) => ({
    ...state,
    dictionary: { ...state.dictionary, [name]: list, loading: false },
  }));

const failDictionary = reduce((state: CommonState, error: string | null) => ({
  ...state,
  dictionary: { ...state.dictionary, loading: false, error },
}));

/** View state, focus, start-up flags, participation, location history and caches. */
export const viewReducers = {
  setDiagramMode: setToggle('diagramMode'),
  setAutoAdjustEdges: setToggle('autoAdjustEdges'),
  setRelType: set('relType') as ReturnType<typeof reduce<CommonState, RelType>>,
  setViewMode: set('viewMode'),
  setEdgeLabelVisible: set('edgeLabelVisible'),
  setHoveredEdgeId: set('hoveredEdgeId'),
  setSelectionMode: set('selectionMode'),
  setIsUndo: set('isUndo'),
  setIsRedo: set('isRedo'),
  toggleDetailVisibility: reduce((state: CommonState) => ({
    ...state,
    isDetailVisible: !state.isDetailVisible,
  })),
  setIsDetailVisible: set('isDetailVisible'),
  setCurrentRouteKey: set('currentRouteKey'),
  setFocusInfo: reduce((state: CommonState, focusInfo: FocusInfo) => ({ ...state, focusInfo })),
  setEntityInfo: reduce((state: CommonState, entityInfo: EntityInfo) => ({ ...state, entityInfo })),
  setIdentifierChanged: reduce((state: CommonState, identifierChanged: IdentifierChange | null) => {
    if (identifierChanged) logInfo('setIdentifierChanged action.payload', identifierChanged);
    return { ...state, identifierChanged };
  }),
  setUserLoggingMode: reduce((state: CommonState, userLoggingMode: LoggingMode) => ({
    ...state,
    userLoggingMode,
  })),

  setPersistLoaded: set('persistLoaded'),
  setModelDataRestored: set('modelDataRestored'),
  setAppInitialized: set('appInitialized'),
  setModelLoading: reduce((state: CommonState, isModelLoading: boolean) => ({
    ...state,
    isModelLoading,
    modelLoadingProgress: isModelLoading ? state.modelLoadingProgress : NO_PROGRESS,
  })),
  setModelLoadingProgress: reduce((state: CommonState, modelLoadingProgress: Progress) => ({
    ...state,
    modelLoadingProgress,
  })),
  setSaving: reduce((state: CommonState, isSaving: boolean) => ({
    ...state,
    isSaving,
    savingProgress: isSaving ? state.savingProgress : NO_PROGRESS,
  })),
  setSavingProgress: reduce((state: CommonState, savingProgress: Progress) => ({ ...state, savingProgress })),

  setLiveParticipation: reduce((state: CommonState, value: CommonState['liveParticipation']) => ({
    ...state,
    liveParticipation: value,
  })),
  setLiveModel: reduce((state: CommonState, liveModel: Partial<ModelRecord>) => ({ ...state, liveModel })),
  setLiveMdlrmdlId: set('liveMdlrmdlId'),

  pushLocationHistory: reduce(pushLocation),
  goBackLocation: stepLocation(-1),
  goForwardLocation: stepLocation(1),

  setDictionaryWordsSuccess: setDictionary('words') as ReturnType<
    typeof reduce<CommonState, DictionaryWord[]>
  >,
  setDictionaryTermsSuccess: setDictionary('terms') as ReturnType<
    typeof reduce<CommonState, DictionaryTerm[]>
  >,
  setDictionaryDomainGroupSuccess: setDictionary('domainGroup'),
  setDictionaryInfotypeSuccess: setDictionary('infotype'),
  setDictionaryWordsFailure: failDictionary,
  setDictionaryTermsFailure: failDictionary,
  setDictionaryDomainGroupFailure: failDictionary,
  setDictionaryInfotypeFailure: failDictionary,

  setApiList: reduce((state: CommonState, apiList: ApiRegistryEntry[]) => ({
    ...state,
    apiList: [...apiList],
    apiListLoaded: true,
  })),

  setEntityRefineResult: reduce(
    (state: CommonState, entityRefineResult: RefineResult): CommonState => ({
      ...state,
      entityRefineResult,
    }),
  ),
  setAttributeRefineResult: reduce(
    (state: CommonState, attributeRefineResult: RefineResult): CommonState => ({
      ...state,
      attributeRefineResult,
    }),
  ),
  clearEntityRefineResult: reduce(
    (state: CommonState): CommonState => ({ ...state, entityRefineResult: null }),
  ),
  clearAttributeRefineResult: reduce(
    (state: CommonState): CommonState => ({ ...state, attributeRefineResult: null }),
  ),
};
