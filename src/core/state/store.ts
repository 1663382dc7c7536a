import { combineReducers, configureStore, type Middleware, type UnknownAction } from '@reduxjs/toolkit';
import { useDispatch, useSelector } from 'react-redux';
import { forgetBetweenUsers } from '@/core/storage/forgetUser';
import { standardDB, tarloweDB } from '@/core/storage/keyValueStore';
import { MapKeeper } from '@/core/storage/MapKeeper';
import { ModelAutosave } from '@/core/storage/ModelAutosave';
import { modelDataDB } from '@/core/storage/modelDataDB';
import { isOwner, isSentAway } from '@/core/storage/owner';
import { Persistor } from '@/core/storage/Persistor';
import { connectLogging } from '@/core/support/logging';
import { getAt } from '@/core/support/nested';
import { readDictionary } from '@/model/dictionary/standardDictionary';
import common, { commonActions } from './commonSlice';
import daExtension, { workflowActions } from './daExtensionSlice';
import locale from './localeSlice';
import { keptRecords, persistedParts, restoreParts, withRestoredParts } from './persistedParts';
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
  !isSentAway() && isOwner(getAt(auth, 'user.userId'));

/** Keeps the user, the language and chosen analyses over a restart. The start of the page starts it. */
export const persistor = new Persistor<RootState>({
  store,
  records: tarloweDB.store('ui-state'),
  parts: persistedParts,
  restore: (parts) => store.dispatch(restoreParts(isWelcome(parts) ? parts : { ...parts, auth: undefined })),
  mayWrite: () => isOwner(store.getState().auth.user.userId),
});

/** Keeps the open models over a restart. Close them all for good with `forget`. */
export const modelAutosave = new ModelAutosave(store, modelDataDB);

/** Keep the standard dictionaries, and the standard analyses that the user hasn't excluded, over a restart. */
export function createStandardKeepers(store: ReturnType<typeof createStore>) {
  const dictionaries = new MapKeeper<RootState>({
    store,
    records: standardDB.store('dictionaries'),
    select: ({ base }) => base.standardDictionary,
    restore(entries) {
      const read = Object.entries(entries).map(([key, stored]) => [key, readDictionary(stored)]);
      store.dispatch(dictionaryActions.restoreDictionaries(Object.fromEntries(read)));
    },
    failure: '표준사전을 저장하지 못했습니다. 파일로 내보내 보관해 주세요.',
  });
  const analyses = new MapKeeper<RootState>({
    store,
    records: standardDB.store('analyses'),
    select: ({ base }) => keptRecords(base.daExtension.standardAnalysisWorkflow),
    restore: (entries) =>
      store.dispatch(
        workflowActions.restoreRecords({
          workflow: 'standardAnalysisWorkflow',
          records: keptRecords(entries),
        }),
      ),
    failure: '표준분석 결과를 저장하지 못했습니다. 파일로 내보내 보관해 주세요.',
  });
  return [dictionaries, analyses];
}

export const standardKeepers = createStandardKeepers(store);

/** Nothing of this page is written any more. */
export function stopSaving(): void {
  modelAutosave.stop();
  persistor.pause();
  for (const keeper of standardKeepers) keeper.stop();
}

/**
 * To be awaited before a window works with them: they are big, and few start the program for them. False when they
 * can't be read now.
 */
export async function loadStandard(): Promise<boolean> {
  const answers = await Promise.all(standardKeepers.map((keeper) => keeper.start()));
  return !answers.includes(false);
}

/**
 * The standard of a project or model, and the analyses kept for it, go on under another key. To be called before the
 * models have it: an open window would make new records for them.
 */
export async function moveStandard(from: string, to: string): Promise<void> {
  const move = () => {
    store.dispatch(dictionaryActions.renameDictionary({ from, to }));
    for (const workflow of ['standardAnalysisWorkflow', 'attributeBatchWorkflow'] as const) {
      store.dispatch(workflowActions.renameRecord({ workflow, modelKey: from, to }));
    }
  };
  move();
  // What is still on the disk follows.
  await loadStandard();
  move();
}

// First what is in memory, so that nothing of it is written again.
forgetBetweenUsers('model workspace', () => store.dispatch(commonActions.resetState()));
forgetBetweenUsers('analyses', () => store.dispatch(workflowActions.resetWorkflows()));
forgetBetweenUsers('dictionaries', () => store.dispatch(dictionaryActions.resetDictionaries()));
forgetBetweenUsers('standard', () => Promise.all(standardKeepers.map((keeper) => keeper.forget())));
forgetBetweenUsers('stored state', () => persistor.purge());
forgetBetweenUsers('open models', () => modelAutosave.forget());

export const useAppSelector = useSelector.withTypes<RootState>();
export const useAppDispatch = useDispatch.withTypes<typeof store.dispatch>();

/** The working copy of the model that is on show, as it stands now. */
export const activeModel = () => store.getState().base.common.modelInfo;

export const listModels = () => Object.values(store.getState().base.common.multiModelData);
