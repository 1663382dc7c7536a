import { openDB } from 'idb';
import { expect, test, vi } from 'vitest';
import type { ModelRecord } from '@/model/records/model';
import { buildModel } from '../../../test/buildModel';
import { openingLate, testDatabase } from '../../../test/databases';
import { ModelDatabase } from './modelDataDB';

const { openPage, openRaw } = testDatabase(ModelDatabase);

const modelOf = (key: string, fields: Partial<ModelRecord> = {}) =>
  buildModel({ 고객: ['#고객ID'], 주문: ['#주문번호'] }, [['고객', '주문']], {
    key,
    modelName: `모델 ${key}`,
    ...fields,
  });

const keysOf = async (database: ModelDatabase, owner?: string) =>
  (await database.loadModels(owner))?.multiModelData.map((model) => model.key);

test('the open models come back, without what only the canvas knew', async () => {
  const model = modelOf('a');
  const selected = { ...model, nodes: model.nodes.map((node) => ({ ...node, selected: true, width: 9 })) };
  await openPage().saveModels({ a: selected, b: modelOf('b') }, 'b');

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
  await database.saveModels({ a: modelOf('a') });
  await database.saveModels({});
  expect(await keysOf(openPage())).toEqual(['a']);
  await database.clearModels();
  expect(await openPage().loadModels()).toBeNull();
  await database.saveModels({ a: modelOf('a') });
  expect(await keysOf(openPage())).toEqual(['a']);
});

test('closed models go, unchanged ones stay, and the last of several saves wins', async () => {
  const database = openPage();
  const a = modelOf('a');
  await database.saveModels({ a, b: modelOf('b') });
  await Promise.all(
    ['첫째', '둘째', '셋째'].map((modelName) => database.saveModels({ a, c: modelOf('c', { modelName }) })),
  );
  const restored = await openPage().loadModels();
  expect(restored?.multiModelData.map((model) => model.modelName)).toEqual(['모델 a', '셋째']);
});

test('a save that a closing page has overtaken leaves the newer models alone', async () => {
  const database = openPage();
  await database.saveModels({ a: modelOf('a') });
  const late = database.saveModels({ a: modelOf('a', { modelName: '옛 이름' }) });
  await database.saveModels({ a: modelOf('a', { modelName: '새 이름' }) }, 'a', { isClosing: true });
  await late;
  expect((await openPage().loadModels())?.multiModelData[0].modelName).toBe('새 이름');
});

test('a page writes its unchanged models again after another window has replaced them', async () => {
  const [first, second] = [openPage(), openPage()];
  const models = { a: modelOf('a'), b: modelOf('b') };
  await first.saveModels(models);
  await second.saveModels({ c: modelOf('c') });
  await first.saveModels(models);
  expect(await keysOf(openPage())).toEqual(['a', 'b']);
});

test('a model that cannot be written keeps no other from being stored', async () => {
  const database = openPage();
  const broken = modelOf('b', { ofAnotherWriter: 1n });
  expect(await database.saveModels({ a: modelOf('a'), b: broken, c: modelOf('c') })).toEqual([broken]);
  expect(await openPage().loadModels()).toMatchObject({
    multiModelData: [{ key: 'a' }, { key: 'c' }],
    damaged: ['모델 b'],
  });
});

test('nobody but their owner gets the models back', async () => {
  await openPage().saveModels({ a: modelOf('a') }, 'a', { ownerId: 'kim' });
  expect(await keysOf(openPage(), 'kim')).toEqual(['a']);
  expect(await openPage().loadModels('lee')).toBeNull();
  expect(await openPage().loadModels('kim')).toBeNull();
});

test('a damaged model is named and left out, the others open', async () => {
  await openPage().saveModels({ a: modelOf('a'), b: modelOf('b') });
  const raw = await openRaw();
  await raw.put('models', { id: 'model:a', json: '{"nodes":' });
  raw.close();
  const restored = await openPage().loadModels();
  expect(restored?.damaged).toEqual(['모델 a']);
  expect(restored?.multiModelData.map((model) => model.key)).toEqual(['b']);
});

test('a model whose file is gone is damaged; one whose file cannot be read now is not', async () => {
  const fail = (name: string) =>
    vi.spyOn(Blob.prototype, 'text').mockRejectedValueOnce(new DOMException('', name));
  await openPage().saveModels({ a: modelOf('a'), b: modelOf('b') });
  const text = fail('NotReadableError');
  const page = openPage();
  expect(await page.loadModels()).toBeNull();
  await page.saveModels({ c: modelOf('c') });
  expect(await keysOf(openPage())).toEqual(['a', 'b']);
  fail('NotFoundError');
  expect(await openPage().loadModels()).toMatchObject({
    multiModelData: [{ key: 'b' }],
    damaged: ['모델 a'],
  });
  text.mockRestore();
});

test('a damaged database that the browser has replaced by a new one is no first start', async () => {
  const page = openPage();
  await page.saveModels({ a: modelOf('a'), sample: modelOf('b', { isSample: true }) });
  const raw = await openRaw();
  await raw.clear('models');
  raw.close();
  expect(await openPage().loadModels()).toMatchObject({ multiModelData: [], damaged: ['모델 a'] });
  await page.clearModels();
  expect(await openPage().loadModels()).toBeNull();
});

test('a database that opens too late is neither read nor overwritten', async () => {
  await openPage().saveModels({ a: modelOf('a') });
  const { options, finish } = openingLate();
  const slow = openPage(options);
  expect(await slow.loadModels()).toBeNull();
  finish();
  await slow.saveModels({ b: modelOf('b') });
  expect(await keysOf(openPage())).toEqual(['a']);
});

test('a database that fails for a while is used again', async () => {
  const open = vi.fn(openDB);
  const database = openPage({ open: open as never });
  await database.saveModels({ a: modelOf('a') });
  database.close();
  open.mockRejectedValueOnce(new DOMException('disk full', 'QuotaExceededError'));
  const b = modelOf('b');
  expect(await database.saveModels({ b })).toEqual([b]);
  expect(await database.saveModels({ b })).toEqual([]);
  expect(await keysOf(openPage())).toEqual(['b']);
});
