import { afterEach, expect, test, vi } from 'vitest';
import type { KeyValueStore } from '@/core/storage/keyValueStore';
import { Persistor } from '@/core/storage/Persistor';
import { commonActions } from './commonSlice';
import { type WorkflowName, workflowActions } from './daExtensionSlice';
import { persistedParts, restoreParts } from './persistedParts';
import { sessionSignIn } from './sessionSlice';
import { dictionaryActions } from './standardDictionarySlice';
import { createStandardKeepers, createStore } from './store';
import { setUser } from './userSlice';

const disk = new Map<string, unknown>();
const records = {
  get: async (key: string) => disk.get(key),
  set: async (key: string, value: unknown) => void disk.set(key, value),
  delete: async (key: string) => void disk.delete(key),
} as KeyValueStore;

async function openPage() {
  const store = createStore();
  const restore = (parts: Record<string, unknown>) => store.dispatch(restoreParts(parts));
  const persistor = new Persistor({ store, records, parts: persistedParts, restore });
  await persistor.start();
  return { store, persistor };
}

afterEach(() => disk.clear());

test('the user and the analyses he keeps are there after a restart; his token is on no disk', async () => {
  const { store, persistor } = await openPage();
  const keep = (workflow: WorkflowName, modelKey: string, persist: boolean) =>
    store.dispatch(workflowActions.keepWorkflow({ workflow, modelKey, persist }));
  store.dispatch(sessionSignIn('secret-token'));
  store.dispatch(setUser({ userId: 'kim', userTcd: '01', favoriteList: [] }));
  keep('attributeBatchWorkflow', 'a', true);
  keep('attributeBatchWorkflow', 'b', false);
  keep('standardAnalysisWorkflow', 'a', true);
  store.dispatch(commonActions.setRelType('NR'));
  await persistor.flush();
  expect(JSON.stringify([...disk])).not.toContain('secret-token');

  const { auth, base } = (await openPage()).store.getState();
  expect(auth.session).toMatchObject({ token: '', signedIn: true });
  expect(auth.user).toMatchObject({ userId: 'kim', userTcd: '01', favoriteList: [] });
  expect(Object.keys(base.daExtension.attributeBatchWorkflow)).toEqual(['a']);
  // Too big for this record, it has one of its own.
  expect(base.daExtension.standardAnalysisWorkflow).toEqual({});
  expect(base.common.relType).toBe('IR');
});

test.each([
  'no json',
  '{"auth":"no json"}',
  JSON.stringify({ auth: '{"user":{"userId":5,"favoriteList":null},"session":[]}', locale: '7' }),
  JSON.stringify({ auth: '{"user":{"shareGroups":[null],"favProjectCn":[null]}}' }),
])('a damaged record costs nothing but what it held: %s', async (record) => {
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
  expect((await openPage()).store.getState().auth.user).toMatchObject({
    favoriteList: [{ shortLabel: 'S', label: '' }],
    favMdlrmdlCn: [{ mdlrmdlId: 'MDL1', modelNm: '', pinned: true }],
    favProjectCn: [{ projectNm: '영업' }],
  });
});

test('a purge also drops the write that waits', async () => {
  const { store, persistor } = await openPage();
  store.dispatch(setUser({ userId: 'kim' }));
  await persistor.purge();
  await persistor.flush();
  expect(disk.size).toBe(0);
});

test('only a change of a kept analysis is written, and others cost nothing', async () => {
  const { store, persistor } = await openPage();
  const write = vi.spyOn(records, 'set');
  const storeStep = (workflow: WorkflowName, word: string) =>
    store.dispatch(
      workflowActions.storeStep({ workflow, modelKey: 'a', step: 'step1', result: { words: [word] } }),
    );
  storeStep('attributeBatchWorkflow', '고객');
  storeStep('wordCandidateWorkflow', '고객');
  await persistor.flush();
  expect(write).not.toHaveBeenCalled();

  const attributeBatch = { workflow: 'attributeBatchWorkflow', modelKey: 'a' } as const;
  store.dispatch(workflowActions.keepWorkflow({ ...attributeBatch, persist: true }));
  await persistor.flush();
  storeStep('wordCandidateWorkflow', '주문');
  await persistor.flush();
  expect(write).toHaveBeenCalledOnce();
  storeStep('attributeBatchWorkflow', '주문');
  await persistor.flush();
  expect(disk.get('persist:tarlowe')).toContain('주문');
});

test('a window writes its user beside the analyses that another one keeps', async () => {
  const [first, second] = [await openPage(), await openPage()];
  second.persistor.leave(['daExtension']);
  const batch = { workflow: 'attributeBatchWorkflow', modelKey: 'a', persist: true } as const;
  first.store.dispatch(workflowActions.keepWorkflow(batch));
  await first.persistor.flush();
  second.store.dispatch(setUser({ userId: 'kim' }));
  await second.persistor.flush();
  const { auth, base } = (await openPage()).store.getState();
  expect(auth.user.userId).toBe('kim');
  expect(Object.keys(base.daExtension.attributeBatchWorkflow)).toEqual(['a']);

  await second.persistor.purge();
  second.store.dispatch(setUser({ userId: 'lee' }));
  await second.persistor.flush();
  expect((await openPage()).store.getState().auth.user.userId).toBe('lee');
});

test('a standard dictionary is there after a restart, and its analysis unless the user chose otherwise', async () => {
  const place = { workflow: 'standardAnalysisWorkflow', modelKey: 'a' } as const;
  const word = { physicalWord: 'CUST', logicalWordKr: '고객', logicalWordEn: '' };
  const dictionary = { termDictionary: [], wordDictionary: [word], domainDictionary: [] };
  async function openStandard() {
    const store = createStore();
    const keepers = createStandardKeepers(store);
    await Promise.all(keepers.map((keeper) => keeper.start()));
    const { standardDictionary, daExtension } = store.getState().base;
    return {
      store,
      found: [standardDictionary, Object.keys(daExtension.standardAnalysisWorkflow)],
      endPage: (end: 'flush' | 'forget') => Promise.all(keepers.map((keeper) => keeper[end]())),
    };
  }

  const first = await openStandard();
  first.store.dispatch(workflowActions.initWorkflow(place));
  first.store.dispatch(dictionaryActions.storeDictionary({ modelKey: 'a', dictionary }));
  await first.endPage('flush');

  const second = await openStandard();
  expect(second.found).toEqual([{ a: dictionary }, ['a']]);
  second.store.dispatch(workflowActions.keepWorkflow({ ...place, persist: false }));
  await second.endPage('flush');

  const third = await openStandard();
  expect(third.found).toEqual([{ a: dictionary }, []]);
  await third.endPage('forget');
  expect((await openStandard()).found).toEqual([{}, []]);
});
