import { combineReducers, configureStore, type Middleware, type UnknownAction } from '@reduxjs/toolkit';
import { useDispatch, useSelector } from 'react-redux';
import { forgetBetweenUsers } from '@/core/storage/forgetUser';
import { tarloweDB } from '@/core/storage/keyValueStore';
import { ModelAutosave } from '@/core/storage/ModelAutosave';
import { modelDataDB } from '@/core/storage/modelDataDB';
import { Persistor } from '@/core/storage/Persistor';
import { connectLogging } from '@/core/support/logging';
import common, { commonActions } from './commonSlice';
import daExtension, { workflowActions } from './daExtensionSlice';
import locale from './localeSlice';
import { persistedParts, restoreParts, withRestoredParts } from './persistedParts';
import session from './sessionSlice';
import settings from './settingsSlice';
import theme from './themeSlice';
import { writeToggles } from './toggles';
import user from './userSlice';

export function createRootReducer() {
  const reducer = combineReducers({
    theme,
    auth: combineReducers({ session, user }),
    base: combineReducers({ common, daExtension }),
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

/** Keeps the user, the language and chosen analyses over a restart. The start of the page starts it. */
export const persistor = new Persistor<RootState>({
  store,
  records: tarloweDB.store('ui-state'),
  parts: persistedParts,
  restore: (parts) => store.dispatch(restoreParts(parts)),
});

/** Keeps the open models over a restart. Close them all for good with `forget`. */
export const modelAutosave = new ModelAutosave(store, modelDataDB);

// First what is in memory, so that nothing of it is written again.
forgetBetweenUsers('model workspace', () => store.dispatch(commonActions.resetState()));
forgetBetweenUsers('analyses', () => store.dispatch(workflowActions.resetWorkflows()));
forgetBetweenUsers('stored state', () => persistor.purge());
forgetBetweenUsers('open models', () => modelAutosave.forget());

export const useAppSelector = useSelector.withTypes<RootState>();
export const useAppDispatch = useDispatch.withTypes<typeof store.dispatch>();

/** The working copy of the model that is on show, as it stands now. */
export const activeModel = () => store.getState().base.common.modelInfo;

export const listModels = () => Object.values(store.getState().base.common.multiModelData);
