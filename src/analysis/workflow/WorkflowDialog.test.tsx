/*
 * Drives WorkflowDialog in the browser with a workflow of three steps, from the press of a button
 * to the answer on show. scriptedGateway stands in for the language model and gives set replies,
 * held back or failing where a test needs it. The tests share the store, three models and the said
 * mock, which collects what the user is told; beforeEach puts store and mock back, so no test
 * builds on another.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { EventBus } from '@/core/bus/EventBus';
import { commonActions } from '@/core/state/commonSlice';
import { workflowActions } from '@/core/state/daExtensionSlice';
import { store } from '@/core/state/store';
import type { ModelRecord } from '@/model/records/model';
import { buildModel } from '../../../test/buildModel';
import { scriptedGateway } from '../../../test/gateway/answerFetch';
import { fails, held } from '../../../test/gateway/ScriptedGateway.mjs';
import { renderInStore } from '../../../test/renderInStore';
import { threeSteps } from '../../../test/threeSteps';
import type { Workflow } from './defineWorkflow';
import { runStep } from './runStep';
import { WorkflowDialog } from './WorkflowDialog';

/**
 * shop has 2 entities and 3 attributes, the counts that the first test looks for. It shares its
 * project with stock, while lone is given none.
 */
const shop = buildModel({ 고객: ['#고객번호', '이름'], 주문: ['#주문번호'] }, [], {
  key: 'shop',
  modelName: '쇼핑몰',
  projectNm: '판매',
});
const stock = buildModel({ 창고: ['#창고번호'] }, [], { key: 'stock', modelName: '재고', projectNm: '판매' });
const lone = buildModel({ 메뉴: [] }, [], { key: 'lone', modelName: '혼자' });

const show = (model: ModelRecord) => store.dispatch(commonActions.setModelInfo(model));
/**
 * A text must match the whole name, so that '번역' doesn't also find longer names that hold it; a
 * pattern may match a part.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' });
const stepTab = (name: string) => page.getByRole('tab', { name });
const said = vi.fn();

beforeEach(() => {
  for (const method of ['log', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
  store.dispatch(commonActions.resetState());
  store.dispatch(workflowActions.resetWorkflows());
  // shop is shown last and is thus the active model when a test starts; showing stock as well lets
  // the project count two models.
  for (const model of [lone, stock, shop]) show(model);
  said.mockClear();
  EventBus.off('SHOW-MSG');
  EventBus.on('SHOW-MSG', said);
});

const open = () => renderInStore(<WorkflowDialog workflow={threeSteps} isOpen onClose={() => {}} />);

test('all steps run with one press, also over a whole project, and a reset forgets them', async () => {
  // The three entity names of both models are answered by two replies, with two names and then
  // one.
  scriptedGateway().when('창고, 고객', '["Warehouse", "Customer"]').when('주문', '["Order"]');
  await open();
  await expect.element(page.getByText('(2개 엔터티, 3개 속성)')).toBeVisible();
  await page.getByText('현재 프로젝트').click();
  await expect.element(page.getByText('(프로젝트: 판매 (2개 모델))')).toBeVisible();
  await button('전체 실행').click();
  await expect.element(page.getByText('주문 → Order')).toBeVisible();
  // Compares the list of all calls: the whole run tells the user one thing, not one per step.
  expect(said.mock.calls).toEqual([['전체 워크플로우가 완료되었습니다.']]);
  await expect.element(page.getByText('(1단계에서 변경 가능)')).toBeVisible();

  await stepTab('1. 이름').click();
  // Something typed into the screen, to show below that a reset also makes a new screen.
  await page.getByPlaceholder('검색...').fill('주문');
  await button('초기화').click();
  await page
    .getByRole('dialog', { name: '워크플로우 초기화' })
    .getByRole('button', { name: '초기화' })
    .click();
  await expect.element(stepTab('1. 이름')).toHaveAttribute('aria-selected', 'true');
  await expect.element(page.getByText('주문', { exact: true })).not.toBeInTheDocument();
  await expect.element(page.getByPlaceholder('검색...')).toHaveValue('');
});

test('while all steps run the progress of the one at work is on show', async () => {
  // The reply is kept back until names.go(), which gives time to look at the progress of step 2 of
  // 3.
  const names = held('["Customer", "Order"]');
  scriptedGateway().when('고객', names);
  await open();
  await button('전체 실행').click();
  await expect.element(page.getByText('전체 실행 중... (2/3단계)')).toBeVisible();
  await expect.element(page.getByText('2. 번역 - 배치 1/1 처리 중... (1-2/2)')).toBeVisible();
  await expect.element(page.getByText('0 / 1')).toBeVisible();
  names.go();
  await expect.element(page.getByText('주문 → Order')).toBeVisible();
});

test('a run goes on while another model is on show, and stays with its own', async () => {
  const names = held('["Customer", "Order"]');
  scriptedGateway().when('고객', names);
  await open();
  await button('이름 모으기').click();
  await stepTab('2. 번역').click();
  await button('번역').click();
  await expect.element(page.getByText('배치 1/1 처리 중... (1-2/2)')).toBeVisible();
  // Nor does the keyboard reach what the progress covers.
  const covered = page.getByLabelText('캐시사용안함').element() as HTMLElement;
  // The screen is inert while its step runs, so focus() has no effect.
  covered.focus();
  expect(document.activeElement).not.toBe(covered);

  show(stock);
  await expect.element(page.getByText('번역 중...')).not.toBeInTheDocument();
  await expect.element(button('번역')).toHaveAttribute('aria-disabled', 'true');
  show(shop);
  await expect.element(page.getByText('번역 중...')).toBeVisible();
  // The reply is let go while stock is on show: the message must then name shop's model, and
  // stock's record must not get the result.
  show(stock);
  names.go();
  await expect.poll(() => said.mock.lastCall).toEqual(['쇼핑몰: 2개 이름을 번역했습니다.']);
  show(shop);
  await expect.element(page.getByLabelText('주문')).toHaveValue('Order');
  expect(store.getState().base.daExtension.termCandidateWorkflow.stock).not.toHaveProperty('step2');
});

test('a gateway that fails is told of once, and the steps after it stay as they are', async () => {
  scriptedGateway().when('고객', fails(502));
  await open();
  await button('전체 실행').click();
  // Waits for the run to end; only then is the list of messages complete.
  await expect.element(button('전체 실행')).not.toHaveAttribute('aria-disabled');
  await expect.element(stepTab('2. 번역')).toHaveAttribute('aria-selected', 'true');
  expect(said.mock.calls).toEqual([['메시지 전송에 실패했습니다.', 'warning']]);
});

test('the user asks in his own words', async () => {
  scriptedGateway().when('고객은?', '["Customer"]');
  await open();
  await button('이름 모으기').click();
  await stepTab('2. 번역').click();
  await button('프롬프트 미리보기').click();
  await expect.element(page.getByText('영어 이름: 고객, 주문')).toBeVisible();
  await button('편집').click();
  // A prompt of two spaces counts as empty and is refused with a warning.
  await page.getByLabelText('프롬프트', { exact: true }).fill('  ');
  await button('수정된 프롬프트로 분석').click();
  expect(said).toHaveBeenLastCalledWith('프롬프트를 입력해주세요.', 'warning');
  await page.getByLabelText('프롬프트', { exact: true }).fill('고객은?');
  await button('수정된 프롬프트로 분석').click();
  await expect.element(page.getByLabelText('질문')).toHaveValue('Customer');
});

test("a question in the user's own words stays until it was answered", async () => {
  scriptedGateway().when('고객은?', fails(502));
  await open();
  await button('이름 모으기').click();
  await stepTab('2. 번역').click();
  await button('프롬프트 미리보기').click();
  await button('편집').click();
  await page.getByLabelText('프롬프트', { exact: true }).fill('고객은?');
  await button('수정된 프롬프트로 분석').click();
  await expect.poll(() => said.mock.lastCall).toEqual(['메시지 전송에 실패했습니다.', 'warning']);
  // Changing steps gives the screen a new key and drops its own state, so the text found again
  // must be kept elsewhere.
  await stepTab('1. 이름').click();
  await stepTab('2. 번역').click();
  await button('프롬프트 미리보기').click();
  await expect.element(page.getByLabelText('프롬프트', { exact: true })).toHaveValue('고객은?');
});

test('a window opens on the step at work, and says why not all can run', async () => {
  const names = held('["Customer", "Order"]');
  scriptedGateway().when('고객', names);
  const targets = { model: shop, targetModels: [shop], isProjectScope: false };
  const workflow = threeSteps as unknown as Workflow;
  await runStep(workflow, 'step1', targets);
  // Not awaited, so that step 2 is still at work when the window opens; step 1 had to finish
  // first, since step 2 builds on its result.
  const run = runStep(workflow, 'step2', targets);
  await open();
  await expect.element(stepTab('2. 번역')).toHaveAttribute('aria-selected', 'true');
  await expect.element(page.getByText('2. 번역 실행 중')).toBeVisible();
  names.go();
  await run;
  await expect.element(page.getByText('2. 번역 실행 중')).not.toBeInTheDocument();
});

test('a model without a project has no scope to choose, and a damaged record no steps done', async () => {
  const place = { workflow: 'termCandidateWorkflow', modelKey: 'lone' } as const;
  // step9 is no step of this workflow, and the step1 result stored next says completed: false;
  // neither may count as a step done.
  store.dispatch(workflowActions.storeStep({ ...place, step: 'step9', result: {} }));
  store.dispatch(
    workflowActions.storeStep({ ...place, step: 'step1', result: { names: [], completed: false } }),
  );
  show(lone);
  await open();
  await expect.element(page.getByRole('radio', { name: /현재 프로젝트/ })).toBeDisabled();
  await stepTab('2. 번역').click();
  await expect.element(button('번역')).toHaveAttribute('aria-disabled', 'true');
  // The event asks for the step without the button, which is disabled, so the refusal has to come
  // from elsewhere.
  EventBus.emit('TERM_WORKFLOW_RUN_STEP_2');
  await expect.poll(() => said.mock.calls).toEqual([['이전 단계를 먼저 완료해주세요.', 'warning']]);
});
