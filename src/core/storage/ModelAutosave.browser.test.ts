/*
 * Drives ModelAutosave in a browser with a real store, faked time and a database of spies. The
 * tests change the store, move the clock or send `beforeunload` to the window, then look at
 * `saved` for what was written and for whom, or listen to the event bus for what the user is told.
 * Each test opens a page of its own, which `afterEach` stops again.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { EventBus } from '@/core/bus/EventBus';
import { commonActions } from '@/core/state/commonSlice';
import { createStore } from '@/core/state/store';
import { setUser } from '@/core/state/userSlice';
import type { ModelRecord } from '@/model/records/model';
import { buildModel } from '../../../test/buildModel';
import { ModelAutosave } from './ModelAutosave';

const model = buildModel({ 고객: ['#고객ID'] });

function openPage({ isRestored = true } = {}) {
  const store = createStore();
  const saved: { names: string[]; ownerId?: string }[] = [];
  const database = {
    saveModels: vi.fn(async (models: object, _key?: string | null, options?: { ownerId?: string }) => {
      const names = Object.values(models as Record<string, ModelRecord>).map((each) => each.modelName);
      saved.push({ names, ownerId: options?.ownerId });
      return [] as ModelRecord[];
    }),
    clearModels: vi.fn(async () => {}),
  };
  const autosave = new ModelAutosave(store, database);
  autosave.start();
  store.dispatch(setUser({ userId: 'kim' }));
  store.dispatch(commonActions.setModelInfo(model));
  // With both flags set the models count as new work, so a restored page has a save waiting from
  // the start and a test can `flush` without an edit.
  if (isRestored) {
    store.dispatch(commonActions.setPersistLoaded(true));
    store.dispatch(commonActions.setModelDataRestored(true));
  }
  const rename = (modelName: string) => store.dispatch(commonActions.setModelInfo({ ...model, modelName }));
  return { store, saved, database, autosave, rename };
}

let page: ReturnType<typeof openPage>;
beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  // The tests share one window: without `stop`, this page's `beforeunload` listeners would answer
  // the events of later tests.
  page.autosave.stop();
  vi.useRealTimers();
});

test('ten seconds of editing are written once, two seconds after the last edit', async () => {
  page = openPage();
  // The tenth edit is made at second 9 and the loop ends at second 10. Its write falls due at
  // second 11, within the last advance.
  for (let second = 1; second <= 10; second++) {
    page.rename(`이름 ${second}`);
    await vi.advanceTimersByTimeAsync(1000);
  }
  expect(page.saved).toEqual([]);
  await vi.advanceTimersByTimeAsync(2000);
  expect(page.saved).toEqual([{ names: ['이름 10'], ownerId: 'kim' }]);
});

test('a hand in motion is not held up by saving, but not for ever', async () => {
  page = openPage();
  const move = async (ms: number) => {
    for (let passed = 0; passed < ms; passed += 100) {
      document.dispatchEvent(new PointerEvent('pointermove'));
      await vi.advanceTimersByTimeAsync(100);
    }
  };
  await move(4000);
  expect(page.saved).toHaveLength(0);
  await vi.advanceTimersByTimeAsync(300);
  expect(page.saved).toHaveLength(1);
  page.rename('새 이름');
  // The pointer doesn't rest once in these 8 seconds, yet the save comes, long before the 30
  // seconds of `LONGEST_DELAY_MS` are over.
  await move(8000);
  expect(page.saved).toHaveLength(2);
});

test('nothing is saved before the stored models are back', async () => {
  page = openPage({ isRestored: false });
  page.rename('새 이름');
  await vi.advanceTimersByTimeAsync(10_000);
  expect(page.saved).toEqual([]);
});

test('a save that waits is dropped when the models are emptied for the next user', async () => {
  page = openPage();
  page.rename('새 이름');
  page.store.dispatch(commonActions.resetState());
  await vi.advanceTimersByTimeAsync(10_000);
  expect(page.saved).toEqual([]);
});

test('models whose session has expired still belong to their owner', async () => {
  page = openPage();
  // The store has no user id now, and `noticeChange` falls back on the owner it knew before.
  page.store.dispatch(setUser({}));
  await page.autosave.flush();
  expect(page.saved).toEqual([{ names: ['시험 모델'], ownerId: 'kim' }]);
});

test('closing the page saves at once, also what is just being written', async () => {
  page = openPage();
  const close = () => window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  close();
  // The first save is still under way here, so `flush` writes again. By the third event it has
  // settled and nothing waits: two saves in all.
  close();
  await vi.advanceTimersByTimeAsync(0);
  close();
  expect(page.saved).toHaveLength(2);
});

test('the user is told once when his work can no longer be kept', async () => {
  page = openPage();
  const messages: string[] = [];
  const listen = (text: string) => void messages.push(text);
  EventBus.on('SHOW-MSG', listen);
  // A rejection counts all models as unsaved, the second answer names the same key again, and the
  // third save succeeds. Only the first brings a key the user hasn't been told of.
  page.database.saveModels.mockRejectedValueOnce(new Error('disk full')).mockResolvedValueOnce([model]);
  for (const name of ['첫째', '둘째', '셋째']) {
    page.rename(name);
    await page.autosave.flush();
  }
  EventBus.off('SHOW-MSG', listen);
  expect(messages).toHaveLength(1);
});

test('the message names the one model that is not kept', async () => {
  page = openPage();
  const listen = vi.fn();
  EventBus.on('SHOW-MSG', listen);
  const broken = { ...model, key: 'b', modelName: '너무 큰 모델' };
  page.store.dispatch(commonActions.addMultiModelData(broken));
  // One of two models is refused, so the message carries its name; if all were refused it would
  // name none.
  page.database.saveModels.mockResolvedValueOnce([broken]);
  await page.autosave.flush();
  EventBus.off('SHOW-MSG', listen);
  expect(listen).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('"너무 큰 모델" 모델을'), 'warning');
});

test('a save under way when all models are closed has nothing to tell, and holds no window back', async () => {
  page = openPage();
  const listen = vi.fn();
  EventBus.on('SHOW-MSG', listen);
  let fail = (_unsaved: ModelRecord[]) => {};
  page.database.saveModels.mockReturnValueOnce(new Promise((resolve) => (fail = resolve)));
  await vi.advanceTimersByTimeAsync(3000);
  page.store.dispatch(commonActions.closeModels([model.key]));
  await page.autosave.closeAll();
  // Despite its name this resolves the first save, with a list of unsaved models. `closeAll` has
  // begun a newer save meanwhile, so the late answer is ignored.
  fail([model]);
  await vi.advanceTimersByTimeAsync(0);
  EventBus.off('SHOW-MSG', listen);
  expect(listen).not.toHaveBeenCalled();
  expect(window.dispatchEvent(new Event('beforeunload', { cancelable: true }))).toBe(true);
});

test('a save that failed is tried again, and at once when the page closes', async () => {
  page = openPage();
  page.database.saveModels.mockRejectedValueOnce(new Error('disk full')).mockRejectedValueOnce(new Error());
  await vi.advanceTimersByTimeAsync(3000);
  expect(page.database.saveModels).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(30_000);
  expect(page.database.saveModels).toHaveBeenCalledTimes(2);
  // The second failure left the change waiting, so `flush` saves now and not after another 30
  // seconds.
  await page.autosave.flush();
  expect(page.saved).toHaveLength(1);
});
