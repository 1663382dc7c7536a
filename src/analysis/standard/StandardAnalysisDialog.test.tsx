/*
 * Drives the analysis dialog in a browser through its numbered tabs, with a scripted gateway
 * answering for the language model. Many tests confirm the scope in tab 1, run the analysis in tab
 * 3 and then look at the dictionaries, the store or the messages gathered in `said`. Before each
 * test two models of one project are opened, and they share the dictionary under `KEY`. Held or
 * late answers let a test change the model, the project or the settings while a request is under
 * way.
 */
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { commonActions } from '@/core/state/commonSlice';
import { loadKept } from '@/core/state/keptPlaces';
import { store } from '@/core/state/store';
import { forgetUser } from '@/core/storage/forgetUser';
import { closeModels, renameProject } from '@/editing/models';
import { writeWorkbook } from '@/exchange/spreadsheet/writeWorkbook';
import type { ModelRecord } from '@/model/records/model';
import { buildModel } from '../../../test/buildModel';
import { scriptedGateway } from '../../../test/gateway/answerFetch';
import { held, late } from '../../../test/gateway/ScriptedGateway.mjs';
import { addTo } from '../../../test/gateway/scripts/standard.mjs';
import { giveFile } from '../../../test/giveFile';
import { renderInStore } from '../../../test/renderInStore';
import { openTab, press, row, said, startAfresh } from '../../../test/windowUnderTest';
import { changeDictionary, dictionaryOf } from './dictionary/dictionaryService';
import { SHEETS } from './run/toAnalysisSheets';
import StandardAnalysisDialog from './StandardAnalysisDialog';

/**
 * Made of `project_` and the project's name, so renaming the project moves the analysis to another
 * key.
 */
const KEY = 'project_커머스';
/**
 * The physical names give the numbers expected below: 3 attributes, and the 4 words CUST, NO, NM
 * and ORD. The other model has WH and NO, so the two share just NO.
 */
const shop = buildModel({ 고객: ['고객번호:CUST_NO', '고객명:CUST_NM'], 주문: ['주문번호:ORD_NO'] }, [], {
  key: 'shop',
  modelName: '쇼핑몰',
  projectNm: '커머스',
});
const stock = buildModel({ 창고: ['창고번호:WH_NO'] }, [], {
  key: 'stock',
  modelName: '창고',
  projectNm: '커머스',
});

/**
 * Read from the store at each call, so a poll sees later changes. It is undefined while the
 * project has no record.
 */
const record = () => store.getState().base.daExtension.standardAnalysisWorkflow[KEY];
const show = (model: ModelRecord) => store.dispatch(commonActions.setModelInfo(model));

// The order matters: what is stored is emptied and loaded before the dialog is drawn, and the shop
// is shown last, so it is the model on show when a test begins.
beforeEach(async () => {
  startAfresh();
  await forgetUser();
  await loadKept('standardDictionary', 'standardAnalysisWorkflow');
  show(stock);
  show(shop);
  await renderInStore(<StandardAnalysisDialog isOpen onClose={() => {}} />);
});

test('a corrected word reaches the terms, stays after another run, and is what the dictionary holds', async () => {
  addTo(scriptedGateway());
  await press('선택 확인');
  await openTab('3. 전체 실행');
  await press('전체 실행');
  await expect.poll(() => said).toEqual(['전체 실행 완료: 1회차에 걸쳐 3개 속성, 4개 단어 분석']);

  // Corrects the Korean name of the word CUST, which two of the three terms contain: CUST_NO and
  // CUST_NM. Each call leaves the terms as they are until their names are made anew.
  const call = async (name: string) => {
    await openTab('4. 단어사전');
    await row('CUST').getByRole('button', { name: '편집' }).click();
    await page.getByRole('textbox', { name: '논리명(한글)' }).fill(name);
    await userEvent.keyboard('{Enter}');
  };
  await call('손님');
  await press('다음 단계');
  await press('논리명 재생성 (4개 단어)');
  await expect.element(row('손님 번호')).toBeVisible();
  await call('거래처');
  // The second run gets the same scripted answers, yet 거래처 must outlast it and show in the
  // attributes, the terms and the words.
  await openTab('3. 전체 실행');
  await press('전체 실행');
  await expect.element(row('거래처명')).toBeVisible();
  await openTab('5. 용어사전');
  await expect.element(row('거래처 번호')).toBeVisible();
  await openTab('4. 단어사전');
  await expect.element(row('거래처 * Customer CUST')).toBeVisible();
  await press('사전 등록 (4개)');
  // Pressed twice on purpose: the first registers 4 new words, the second finds nothing to do.
  await press('사전 등록 (4개)');
  expect(said.slice(-2)).toEqual([
    '단어가 사전에 등록되었습니다. (신규 4개, 변경 0개)',
    '모두 이미 등록되어 있습니다.',
  ]);

  // A word corrected after that reaches the dictionary, and no term contradicts it unasked.
  await call('구매자');
  await press('사전 등록 (4개)');
  expect(said.at(-1)).toBe('단어가 사전에 등록되었습니다. (신규 0개, 변경 1개)');
  // The terms still say 거래처 while the registered word is now 구매자. Escape from the question must
  // leave all terms unregistered, which is why the next registration counts 3 new ones.
  await press('다음 단계');
  await press('사전 등록 (3개)');
  await expect.element(page.getByText(/용어 2개의 논리명이 등록된 단어와 다릅니다/)).toBeVisible();
  await userEvent.keyboard('{Escape}');
  expect(dictionaryOf(KEY).termDictionary.some(({ registeredAt }) => registeredAt)).toBe(false);
  await press('논리명 재생성 (4개 단어)');
  await press('사전 등록 (3개)');
  expect(said.at(-1)).toBe('용어가 사전에 등록되었습니다. (신규 3개, 변경 0개)');

  // Nor does a registered term go unnoticed that contradicts a word corrected since.
  await call('회원');
  await press('사전 등록 (4개)');
  await press('다음 단계');
  // All three terms are registered by now. The one corrected here is saved as the single change,
  // while the two with CUST still say 구매자 and are only reported.
  await row('ORD_NO').getByRole('button', { name: '편집' }).click();
  await page.getByRole('textbox', { name: '논리명(한글)' }).fill('주문 순번');
  await userEvent.keyboard('{Enter}');
  await press('사전 등록 (3개)');
  expect(said.at(-1)).toMatch(/\(신규 0개, 변경 1개\) 용어 2개의 논리명이 등록된 단어와 다릅니다/);
  // Just the two terms with CUST change from 구매자 to 회원. ORD_NO keeps 주문 순번 as typed, or the count
  // would be 3.
  await press('논리명 재생성 (4개 단어)');
  await press('사전 등록 (3개)');
  expect(said.at(-1)).toBe('용어가 사전에 등록되었습니다. (신규 0개, 변경 2개)');

  await openTab('1. 분석 기준');
  await expect.element(page.getByRole('checkbox', { name: '단어 (4)' })).toBeVisible();
  await expect.element(page.getByText(/다시 묻습니다/)).not.toBeInTheDocument();
  await press('초기화');
  // The button that asks and the one that confirms have the same name; the last is the one in the
  // confirmation.
  await page.getByRole('button', { name: '초기화' }).last().click();
  await expect.element(page.getByText('등록된 단어(4개)도 다시 묻습니다.')).toBeVisible();
  // The reset empties the analysis and not the dictionary, so the registered word is still there
  // with its last name.
  expect(dictionaryOf(KEY).wordDictionary[0]).toMatchObject({
    logicalWordKr: '회원',
    registeredFrom: '표준분석',
  });
  // What he has corrected in the analysis before, and not registered, is known.
  const corrected = { physicalWord: 'NAME', logicalWordKr: '이름', logicalWordEn: '', manuallyEdited: true };
  // The entry goes by `word_NM`, though its physical word is NAME, which neither model contains.
  // With NM known, 3 of the 4 registered words are left to ask for.
  changeDictionary(KEY, ({ wordDictionary, ...others }) => ({
    ...others,
    wordDictionary: [...wordDictionary, { id: 'word_NM', ...corrected }],
  }));
  await expect.element(page.getByText('등록된 단어(3개)도 다시 묻습니다.')).toBeVisible();
  // The other model has one of these words.
  show(stock);
  // Of the words WH and NO in this model just NO is registered, so 4 words of the dictionary count
  // as 1.
  await expect.element(page.getByText('등록된 단어(1개)도 다시 묻습니다.')).toBeVisible();
});

test('the length of a domain is changed as it is shown, with its precision', async () => {
  addTo(scriptedGateway());
  await press('선택 확인');
  await openTab('3. 전체 실행');
  await press('전체 실행');
  await openTab('6. 도메인사전');
  // The length stands in quotes because its comma would otherwise begin another field.
  giveFile('도메인명,데이터타입,길이\n금리,NUMBER,"7,4"', 'domains.csv');
  await press('CSV 업로드');
  await row('금리').getByRole('button', { name: '편집', exact: true }).click();
  const length = page.getByRole('textbox', { name: '길이' });
  await expect.element(length).toHaveValue('7,4');
  // Length and precision share one field, so typing 7 over 7,4 drops the precision too. The exact
  // match below would not accept 7,4.
  await length.fill('7');
  await userEvent.keyboard('{Enter}');
  await expect.element(row('금리').getByText('7', { exact: true })).toBeVisible();
});

test('a project that gets another name takes its analysis along, also out of an open window', async () => {
  const answer = held('{"wordMappings":[]}');
  addTo(scriptedGateway());
  await press('선택 확인');
  await openTab('3. 전체 실행');
  await press('전체 실행');
  await expect.poll(() => said).toHaveLength(1);
  await openTab('4. 단어사전');
  await expect.element(row('CUST')).toBeVisible();
  // The dialog stays open here, so it has to follow the analysis to its new key by itself.
  renameProject('커머스', '새 커머스');
  await expect.element(row('CUST')).toBeVisible();
  // Closed, and opened again out of its file.
  store.dispatch(commonActions.closeModels([shop.key]));
  // Both the key and the project name differ from those of the first run. The step must still
  // count as done, and another run must leave 4 words and not add them a second time.
  show({ ...shop, key: 'again', projectNm: '새 커머스' });
  await openTab('1. 분석 기준');
  await expect.element(page.getByText('완료 ✓')).toBeVisible();
  await openTab('3. 전체 실행');
  await press('전체 실행');
  await expect.poll(() => said.at(-1)).toMatch('전체 실행 완료: 1회차에 걸쳐 3개 속성');
  expect(dictionaryOf('project_새 커머스').wordDictionary).toHaveLength(4);

  // This answer is never let go, so the run is surely under way when the project is renamed. The
  // reset before it makes the words unknown, so that they are asked for again.
  scriptedGateway().when('물리명 단어 목록', answer);
  await press('초기화');
  await page.getByRole('button', { name: '초기화' }).last().click();
  await press('선택 확인');
  await openTab('3. 전체 실행');
  await press('전체 실행');
  await expect.element(page.getByText('전체 실행 중...')).toBeVisible();
  renameProject('새 커머스', '커머스');
  await expect
    .poll(() => said.at(-1))
    .toBe('프로젝트 이름이 바뀌거나 모델이 닫혀 실행이 중지되었습니다. 다시 실행하면 이어서 진행합니다.');
});

test('a run goes on for its model while another is on show, and ends with a new scope', async () => {
  // Both requests get this one answer, which names CUST alone. That is why the run ends with 1 of
  // 4 words and the step isn't completed.
  const answer = held('{"wordMappings":[{"physicalName":"CUST","logicalNameKr":"고객"}]}');
  scriptedGateway().when('물리명 단어 목록', answer).when('ORD', answer);
  await press('선택 확인');
  await openTab('3. 전체 실행');
  await page.getByText('1회 범위만').click();
  await press('실행 (50개)');
  await openTab('1. 분석 기준');
  // The model changes while the answer is held, so the message has to begin with the name of the
  // model that the run is about.
  show(stock);
  answer.go();
  await expect.poll(() => said).toEqual(['쇼핑몰: 1회 범위 완료: 1/4개 단어 처리됨']);
  // What was found is about the model that was chosen, not about the one on show.
  await openTab('4. 단어사전');
  await expect.element(page.getByText('(쇼핑몰)')).toBeVisible();
  await expect.element(page.getByText('쇼핑몰', { exact: true })).toBeVisible();
  await openTab('1. 분석 기준');
  expect(record()?.step3).toMatchObject({ totalAttributes: 3, completed: false });

  await page.getByText('현재 프로젝트').click();
  await press('선택 확인');
  // Another scope would discard the results, so it is asked about first. Cancelling keeps `step3`;
  // only the second round, which agrees, removes it.
  await press('취소');
  expect(record()?.step3).toBeDefined();
  await press('선택 확인');
  await press('초기화 후 변경');
  await expect.poll(() => record()?.step3).toBeUndefined();
  // The names that a language model was paid for go along.
  expect(record()).toMatchObject({ step1: { scope: 'project', knownWords: [['CUST', { kr: '고객' }]] } });
});

test('the results tell their model from another one of its name', async () => {
  await press('선택 확인');
  // Both open models now have the same name and project. The results belong to the shop, which was
  // confirmed, and need the number to say so.
  show({ ...stock, modelName: shop.modelName });
  await openTab('4. 단어사전');
  await expect.element(page.getByText('쇼핑몰 (#2)', { exact: true })).toBeVisible();
});

test('a model that comes back from the server finds its analysis again', async () => {
  addTo(scriptedGateway());
  show({ ...shop, key: 'own', projectNm: '', mdlrmdlId: 'MDL1' });
  await press('선택 확인');
  await openTab('3. 전체 실행');
  await press('전체 실행');
  await expect.poll(() => said).toHaveLength(1);
  closeModels(['own']);
  // The key has changed from `own` to `MDL1` and there is no project name to go by, so `mdlrmdlId`
  // is what ties the model to its analysis.
  show({ ...shop, key: 'MDL1', projectNm: '', mdlrmdlId: 'MDL1' });
  await expect.element(row('CUST_NO')).toBeVisible();
  await openTab('1. 분석 기준');
  await expect.element(page.getByText('완료 ✓')).toBeVisible();
});

test('what the language model finds out is laid over what the user has set meanwhile', async () => {
  const reply = '{"physical":{"separators":["camelCase"]},"confidence":{"physicalSeparators":"low"}}';
  scriptedGateway().when('명명규칙 패턴', late(300, reply));
  await press('LLM 자동감지');
  // Ticked while the answer is still on its way. This choice isn't about how names are written, so
  // it stays, and the detected camel case is still applied in place of snake case.
  await page.getByRole('checkbox', { name: /논리명 없는 속성만/ }).click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('LLM 자동감지 완료 (낮은 신뢰도 - 확인 권장) - 설정이 자동으로 적용되었습니다.');
  await expect.element(page.getByRole('checkbox', { name: /카멜 케이스/ })).toBeChecked();
  await expect.element(page.getByRole('checkbox', { name: /스네이크 케이스/ })).not.toBeChecked();
  // All three attributes of the shop have logical names, hence 0 of 3.
  await expect.element(page.getByText('논리명 없는 속성만 (0/3)')).toBeVisible();
});

test('how names are written stays as the user has set it while the language model was at it', async () => {
  const answer = held('{"physical":{"separators":["camelCase"]},"logical":{"enabled":true}}');
  scriptedGateway().when('명명규칙 패턴', answer);
  await press('LLM 자동감지');
  // Unlike in the test before, the user changes the very settings that are being detected. His
  // choice wins, and camel case from the answer is not applied.
  await page.getByRole('checkbox', { name: /파스칼 케이스/ }).click();
  answer.go();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('LLM 자동감지 완료 - 그동안 직접 바꾼 설정은 그대로 두었습니다.');
  await expect.element(page.getByRole('checkbox', { name: /파스칼 케이스/ })).toBeChecked();
  await expect.element(page.getByRole('checkbox', { name: /카멜 케이스/ })).not.toBeChecked();
});

test('what was set in the first step and not confirmed is still there after a look at another one', async () => {
  scriptedGateway().when('명명규칙 패턴', '{"physical":{"separators":["camelCase"]}}');
  await press('LLM 자동감지');
  const isCamelCase = page.getByRole('checkbox', { name: /카멜 케이스/ });
  await expect.element(isCamelCase).toBeChecked();
  await page.getByRole('tab', { name: '2. 샘플 분석' }).click();
  // Tab 2 asks for a model because nothing was confirmed, which shows that the settings are kept
  // without a confirmation.
  await expect.element(page.getByText('Step 1에서 모델을 먼저 선택해주세요.')).toBeVisible();
  await page.getByRole('tab', { name: '1. 분석 기준' }).click();
  await expect.element(isCamelCase).toBeChecked();
  await expect.element(page.getByRole('button', { name: '선택 확인' })).toBeVisible();
  await press('초기화');
  // The confirmation is the last dialog, above the analysis itself, which has a button of that
  // name too.
  await page.getByRole('dialog').last().getByRole('button', { name: '초기화' }).click();
  await expect.element(isCamelCase).not.toBeChecked();
});

test('no language model is paid for a question about nothing', async () => {
  const gateway = scriptedGateway().when('', '{}');
  show(buildModel({}, [], { key: 'empty' }));
  await press('LLM 자동감지');
  expect(said).toEqual(['분석할 모델 데이터가 없습니다.']);
  // The message alone wouldn't prove it, as it could also follow a request; the empty list shows
  // that none was sent.
  expect(gateway.requests).toEqual([]);
});

test('a detection that ends with its screen is told of', async () => {
  scriptedGateway().when('', held('{}'));
  await press('LLM 자동감지');
  await expect.element(page.getByText('감지 중...')).toBeVisible();
  // Showing another model ends the screen while the answer is held. The message names the shop,
  // since that is no longer the model on show.
  show(buildModel({}, [], { key: 'other', modelName: '인사' }));
  await expect
    .poll(() => said)
    .toEqual(['쇼핑몰: 분석 기준 화면을 벗어나 명명규칙 자동감지를 중지했습니다.']);
});

test('words of a file that takes a moment reach the model it was chosen for', async () => {
  addTo(scriptedGateway());
  await press('선택 확인');
  await openTab('3. 전체 실행');
  await press('전체 실행');
  await expect.poll(() => said).toHaveLength(1);
  await openTab('4. 단어사전');
  // The callback puts another model on show while the file is being read, so the words must go by
  // the model that was open at the press: 4 from the run and 1 from the file make 5.
  giveFile('논리명(한글),논리명(영어),물리명\n상품,Product,PROD', 'words.csv', () =>
    show(buildModel({}, [], { key: 'other', modelName: '인사' })),
  );
  await press('CSV 업로드');
  await expect.poll(() => said.at(-1)).toBe('쇼핑몰: 1개의 단어를 가져왔습니다.');
  expect(dictionaryOf(KEY).wordDictionary).toHaveLength(5);
});

test('a result that is read when its screen has gone is told of, and so is one that can’t be read', async () => {
  const away = buildModel({}, [], { key: 'other', modelName: '인사' });
  // Has all the sheets of a saved result, without rows, so that it can be read and the message is
  // about the screen and not about the file.
  const whole = await writeWorkbook(Object.values(SHEETS).map((name) => ({ name, rows: [] })));
  for (const [content, message] of [
    [whole, '쇼핑몰: 전체 실행 화면을 벗어나 분석 결과를 복원하지 않았습니다.'],
    ['?', /^쇼핑몰: 파일 업로드 실패: 파일 파싱 실패: /],
  ] as const) {
    // Each pass ends with the other model on show, so the shop has to be shown again and its tab
    // opened before the next file.
    show(shop);
    await openTab('3. 전체 실행');
    giveFile(content as BlobPart, 'result.xlsx', () => show(away));
    await press('결과 업로드');
    await expect.poll(() => said.at(-1)).toMatch(message);
  }
});
