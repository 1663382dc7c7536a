import { afterEach, beforeEach, expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { EventBus } from '@/core/bus/EventBus';
import type { SaveAnswer } from '@/core/host/bridge';
import { commonActions } from '@/core/state/commonSlice';
import { workflowActions } from '@/core/state/daExtensionSlice';
import { store } from '@/core/state/store';
import { getEditionConfig } from '@/core/support/edition';
import { editModel, editOpenModel } from '@/editing/editModel';
import { buildModel } from '../../../test/buildModel';
import { hearMessages } from '../../../test/hearMessages';
import { renderInStore } from '../../../test/renderInStore';
import { CommandHost } from './CommandHost';

let messages: string[] = [];
let files: { name: string; content: string }[] = [];
/**
 * Read at each export, so a test can change it between two saves. As a promise, it keeps a save
 * running until the test resolves it.
 */
let answer: SaveAnswer | Promise<SaveAnswer>;

const saved: SaveAnswer = { success: true, filePath: '/home/kim/a.json' };
const renamed: SaveAnswer = { success: true, filePath: '/home/kim/최종.v2 (1).json' };
const common = () => store.getState().base.common;
const openNames = () => Object.values(common().multiModelData).map((model) => model.modelName);
const send = (code: string) => EventBus.emit('toolBarSelect', code);
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * The key equals the name, which is why tests can look models up by name. The model opened last is
 * the active one.
 */
const open = (modelName: string, changed = false) => {
  const model = buildModel({ [`${modelName} 항목`]: ['#번호'] }, [], { key: modelName, modelName, changed });
  store.dispatch(commonActions.setModelInfo(model));
};

beforeEach(async () => {
  files = [];
  answer = saved;
  store.dispatch(commonActions.resetState());
  messages = hearMessages();
  globalThis.desktopBridge = {
    isDesktop: true,
    getSampleModels: async () => ({ success: true, models: [] }),
    exportExcel: async () => answer,
    exportFile: async () => answer,
    keepDamagedWork: async () => undefined,
    loadApiKeys: async () => [],
    changeApiKeys: async () => true,
    exportJson: async ({ defaultPath, content }) => {
      // Noted before the answer is given, so the number of files shows that a save has begun, even
      // one that is cancelled or still running.
      files.push({ name: defaultPath, content });
      return answer;
    },
  };
  await renderInStore(<CommandHost />);
});

afterEach(() => {
  globalThis.desktopBridge = undefined;
});

test('a new model gets the next free name and takes the place of the active one', async () => {
  // The number 2 is free, yet the new model is to get 4: gaps are not filled. The blanks typed
  // around the name below must not count either.
  for (const name of ['판매', '판매_1', '판매_3']) open(name);
  send('N');
  await page.getByLabelText('모델명').fill('  판매  ');
  await userEvent.keyboard('{Enter}');
  expect(messages).toEqual(['판매_4 모델이 추가되었습니다.']);
  expect(common().modelInfo).toMatchObject({ modelName: '판매_4', nodes: [], openMethod: '신규' });
});

test('a new model that was put off keeps what was typed for it', async () => {
  send('N');
  await page.getByLabelText('모델 설명').fill('주문과 배송');
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  send('N');
  await expect.element(page.getByLabelText('모델 설명')).toHaveValue('주문과 배송');
});

test('a blank name makes no model', async () => {
  send('N');
  await page.getByLabelText('모델명').fill('   ');
  await userEvent.keyboard('{Enter}');
  expect(messages).toEqual(['모델명을 입력해주세요.']);
  expect(openNames()).toEqual([]);
});

// Each row gives the label, the bridge's answer, the messages expected, whether the model still
// counts as changed, and the file name proposed at the next export. For "최종.v2 (1).json" that is
// "최종.v2": the extension and the number go, the inner dot stays.
test.each<[string, SaveAnswer, string[], boolean, string]>([
  ['saved', saved, ['"a.json" 파일로 저장되었습니다.', 'JSON 파일이 성공적으로 저장되었습니다.'], false, 'a'],
  [
    'saved beside an older file',
    renamed,
    ['"최종.v2 (1).json" 파일로 저장되었습니다.', 'JSON 파일이 성공적으로 저장되었습니다.'],
    false,
    '최종.v2',
  ],
  ['cancelled', { success: false, canceled: true }, [], true, '판매'],
  [
    'failed',
    { success: false, error: 'disk full' },
    ['JSON 파일 내보내기 중 오류가 발생했습니다.'],
    true,
    '판매',
  ],
])('a model whose export is %s', async (_, given, expected, changed, nextName) => {
  answer = given;
  open('판매', true);
  send('S');
  await press('확인 (1개 내보내기)');
  // Waited for first, because the empty list of messages expected after a cancelled save would
  // match before the save had even started.
  await expect.poll(() => files.length).toBe(1);
  await expect.poll(() => messages).toEqual(expected);
  // The active model and its entry among the open ones are separate places in the state, and both
  // must tell the same.
  expect(common().modelInfo.changed).toBe(changed);
  expect(common().multiModelData.판매.changed).toBe(changed);
  send('S');
  await expect.element(page.getByLabelText('파일명')).toHaveValue(nextName);
});

test('an export leaves a model of the server to be saved there', async () => {
  store.dispatch(
    commonActions.setModelInfo(buildModel({ 고객: [] }, [], { mdlrmdlId: 'MDL1', changed: true })),
  );
  send('S');
  await press('확인 (1개 내보내기)');
  await expect.poll(() => messages).toContain('JSON 파일이 성공적으로 저장되었습니다.');
  // The same export would leave a local model unchanged. One with a server id keeps its mark, as
  // the server doesn't have the changes yet.
  expect(common().modelInfo.changed).toBe(true);
});

test('a file holds the model as it was when it was exported', async () => {
  let finish: (given: SaveAnswer) => void = () => {};
  // A promise runs its executor at once, so finish is the real resolve before the first export can
  // ask for the answer.
  answer = new Promise((resolve) => {
    finish = resolve;
  });
  open('구매');
  open('../판매/사본', true);
  send('S');
  await press('확인 (1개 내보내기)');
  // While the save waits for its answer, the exported model loses its attributes and another
  // becomes active. The file must show neither.
  editModel(() => ({ attrs: [] }));
  store.dispatch(commonActions.setActiveModelKey('구매'));
  finish(saved);
  await expect.poll(() => messages).toHaveLength(1);
  // Two dots and a slash become three underscores, and the slash in the middle becomes one more.
  expect(files[0].name).toBe('___판매_사본.json');
  expect(JSON.parse(files[0].content)).toMatchObject({
    modelName: '../판매/사본',
    attrs: [{ items: [{ text: '번호' }] }],
  });
  // The edit made meanwhile is in no file.
  expect(common().multiModelData['../판매/사본'].changed).toBe(true);
});

test('a copy has a key and a name of its own, and is not saved over the file of its source', async () => {
  open('판매');
  editModel((model) => ({ ...model, projectNm: '영업' }), { description: '' });
  // Gives the source a file name that differs from its model name, so that the proposals below
  // show which of the two was used.
  store.dispatch(commonActions.setSourceFileName({ modelKey: '판매', sourceFileName: '판매.v2' }));
  send('CP');
  expect(openNames()).toEqual(['판매', '판매_복제']);
  expect(common().modelInfo).toMatchObject({ modelName: '판매_복제', openMethod: '신규', isModified: true });
  send('S');
  await expect.element(page.getByLabelText('파일명')).toHaveValue('판매_복제');
  await page.getByText('전체 선택 (2개)').click();
  // With both models selected the proposal is the project's name, no longer that of one model.
  await expect.element(page.getByLabelText('파일명')).toHaveValue('영업');
  // One model that isn't on show is not to take the place of the project's file.
  await page.getByRole('checkbox', { name: '판매_복제' }).click();
  // Only the source is left selected, so its own file name comes back.
  await expect.element(page.getByLabelText('파일명')).toHaveValue('판매.v2');
  await page.getByLabelText('파일명').fill('판매_새로');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => files).toMatchObject([{ name: '판매_새로.json' }]);
});

test('closing all asks for each model with changes; cancelling closes nothing', async () => {
  open('하나', true);
  open('둘');
  send('CA');
  // The other model has no changes and gets no question.
  await expect.element(page.getByText('하나 모델이 수정되었습니다. 저장하고 닫으시겠습니까?')).toBeVisible();
  await press('취소');
  expect(openNames()).toEqual(['하나', '둘']);
});

test('each answer holds for its own model, and unchanged ones close with the last', async () => {
  for (const name of ['저장할 것', '버릴 것', '남길 것']) open(name, true);
  open('그대로');
  send('CA');
  answer = { success: false, canceled: true };
  await press('저장');
  await expect.poll(() => files.length).toBe(1);
  // A cancelled save settles nothing, so the same model is asked about again.
  await expect.element(page.getByText(/^저장할 것 모델이/)).toBeVisible();
  answer = saved;
  await press('저장');
  await expect.element(page.getByText(/^버릴 것 모델이/)).toBeVisible();
  // The first file belongs to the cancelled attempt, the second to the save that succeeded.
  expect(JSON.parse(files[1].content).modelName).toBe('저장할 것');
  await press('저장 안하고 닫기');
  // Two models are settled by now, but nothing closes before the last answer.
  expect(openNames()).toEqual(['저장할 것', '버릴 것', '남길 것', '그대로']);
  await press('무시');
  // Only the model answered with 무시 stays. The saved, the discarded and the unchanged one close
  // together.
  expect(openNames()).toEqual(['남길 것']);
  expect(common().modelInfo.modelName).toBe('남길 것');
});

test('models of one name keep their numbers while they are asked about, and all stay when the last answer is 취소', async () => {
  // One model under three keys, so that only the number in the question tells them apart.
  const model = { ...buildModel({ 고객: ['#번호'] }), modelName: '새모델', changed: true };
  for (const key of ['a', 'b', 'c']) store.dispatch(commonActions.setModelInfo({ ...model, key }));
  store.dispatch(commonActions.setActiveModelKey('b'));
  send('CA');
  for (const [i, given] of ['저장', '저장 안하고 닫기', '취소'].entries()) {
    await expect.element(page.getByText(`새모델 (#${i + 1}) 모델이 수정되었습니다.`)).toBeVisible();
    // Holds in the second and third round too, when the first model is already saved: its file
    // name reaches the store only after the asking has ended.
    expect(common().multiModelData.a.sourceFileName).toBeUndefined();
    await press(given);
  }
  expect(Object.keys(common().multiModelData)).toEqual(['a', 'b', 'c']);
  // The save itself stands although the user cancelled in the end.
  expect(common().multiModelData.a).toMatchObject({ changed: false, sourceFileName: 'a' });
  expect(common().modelInfo.key).toBe('b');
});

test('what changes while the user is asked is asked about before it closes', async () => {
  open('하나', true);
  open('둘');
  send('CA');
  await expect.element(page.getByText(/^하나 모델이/)).toBeVisible();
  const edit = (key: string, name: string) =>
    editOpenModel(key, ({ nodes }) => ({ nodes: [...nodes, ...buildModel({ [name]: [] }).nodes] }));
  // This model had no changes when the asking began, so its question further down can only come
  // from this edit.
  edit('둘', '새 항목');
  let finish: (given: SaveAnswer) => void = () => {};
  answer = new Promise((resolve) => {
    finish = resolve;
  });
  await press('저장');
  await expect.poll(() => files.length).toBe(1);
  // Added after the file was written but before the save ends. The file lacks it, so the model
  // must be asked about once more.
  edit('하나', '저장 중 추가');
  finish(saved);
  answer = saved;
  // The button is disabled while a save runs. Waiting for it makes sure that the next press starts
  // a second save.
  await expect.element(page.getByRole('button', { name: '저장', exact: true })).toBeEnabled();
  await press('저장');
  await expect.element(page.getByText(/^둘 모델이/)).toBeVisible();
  expect(files[1].content).toContain('저장 중 추가');
  await press('무시');
  expect(openNames()).toEqual(['둘']);
});

test('a save that ends after the user has stopped closes nothing', async () => {
  let finish: (given: SaveAnswer) => void = () => {};
  answer = new Promise((resolve) => {
    finish = resolve;
  });
  open('하나', true);
  open('둘');
  send('CA');
  await press('저장');
  await press('취소');
  finish(saved);
  // Shows that the save has ended, so the check below can't pass merely by coming too early. The
  // save still counts, yet both models stay open.
  await expect.poll(() => common().multiModelData.하나.changed).toBe(false);
  expect(openNames()).toEqual(['하나', '둘']);
});

test('closing all tells first of results that no saved model brings back', async () => {
  // The model has no changes, so the question below is due to the stored result alone.
  open('조사한 것');
  const place = { workflow: 'namingRuleWorkflow', modelKey: '조사한 것', step: 'step3' } as const;
  store.dispatch(workflowActions.storeStep({ ...place, result: {} }));
  send('CA');
  await expect.element(page.getByText(/사라집니다: 명명규칙 조사\.$/)).toBeVisible();
  expect(openNames()).toEqual(['조사한 것']);
  await press('모두 닫기');
  expect(openNames()).toEqual([]);
});

test('where a save to the server keeps results, the question whether to save tells of them', async () => {
  const edition = getEditionConfig();
  edition.isStandalone = false;
  // The configuration is one shared object that is changed in place. It is put back even when the
  // test fails, or the tests after it would run as another edition.
  onTestFinished(() => {
    edition.isStandalone = true;
  });
  open('서버에 둘 것', true);
  const place = { workflow: 'namingRuleWorkflow', modelKey: '서버에 둘 것', step: 'step3' } as const;
  store.dispatch(workflowActions.storeStep({ ...place, result: {} }));
  send('CA');
  await expect.element(page.getByText(/저장하지 않으면 .*사라집니다: 명명규칙 조사\.$/)).toBeVisible();
});

test('with every model closed none is active, and commands say what to do', async () => {
  open('하나');
  send('CA');
  await expect.poll(openNames).toEqual([]);
  expect(common()).toMatchObject({ modelInfo: { key: '', nodes: [] } });
  send('S');
  // Without a model the export opens no dialog and only tells what to do first.
  expect(messages).toEqual(['먼저 새 모델을 작성해주세요.']);
});

test('codes of submenus and unknown codes do nothing', () => {
  open('하나');
  const before = common();
  for (const code of ['MA', 'REL', 'OP', '?']) send(code);
  // Compares the object itself, not its content: the same reference means that no command has
  // changed this part of the state.
  expect(common()).toBe(before);
  expect(messages).toEqual([]);
});

test('the automatic line adjustment is switched and told', () => {
  send('AA');
  send('AA');
  // The second switch undoes the first, so the mode ends as it began.
  expect(messages).toEqual(['관계선 자동 조정 모드 켜짐', '관계선 자동 조정 모드 꺼짐']);
});

test('copies of one name are told apart where they are exported and closed', async () => {
  for (const key of ['a', 'b']) {
    store.dispatch(commonActions.setModelInfo(buildModel({}, [], { key, modelName: '판매', changed: true })));
  }
  send('S');
  // Patterns instead of full names, as the label of a checkbox may hold more than the name and its
  // number.
  for (const name of [/판매 \(#1\)/, /판매 \(#2\)/]) {
    await expect.element(page.getByRole('checkbox', { name })).toBeVisible();
  }
  await press('취소');
  send('CA');
  await expect.element(page.getByText(/^판매 \(#1\) 모델이 수정/)).toBeVisible();
});
