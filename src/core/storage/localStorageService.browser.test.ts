import { expect, test } from 'vitest';
import { buildModel } from '../../../test/buildModel';
import { KeyValueDatabase } from './keyValueStore';
import { LocalStorageService } from './localStorageService';

const open = () =>
  new LocalStorageService(
    new KeyValueDatabase(`library ${crypto.randomUUID()}`, ['models', 'images', 'metadata']),
  );

test('the place where a model was left is remembered, also after the model is deleted', async () => {
  const library = open();
  expect(await library.getViewport('m')).toBeNull();
  expect(await library.setViewport('', { x: 1, y: 2, zoom: 1 })).toEqual({
    success: false,
    message: '모델 ID와 뷰포트 정보가 필요합니다.',
  });
  await library.setViewport('m', { x: 1, y: 2, zoom: 0.5 });
  await library.deleteModel('m');
  expect(await library.getViewport('m')).toMatchObject({ x: 1, y: 2, zoom: 0.5 });
});

test('a model keeps its first day and counts its versions; a copy starts anew', async () => {
  const library = open();
  const model = buildModel({ 고객: ['#고객번호'] }, [], { mdlrmdlId: 'server-1', modelName: '판매' });
  const versions: string[] = [];
  for (let save = 0; save < 3; save++) {
    const answer = await library.saveModel(model, 'kim');
    if (answer.success) versions.push(answer.dgrmVerNo);
  }
  expect(versions).toEqual(['100', '101', '102']);
  await library.saveModelImage('server-1', 'data:,x');
  const copy = await library.cloneModel('server-1');
  const copyId = copy.success ? copy.mdlrmdlId : '';
  expect(await library.openModel(copyId)).toMatchObject({ modelNm: '판매_복사본', dgrmVerNo: '100' });
  expect(await library.getModelImage(copyId)).toMatchObject({ imageUrl: 'data:,x' });
  expect((await library.openModel(copyId)).nodes).toEqual(model.nodes);
  expect((await library.getModels('lee')).map((entry) => entry.modelNm)).toEqual(['판매_복사본']);
});

test('a file without a name for its model lends it its own; one that is no model is refused', async () => {
  const library = open();
  const file = new File([JSON.stringify({ nodes: [] })], '재고.json');
  expect(await library.importFromFile(file)).toMatchObject({ modelNm: '재고', importedFrom: '재고.json' });
  await expect(library.importFromFile(new File(['{'], 'x.json'))).rejects.toThrow(
    '파일 형식이 올바르지 않습니다.',
  );
  expect(await library.getModelCount()).toBe(1);
});
