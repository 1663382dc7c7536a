/*
 * Loads model files from text through `loadModelFile` and checks the store, the messages and what
 * is offered for choice. `load` stands in for the file picker and keeps the models of a file made
 * for several in `offered`.
 */
import { beforeEach, expect, test } from 'vitest';
import { EventBus } from '@/core/bus/EventBus';
import { commonActions } from '@/core/state/commonSlice';
import { store } from '@/core/state/store';
import { stripModelIdentity, writeModelFile, writeMultiModelFile } from '@/exchange/json/writeModelFile';
import type { ModelRecord } from '@/model/records/model';
import { buildModel } from '../../../test/buildModel';
import { loadModelFile } from './openModelFile';

const messages: string[] = [];
const models = () => Object.values(store.getState().base.common.multiModelData);
let offered: ModelRecord[] = [];
const load = (name: string, text: string) =>
  loadModelFile(new File([text], name), (several) => {
    offered = several;
  });

// The bus is cleared before it is listened to; a listener left from the test before would add each
// message a second time.
beforeEach(() => {
  store.dispatch(commonActions.resetState());
  EventBus.clear();
  EventBus.on('SHOW-MSG', (text) => messages.push(text));
  messages.length = 0;
});

test('the same file opened twice gives two models that belong to no server', async () => {
  // Written with a server's id and unsaved changes, neither of which may come back from the file.
  const written = buildModel({ 고객: ['#고객ID'] }, [], { mdlrmdlId: 'server-1', changed: true });
  const text = writeModelFile(written);
  await load('판매.v2.json', text);
  await load('판매.v2.json', text);
  expect(models()).toHaveLength(2);
  for (const model of models()) {
    // Apart from its identity the model returns as it was written. Only the last ending is cut
    // from the name: `판매.v2.json` gives `판매.v2`.
    expect(stripModelIdentity(model)).toEqual({ ...stripModelIdentity(written), sourceFileName: '판매.v2' });
    expect(model).toMatchObject({ mdlrmdlId: '', openMethod: '파일열기', changed: false });
  }
  expect(messages).toEqual(['모델 데이터를 불러왔습니다.', '모델 데이터를 불러왔습니다.']);
});

test('a file of several models is offered for choice and opens nothing by itself', async () => {
  await load('여럿.json', writeMultiModelFile([buildModel({}), buildModel({})]));
  expect(offered).toHaveLength(2);
  expect(models()).toEqual([]);
});

test.each([
  ['no JSON', 'JSON 파싱 중 오류가 발생했습니다.'],
  ['{"dependencies": {}}', '모델이 들어 있지 않은 파일입니다.'],
])('a refused file leaves the open models as they are: %s', async (text, message) => {
  store.dispatch(commonActions.setModelInfo(buildModel({ 고객: [] })));
  const { multiModelData, modelInfo } = store.getState().base.common;
  await load('x.json', text);
  // Compared by identity, so even replacing the models with equal copies would fail.
  expect(store.getState().base.common.multiModelData).toBe(multiModelData);
  expect(store.getState().base.common.modelInfo).toBe(modelInfo);
  expect(messages).toEqual([message]);
});

test('a model that could not be stored is not opened', async () => {
  // An array nested 100,000 levels deep. The message quotes the model's name, so the refusal comes
  // after the text was parsed, and still nothing reaches the store.
  const extra = '['.repeat(100_000) + ']'.repeat(100_000);
  await load('깊은 모델.json', `{"modelName": "깊은 모델", "nodes": [], "extra": ${extra}}`);
  expect(models()).toEqual([]);
  expect(messages).toEqual([expect.stringContaining('"깊은 모델" 모델은')]);
});
