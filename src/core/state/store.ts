import { combineReducers, configureStore, type Middleware, type UnknownAction } from '@reduxjs/toolkit';
import { useDispatch, useSelector } from 'react-redux';
import { forgetBetweenUsers, nameKept } from '@/core/storage/forgetUser';
import { historyDB } from '@/core/storage/historyDB';
import { tarloweDB } from '@/core/storage/keyValueStore';
import { ModelAutosave } from '@/core/storage/ModelAutosave';
import { modelDataDB } from '@/core/storage/modelDataDB';
import { dismissal, isOwner } from '@/core/storage/owner';
import { Persistor } from '@/core/storage/Persistor';
import { connectLogging } from '@/core/support/logging';
import { getAt } from '@/core/support/nested';
import type { ModelRecord } from '@/model/records/model';
import common, { commonActions } from './commonSlice';
import daExtension, { recordMaps, workflowActions } from './daExtensionSlice';
import { createKeepers, type KeptName } from './keepers';
import locale from './localeSlice';
import { oldBatches } from './oldBatches';
import { persistedParts, restoreParts, withRestoredParts } from './persistedParts';
import session from './sessionSlice';
import settings from './settingsSlice';
import standardDictionary, { dictionaryActions } from './standardDictionarySlice';
import theme from './themeSlice';
import { writeToggles } from './toggles';
import user from './userSlice';

export function createRootReducer() {
  const reducer = combineReducers({
    theme,
    auth: combineReducers({ session, user }),
    base: combineReducers({ common, daExtension, standardDictionary }),
    locale,
    settings,
  });
  return (state: ReturnType<typeof reducer> | undefined, action: UnknownAction) =>
    state && restoreParts.match(action) ? withRestoredParts(state, action.payload) : reducer(state, action);
}

export type RootState = ReturnType<ReturnType<typeof createRootReducer>>;

/** The view toggles hold for the next start as well. */
const keepToggles: Middleware = () => (next) => (action) => {
  const { setAutoAdjustEdges, setDiagramMode } = commonActions;
  if (setDiagramMode.match(action)) writeToggles({ diagramMode: action.payload });
  if (setAutoAdjustEdges.match(action)) writeToggles({ autoAdjustEdges: action.payload });
  return next(action);
};

export const createStore = () =>
  configureStore({
    reducer: createRootReducer(),
    // These checks walk through every record of the model at each dispatch.
    middleware: (defaults) =>
      defaults({ immutableCheck: false, serializableCheck: false }).concat(keepToggles),
    devTools: false,
  });

export const store = createStore();

connectLogging(() => store.getState().base.common.userLoggingMode);

/** A user whose session another window has replaced is not restored. */
const isWelcome = ({ auth }: Record<string, unknown>): boolean =>
  !dismissal() && isOwner(getAt(auth, 'user.userId'));

/** Keeps the user and the language over a restart. The start of the page starts it. */
export const persistor = new Persistor<RootState>({
  store,
  records: tarloweDB.store('ui-state'),
  parts: persistedParts,
  restore(parts) {
    store.dispatch(restoreParts(isWelcome(parts) ? parts : { ...parts, auth: undefined }));
    oldBatches.move(parts.daExtension);
  },
  mayWrite: () => isOwner(store.getState().auth.user.userId),
});

/** Keeps the open models over a restart. Close them all for good with `forget`. */
export const modelAutosave = new ModelAutosave(store, modelDataDB);

export const keepers = createKeepers(store);

/** Leaves saving to another window for good, even if that closes: two would overwrite each other's work. */
export function leaveSaving(): void {
  modelAutosave.stop();
  persistor.leave(['daExtension']);
  for (const keeper of keepers.values()) keeper.stop();
  for (const database of [modelDataDB, historyDB]) database.stopWriting();
}

/** Nothing of this page is written any more. */
export function stopSaving(): void {
  modelAutosave.stop();
  persistor.pause();
  for (const keeper of keepers.values()) keeper.stop();
}

// First what is in memory, so that nothing of it is written again.
forgetBetweenUsers('model workspace', () => store.dispatch(commonActions.resetState()));
forgetBetweenUsers('analyses', () => store.dispatch(workflowActions.resetWorkflows()));
forgetBetweenUsers('dictionaries', () => store.dispatch(dictionaryActions.resetDictionaries()));
forgetBetweenUsers('kept records', () => Promise.all([...keepers.values()].map((keeper) => keeper.forget())));
forgetBetweenUsers('stored state', () => persistor.purge());
forgetBetweenUsers('open models', () => modelAutosave.forget());

async function holdsRecords(names: KeptName[]): Promise<boolean> {
  const answers = await Promise.all(names.map((name) => keepers.get(name)?.mayHoldAny()));
  return answers.includes(true);
}
nameKept('표준사전', () => holdsRecords(['standardDictionary']));
nameKept('분석 결과', () => holdsRecords(recordMaps));

export const useAppSelector = useSelector.withTypes<RootState>();
export const useAppDispatch = useDispatch.withTypes<typeof store.dispatch>();

/** The working copy of the model that is on show, as it stands now. */
export const activeModel = () => store.getState().base.common.modelInfo;

/** An open model as it stands now; nothing once it is closed. */
export const findModel = (key: string): ModelRecord | undefined =>
  store.getState().base.common.multiModelData[key];

export const listModels = () => Object.values(store.getState().base.common.multiModelData);
