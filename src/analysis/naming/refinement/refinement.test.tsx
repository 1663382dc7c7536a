/*
 * Clicks through the refinement windows in a browser page and checks what they leave in the store,
 * the model, the undo history and the messages told to the user. A test builds a small model,
 * opens a window on it, presses buttons by their Korean labels and polls for the outcome, as the
 * steps finish asynchronously. Replies of the language model are scripted by a text that the
 * request holds, so the names in a model also decide which reply is given.
 */
import type { ComponentType } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { historyManager } from '@/core/history/historyManager';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import type { ModelRecord } from '@/model/records/model';
import { buildModel, rowsOf } from '../../../../test/buildModel';
import { faultsOf } from '../../../../test/checkModel';
import { scriptedGateway } from '../../../../test/gateway/answerFetch';
import { fails } from '../../../../test/gateway/ScriptedGateway.mjs';
import { renderInStore } from '../../../../test/renderInStore';
import { openTab, press, row, said, startAfresh } from '../../../../test/windowUnderTest';
import AttributeRefineWorkflowDialog from './AttributeRefineWorkflowDialog';
import EntityRefineWorkflowDialog from './EntityRefineWorkflowDialog';
import RefineResultApplyDialog from './RefineResultApplyDialog';

beforeEach(() => {
  // The store, the history and the messages in `said` are shared by the whole module, so a test
  // must not begin with what the one before left there.
  startAfresh();
});

async function open(Window: ComponentType<{ isOpen: boolean; onClose: () => void }>, model?: ModelRecord) {
  // Without a model the window opens on whatever the store holds; that is how the names saved in
  // one window are met again in the next.
  if (model) store.dispatch(commonActions.setModelInfo(model));
  return renderInStore(<Window isOpen onClose={() => {}} />);
}

test('a key of a refined identifier keeps its name; applying again changes nothing, and the old name comes back', async () => {
  // 주문 is given only its own identifier; the relationship adds 고객번호 to it as a key from 고객, and
  // that copy is what must keep its name.
  const model = buildModel({ 고객: ['#고객번호'], 주문: ['#주문번호'] }, [['고객', '주문', 'NR']], {
    key: 'shop',
  });
  const window = await open(AttributeRefineWorkflowDialog, model);
  await press('실행');
  await openTab('4. 결과 확인');
  await row('고객 고객번호').getByRole('button', { name: '편집' }).click();
  await page.getByRole('textbox', { name: '정제된 속성명' }).fill('회원번호');
  await userEvent.keyboard('{Enter}');
  // Waiting for the mark makes sure that the typed name has arrived before it is saved.
  await expect.element(row('고객 고객번호').getByText('수동')).toBeVisible();
  await press('결과 저장');
  await expect.poll(() => said.at(-1)).toBe('정제 결과 저장 완료 (1개 항목 변경)');
  await window.unmount();

  // The button offers one name both times, as it counts the saved results and not what is still to
  // change.
  for (let time = 0; time < 2; time += 1) {
    const dialog = await open(RefineResultApplyDialog);
    await press('적용 (1개)');
    await dialog.unmount();
  }
  expect(said.slice(-2)).toEqual([
    '정제 결과가 적용되었습니다. (엔터티: 0개, 속성: 1개)',
    '새로 바뀐 이름이 없습니다.',
  ]);
  // 고객번호 became 회원번호 where it is the identifier, while the key in 주문 still bears the old name.
  expect([rowsOf(activeModel(), '고객'), rowsOf(activeModel(), '주문')]).toEqual([
    ['#회원번호'],
    ['#주문번호', '*고객번호'],
  ]);
  expect(faultsOf(activeModel())).toEqual([]);
  // Two presses leave one entry: applying without a change must not add a step to undo.
  expect(historyManager.get('shop')?.past.map(({ action }) => action)).toEqual(['정제 결과 적용']);

  await open(RefineResultApplyDialog);
  await press('원복');
  await expect.element(page.getByText('(지금까지 정제한 이름 1개)')).toBeVisible();
  // The question lies over the window that asked it and both have a button of this name, hence the
  // last dialog.
  await page.getByRole('dialog').last().getByRole('button', { name: '원복' }).click();
  await expect.poll(() => rowsOf(activeModel(), '고객')).toEqual(['#고객번호']);
  await expect.element(page.getByText('엔터티명 정제 결과가 없습니다.')).toBeVisible();
});

/**
 * 상품정보 fits from the start, so only CUSTOMER and ORDER are sent, with the ids 1 and 2.
 */
const english = buildModel({ CUSTOMER: ['#고객번호'], ORDER: ['#주문번호'], 상품정보: [] }, [], {
  key: 'english',
});

test('each entity gets its own name, whatever the order of the answers', async () => {
  // The answers come in reverse and behind some words. Id 2 minus 1 gives index 1, which is ORDER,
  // so 주문 goes there although it is read first.
  scriptedGateway().when(
    'CUSTOMER',
    '정제 결과: [{"id": 2, "refinedName": "주문"}, {"id": 1, "refinedName": "고객", "reason": "한글화"}]',
  );
  await open(EntityRefineWorkflowDialog, english);
  await press('전체 실행');
  await expect.poll(() => said.at(-1)).toBe('전체 워크플로우가 완료되었습니다.');
  await expect.element(row('CUSTOMER').getByText('고객', { exact: true })).toBeVisible();
  expect(store.getState().base.daExtension.entityRefineResult.english?.names).toMatchObject([
    { entityId: 'CUSTOMER', refinedName: '고객' },
    { entityId: 'ORDER', refinedName: '주문' },
  ]);
});

test('a model whose names all fit has nothing to refine', async () => {
  await open(EntityRefineWorkflowDialog, buildModel({ 고객정보: [] }, [], { key: 'fit' }));
  // The same tabs are looked at twice: before the first step has run they tell which step must
  // come first, afterwards that there is nothing to refine.
  for (const step of ['2. 규칙 정제', '3. LLM 정제']) {
    await openTab(step);
    await expect.element(page.getByText(/^먼저 .단계/).first()).toBeVisible();
  }
  await press('전체 실행');
  await expect.poll(() => said.at(-1)).toBe('전체 워크플로우가 완료되었습니다.');
  for (const step of ['2. 규칙 정제', '3. LLM 정제']) {
    await openTab(step);
    await expect
      .element(page.getByText('부적합한 엔터티명이 없어 정제할 항목이 없습니다.').first())
      .toBeVisible();
  }
});

test('a failed request leaves the names that were found before', async () => {
  const gateway = scriptedGateway().when(
    'CUSTOMER',
    '[{"id":1,"refinedName":"고객"},{"id":2,"refinedName":"주문"}]',
  );
  await open(EntityRefineWorkflowDialog, english);
  await press('실행');
  await openTab('2. 규칙 정제');
  await press(/규칙 정제 시작/);
  await openTab('3. LLM 정제');
  // The click takes the tick away, so ORDER is left out and stays unchanged although the scripted
  // reply has a name for it.
  await row('ORDER').getByRole('checkbox').click();
  await press('LLM 정제 시작');
  await expect.element(row('CUSTOMER').getByText('고객', { exact: true })).toBeVisible();
  await expect.element(row('ORDER').getByText('변경없음')).toBeVisible();
  await openTab('1. 대상 추출');
  // `exact` matters, since 적합 is also a part of 부적합; the button must be found in its fitting state
  // before the click turns it.
  await row('상품정보').getByRole('button', { name: '적합', exact: true }).click();
  await expect.element(row('상품정보').getByRole('button', { name: '부적합' })).toBeVisible();
  await openTab('3. LLM 정제');
  await expect.element(page.getByText(/다시 실행해주세요/)).not.toBeInTheDocument();
  // A later script for the same text takes the place of the earlier one.
  gateway.when('CUSTOMER', fails(502));
  // With the cache in use, the answer for CUSTOMER would be recalled, and a run that knows an
  // answer reports the trouble without throwing. Only a run with no answer at all ends in this
  // error and leaves the earlier result alone.
  await page.getByRole('checkbox', { name: '캐시사용안함' }).click();
  await press('LLM 정제 시작');
  await expect.poll(() => said.at(-1)).toMatch(/^LLM 정제 중 오류가 발생했습니다\. .+/);
  await expect.element(row('CUSTOMER').getByText('고객', { exact: true })).toBeVisible();
});

test('who ticks a single name gets another one for it, and the others keep theirs', async () => {
  const namesFor = (...names: string[]) =>
    JSON.stringify(names.map((refinedName, i) => ({ id: i + 1, refinedName })));
  // The first request holds all three names and so matches both texts; the later script wins and
  // gives 고객, 주문 and 재고. A request for CUSTOMER alone matches only 손님.
  const gateway = scriptedGateway()
    .when('CUSTOMER', namesFor('손님'))
    .when('ORDER', namesFor('고객', '주문', '재고'));
  await open(EntityRefineWorkflowDialog, buildModel({ CUSTOMER: [], ORDER: [], STOCK: [] }));
  await press('전체 실행');
  await openTab('3. LLM 정제');
  // The first click clears all ticks, the second sets the one for CUSTOMER.
  for (const name of ['전체 선택', 'CUSTOMER']) await page.getByRole('checkbox', { name }).click();
  await press('LLM 정제 시작');
  await expect.element(row('CUSTOMER').getByText('손님', { exact: true })).toBeVisible();
  await page.getByRole('checkbox', { name: '전체 선택' }).click();
  await press('LLM 정제 시작');
  await expect.poll(() => said.at(-1)).toMatch(/^이미 답을 받은 3개는 다시 묻지 않았습니다\./);
  await expect.element(row('CUSTOMER').getByText('손님', { exact: true })).toBeVisible();
  await expect.element(row('ORDER').getByText('주문', { exact: true })).toBeVisible();
  // One request for all three and one for CUSTOMER; the third run recalls its three answers and
  // sends nothing.
  expect(gateway.requests).toHaveLength(2);
});

// Both models have an entity of the same name, so the rows are told apart by the name of their
// model.
test('names of several models are refined together, and each model is offered and shown its own', async () => {
  const projectNm = '영업';
  const [sales, stock] = ['sales', 'stock'].map((key) =>
    buildModel({ '고객(구)': [] }, [], { key, modelName: key, projectNm }),
  );
  store.dispatch(commonActions.addMultiModelData([sales, stock]));
  const window = await open(EntityRefineWorkflowDialog, sales);
  await page.getByRole('radio', { name: /현재 프로젝트/ }).click();
  await press('실행');
  await expect.poll(() => said.at(-1)).toBe('2개 엔터티 추출 완료 (2개 모델)');
  await openTab('4. 결과 확인');
  await row('stock').getByRole('button', { name: '편집' }).click();
  await page.getByRole('textbox', { name: '정제된 엔터티명' }).fill('거래처');
  await userEvent.keyboard('{Enter}');
  await expect.element(row('stock').getByRole('checkbox')).toBeChecked();
  await press('결과 저장');
  await expect.poll(() => said.at(-1)).toBe('정제 결과 저장 완료 (1개 항목 변경)');
  const { sales: own, stock: other } = store.getState().base.daExtension.entityRefineResult;
  // Saving splits the names by model: sales gets an empty list and stock the one that was typed.
  expect([own?.names, other?.names.map(({ refinedName }) => refinedName)]).toEqual([[], ['거래처']]);
  await window.unmount();

  // The name saved from the project-wide run must come back, already ticked, when the other model
  // is opened by itself.
  await open(EntityRefineWorkflowDialog, stock);
  await press('실행');
  await openTab('4. 결과 확인');
  await expect.element(row('거래처').getByRole('checkbox')).toBeChecked();
});
