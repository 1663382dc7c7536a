/*
 * Plays restarts of the page: one store writes, and a new store over the same storage must find
 * what was kept and nothing else. The common record goes through a map in memory, while
 * dictionaries and analyses go through their keepers, so those tests forget what they stored
 * before they end. Old attribute batches are module state that every page here shares, hence their
 * tests wait for a move to settle before they look.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { forgetUser } from '@/core/storage/forgetUser';
import { KeyValueDatabase, type KeyValueStore } from '@/core/storage/keyValueStore';
import { Persistor } from '@/core/storage/Persistor';
import { commonActions } from './commonSlice';
import { recordMaps, workflowActions } from './daExtensionSlice';
import { createKeepers } from './keepers';
import { setLang } from './localeSlice';
import { oldBatches } from './oldBatches';
import { persistedParts, restoreParts } from './persistedParts';
import { sessionSignIn } from './sessionSlice';
import { dictionaryActions } from './standardDictionarySlice';
import { createStore } from './store';
import { setUser } from './userSlice';

/**
 * Outlives each `openPage` of a test, as a disk outlives a reload; `afterEach` empties it.
 */
const disk = new Map<string, unknown>();
/**
 * The cast lets three methods pass for a whole store, so calling another one fails only at run
 * time.
 */
const records = {
  get: async (key: string) => disk.get(key),
  set: async (key: string, value: unknown) => void disk.set(key, value),
  delete: async (key: string) => void disk.delete(key),
} as KeyValueStore;

/**
 * Resolves only once `start` has, so a test dispatches onto restored state. Earlier pages stay
 * open, which lets two of them share the disk.
 */
async function openPage() {
  const store = createStore();
  const restore = (parts: Record<string, unknown>) => store.dispatch(restoreParts(parts));
  const persistor = new Persistor({ store, records, parts: persistedParts, restore });
  await persistor.start();
  return { store, persistor };
}

afterEach(() => disk.clear());

test('the user is there after a restart; his token is on no disk', async () => {
  const { store, persistor } = await openPage();
  store.dispatch(sessionSignIn('secret-token'));
  store.dispatch(setUser({ userId: 'kim', userTcd: '01', favoriteList: [] }));
  // `common` is not among `persistedParts`: `NR` is lost with the page, and the next one is back
  // at `IR`.
  store.dispatch(commonActions.setRelType('NR'));
  await persistor.flush();
  expect(JSON.stringify([...disk])).not.toContain('secret-token');

  const { auth, base } = (await openPage()).store.getState();
  // The record holds just `signedIn` of the session; `sound` takes the missing token from the
  // initial state, hence the empty text.
  expect(auth.session).toMatchObject({ token: '', signedIn: true });
  expect(auth.user).toMatchObject({ userId: 'kim', userTcd: '01', favoriteList: [] });
  expect(base.common.relType).toBe('IR');
});

// The parts are JSON texts inside a JSON text, so damage can sit at each level: the whole record,
// one part, a field of another kind such as `userId: 5`, or a `null` in a list.
test.each([
  'no json',
  '{"auth":"no json"}',
  JSON.stringify({ auth: '{"user":{"userId":5,"favoriteList":null},"session":[]}', locale: '7' }),
  JSON.stringify({ auth: '{"user":{"shareGroups":[null],"favProjectCn":[null]}}' }),
])('a damaged record costs nothing but what it held: %s', async (record) => {
  // With another key than the one `Persistor` reads, this test would still pass, since an
  // untouched store equals a new one.
  disk.set('persist:tarlowe', record);
  const { store, persistor } = await openPage();
  expect(store.getState()).toEqual(createStore().getState());
  expect(persistor.hasStarted()).toBe(true);
});

test('of a favourite whose name is damaged only the name is lost', async () => {
  const user = {
    favoriteList: [{ shortLabel: 'S', label: {} }, { label: '열기' }],
    favMdlrmdlCn: [{ mdlrmdlId: 'MDL1', modelNm: { a: 1 }, pinned: true }],
    favProjectCn: [{ projectNm: {} }, { projectNm: '영업' }],
  };
  disk.set('persist:tarlowe', JSON.stringify({ auth: JSON.stringify({ user }) }));
  // Lists must match in length too: the entry without `shortLabel` and the project without a
  // usable name are gone, while `pinned` survives beside an emptied name.
  expect((await openPage()).store.getState().auth.user).toMatchObject({
    favoriteList: [{ shortLabel: 'S', label: '' }],
    favMdlrmdlCn: [{ mdlrmdlId: 'MDL1', modelNm: '', pinned: true }],
    favProjectCn: [{ projectNm: '영업' }],
  });
});

test('a purge also drops the write that waits', async () => {
  const { store, persistor } = await openPage();
  // Not flushed, so this change is still waiting when the purge comes.
  store.dispatch(setUser({ userId: 'kim' }));
  await persistor.purge();
  await persistor.flush();
  expect(disk.size).toBe(0);
});

test('a window writes its user beside what another one keeps', async () => {
  const [first, second] = [await openPage(), await openPage()];
  // This page opened before the change to `en` and still holds `ko`; leaving `locale` keeps its
  // own write from putting that back.
  second.persistor.leave(['locale']);
  first.store.dispatch(setLang('en'));
  await first.persistor.flush();
  second.store.dispatch(setUser({ userId: 'kim' }));
  await second.persistor.flush();
  const { auth, locale } = (await openPage()).store.getState();
  expect([auth.user.userId, locale.currentLang]).toEqual(['kim', 'en']);

  // A purge doesn't end the keeping: the next change, `lee`, is written again.
  await second.persistor.purge();
  second.store.dispatch(setUser({ userId: 'lee' }));
  await second.persistor.flush();
  expect((await openPage()).store.getState().auth.user.userId).toBe('lee');
});

/** What a new page finds of the dictionaries and analyses. */
async function openKept() {
  const store = createStore();
  // Spread into an array because the iterator of `values()` could be walked only once, and both
  // start and end need the keepers.
  const keepers = [...createKeepers(store).values()];
  await Promise.all(keepers.map((keeper) => keeper.start()));
  const endPage = (end: 'flush' | 'forget') => Promise.all(keepers.map((keeper) => keeper[end]()));
  return { store, endPage };
}

test('what every analysis gave is there after a restart, until the user or the next one forgets it', async () => {
  // Other files leave theirs.
  await (await openKept()).endPage('forget');
  const first = await openKept();
  // Taken before any dispatch, to compare with the page opened after the last `forget`.
  const fresh = first.store.getState().base;
  const records = { a: { currentStep: 2, step1: { rows: ['고객'] }, names: [] } };
  for (const map of recordMaps) first.store.dispatch(workflowActions.restoreRecords({ map, records }));
  const word = { physicalWord: 'CUST', logicalWordKr: '고객', logicalWordEn: '' };
  const dictionary = { termDictionary: [], wordDictionary: [word], domainDictionary: [] };
  first.store.dispatch(dictionaryActions.storeDictionary({ modelKey: 'a', dictionary }));
  const { daExtension } = first.store.getState().base;
  await first.endPage('flush');

  const second = await openKept();
  expect(second.store.getState().base).toMatchObject({ daExtension, standardDictionary: { a: dictionary } });
  const place = { workflow: 'standardAnalysisWorkflow', modelKey: 'a' } as const;
  // Two ways to drop an analysis, by no longer persisting it and by clearing its workflow; the
  // third page must find both maps empty and the others whole.
  second.store.dispatch(workflowActions.keepWorkflow({ ...place, persist: false }));
  second.store.dispatch(workflowActions.clearWorkflow({ workflow: 'namingRuleWorkflow' }));
  await second.endPage('flush');

  const third = await openKept();
  const kept = { ...daExtension, standardAnalysisWorkflow: {}, namingRuleWorkflow: {} };
  expect(third.store.getState().base.daExtension).toEqual(kept);
  await third.endPage('forget');
  expect((await openKept()).store.getState().base).toEqual(fresh);
});

test('an attribute batch of an earlier version leaves the common record once it has a place of its own', async () => {
  const batch = { currentStep: 1, persistWorkflow: true, step1: { file: { name: '속성.csv' } } };
  const stored = { attributeBatchWorkflow: { a: batch } };
  // Fails only the first call; `oldBatches` catches the error and keeps `left`, so the very same
  // object is still there for the common record.
  const write = vi.spyOn(KeyValueDatabase.prototype, 'store').mockImplementationOnce(() => {
    throw new Error('full');
  });
  oldBatches.move(stored);
  await oldBatches.whenMoved();
  expect(oldBatches.get()).toBe(stored);
  write.mockRestore();
  oldBatches.move(stored);
  // `move` returns before its write is done; `left` is cleared only after `setAll` has succeeded.
  await oldBatches.whenMoved();
  expect(oldBatches.get()).toBeUndefined();
  const page = await openKept();
  expect(page.store.getState().base.daExtension.attributeBatchWorkflow).toEqual({ a: batch });
  await page.endPage('forget');
});

test('an attribute batch that has no place of its own yet is not left to the next user', async () => {
  vi.spyOn(KeyValueDatabase.prototype, 'store').mockImplementationOnce(() => {
    throw new Error('full');
  });
  oldBatches.move({ attributeBatchWorkflow: { a: { currentStep: 1 } } });
  // Called without waiting for the move, because the handler in `oldBatches` does that itself. The
  // single failure has already fallen on `move`, which asks for the store before it returns.
  await forgetUser();
  expect(oldBatches.get()).toBeUndefined();
});
