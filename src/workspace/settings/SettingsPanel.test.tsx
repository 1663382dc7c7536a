/*
 * Runs the settings drawer with the real store and event bus and checks what ends up in the
 * settings of the model. The tests open a page by the same event that other screens send, then
 * click and type as a user would. Along with the values they check what must survive: keys the
 * page doesn't know, settings of other pages, and the separation between two models.
 */
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { DEFAULT_CRITERIA } from '@/analysis/criteria/standard/standardCriteria';
import { EventBus } from '@/core/bus/EventBus';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import type { ModelConfig } from '@/model/records/model';
import { buildModel } from '../../../test/buildModel';
import { hearMessages } from '../../../test/hearMessages';
import { renderInStore } from '../../../test/renderInStore';
import { SettingsPanel } from './SettingsPanel';

/**
 * Replaced before each test by a fresh list, which fills as messages are told.
 */
let messages: string[] = [];
/**
 * A function, so that each check reads the model as it is in the store at that moment.
 */
const config = () => activeModel().modelConfig;
const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).click();
/**
 * Each setting is rendered as a group named by its title, which tells apart controls that carry
 * the same label in several settings.
 */
const field = (name: string) => page.getByRole('group', { name, exact: true });

/**
 * The order matters: the model is in place before the page first renders, and the panel is mounted
 * before the event is sent, since it is the panel that listens for it.
 */
async function openPage(tab?: string, modelConfig: ModelConfig = {}) {
  store.dispatch(commonActions.setModelInfo(buildModel({}, [], { modelConfig })));
  await renderInStore(<SettingsPanel />);
  EventBus.emit('OPEN-MODEL-CONFIG', { tab });
}

beforeEach(() => {
  store.dispatch(commonActions.resetState());
  messages = hearMessages();
});

test('a page that was not touched stores no option; one choice stores all that the page shows', async () => {
  // Neither key belongs to what this page edits; both have to come through two saves.
  await openPage(undefined, { diagramMode: 'P', unknown: 1 });
  await expect.element(page.getByLabelText('자동 저장 사용 안 함')).toBeChecked();
  await press('적용');
  expect(messages).toEqual(['설정이 성공적으로 적용되었습니다.']);
  // Applying without an edit adds the time of the change and no default, although the page shows
  // defaults.
  expect(config()).toEqual({ diagramMode: 'P', unknown: 1, lastModified: expect.any(String) });

  await page.getByLabelText('자동 저장 사용', { exact: true }).click();
  await expect.element(page.getByText('자동 저장이 활성화되었습니다.')).toBeVisible();
  await press('적용');
  // Only autoSave was clicked. The other options were merely shown, and are stored because the
  // first edit takes over all values of the page.
  expect(config()).toMatchObject({
    diagramMode: 'P',
    autoSave: 'autoSave_option1',
    autoSaveInterval: '10',
    savePreview: 'savePreview_option1',
    saveDiagramHistory: 'saveDiagramHistory_option1',
    saveDiagramHistoryCount: '10',
    shareWithGroup: 'shareWithGroup_option1',
  });
  expect(activeModel().changed).toBe(true);
});

test('what a choice closes keeps its value, and 초기화 brings back what is stored', async () => {
  // The owner is not touched in this test and has to outlast the edit of dbName beside it.
  const dbSettings = { dbName: '영업', owner: 'kim' };
  await openPage(undefined, {
    modelingTarget: ['modelingTarget_option1'],
    dbSettings,
    tableName: 'old_code',
  });
  await press('물리전환');
  const dbName = page.getByRole('textbox', { name: 'DB명' });
  await userEvent.fill(dbName, '판매');
  // Unticks the only target, which disables the name of the database but must not empty it.
  await page.getByLabelText('데이터베이스 테이블').click();
  await expect.element(dbName).toBeDisabled();
  await expect.element(dbName).toHaveValue('판매');
  await expect.element(field('모델링 대상').getByText('옵션을 선택해주세요.')).toBeVisible();
  await expect.element(page.getByRole('textbox', { name: '단어구분자' })).toHaveValue('_');
  await press('적용');
  expect(config()).toMatchObject({
    modelingTarget: [],
    dbSettings: { dbName: '판매', owner: 'kim' },
    tableName: 'old_code',
  });
  // These two edits are not applied, so the reset drops them and the separator goes back to "_".
  await field('컬럼명').getByLabelText('표준단어 연계').click();
  await userEvent.fill(page.getByRole('textbox', { name: '단어구분자' }), '-');
  await press('초기화');
  await expect.element(page.getByRole('textbox', { name: '단어구분자' })).toHaveValue('_');
});

// There is no openPage here: the reset before the test leaves the store without a model.
test('without a model nothing is applied and nothing said of success', async () => {
  await renderInStore(<SettingsPanel />);
  // Sent without any target, which has to open the default page instead of failing.
  EventBus.emit('OPEN-MODEL-CONFIG');
  await press('적용');
  expect(messages).toEqual(['먼저 새 모델을 작성해주세요.']);
  EventBus.emit('OPEN-MODEL-CONFIG', { tab: 'term' });
  await press('저장');
  // The second page also answers with one message, and stays open because nothing was saved.
  expect(messages).toHaveLength(2);
  await expect.element(page.getByText('표준조사 기준 설정')).toBeVisible();
});

test('criteria that a file left out are completed, and a reset is nothing before it is saved', async () => {
  // Drops one key to imitate criteria from a file that lacks it.
  const { result: _result, ...incomplete } = DEFAULT_CRITERIA.standardNameCriteria;
  // The timeout is stored in milliseconds and edited in seconds, so 90_000 shows as 90 and a typed
  // 120 is stored as 120_000. The key ofOthers stands for one the page doesn't know.
  const standardWordCriteria = { analysisOptions: { timeout: 90_000 }, ofOthers: true };
  await openPage('word', { standardNameCriteria: incomplete, standardWordCriteria, autoSaveInterval: '5' });
  await press(/SW/);
  await press('분석 옵션');
  const seconds = page.getByLabelText('타임아웃 (초)');
  await expect.element(seconds).toHaveValue(90);
  await userEvent.fill(seconds, '120');
  await press('저장');
  // Saving one group of criteria completes all of them: maxAttributes and the dropped result are
  // back, while the interval from another page stays "5".
  expect(config()).toMatchObject({
    ...DEFAULT_CRITERIA,
    standardWordCriteria: {
      ...DEFAULT_CRITERIA.standardWordCriteria,
      ofOthers: true,
      analysisOptions: { timeout: 120_000, maxAttributes: 100 },
    },
    autoSaveInterval: '5',
  });
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

  EventBus.emit('OPEN-MODEL-CONFIG', { tab: 'word' });
  // The reset changes only the page, which is then left without saving, so the stored timeout is
  // still 120_000.
  await press('기본값으로 초기화');
  await press('저장옵션');
  expect(config().standardWordCriteria).toMatchObject({ analysisOptions: { timeout: 120_000 } });
});

// No tab leads to the save options and "word" to the criteria, so both kinds of page are covered.
test.each([
  [undefined, '자동 저장 사용', '적용'],
  ['word', 'LLM 사용', '저장'],
])('what was begun for one model on the page of %s never reaches another', async (tab, choice, button) => {
  // Both models share this very object, so a page that compares only the settings can't notice the
  // change of model; the key has to tell them apart.
  const modelConfig = {};
  await openPage(tab, modelConfig);
  if (tab) await press(/SW/);
  const control = page.getByLabelText(choice, { exact: true });
  await control.click();
  store.dispatch(commonActions.setModelInfo(buildModel({}, [], { key: 'other', modelConfig })));
  await press(button);
  expect(config().autoSave).toBeUndefined();
  // Without a tab this expects undefined. On the criteria page the button stores the plain
  // defaults, without the choice made for the first model.
  expect(config().standardWordCriteria).toEqual(tab && DEFAULT_CRITERIA.standardWordCriteria);
});
