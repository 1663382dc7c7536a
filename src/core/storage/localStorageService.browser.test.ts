/*
 * Checks the library of local models against a real IndexedDB: saving, listing, copying, pictures,
 * viewports, files and failures. Each test begins with a deleted database, a new service and the
 * date of day 1; later days are set by hand, so that creation, update and order can be told apart.
 * Failures are brought about by replacing methods of the browser, which are restored after each
 * test.
 */
import { deleteDB, openDB } from 'idb';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { buildModel } from '../../../test/buildModel';
import { forgetUser } from './forgetUser';
import { libraryDB } from './keyValueStore';
import { LocalStorageService } from './localStorageService';

const PLACE = { x: 1, y: 2, zoom: 0.5 };
const PICTURE = 'data:,x';
/**
 * The prefix and a random UUID: the third group starts with 4, the fourth with 8, 9, a or b.
 */
const NEW_ID = expect.stringMatching(
  /^local_[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/,
);
const sales = buildModel({ 고객: ['#고객번호'], 주문: ['#주문번호'] }, [['고객', '주문']], {
  mdlrmdlId: 'sales',
  modelName: '판매',
  modelDescription: '올해',
});

const day = (number: number) => `2026-01-0${number}T00:00:00.000Z`;
const fileOf = (content: unknown) => new File([JSON.stringify(content)], '재고.json');

let library: LocalStorageService;

beforeEach(async () => {
  await deleteDB('Kestrova');
  // A service remembers that it is initialized, so an old one would not write version and creation
  // date into the emptied database.
  library = new LocalStorageService();
  // Without fake timers this replaces only the date; timers run on, and the asynchronous work with
  // them.
  vi.setSystemTime(day(1));
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('viewports from the time before the library stay, and models have room beside them', async () => {
  // A database at version 1 with a single store. It has to be closed before the library opens it,
  // or the connection would block the upgrade that adds the other stores.
  const old = await openDB('Kestrova', 1, { upgrade: (database) => database.createObjectStore('metadata') });
  await old.put('metadata', { ...PLACE, updatedAt: day(1) }, 'viewport_sales');
  old.close();
  expect(await library.getViewport('sales')).toEqual({ ...PLACE, updatedAt: day(1) });
  expect(await library.saveModel(sales)).toMatchObject({ success: true });
  expect(await library.saveModelImage('sales', PICTURE)).toMatchObject({ success: true });

  vi.setSystemTime(day(2));
  // A second service goes through its own initialization on day 2. It finds the version there and
  // must leave the creation date at day 1.
  await new LocalStorageService().getModelCount();
  const metadata = Object.fromEntries(await libraryDB.store('metadata').entries());
  expect(metadata).toMatchObject({ version: '1.0.0', createdAt: day(1) });
});

test('a viewport and the last opened model outlive the model, until they are cleared', async () => {
  const remembered = () => Promise.all([library.getViewport('sales'), library.getLastOpenedModelId()]);
  const refused = { success: false, message: '모델 ID와 뷰포트 정보가 필요합니다.' };
  // Both refusals come before anything is written, as the two nulls below confirm.
  expect(await library.setViewport('', PLACE)).toEqual(refused);
  expect(await library.setViewport('sales', undefined)).toEqual(refused);
  expect(await library.clearViewport('')).toEqual({ success: false, message: '모델 ID가 필요합니다.' });
  expect(await remembered()).toEqual([null, null]);

  await library.setViewport('sales', PLACE);
  await library.setLastOpenedModelId('sales');
  // Both ways to remove run in turn, and each needs the model and picture saved anew, since the
  // one before took them away.
  for (const remove of [() => library.deleteModel('sales'), () => library.clearAll()]) {
    await library.saveModel(sales);
    await library.saveModelImage('sales', PICTURE);
    await remove();
    expect([await library.getModelCount(), await library.getModelImage('sales')]).toEqual([0, null]);
    expect(await remembered()).toMatchObject([PLACE, 'sales']);
  }
  await expect(library.openModel('sales')).rejects.toThrow('모델을 찾을 수 없습니다.');

  await library.clearViewport('sales');
  await library.clearLastOpenedModelId();
  expect(await library.isAvailable()).toBe(true);
  // What is left is what the initialization wrote: the cleared values are gone with their keys,
  // and so is the trial entry of `isAvailable`.
  expect(await libraryDB.store('metadata').keys()).toEqual(['createdAt', 'version']);
});

test('a model keeps its first day and its picture and counts its versions, also of saves in two windows', async () => {
  const otherWindow = new LocalStorageService();
  // The first save, on day 1 and without nodes, gives version 100. The nodes found at the end must
  // therefore come from the later saves.
  await otherWindow.saveModel({ ...sales, nodes: [] });
  await library.getModelCount();
  vi.setSystemTime(day(2));
  // The three changes start together and are done in the order they asked for the lock. If both
  // saves read version 100 at the same time, both would answer 101, and a save that had read the
  // record before the picture came would lose `hasPreview`.
  const answers = await Promise.all([
    library.saveModel(sales),
    otherWindow.saveModelImage('sales', PICTURE),
    otherWindow.saveModel(sales),
  ]);
  expect(answers).toMatchObject([
    { dgrmVerNo: '101', message: '모델이 업데이트되었습니다.' },
    { success: true },
    { dgrmVerNo: '102' },
  ]);
  const { nodes, edges, attrs } = sales;
  const summary = {
    modelNm: '판매',
    modelDc: '올해',
    dgrmVerNo: '102',
    createdAt: day(1),
    updatedAt: day(2),
  };
  // `toEqual` also rules out extra fields: a summary carries no nodes or edges.
  expect(await library.getModels()).toEqual([{ ...summary, mdlrmdlId: 'sales', hasPreview: true }]);
  const opened = await library.openModel('sales');
  expect(opened).toMatchObject({ ...summary, nodes, edges, attrs, openMethod: '로컬열기' });
});

test('a copy starts anew with the picture; a user finds his own models and the local ones, the newest first', async () => {
  await library.saveModel(sales, 'kim');
  // The second save brings the original to version 101, so that the 100 of its copy shows a new
  // count.
  await library.saveModel(sales, 'kim');
  await library.saveModelImage('sales', PICTURE);
  vi.setSystemTime(day(2));
  // Without a user the copy belongs to nobody in particular, which is why 'lee' finds it below.
  await library.cloneModel('sales');
  vi.setSystemTime(day(3));
  await library.cloneModel('sales', 'lee', '구매');
  vi.setSystemTime(day(4));
  expect(await library.saveModel({ modelNm: '인사' }, 'kim')).toEqual({
    success: true,
    mdlrmdlId: NEW_ID,
    dgrmVerNo: '100',
    message: '새 모델이 저장되었습니다.',
  });
  expect(await library.cloneModel('gone')).toEqual({
    success: false,
    message: '원본 모델을 찾을 수 없습니다.',
  });

  const namesFor = async (userId?: string) => (await library.getModels(userId)).map(({ modelNm }) => modelNm);
  // Their update days are 4, 3, 2 and 1.
  expect(await namesFor()).toEqual(['인사', '구매', '판매_복사본', '판매']);
  // The two models of 'kim' are missing here.
  expect(await namesFor('lee')).toEqual(['구매', '판매_복사본']);
  // The second of the list is the older copy, from day 2.
  const [, copy] = await library.getModels('lee');
  expect(copy).toMatchObject({ mdlrmdlId: NEW_ID, dgrmVerNo: '100', createdAt: day(2), hasPreview: true });
  expect(await library.getModelImage(copy.mdlrmdlId)).toMatchObject({ imageUrl: PICTURE });
  expect((await library.openModel(copy.mdlrmdlId)).nodes).toEqual(sales.nodes);
});

test('a model that cannot be read hides no other', async () => {
  await library.saveModel(sales);
  await library.cloneModel('sales');
  // Kept before the spies replace it, so that the other model can still be read by the real
  // method.
  const { get } = IDBObjectStore.prototype;
  const fail = () => {
    throw new DOMException('', 'NotReadableError');
  };
  // Reading all records in one go would fail because of the one, so this way is closed as well.
  vi.spyOn(IDBObjectStore.prototype, 'getAll').mockImplementation(fail);
  vi.spyOn(IDBObjectStore.prototype, 'get').mockImplementation(function (this: IDBObjectStore, id) {
    return id === 'sales' ? fail() : get.call(this, id);
  });
  expect((await library.getModels()).map(({ modelNm }) => modelNm)).toEqual(['판매_복사본']);
});

test('an exported model comes back from its file as a new one', async () => {
  const links: HTMLAnchorElement[] = [];
  // Collects the links in place of a download, so their names and contents can be looked at.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    links.push(this);
  });
  await library.exportToFile(sales);
  await library.exportToFile(sales, '사본.json');
  await library.exportToFile({});
  // A given file name wins, then the name of the model, then 'model'.
  expect(links.map(({ download }) => download)).toEqual(['판매.json', '사본.json', 'model.json']);

  const text = await (await fetch(links[0].href)).text();
  expect(JSON.parse(text)).toMatchObject({ version: '1.0', exportedAt: day(1), source: 'local' });
  // The file is called something else than the model, so '판매' can only come from its content.
  const { mdlrmdlId } = await library.importFromFile(new File([text], '받은 파일.json'));
  const { nodes, edges, attrs } = sales;
  const opened = await library.openModel(mdlrmdlId);
  expect(opened).toMatchObject({ mdlrmdlId: NEW_ID, modelNm: '판매', modelDc: '올해', nodes, edges, attrs });
});

// An empty record takes its name from the file. A known id is replaced by a new one. Of the last
// content the empty node, the edge to a missing node and the unusable name go, and the node that
// stays gets its entry in `attrs`.
test.each([
  [
    {},
    { modelNm: '재고', importedFrom: '재고.json', nodes: [], userId: 'local', openMethod: '파일가져오기' },
  ],
  [
    { ...sales, exclusiveGroups: [{ id: 'arc', edgeIds: ['a', 'b'] }] },
    { mdlrmdlId: NEW_ID, modelNm: '판매', modelDc: '올해', exclusiveGroups: [] },
  ],
  [
    { modelNm: {}, nodes: [null, { id: 'a' }], edges: [{ source: 'a', target: 'gone' }], attrs: 7 },
    { modelNm: '재고', nodes: [{ id: 'a' }], edges: [], attrs: [{ entityId: 'a' }] },
  ],
])('a file brings only what can be meant (%#)', async (content, record) => {
  expect(await library.importFromFile(fileOf(content))).toMatchObject(record);
});

test('a file that holds no record, or cannot be read, leaves nothing', async () => {
  // Broken JSON, null and a list are refused alike, though the last two can be parsed.
  for (const file of [new File(['{'], 'x.json'), fileOf(null), fileOf([sales])]) {
    await expect(library.importFromFile(file)).rejects.toThrow('파일 형식이 올바르지 않습니다.');
  }
  // `File` inherits `text` from `Blob`, so the failure strikes before any parsing and has its own
  // message.
  vi.spyOn(Blob.prototype, 'text').mockRejectedValue(new Error('gone'));
  await expect(library.importFromFile(fileOf(sales))).rejects.toThrow('파일을 읽을 수 없습니다.');
  expect(await library.getModelCount()).toBe(0);
});

test('a library that cannot be opened throws and is tried again; later failures are answers', async () => {
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  const fail = () => {
    throw new Error('디스크 오류');
  };
  const opening = vi.spyOn(indexedDB, 'open').mockImplementation(fail);
  // Even a read that otherwise answers null throws here, because the initialization fails first.
  await expect(library.getViewport('sales')).rejects.toThrow();
  await expect(library.setViewport('sales', PLACE)).rejects.toThrow();
  expect(logged).toHaveBeenLastCalledWith('LocalStorageService 초기화 오류:', expect.any(Error));
  expect(await library.isAvailable()).toBe(false);
  opening.mockRestore();
  // The same service works again: a failed initialization isn't remembered as done.
  expect(await library.setViewport('sales', PLACE)).toEqual({ success: true });

  // The library is open by now and single transactions fail. An optional read gives null, a change
  // a refusal with the message of the error, and a needed read throws.
  vi.spyOn(IDBDatabase.prototype, 'transaction').mockImplementation(fail);
  expect(await library.getViewport('sales')).toBeNull();
  expect(await library.saveModel(sales)).toEqual({ success: false, message: '디스크 오류' });
  await expect(library.getModels()).rejects.toThrow('디스크 오류');
  expect(logged).toHaveBeenLastCalledWith('LocalStorageService.getModels 오류:', expect.any(Error));
});

test('the room on this machine is told as far as the browser knows it', async () => {
  // One answer for each call below, in order: 10 - 3 leaves 7, a missing quota gives a note, a
  // rejection its message.
  vi.spyOn(navigator.storage, 'estimate')
    .mockResolvedValueOnce({ usage: 3, quota: 10 })
    .mockResolvedValueOnce({})
    .mockRejectedValueOnce(new Error('거부'));
  expect(await library.getStorageInfo()).toEqual({ used: 3, total: 10, available: 7, type: 'local' });
  expect(await library.getStorageInfo()).toMatchObject({ total: 0, note: expect.any(String) });
  expect(await library.getStorageInfo()).toMatchObject({ total: 0, error: '거부' });
});

test('the next user finds no model, picture or viewport', async () => {
  await library.saveModel(sales);
  await library.saveModelImage('sales', PICTURE);
  await library.setViewport('sales', PLACE);
  await forgetUser();
  // The same service reads again, so nothing it remembers may bring the data back.
  const found = [library.getModels(), library.getModelImage('sales'), library.getViewport('sales')];
  expect(await Promise.all(found)).toEqual([[], null, null]);
});
