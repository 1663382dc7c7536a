/*
 * Works the criteria page as a user does, in a browser, and reads the outcome from the store and
 * from the messages sent over the event bus. A test opens the page on a model with a chosen
 * configuration, changes fields, and presses "적용", since the store holds nothing of an edit before
 * that. Expected values such as 0.4 and 10 are the defaults that fill in whatever the model
 * doesn't say.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { EventBus } from '@/core/bus/EventBus';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import type { ModelConfig } from '@/model/records/model';
import { buildModel } from '../../../test/buildModel';
import { renderInStore } from '../../../test/renderInStore';
import AnalysisCriteriaSettings from './AnalysisCriteriaSettings';
import { type AnalysisCriteria, DEFAULT_ANALYSIS_CRITERIA } from './analysisCriteria';

const said = vi.fn();
const config = () => activeModel().modelConfig as ModelConfig & AnalysisCriteria;
const press = (name: string | RegExp) => page.getByRole('button', { name }).click();
const domainKeys = () =>
  config().entityClassificationCriteria.domainClassification.categories.map(({ key }) => key);

beforeEach(() => {
  // The store and the mock outlast a single test. Without a reset, the exact list of messages
  // below would include those of earlier tests.
  vi.spyOn(console, 'log').mockReturnValue();
  store.dispatch(commonActions.resetState());
  said.mockClear();
  EventBus.off('SHOW-MSG');
  EventBus.on('SHOW-MSG', said);
});

async function openPage(modelConfig: ModelConfig = {}) {
  store.dispatch(commonActions.setModelInfo(buildModel({}, [], { modelConfig })));
  await renderInStore(<AnalysisCriteriaSettings />);
}

/**
 * Leaves the field after filling it, so that what is checked is the value the field settles on,
 * not the raw text. The label must match exactly, or a short one such as "설명" could also hit
 * longer labels. Callers that only want to fill the field ignore the returned assertion.
 */
async function type(label: string, text: string) {
  await userEvent.fill(page.getByLabelText(label, { exact: true }), text);
  await userEvent.tab();
  return expect.element(page.getByLabelText(label, { exact: true }));
}

test('applying stores all criteria beside what else the model has, and without a model nothing', async () => {
  await openPage({ entitySummary: { entityPrefix: '[X]' } });
  await press('적용');
  expect(said.mock.calls).toEqual([['분석 기준이 저장되었습니다.']]);
  expect(config()).toEqual({
    ...DEFAULT_ANALYSIS_CRITERIA,
    entitySummary: { entityPrefix: '[X]' },
    lastModified: expect.any(String),
  });
  // The page stays open while its model goes away, so the button has to cope with that itself.
  store.dispatch(commonActions.resetState());
  await press('적용');
  expect(said).toHaveBeenLastCalledWith('먼저 새 모델을 작성해주세요.', 'warning');
});

test('numbers that make no sense give way to the old one; lists come apart at their commas', async () => {
  await openPage();
  await press(/^핵심엔터티 파악 기준/);
  // 1.5 is refused and the field returns to 0.4, while 0.35 stays and shows as 35%. An emptied
  // number field goes back as well, to 10.
  await (await type('구조 분석 가중치', '1.5')).toHaveValue(0.4);
  await (await type('구조 분석 가중치', '0.35')).toHaveValue(0.35);
  await expect.element(page.getByText('(35%)')).toBeVisible();
  await press('결과 설정');
  await (await type('상위 N개 표시', '')).toHaveValue(10);
  await press(/^의미 분석/);
  // The doubled comma and the blanks at the end must leave neither an empty pattern nor one with
  // spaces.
  await type('패턴:', 'ID, 코드,, 번호 ');
  await press('적용');
  const { structural, semantic, result } = config().analysisRuleset;
  expect(semantic.rules.coreNamePatterns.patterns).toEqual(['ID', '코드', '번호']);
  expect([structural.weight, result.topN]).toEqual([0.35, 10]);
});

test('new categories stand before the last one, and no two share a key', async () => {
  await openPage();
  await press(/^엔터티 분류 기준/);
  await press('영역 분류');
  await press('카테고리 추가');
  await press('카테고리 추가');
  // The first new category took the key "new", so the second gets "new1". Opening the second also
  // put the first into the list.
  await expect.element(page.getByLabelText('키 (ID)')).toHaveValue('new1');
  await (await type('키 (ID)', 'customer')).toHaveValue('customer');
  await press('저장');
  await expect.element(page.getByText('이미 사용 중인 키입니다.')).toBeVisible();

  // The form is still open after both presses, with the page holding its state, so the next line
  // can type into it at once.
  await press('영역 분류');
  await press('영역 분류');
  await type('키 (ID)', 'partner');
  await type('키워드 (콤마 구분)', '협력사, 대리점');
  await press('저장');
  await press('적용');
  // The category opened as "new1" is now "partner" in the same place, and "etc" is still last.
  expect(domainKeys().slice(-4)).toEqual(['system', 'new', 'partner', 'etc']);

  await press('카테고리 추가');
  await type('키 (ID)', 'partner');
  await press('적용');
  expect(said).toHaveBeenLastCalledWith('편집 중인 "새 카테고리": 이미 사용 중인 키입니다.', 'warning');
  // "저장" isn't pressed here: applying takes the open form along, once its key is free.
  await type('키 (ID)', 'open');
  await press('적용');
  expect(domainKeys().slice(-3)).toEqual(['partner', 'open', 'etc']);
});

test('a category keeps what was typed when the next one is opened, unless its key is taken', async () => {
  await openPage();
  await press(/^엔터티 분류 기준/);
  await press('영역 분류');
  const edit = (name: string) =>
    page.getByRole('row', { name }).getByRole('button', { name: '편집' }).click();
  await edit('고객');
  await type('설명', '사는 사람');
  // Opening 상품 is what keeps the description typed for 고객; nothing was saved by hand.
  await edit('상품');
  await type('키 (ID)', 'customer');
  await press('카테고리 추가');
  expect(said).toHaveBeenLastCalledWith(expect.stringContaining('이미 사용 중인 키입니다.'), 'warning');
  // After a refusal the old form stays open with its text, and no category is added.
  await expect.element(page.getByLabelText('키 (ID)')).toHaveValue('customer');
  await type('키 (ID)', 'goods');
  await press('카테고리 추가');
  await press('적용');
  const { categories } = config().entityClassificationCriteria.domainClassification;
  expect(categories.find(({ key }) => key === 'customer')?.description).toBe('사는 사람');
  expect(domainKeys()).toEqual(expect.arrayContaining(['goods', 'new']));
});

test('criteria of an older file are completed, but for the rules somebody chose', async () => {
  // A single rule, switched off. The default rules must not be merged into it, whereas the missing
  // `result` and the empty `summaryCriteria` are filled from the defaults.
  const rules = { columnCount: { enabled: false, weight: 1, description: '컬럼 수' } };
  await openPage({
    analysisRuleset: { attribute: { enabled: true, weight: 1, rules } },
    summaryCriteria: {},
  });
  await press(/^핵심엔터티 파악 기준/);
  await press(/^속성 분석/);
  await expect.element(page.getByLabelText('컬럼 수 가중치')).toBeDisabled();
  await press(/^엔터티 요약 기준/);
  await expect.element(page.getByLabelText('데이터 타입 표시')).toBeChecked();
  await press('적용');
  expect(config().analysisRuleset).toMatchObject({ attribute: { rules }, result: { topN: 10 } });
  expect(Object.keys(config().analysisRuleset.attribute.rules)).toEqual(['columnCount']);
});
