/*
 * Drives the analysis windows in a browser, from pressing a button to the change in the model, the
 * messages and the stored results. Each test builds a small model, puts it into the shared store
 * and renders one window over it; answers of the language model are scripted, held back or
 * withheld through a gateway. Besides the outcome of each analysis, the tests cover undo,
 * stopping, switching models during a run and renaming entities afterwards. Since results are
 * stored by model key, tests with several models give each its own key.
 */
import type { ComponentType } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { isUndoRedoInProgress, undo } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { workflowActions } from '@/core/state/daExtensionSlice';
import { activeModel, store } from '@/core/state/store';
import { renameEntities } from '@/editing/entities';
import { closeModels } from '@/editing/models';
import { identityOf, type ModelRecord } from '@/model/records/model';
import { rowsOf } from '../../../test/buildModel';
import { buildNamed } from '../../../test/buildNamed';
import { scriptedGateway } from '../../../test/gateway/answerFetch';
import { held, silence } from '../../../test/gateway/ScriptedGateway.mjs';
import { hearMessages } from '../../../test/hearMessages';
import { renderInStore } from '../../../test/renderInStore';
import CandidateKeyDialog from './candidateKeys/CandidateKeyDialog';
import EntityClassificationDialog from './classification/EntityClassificationDialog';
import CoreEntityAnalysisDialog from './coreEntities/CoreEntityAnalysisDialog';
import type { AnalysisWindowProps } from './frame/AnalysisWindow';
import RelationshipInferenceDialog from './relationships/RelationshipInferenceDialog';
import EntitySummaryDialog from './summaries/EntitySummaryDialog';

/**
 * Replaced before each test. A test that wants to hear only what comes next empties this same
 * array instead of assigning a new one.
 */
let messages: string[] = [];
/**
 * Exact matching makes the counts in the labels part of the test: pressing '관계선 생성 (2)' fails if
 * another number is selected.
 */
const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).click();

// The store outlives a test, so both the common state and the stored analysis results are reset
// before the next one.
beforeEach(() => {
  store.dispatch(commonActions.resetState());
  store.dispatch(workflowActions.resetWorkflows());
  messages = hearMessages();
});

/**
 * The model must be in the store before the window is rendered, because the window gets no model
 * through its props.
 */
async function open(Window: ComponentType<AnalysisWindowProps>, model: ModelRecord): Promise<void> {
  store.dispatch(commonActions.setModelInfo(model));
  await renderInStore(<Window isOpen onClose={() => {}} />);
}

test('chosen suggestions become lines without keys, and one undo takes them back', async () => {
  // The referring column is called CUSTOMER_ID while the key of CUSTOMER is CUST_NO, so the two
  // don't match by name.
  const orders = ['#주문번호:ORD_NO', '고객ID:CUSTOMER_ID'];
  const model = buildNamed({
    '고객:CUSTOMER': ['#고객번호:CUST_NO'],
    '주문:ORDERS': orders,
    '[초안]:DRAFT': ['고객ID:CUSTOMER_ID'],
  });
  // The draft exists in the logical model only. Its relationship is suggested and can be selected,
  // but it can't be drawn, which accounts for one of the two in the message.
  Object.assign(model.nodes[2].data, { logicalOnly: true });
  await open(RelationshipInferenceDialog, model);
  await press('추정 실행');
  await press('모두 선택');
  await press('관계선 생성 (2)');
  await expect
    .poll(() => messages)
    .toEqual(['1개의 미확정 관계선이 추가되었습니다. (점선으로 표시) 1개는 그릴 수 없어 목록에 남았습니다.']);
  expect(activeModel().edges).toMatchObject([
    { source: '고객:CUSTOMER', target: '주문:ORDERS', data: { isConfirmed: false, isIdenRel: false } },
  ]);
  // The line is unconfirmed, so the attributes of 주문 stay as they were and no key column is added.
  expect(rowsOf(activeModel(), '주문:ORDERS')).toEqual(['#주문번호', '고객ID']);
  await expect.element(page.getByText('(현재 관계선 1개)')).toBeVisible();
  // The suggestion that could not be drawn must still be in the list.
  await press('고객 펼치기');
  await expect.element(page.getByRole('row', { name: /\[초안\]/ })).toBeVisible();
  // Taking back the line also returns its suggestion to the list, as the row for 주문 shows.
  undo();
  expect(activeModel().edges).toEqual([]);
  await expect.element(page.getByRole('row', { name: /주문/ })).toBeVisible();
});

/**
 * Switches the language model off in the window's settings. The tests that use this script no
 * gateway and rely on the local analysis.
 */
const withoutModel = async (settings: string) => {
  await press(settings);
  await page.getByRole('checkbox', { name: 'LLM 모델:' }).click();
};
const namesOf = ({ nodes }: ModelRecord) => nodes.map((node) => node.data.entityName);

test('suggested names are given in one step, without names that would stand twice', async () => {
  const names = ['고객', '고객주소', '고객연락처', '상품가격이력', '공통코드'];
  // The suggested areas stand in the order of the names. Three entities get 고객: the first already
  // has that name, and the other two would duplicate it.
  const areas = ['고객', '고객', '고객', '상품/서비스이력', '시스템공통코드'];
  // These answers carry no entityIndex, so they have to be matched by position.
  const answers = areas.map((domainName) => ({ domainName, domainKey: 'x', typeKey: 'basic' }));
  const gateway = scriptedGateway().when('분류', JSON.stringify(answers));
  await open(EntityClassificationDialog, buildNamed(Object.fromEntries(names.map((name) => [name, []]))));
  await press('분류 실행');
  await press('모두 선택');
  // Four of five, since 고객 already bears its suggested name.
  await expect.element(page.getByText('4개 선택됨')).toBeVisible();
  await press('이름 변경 적용');
  expect(namesOf(activeModel())).toEqual([...names.slice(0, 3), '상품/서비스이력', '시스템공통코드']);
  expect(messages.at(-1)).toBe(
    '2개 엔터티 이름이 변경되었습니다. 2개는 이름이 겹치거나 엔터티가 없어 제외되었습니다.',
  );
  const rowOf = (name: string) => page.getByRole('row', { name });
  // The suggested name already ends in 공통코드, so the row must not show that ending twice.
  await expect.element(rowOf('시스템공통코드')).not.toHaveTextContent('공통코드공통코드');
  await expect.element(rowOf('고객연락처')).toHaveTextContent('이미 있는 이름');
  await expect.element(page.getByText('2개 선택됨')).not.toBeInTheDocument();
  const runAgain = async () => {
    // Emptied in place, because the listener keeps adding to this array. Otherwise the poll would
    // also see messages of earlier runs.
    messages.length = 0;
    await press('분류 실행');
    await expect
      .poll(() => messages)
      .toEqual([expect.stringContaining('바뀌지 않은 5개는 다시 묻지 않았습니다')]);
  };
  // Runs twice in a row, so that a run which asked nothing is also shown to leave the stored
  // answers usable for the next.
  await runAgain();
  await runAgain();
  undo();
  expect(namesOf(activeModel())).toEqual(names);
  await runAgain();
  // Four runs were started, yet only the first sent a request: neither applying the names nor
  // undoing that counts as a change to the entities.
  expect(gateway.requests, 'a suggested name is no news').toHaveLength(1);
});

test('the language model that gave the answers is asked again, whatever was chosen for another model', async () => {
  // Two models get a stored result from claude, and the third has none, so it has to show what
  // falls back on the user's last choice.
  const [shop, stock, empty] = ['shop', 'stock', 'empty'].map((key) => buildNamed({ 고객: [] }, [], { key }));
  const result = { model: 'claude', results: [] };
  for (const modelKey of [shop, stock].map(identityOf)) {
    store.dispatch(workflowActions.storeResult({ name: 'entityClassification', modelKey, result }));
  }
  const asked = (label: string) => expect.element(page.getByText(`(LLM: ${label})`)).toBeVisible();
  await open(EntityClassificationDialog, shop);
  await asked('Claude AI');
  await press(/^분류 설정/);
  await page.getByText('Claude AI', { exact: true }).click();
  await page.getByRole('option', { name: 'DeepSeek v3' }).click();
  // A choice made by hand goes before the model that gave the stored result.
  await asked('DeepSeek v3');
  store.dispatch(commonActions.setModelInfo(stock));
  // The choice was made for shop. Stock has a result of its own and still shows the language model
  // that gave it.
  await asked('Claude AI');
  store.dispatch(commonActions.setModelInfo(empty));
  // Without a stored result, the last choice applies.
  await asked('DeepSeek v3');
});

test('each entity gets its own answer, and one without an answer is classified by keywords', async () => {
  // entityIndex counts from 1, so 1 is 고객 and 3 is 상품. Nothing is said about 주문, the second.
  const answer = (entityIndex: number, domainName: string) => ({
    ...{ entityIndex, domainName, domainKey: 'x', typeKey: 'basic' },
  });
  // Text in front of the JSON checks that the list is found inside a longer reply.
  const reply = `결과: ${JSON.stringify([answer(1, '사람'), answer(3, '물건')])}`;
  const gateway = scriptedGateway().when('분류', reply);
  await open(EntityClassificationDialog, buildNamed({ 고객: [], 주문: [], 상품: [] }));
  await press('분류 실행');
  // The third row would take over 물건 if answers were assigned by position instead of by index.
  for (const row of [/고객 사람/, /상품 물건/, /주문 - 도메인업무/]) {
    await expect.element(page.getByRole('row', { name: row })).toBeVisible();
  }
  await page.getByRole('row', { name: /주문/ }).click();
  await expect.element(page.getByText(/^이 엔터티는 키워드 기반으로/)).toBeVisible();
  expect(messages).toEqual(['3개 엔터티 분류 완료 (언어 모델이 답하지 않은 1개는 로컬 분석)']);
  expect(gateway.requests[0].fields.clientTools).toBe('[]');
});

test('alternate keys become unique keys of the model, and one undo takes them back', async () => {
  const customer = ['#고객번호', '*이메일:EMAIL', '추천번호:REF_NO'];
  await open(CandidateKeyDialog, buildNamed({ 고객: customer, 메모: [] }));
  await withoutModel('설정');
  await press('분석 실행');
  await expect.element(page.getByText('후보키 목록 (2개)')).toBeVisible();
  await page.getByRole('checkbox', { name: '고객 선택' }).click();
  await press('선택한 대체키 적용 (1개)');
  expect(messages.at(-1)).toBe('1개 엔터티에 대체키(UNIQUE 제약조건)가 적용됩니다.');
  // A unique key is a list of attribute ids, and an entity holds a list of such keys.
  expect(activeModel().attrs[0].uniqueKeys).toEqual([['고객.이메일']]);
  await page.getByRole('button', { name: '대체키 제거: 이메일' }).click();
  expect(activeModel().attrs[0].uniqueKeys).toEqual([]);
  undo();
  expect(activeModel().attrs[0].uniqueKeys).toEqual([['고객.이메일']]);
  // Waits until the first undo has finished, so that the second starts from a settled state.
  await expect.poll(() => isUndoRedoInProgress.current).toBe(false);
  undo();
  // Undefined rather than an empty list: undo restores the state before any key was applied, when
  // the field did not exist.
  expect(activeModel().attrs[0].uniqueKeys).toBeUndefined();
});

test('a key is shown whatever words the language model has for it', async () => {
  // Plain objects inherit a property called constructor. A label looked up by this word in such an
  // object finds a function instead of nothing, so an unknown type or confidence must be handled
  // without relying on undefined.
  const candidate = { type: 'constructor', confidence: 'constructor', attributes: ['이메일'] };
  scriptedGateway().when('후보키', JSON.stringify([{ entityIndex: 1, candidateKeys: [candidate] }]));
  await open(CandidateKeyDialog, buildNamed({ 고객: ['#고객번호', '이메일'] }));
  await press('분석 실행');
  await page.getByRole('row', { name: /고객/ }).click();
  await expect.element(page.getByText('복합키')).toBeVisible();
});

test('summaries gather over several runs, and become entities', async () => {
  const customer = ['#고객번호', '*고객명', '주소', '전화번호', '등록일시', ':REG_DT'];
  await open(
    EntitySummaryDialog,
    buildNamed({ '고객:CUSTOMER': customer, 주문: ['#번호'], '[요약] 옛것': [] }),
  );
  await withoutModel('설정');
  // One entity per run. The button reads (1개) both times, so the first run must have cleared its
  // selection, while its summary stays.
  for (const name of ['주문', '고객']) {
    await page.getByRole('checkbox', { name: `${name} 선택` }).click();
    await press('요약 분석 (1개)');
    await expect.element(page.getByRole('button', { name: new RegExp(`^${name} `) })).toBeVisible();
  }
  await expect.element(page.getByText(/^2개 엔터티 분석 완료/)).toBeVisible();
  await page.getByRole('button', { name: /^고객 / }).click();
  // Of the six attributes two are core and two are left out, which leaves two for the one group.
  for (const chip of ['핵심 2개', '그룹 1개', '제외 2개']) {
    await expect.element(page.getByText(chip)).toBeVisible();
  }
  await page.getByRole('button', { name: '복제본 생성' }).last().click();
  expect(activeModel().nodes.at(-1)?.data).toMatchObject({
    entityName: '[요약] 고객',
    physicalName: '[SM]CUSTOMER',
  });
  // The copy holds the two core attributes, followed by the group as a single attribute.
  expect(
    activeModel()
      .attrs.at(-1)
      ?.items.map(({ text }) => text),
  ).toEqual(['고객번호', '고객명', '일반정보']);
});

test('who stops the summaries goes on with the entities that he had chosen', async () => {
  const names = Array.from({ length: 12 }, (_, i) => `엔터티${i + 1}`);
  // The reply names all twelve entities, whichever of them a request was about.
  const reply = JSON.stringify({
    summaries: names.map((id) => ({ entityId: id, summaryDescription: '요약' })),
  });
  // The space after 엔터티1 keeps it from matching 엔터티10 to 엔터티12. The first request is thus
  // answered, and the one that holds 엔터티12 hangs.
  const gateway = scriptedGateway().when('엔터티12', silence()).when('엔터티1 ', reply);
  await open(EntitySummaryDialog, buildNamed(Object.fromEntries(names.map((name) => [name, []]))));
  await press('전체 선택');
  await press('요약 분석 (12개)');
  // Shows that the first answer has arrived before the run is stopped. It brought twelve
  // summaries, yet the two entities that were not asked about in it still count as remaining.
  await expect.element(page.getByText(/^12개 엔터티 분석 완료/)).toBeVisible();
  await press('중지');
  const rest = page.getByText(/^지난 실행에서 2개 엔터티는 .* 다시 실행하면 나머지만 묻습니다/);
  await expect.element(rest).toBeVisible();
  gateway.when('엔터티12', reply);
  // The stop has left all twelve selected, but only the remaining two are asked for.
  await press('요약 분석 (12개)');
  await expect.element(page.getByRole('button', { name: '요약 분석 (0개)' })).toBeVisible();
  // One request for the first ten, one that was stopped and one for the last two.
  expect(gateway.requests).toHaveLength(3);
  await expect.element(rest).not.toBeInTheDocument();
});

test('results call an entity as it is called now', async () => {
  await open(CandidateKeyDialog, buildNamed({ 고객: ['#고객번호'], 주문: ['#주문번호', '고객번호'] }));
  await withoutModel('설정');
  await press('분석 실행');
  await expect.element(page.getByRole('row', { name: /고객/ })).toBeVisible();
  // The map is keyed by the entity's id, which is its first name here. That is why the later
  // renaming still says 고객 although the entity is called 회원 by then.
  renameEntities(new Map([['고객', '회원']]));
  await expect.element(page.getByRole('row', { name: /회원/ })).toBeVisible();
  await renderInStore(<RelationshipInferenceDialog isOpen onClose={() => {}} />);
  await press('추정 실행');
  await expect.element(page.getByRole('button', { name: '회원 펼치기' })).toBeVisible();
  renameEntities(new Map([['고객', '거래처']]));
  await expect.element(page.getByRole('button', { name: '거래처 펼치기' })).toBeVisible();
});

test('a stopped run leaves the last result', async () => {
  // The scripted answer never comes, so only the stop can end the run.
  scriptedGateway().when('분류', silence());
  await open(EntityClassificationDialog, buildNamed({ 고객: [] }));
  await press('분류 실행');
  await press('중지');
  await expect.element(page.getByText('엔터티를 분류하세요.')).toBeVisible();
  expect(messages).toEqual([]);
  // Nothing may be stored for a stopped first run, not even an empty result, and no message is
  // given.
  expect(store.getState().base.daExtension.entityClassification).toEqual({});
});

test('while one model is analysed another one can be, and each has its own results', async () => {
  const aboutSales = held('[]');
  // A request about 고객 fits both entries. The narrower one holds it back, while the request for
  // the other model is answered at once.
  scriptedGateway()
    .when('분류', '[]')
    .when(/^1\. .*고객/m, aboutSales);
  await open(EntityClassificationDialog, buildNamed({ 고객: [] }, [], { key: 'sales' }));
  await press('분류 실행');
  await expect.element(page.getByText('엔터티를 분류하고 있습니다...')).toBeVisible();
  store.dispatch(commonActions.setModelInfo(buildNamed({ 창고: [] }, [], { key: 'stock' })));
  await press('분류 실행');
  await expect.element(page.getByRole('row', { name: /창고/ })).toBeVisible();
  // Released while stock is on show: the late result must be filed under sales, the model it was
  // started for.
  aboutSales.go();
  await expect
    .poll(() => Object.keys(store.getState().base.daExtension.entityClassification).sort())
    .toEqual(['sales', 'stock']);
});

test.each([
  ['ends in silence if it was closed for good', '', ['stock']],
  ['goes on if the server has it by now', 'MDL1', ['MDL1', 'stock']],
])('the analysis of a closed model %s', async (_what, mdlrmdlId, kept) => {
  // Holds back the request with the eleventh table. The first ten are answered before, so a
  // partial result is stored while the run is still going.
  const rest = held('[]');
  scriptedGateway()
    .when('분류', JSON.stringify([{ domainKey: 'x', typeKey: 'basic' }]))
    .when('표11', rest);
  const names = Array.from({ length: 11 }, (_, i) => `표${i + 1}`);
  const sales = buildNamed(Object.fromEntries(names.map((name) => [name, []])), [], { key: 'sales' });
  await open(EntityClassificationDialog, sales);
  await press('분류 실행');
  const keptKeys = () => Object.keys(store.getState().base.daExtension.entityClassification).sort();
  await expect.poll(keptKeys).toEqual(['sales']);
  // Puts the model back with the server id of the case. With MDL1 its result is later found under
  // that id instead of sales; with an empty id it goes when the model is closed.
  store.dispatch(commonActions.setModelInfo({ ...sales, mdlrmdlId }));
  store.dispatch(commonActions.setModelInfo(buildNamed({ 창고: [] }, [], { key: 'stock' })));
  closeModels(['sales']);
  rest.go();
  await press('분류 실행');
  await expect.poll(keptKeys).toEqual(kept);
  // One message per kept result, so the run of the model closed for good must not report its end.
  await expect.poll(() => messages).toHaveLength(kept.length);
});

test('the entities chosen in one model are not those of another, nor does the end of a run touch them', async () => {
  const summaries = held('{"summaries": []}');
  scriptedGateway().when('요약', summaries);
  await open(EntitySummaryDialog, buildNamed({ 고객: [] }, [], { key: 'sales' }));
  const choose = (name: string) => page.getByRole('checkbox', { name: `${name} 선택` }).click();
  await choose('고객');
  await press('요약 분석 (1개)');
  store.dispatch(commonActions.setModelInfo(buildNamed({ 창고: [], 재고: [] }, [], { key: 'stock' })));
  await expect.element(page.getByRole('button', { name: '요약 분석 (0개)' })).toBeVisible();
  // Selects in the second model before the first run is released. The end of that run clears a
  // selection, and it must not be this one.
  await choose('재고');
  summaries.go();
  await expect.poll(() => messages).toEqual([expect.stringContaining('1개 엔터티 요약')]);
  await expect.element(page.getByRole('button', { name: '요약 분석 (1개)' })).toBeVisible();
});

test('the ranking follows the criteria of the model on show, also when they were set after the window was first open', async () => {
  const model = buildNamed({ 고객: [] });
  await open(CoreEntityAnalysisDialog, model);
  await expect.element(page.getByText('(구조 40% / 의미 30% / 속성 30%)')).toBeVisible();
  // Sets only two of the three weights, so the one for attributes keeps its 30%.
  const analysisRuleset = { structural: { weight: 0.1 }, semantic: { weight: 0.6 } };
  // Changes the criteria while the window is open, so the weights can't be something it read once
  // on opening.
  store.dispatch(commonActions.setModelInfo({ ...model, modelConfig: { analysisRuleset } }));
  await expect.element(page.getByText('(구조 10% / 의미 60% / 속성 30%)')).toBeVisible();
});
