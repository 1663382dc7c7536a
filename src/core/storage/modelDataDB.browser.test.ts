/*
 * Puts ModelDatabase to work on the browser's own IndexedDB and localStorage. Most tests save
 * through one page and look through a newly opened one, so what they compare comes from the disk
 * and not from the first page's memory. Where a test needs a damaged or exact stored state, it
 * goes past the class with `openRaw` and closes that connection itself. Tests of overtaking start
 * a save without awaiting it: it has taken its turn by then, and the next call takes a newer one.
 */
import { openDB } from 'idb';
import { expect, test, vi } from 'vitest';
import { wait } from '@/core/support/wait';
import type { ModelRecord } from '@/model/records/model';
import { buildModel } from '../../../test/buildModel';
import { openingLate, testDatabase } from '../../../test/databases';
import { ModelDatabase } from './modelDataDB';

const { openPage, openRaw } = testDatabase(ModelDatabase);

/**
 * `fields` come last and so replace the default name. saveModels tells changed models by object
 * identity, so a test that needs an unchanged one passes the same object again.
 */
const modelOf = (key: string, fields: Partial<ModelRecord> = {}) =>
  buildModel({ 고객: ['#고객ID'], 주문: ['#주문번호'] }, [['고객', '주문']], {
    key,
    modelName: `모델 ${key}`,
    ...fields,
  });

/**
 * Gives undefined when nothing is stored, which differs from the empty list of a set without
 * readable models.
 */
const keysOf = async (database: ModelDatabase, owner?: string) =>
  (await database.loadModels(owner))?.multiModelData.map((model) => model.key);

test('the open models come back, without what only the canvas knew', async () => {
  const model = modelOf('a');
  const selected = { ...model, nodes: model.nodes.map((node) => ({ ...node, selected: true, width: 9 })) };
  await openPage().saveModels([selected, modelOf('b')], 'b');

  const restored = await openPage().loadModels();
  expect(restored).toMatchObject({ currentModelKey: 'b', damaged: [] });
  expect(restored?.multiModelData.map(({ key }) => key)).toEqual(['a', 'b']);
  const [{ nodes, edges, attrs }] = restored?.multiModelData ?? [];
  expect(attrs).toEqual(model.attrs);
  expect(edges.map(({ data }) => data)).toEqual(model.edges.map(({ data }) => data));
  expect(nodes.map(({ data, position }) => [data, position])).toEqual(
    model.nodes.map(({ data, position }) => [data, position]),
  );
  expect(nodes[0]).not.toHaveProperty('selected');
});

test('an empty working set never replaces a good one; closing all models does', async () => {
  const database = openPage();
  await database.saveModels([modelOf('a')]);
  // Returns before it takes a turn or opens a connection, because `areAllClosed` is not set.
  await database.saveModels([]);
  expect(await keysOf(openPage())).toEqual(['a']);
  await database.clearModels();
  expect(await openPage().loadModels()).toBeNull();
  await database.saveModels([modelOf('a')]);
  expect(await keysOf(openPage())).toEqual(['a']);
});

test('closed models go, unchanged ones stay, and the last of several saves wins', async () => {
  const database = openPage();
  const a = modelOf('a');
  await database.saveModels([a, modelOf('b')]);
  // All three take their turns (2, 3 and 4) before the first goes on from its first await. Turns 2
  // and 3 then find themselves overtaken, and only '셋째' is written; `b` is no longer listed and
  // its record is deleted.
  await Promise.all(
    ['첫째', '둘째', '셋째'].map((modelName) => database.saveModels([a, modelOf('c', { modelName })])),
  );
  const restored = await openPage().loadModels();
  expect(restored?.multiModelData.map((model) => model.modelName)).toEqual(['모델 a', '셋째']);
});

test('a save that a closing page has overtaken leaves the newer models alone', async () => {
  const database = openPage();
  await database.saveModels([modelOf('a')]);
  const late = database.saveModels([modelOf('a', { modelName: '옛 이름' })]);
  // Takes turn 3 while the late save, turn 2, still waits for its connection. The list is known
  // from the first save, so this one doesn't look at the disk first.
  await database.saveModels([modelOf('a', { modelName: '새 이름' })], 'a', { isClosing: true });
  await late;
  expect((await openPage().loadModels())?.multiModelData[0].modelName).toBe('새 이름');
});

test('a page writes its unchanged models again after another window has replaced them', async () => {
  const [first, second] = [openPage(), openPage()];
  const models = [modelOf('a'), modelOf('b')];
  await first.saveModels(models);
  await second.saveModels([modelOf('c')]);
  // These are the same objects as before, so identity alone would find nothing to write. The
  // stored `writer` is now the second page, which makes this one forget what it wrote and store
  // both again.
  await first.saveModels(models);
  expect(await keysOf(openPage())).toEqual(['a', 'b']);
});

test('a model that cannot be written keeps no other from being stored', async () => {
  const database = openPage();
  // JSON.stringify throws on a BigInt, so this model has no text. The joint write fails, and the
  // models are then written one by one.
  const broken = modelOf('b', { ofAnotherWriter: 1n });
  expect(await database.saveModels([modelOf('a'), broken, modelOf('c')])).toEqual([broken]);
  // The session lists `b` although it has no record, which is why a load names it.
  expect(await openPage().loadModels()).toMatchObject({
    multiModelData: [{ key: 'a' }, { key: 'c' }],
    damaged: ['모델 b'],
  });
});

test('nobody but their owner gets the models back', async () => {
  await openPage().saveModels([modelOf('a')], 'a', { ownerId: 'kim' });
  expect(await keysOf(openPage(), 'kim')).toEqual(['a']);
  // This load deletes the models, so the order matters: the next one finds nothing even for 'kim'.
  expect(await openPage().loadModels('lee')).toBeNull();
  expect(await openPage().loadModels('kim')).toBeNull();
});

/** Makes the record of one model unreadable until the answer is called. */
function lose(key: string, isDamaged = false): () => void {
  // Taken before the spy replaces it, or the mock would call itself.
  const get = IDBObjectStore.prototype.get;
  const spy = vi.spyOn(IDBObjectStore.prototype, 'get').mockImplementation(function (
    this: IDBObjectStore,
    id,
  ) {
    if (id !== `model:${key}`) return get.call(this, id);
    if (!isDamaged) throw new DOMException('', 'NotReadableError');
    const request = get.call(this, id);
    // An own property hides the getter of the prototype: the request succeeds, but its record
    // reads as null.
    Object.defineProperty(request, 'result', { value: null });
    return request;
  });
  return () => spy.mockRestore();
}

test.each([
  { file: 'lost', isDamaged: false },
  { file: 'damaged', isDamaged: true },
])(
  'a model whose file is $file is named once, costs no other, and comes back with it',
  async ({ isDamaged }) => {
    const found = async () => {
      const page = openPage();
      const set = await page.loadModels();
      return { page, keys: set?.multiModelData.map(({ key }) => key), damaged: set?.damaged };
    };
    await openPage().saveModels([modelOf('a'), modelOf('b')]);
    const giveBack = lose('a', isDamaged);
    const { page, ...first } = await found();
    expect(first).toEqual({ keys: ['b'], damaged: ['모델 a'] });
    // `b` is deleted as closed, while the entry of the unreadable `a` is carried over into the new
    // session, and its record stays.
    await page.saveModels([modelOf('c')]);
    expect(await found()).toMatchObject({ keys: ['c'], damaged: [] });
    // Even now the entry of `a` is kept, so the next load gives an empty set and not null.
    await page.saveModels([], null, { areAllClosed: true });
    expect(await found()).toMatchObject({ keys: [], damaged: [] });
    giveBack();
    expect(await found()).toMatchObject({ keys: ['a'], damaged: [] });
  },
);

test('a model opened again under the key of an unreadable one takes nothing from it, and counts from then on', async () => {
  await openPage().saveModels([modelOf('a', { modelName: '옛 내용' })]);
  const giveBack = lose('a');
  const page = openPage();
  await page.loadModels();
  // `model:a` still belongs to the unreadable entry, so the new model is stored under another id.
  await page.saveModels([modelOf('a', { modelName: '새 내용' })], 'a', { isClosing: true });
  giveBack();
  const raw = await openRaw();
  const untouched = (await raw.get('models', 'model:a')).json;
  raw.close();
  expect(await untouched.text()).toContain('옛 내용');

  const next = openPage();
  // Both entries have the key `a`. Unreadable ones are put first in the session, and of two the
  // later counts.
  expect(await next.loadModels()).toMatchObject({ multiModelData: [{ key: 'a', modelName: '새 내용' }] });
  await next.saveModels([modelOf('a', { modelName: '셋째' })]);
  expect(await openPage().loadModels()).toMatchObject({ multiModelData: [{ modelName: '셋째' }] });
});

test.each<[string, unknown]>([
  ['cut off', '{"nodes":'],
  ['no model', '7'],
  ['gone', undefined],
])('a model whose record is %s is left out, the others open', async (_what, json) => {
  await openPage().saveModels([modelOf('a'), modelOf('b')]);
  const raw = await openRaw();
  // Without `json` the record is deleted, though the session still lists it.
  await (json ? raw.put('models', { id: 'model:a', json }) : raw.delete('models', 'model:a'));
  raw.close();
  expect(await openPage().loadModels()).toMatchObject({
    multiModelData: [{ key: 'b' }],
    damaged: ['모델 a'],
  });
});

test('a model closed right before the program ends leaves no record, nor does one whose save was under way', async () => {
  await openPage().saveModels([modelOf('a'), modelOf('b')]);
  const page = openPage();
  await page.loadModels();
  const late = page.saveModels([modelOf('b'), modelOf('c')]);
  // The load has told this page of `a`, so it can delete that record without asking the disk. `c`
  // belongs only to the overtaken save and is never written.
  await page.saveModels([modelOf('b')], 'b', { isClosing: true });
  expect(await late).toEqual([]);
  const raw = await openRaw();
  expect(await raw.getAllKeys('models')).toEqual(['current-session', 'model:b']);
  raw.close();
});

test('a page that may only read changes nothing, not even the noted names', async () => {
  await openPage().saveModels([modelOf('a')]);
  const names = localStorage.getItem('saved-models');
  const second = openPage();
  second.stopWriting();
  expect(await keysOf(second)).toEqual(['a']);
  // On a page that may write, a load for another owner would delete the models.
  expect(await second.loadModels('lee')).toBeNull();
  await second.clearModels();
  expect(localStorage.getItem('saved-models')).toBe(names);
  expect(await keysOf(openPage())).toEqual(['a']);
});

test('a damaged database that the browser has replaced by a new one is no first start', async () => {
  const page = openPage();
  // An unchanged sample is not noted as work, so only `a` is missed below.
  await page.saveModels([modelOf('a'), modelOf('b', { isSample: true })]);
  const raw = await openRaw();
  // Leaves the store as empty as a new one, while the names in localStorage remain.
  await raw.clear('models');
  raw.close();
  expect(await openPage().loadModels()).toMatchObject({ multiModelData: [], damaged: ['모델 a'] });
  await page.clearModels();
  expect(await openPage().loadModels()).toBeNull();
});

test('models that were closed right before a crash are not called damaged, but one made since is', async () => {
  const page = openPage();
  await page.saveModels([modelOf('a')]);
  const names = localStorage.getItem('saved-models') ?? '';
  await wait(2);
  await page.saveModels([], null, { areAllClosed: true });
  const raw = await openRaw();
  const closed = await raw.get('models', 'current-session');
  // The browser writes them some seconds later.
  localStorage.setItem('saved-models', names);
  const next = openPage();
  expect(await next.loadModels()).toBeNull();

  // The names must be noted later than the closing: with both at 1000 they would count as those of
  // closed models, at 1002 they count as lost work.
  await wait(2);
  // Notes the same name again with a new time, since the known session says that all were closed.
  await next.saveModels([modelOf('a')]);
  await raw.clear('models');
  await raw.put('models', closed);
  raw.close();
  expect(await openPage().loadModels()).toMatchObject({ damaged: ['모델 a'] });
});

test('a database that opens too late is neither read nor overwritten', async () => {
  await openPage().saveModels([modelOf('a')]);
  const { options, finish } = openingLate();
  const slow = openPage(options);
  expect(await slow.loadModels()).toBeNull();
  finish();
  // The database is open by now, but this page never saw `a`. Were it to write, `a` would be
  // deleted as closed.
  await slow.saveModels([modelOf('b')]);
  expect(await keysOf(openPage())).toEqual(['a']);
});

test('a database that fails for a while is used again', async () => {
  const open = vi.fn(openDB);
  const database = openPage({ open: open as never });
  await database.saveModels([modelOf('a')]);
  database.close();
  // Only the next opening fails; the one after it reaches the real openDB again.
  open.mockRejectedValueOnce(new DOMException('disk full', 'QuotaExceededError'));
  const b = modelOf('b');
  expect(await database.saveModels([b])).toEqual([b]);
  // The failed save has not marked `b` as written, so the same object is stored now.
  expect(await database.saveModels([b])).toEqual([]);
  expect(await keysOf(openPage())).toEqual(['b']);
});
