/*
 * Runs undo histories against the real stores: the Redux store, historyManager in memory and
 * historyDB. Where saved steps matter, a test writes them through historyDB first, and some start
 * restoreHistory without awaiting it, so that edits, closing or forgetting fall into the time of
 * reading. Results are then compared in memory and in storage. Random keys keep the tests apart,
 * since none of these stores is reset in between. Steps are looked up under the bare key, which is
 * where they lie only while no user id is set.
 */
import { expect, test, vi } from 'vitest';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { historyDB } from '@/core/storage/historyDB';
import { closeModels } from '@/editing/models';
import { randomId } from '@/model/records/ids';
import type { ModelRecord } from '@/model/records/model';
import { buildModel } from '../../../test/buildModel';
import { historyManager } from './historyManager';
import { flushHistorySaves, forgetAllHistories, restoreHistory } from './historyStorage';
import { recordStep } from './recording';

/**
 * A history that was deleted and one that was never written both come out as an empty list.
 */
const stepsOf = async (key: string) =>
  ((await historyDB.loadHistory(key))?.past ?? []) as { action: string; state: ModelRecord }[];

test('steps of the last run come before those made while they were read, and share what is unchanged', async () => {
  const key = randomId(10);
  const model = buildModel({ 고객: ['#고객번호'], 주문: [] }, [], { key });
  // The clone equals the model's records without being them, so the identity check at the end
  // holds only if restoring swaps in the record of the open model.
  const before = structuredClone({ ...model, attrs: [model.attrs[0], { entityId: '주문', items: [] }] });
  await historyDB.saveHistory(key, { past: [{ state: before, action: '속성 추가', timestamp: 1 }] });

  store.dispatch(commonActions.setModelInfo(model));
  const reading = restoreHistory(key);
  // Made before the stored steps arrive. readHistory finds it in the manager and puts it behind
  // the saved ones, instead of starting from the saved history alone.
  recordStep(activeModel(), '바로 한 일');
  await reading;
  const past = historyManager.get(key)?.past ?? [];
  expect(past.map((step) => step.action)).toEqual(['속성 추가', '바로 한 일']);
  expect(past[0].state).toEqual(before);
  expect(past[0].state.attrs[0]).toBe(activeModel().attrs[0]);
});

test('boxes moved a little cost no step of the last run', async () => {
  const key = randomId(10);
  const step = { state: buildModel({ 고객: [] }, [], { key }), action: '변경', timestamp: 1 };
  // Thirty pairs make sixty entries. newestOf counts only the listed half, so all pairs stay; were
  // nudges counted too, only fifteen listed steps would be left.
  const past = Array.from({ length: historyManager.maxHistorySize }, () => [
    step,
    { ...step, isNudge: true },
  ]);
  await historyDB.saveHistory(key, { past: past.flat(), future: [] });
  // This model holds another box than the saved states. If it matched the newest one, readHistory
  // would take that for an edit that was never saved and drop it.
  await restoreHistory(key, buildModel({ 주문: [] }, [], { key }));
  expect(historyManager.getSize(key).past).toBe(historyManager.maxHistorySize);
});

test('a page that closes while older steps are read does not replace them by the newest', async () => {
  const model = buildModel({ 고객: [] }, [], { key: randomId(10) });
  await historyDB.saveHistory(model.key, { past: [{ state: model, action: '어제 한 일', timestamp: 1 }] });
  store.dispatch(commonActions.setModelInfo(model));
  const reading = restoreHistory(model.key);
  recordStep(activeModel(), '바로 한 일');
  // While the history is being read, saveHistory only schedules itself again, so yesterday's step
  // is not overwritten by today's.
  await flushHistorySaves();
  expect((await historyDB.loadHistory(model.key))?.past).toMatchObject([{ action: '어제 한 일' }]);

  await reading;
  // The save put off above is still waiting, so this flush finds it and writes both steps, the one
  // read and the one just made.
  await flushHistorySaves();
  expect((await historyDB.loadHistory(model.key))?.past).toHaveLength(2);
});

test('steps that are read while all are forgotten do not come back', async () => {
  const model = buildModel({ 고객: [] }, [], { key: randomId(10) });
  await historyDB.saveHistory(model.key, { past: [{ state: model, action: '남의 일', timestamp: 1 }] });
  const reading = restoreHistory(model.key);
  // Forgetting clears the `reading` map before its first await. When the stored steps arrive,
  // readHistory no longer finds its model there and leaves without restoring them.
  await Promise.all([forgetAllHistories(), reading]);
  expect(historyManager.get(model.key)).toBeNull();
});

test('steps that could not be written are written when the page closes', async () => {
  const model = buildModel({ 고객: [] }, [], { key: randomId(10) });
  store.dispatch(commonActions.setModelInfo(model));
  // Reading has to be over first, otherwise the flush would put the save off and never reach the
  // failing write.
  await restoreHistory(model.key);
  recordStep(activeModel(), '방금 한 일');
  vi.spyOn(historyDB, 'saveHistory').mockRejectedValueOnce(new DOMException('', 'QuotaExceededError'));
  // The failure is logged, not thrown, and the id goes back into `waiting`; that is how the next
  // flush knows there is something to write.
  await flushHistorySaves();
  expect(await stepsOf(model.key)).toEqual([]);
  await flushHistorySaves();
  expect(await stepsOf(model.key)).toHaveLength(1);
});

test('the steps of a closed model go, whether they were saved, wait for it or are just being read', async () => {
  const open = async (key: string) => {
    const model = buildModel({ 고객: [] }, [], { key });
    await historyDB.saveHistory(key, { past: [{ state: model, action: '어제 한 일', timestamp: 1 }] });
    store.dispatch(commonActions.setModelInfo(model));
    return restoreHistory(key);
  };
  const keys = [randomId(10), randomId(10), randomId(10)];
  await open(keys[0]);
  await open(keys[1]);
  recordStep(activeModel(), '방금 한 일');
  // Not awaited, so the third model is still on its way in while the first two are closed.
  const reading = open(keys[2]);
  closeModels(keys.slice(0, 2));
  await expect.poll(() => stepsOf(keys[1])).toEqual([]);
  closeModels(keys);
  await Promise.all([flushHistorySaves(), reading]);
  await expect.poll(() => stepsOf(keys[2])).toEqual([]);
  // Null means that the entry itself is gone; a history that was merely emptied would still be an
  // object.
  expect(keys.map((key) => historyManager.get(key))).toEqual([null, null, null]);
});

test('steps are saved while the page is in use, but never over what a closing page has saved since', async () => {
  const model = buildModel({ 고객: ['#고객번호'], 주문: [] }, [['고객', '주문']], { key: randomId(10) });
  store.dispatch(commonActions.setModelInfo(model));
  await restoreHistory(model.key);
  const makeStep = (state: ModelRecord, action: string) => {
    // Only the timers and the date are faked, and only until the save delay of 1000 ms has run
    // out. Storage needs real time to finish its work afterwards.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
    recordStep(state, action);
    vi.advanceTimersByTime(2000);
    vi.useRealTimers();
  };
  makeStep({ ...model, attrs: [] }, '첫째');
  makeStep(model, '둘째');
  await expect.poll(() => stepsOf(model.key)).toHaveLength(2);
  const [first, second] = await stepsOf(model.key);
  expect([first, second]).toMatchObject([
    { action: '첫째', state: { attrs: [] } },
    { action: '둘째', state: { attrs: model.attrs, exclusiveGroups: model.exclusiveGroups } },
  ]);
  // Both states were made with the same edges, and an edge they share comes back as one object,
  // not as two equal copies.
  expect(first.state.edges[0]).toBe(second.state.edges[0]);

  makeStep(model, '셋째');
  // Comes while the save of the third step may still be preparing its data. It replaces the entry
  // in `waiting`, by which the older save notices that it is out of date and writes nothing.
  recordStep(model, '넷째');
  await flushHistorySaves();
  // Gives a late save of three steps time to do its damage; without the pause the check could pass
  // before the overwrite.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect((await stepsOf(model.key)).map((step) => step.action)).toEqual(['첫째', '둘째', '셋째', '넷째']);
});
