/*
 * Renders the survey windows against a scripted gateway and checks that the criteria stored with a
 * model decide whether, and how, a language model is asked. A case puts a model on show through
 * the store, drives a window by its Korean labels, then compares the messages in `said` or the
 * requests the gateway kept. The store and `said` are shared by the cases, so startAfresh runs
 * before each one. Criteria change in two ways: storeModelConfig alters the model on show, while
 * setModelInfo puts a model on show together with its config.
 */
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import DomainCandidateDialog from '@/analysis/candidates/domain/DomainCandidateDialog';
import TermCandidateWorkflowDialog from '@/analysis/candidates/term/TermCandidateWorkflowDialog';
import WordCandidateWorkflowDialog from '@/analysis/candidates/word/WordCandidateWorkflowDialog';
import NamingRuleWorkflowDialog from '@/analysis/naming/rules/NamingRuleWorkflowDialog';
import CandidateKeyDialog from '@/analysis/structure/candidateKeys/CandidateKeyDialog';
import EntityClassificationDialog from '@/analysis/structure/classification/EntityClassificationDialog';
import EntitySummaryDialog from '@/analysis/structure/summaries/EntitySummaryDialog';
import { EventBus } from '@/core/bus/EventBus';
import { commonActions } from '@/core/state/commonSlice';
import { workflowActions } from '@/core/state/daExtensionSlice';
import { store } from '@/core/state/store';
import { standardDB } from '@/core/storage/keyValueStore';
import { storeModelConfig } from '@/editing/models';
import type { ModelConfig } from '@/model/records/model';
import { buildNamed } from '../../../test/buildNamed';
import { scriptedGateway } from '../../../test/gateway/answerFetch';
import { renderInStore } from '../../../test/renderInStore';
import { openTab, press, said, startAfresh } from '../../../test/windowUnderTest';
import StandardCriteriaSettings from './standard/StandardCriteriaSettings';

const LLM_IS_OFF = 'LLM 사용이 비활성화되어 있습니다.';
const shop = buildNamed({ '고객:TB_CUST': ['#고객번호:CUST_NO', '이름:CUST_NM'] }, [], { key: 'shop' });
/**
 * Called without criteria it stores an empty config, so the defaults of the surveys apply. Another
 * key makes the same tables count as a different model.
 */
const show = (modelConfig: ModelConfig = {}, key = 'shop') =>
  store.dispatch(commonActions.setModelInfo({ ...shop, key, modelConfig }));
const tick = () => page.getByRole('checkbox', { name: 'LLM 모델:' });

beforeEach(startAfresh);

test('without a language model no road of the survey of names leads to one', async () => {
  const gateway = scriptedGateway().when(
    /./,
    '{"namingRules":{"entityLogicalName":[{"pattern":"업무","regex":"^업무"}]}}',
  );
  show();
  await renderInStore(<NamingRuleWorkflowDialog isOpen onClose={() => {}} />);
  await press('전체 실행');
  await expect.poll(() => said).toEqual(['전체 워크플로우가 완료되었습니다.']);
  await openTab('1. 규칙 도출');
  // Enabled here, so the disabled state further down can only come from the changed criteria.
  await expect.element(page.getByRole('button', { name: '추가 분석' })).toBeEnabled();
  await press('프롬프트 미리보기');
  await press('편집');

  // Switches the language model off while the window is open and one run has gone through. From
  // here on four roads are tried: the edited prompt, the full run, the two buttons and the event.
  storeModelConfig({ standardNameCriteria: { useLLM: false } });
  await press('수정된 프롬프트로 분석');
  await press('전체 실행');
  // The first message belongs to the run that succeeded; each of the two presses adds one refusal.
  await expect.poll(() => said.slice(1)).toEqual([LLM_IS_OFF, LLM_IS_OFF]);
  await expect.element(tick()).not.toBeChecked();
  for (const name of ['추가 분석', '재조사']) {
    await expect.element(page.getByRole('button', { name })).toBeDisabled();
  }
  // The event asks for step 1 without any button, so the criteria have to hold there too. Its
  // message is the fourth: 1 success + 2 presses + 1 event.
  EventBus.emit('NAMING_RULE_WORKFLOW_RUN_STEP_1');
  await expect.poll(() => said).toHaveLength(4);
  expect(gateway.requests).toHaveLength(1);
});

test('without a language model a dictionary is made of the words that are there', async () => {
  // No answer is scripted, since this run must not ask anything.
  const gateway = scriptedGateway();
  show({ standardWordCriteria: { useLLM: false } });
  await renderInStore(<WordCandidateWorkflowDialog isOpen onClose={() => {}} />);
  await press('전체 실행');
  // The run goes on to its end instead of breaking off, and the message names step 2 together with
  // the reason.
  await expect.poll(() => said).toEqual([`전체 실행을 마쳤습니다. 2. 후보 도출: ${LLM_IS_OFF}`]);
  await openTab('2. 후보 도출');
  await expect.element(page.getByRole('button', { name: /^LLM 추출/ })).toBeDisabled();
  expect(gateway.requests).toEqual([]);
});

// The last column is the button that opens the settings in that window, given as a pattern where
// only the beginning of the label matters.
test.each([
  ['standardDomainCriteria', DomainCandidateDialog, '설정'],
  ['candidateKeyCriteria', CandidateKeyDialog, '설정'],
  ['entityClassificationCriteria', EntityClassificationDialog, /^분류 설정/],
  ['summaryCriteria', EntitySummaryDialog, '설정'],
] as const)('%s say whether its window begins with a language model', async (key, Window, settings) => {
  show({ [key]: { useLLM: false } });
  await renderInStore(<Window isOpen onClose={() => {}} />);
  await press(settings);
  await expect.element(tick()).not.toBeChecked();
  // The user's own tick wins over the criteria, but only until criteria are stored again.
  await tick().click();
  await expect.element(tick()).toBeChecked();
  // Stores the same value as before, and yet the tick has to go: the storing counts, not a
  // difference in the value.
  storeModelConfig({ [key]: { useLLM: false } });
  await expect.element(tick()).not.toBeChecked();
  // A model without criteria begins with the default, which is on; what holds for `shop` doesn't
  // carry over.
  show({}, 'other');
  await expect.element(tick()).toBeChecked();
});

test('the survey of words asks as the criteria say, and as before where they say nothing', async () => {
  const gateway = scriptedGateway().when(/./, '{"words":[{"korean":"고객","abbreviation":"CUST"}]}');
  const criteria = {
    systemPrompt: { content: '금융 용어로 답하세요.' },
    analysisOptions: { timeout: 150_000, skipCache: true },
  };
  // The same values as above with both groups switched off, so none of them may show up in a
  // request.
  const off = {
    systemPrompt: { ...criteria.systemPrompt, enabled: false },
    analysisOptions: { ...criteria.analysisOptions, enabled: false },
  };
  // Both groups stay switched on by default here, but a blank prompt and a limit of 0 count as not
  // given.
  const empty = { systemPrompt: { content: ' ' }, analysisOptions: { timeout: 0 } };
  show();
  await renderInStore(<WordCandidateWorkflowDialog isOpen onClose={() => {}} />);
  // Each round has a model key of its own, `shop0` to `shop3`, because the windows keep their
  // records by model key. Waiting for `at + 1` messages makes sure one run has ended before the
  // next begins.
  for (const [at, standardWordCriteria] of [criteria, off, empty, undefined].entries()) {
    show({ standardWordCriteria }, `shop${at}`);
    await press('전체 실행');
    await expect.poll(() => said).toHaveLength(at + 1);
  }
  const asked = gateway.requests.map(({ fields }) => {
    // The settings travel as JSON text in one field. Twelve characters are enough to tell the
    // prompts apart; the custom one is exactly that long.
    const { common, skipCache } = JSON.parse(fields.promptSettings);
    return [common.slice(0, 12), fields.timeout, skipCache];
  });
  const usual = ['당신은 데이터 모델링 ', '60000', false];
  expect(asked).toEqual([['금융 용어로 답하세요.', '150000', true], usual, usual, usual]);
});

test('criteria that are saved count in windows where something else was chosen before', async () => {
  const modelKey = 'shop';
  const settings = { useLLM: true, skipCache: true, model: 'claude' };
  // The window hasn't been opened since the program began, so its record is only on the disk.
  const stored = JSON.stringify({ currentStep: 1, llmSettings: settings, step2: { words: [] } });
  await standardDB.store('wordCandidateWorkflow').set(modelKey, stored);
  const scope = { isProject: false, ticked: [] };
  // A narrower choice than the criteria below ask for, so the radio button shows which of the two
  // is followed.
  store.dispatch(workflowActions.setScope({ workflow: 'termCandidateWorkflow', modelKey, scope }));
  // Opened first so that the project holds two models. `shop` is opened after it and is therefore
  // the one on show, whose criteria get saved.
  store.dispatch(commonActions.setModelInfo({ ...shop, key: 'other', projectNm: '판매' }));
  const standardTermCriteria = { scope: { type: 'project' } };
  const standardWordCriteria = { useLLM: false };
  const modelConfig = { standardTermCriteria, standardWordCriteria };
  store.dispatch(commonActions.setModelInfo({ ...shop, projectNm: '판매', modelConfig }));
  await renderInStore(
    <>
      <StandardCriteriaSettings />
      <TermCandidateWorkflowDialog isOpen onClose={() => {}} />
    </>,
  );
  const inProject = page.getByRole('radio', { name: /^현재 프로젝트/ });
  // Until something is saved, the earlier choice still beats the criteria, which say `project`.
  await expect.element(inProject).not.toBeChecked();
  await press('저장');
  await expect.element(inProject).toBeChecked();
  await expect.element(page.getByText(/2개 모델, 2개 엔터티/)).toBeVisible();
  // Saving drops `useLLM` and `skipCache`, which the criteria decide, and leaves `model`, which
  // they don't. The state is polled because saving doesn't wait for forgetChoices to finish.
  await expect
    .poll(() => store.getState().base.daExtension.wordCandidateWorkflow.shop?.llmSettings)
    .toEqual({ model: 'claude' });
});

// Names and domains leave out whole models and so name the model; words leave out single terms and
// count them. The one column of `staff` makes that count 1.
test.each([
  ['standardNameCriteria', NamingRuleWorkflowDialog, '조사 실행', '"인사" 모델은 기준에서'],
  ['standardDomainCriteria', DomainCandidateDialog, '분석 실행', '"인사" 모델은 기준에서'],
  ['standardWordCriteria', WordCandidateWorkflowDialog, /^LLM 추출/, '모델의 용어 1개는 제외합니다.'],
] as const)(
  'names that %s of another model keep from a language model stay out of a survey of the project',
  async (key, Window, run, told) => {
    const gateway = scriptedGateway().when(/./, '{}');
    const staff = buildNamed({ '사원:TB_EMP': ['#급여번호:PAY_NO'] }, [], { key: 'staff' });
    const own = buildNamed({ '고객:TB_CUST': ['#고객번호:CUST_NO'] }, [], { key: 'shop', projectNm: '전사' });
    for (const { attrs } of [staff, own]) Object.assign(attrs[0].items[0], { dataType: 'NUMBER' });
    const inProject = { projectNm: '전사', modelName: '인사' };
    const openStaff = (modelConfig = {}) =>
      store.dispatch(commonActions.setModelInfo({ ...staff, ...inProject, modelConfig }));
    const openShop = () => store.dispatch(commonActions.setModelInfo(own));
    openStaff();
    openShop();
    await renderInStore(<Window isOpen onClose={() => {}} />);
    await page.getByRole('radio', { name: /^(현재 )?프로젝트/ }).click();
    if (key === 'standardDomainCriteria') await page.getByRole('checkbox', { name: '전체 선택' }).click();
    if (key === 'standardWordCriteria') {
      await press('실행');
      await openTab('2. 후보 도출');
    }
    // The names are also kept back when the criteria say so only after the window was opened.
    openStaff({ [key]: { useLLM: false } });
    // openStaff has just put `staff` on show, and the criteria of the model on show don't hold
    // back its own names, so `own` has to come back.
    openShop();
    if (key === 'standardWordCriteria') await openTab('2. 후보 도출');
    await expect.element(page.getByText(told)).toBeVisible();
    await press(run);
    // A request must really be made, or the check on its text would prove nothing.
    await expect.poll(() => gateway.requests).toHaveLength(1);
    expect(gateway.requests[0].fields.message).not.toMatch(/급여번호|PAY_NO/);
  },
);
