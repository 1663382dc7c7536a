/*
 * Drives the list of open models in a browser, with the real store behind it, and compares what
 * the rows and dialogs show with the state that results. Models are put into the store directly,
 * then the list is rendered, and then it is pressed and typed into like a user would. All tests
 * share one store, so it is reset before each. The order in which models are opened matters
 * throughout: it decides which is active and how equal names are numbered.
 */
import { beforeEach, expect, test } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { commonActions } from '@/core/state/commonSlice';
import { workflowActions } from '@/core/state/daExtensionSlice';
import { store } from '@/core/state/store';
import DiagramPage from '@/diagram/DiagramPage';
import type { ModelRecord } from '@/model/records/model';
import { buildModel, rowsOf } from '../../../../test/buildModel';
import { renderInStore } from '../../../../test/renderInStore';
import { boxOf } from '../../../../test/showDiagram';
import { OpenModelList } from './OpenModelList';

const common = () => store.getState().base.common;
const activeName = () => common().modelInfo.modelName;
/**
 * The name doubles as the key unless the fields bring another. The model opened last is the active
 * one.
 */
const open = (modelName: string, fields: Partial<ModelRecord> = {}) =>
  store.dispatch(commonActions.setModelInfo(buildModel({}, [], { key: modelName, modelName, ...fields })));
const press = (name: string | RegExp) => page.getByRole('button', { name }).click();

const show = () => renderInStore(<OpenModelList />);

beforeEach(() => {
  store.dispatch(commonActions.resetState());
});

test('a folded project shows its active and its changed models; a press on one switches to it', async () => {
  open('회원', { projectNm: '영업' });
  open('주문', { projectNm: '영업', changed: true });
  open('배송', { projectNm: '영업' });
  // Opened last and in no project, it takes the active place from the others. In 영업 only the
  // changed 주문 is then left to show while the project is folded.
  open('기타');
  await show();
  await expect.element(page.getByRole('button', { name: /^주문/ })).toBeVisible();
  await expect.element(page.getByRole('button', { name: /^회원/ })).not.toBeInTheDocument();
  await press(/영업/);
  await press(/^회원/);
  expect(activeName()).toBe('회원');
  expect(common().focusInfo).toMatchObject({ focusArea: 'model', id: '회원' });
});

test('the model that is pressed while a key has a new name comes on show once the question of its keys is answered', async () => {
  const sales = buildModel({ 고객: ['#번호'], 주문: [] }, [['고객', '주문']], { modelName: '판매' });
  // With b opened before a, a is on show and b is the one labelled "판매 (#1)", which is pressed
  // below.
  for (const key of ['b', 'a']) store.dispatch(commonActions.setModelInfo({ ...sales, key }));
  store.dispatch(commonActions.setPersistLoaded(true));
  store.dispatch(commonActions.setModelDataRestored(true));
  await renderInStore(
    <div style={{ height: 600 }}>
      <OpenModelList />
      <DiagramPage />
    </div>,
  );
  const pressOther = async (button: 'left' | 'right', answer: RegExp, isByKey = false) => {
    await userEvent.click(boxOf('고객').querySelector('[data-attr-name]') as Element);
    // Adds a 1 to the key name and leaves the field open, so that the press on the other model is
    // what ends the typing.
    await userEvent.keyboard('{End}1');
    await page.getByRole('button', { name: '판매 (#1)' }).click({ button });
    const reply = page.getByRole('button', { name: answer });
    if (isByKey) {
      // Enter answers the question only if the press on the row has not taken the focus from it.
      await expect.element(reply).toHaveFocus();
      await userEvent.keyboard('{Enter}');
    } else await reply.click();
    return common().modelInfo.key;
  };
  // A right press raises the question too, since the field loses the focus, but it does not switch
  // models: onceNamed passes it over and no click follows.
  expect(await pressOther('right', /변경 적용/)).toBe('a');
  // Cancelling drops the typed name and also the switch that was waiting for the answer.
  expect(await pressOther('left', /취소/)).toBe('a');
  expect(await pressOther('left', /변경 적용/, true)).toBe('b');
  // The first and third rounds each apply a 1 and the second is cancelled: 번호, 번호1, 번호11. 주문 has
  // no column of its own, so this is the key it got through its relation to 고객.
  expect(rowsOf(common().multiModelData.a, '주문')).toEqual(['#번호11']);
});

test('a double press renames a model; Escape leaves the name', async () => {
  open('판매');
  await show();
  // The case that renames has to come last: the ones before it leave the name 판매, by which the
  // next round finds the row.
  for (const [typed, key, expected] of [
    ['구매', '{Escape}', '판매'],
    ['  ', '{Enter}', '판매'],
    [' 구매 ', '{Enter}', '구매'],
  ]) {
    await page.getByRole('button', { name: /^판매/ }).dblClick();
    await page.getByRole('textbox').fill(typed);
    await userEvent.keyboard(key);
    expect(activeName()).toBe(expected);
  }
  // Still found under 판매, because renaming changes the name and not the key.
  expect(common().multiModelData.판매).toMatchObject({ modelName: '구매', changed: true });
});

test('a name still being typed is taken when the page is loaded again', async () => {
  open('판매');
  await show();
  await page.getByRole('button', { name: /^판매/ }).dblClick();
  await page.getByRole('textbox').fill('구매');
  // The event is only simulated, so the page stays. The name is read right after it, without
  // waiting, so it must be taken while the event is being handled.
  window.dispatchEvent(new Event('beforeunload'));
  expect(activeName()).toBe('구매');
});

// The changed model with isOnlyHere false loses only its changes, the modified one without that
// flag is lost whole. Where the model itself loses something the focus starts on cancel; where
// only survey results go it starts on close.
test.each([
  {
    what: 'model with changes',
    fields: { changed: true, isOnlyHere: false },
    lost: '저장하지 않은 변경 내용이 사라집니다.',
    focused: '취소',
  },
  {
    what: 'copy that was never saved',
    fields: { isModified: true },
    lost: '저장한 적이 없어 모델 전체가 사라집니다.',
    focused: '취소',
  },
  {
    what: 'model that was surveyed',
    survey: 'wordCandidateWorkflow' as const,
    lost: '조사·분석 결과도 함께 사라집니다: 단어 후보 조사.',
    focused: '닫기',
  },
])(
  'closing a $what says what is lost; the last one leaves a new, empty one',
  async ({ what, fields, survey, lost, focused }) => {
    open('판매', { key: what, ...fields });
    if (survey) {
      // Results are stored by model key, so this has to be the key the model was opened with and
      // not its name.
      const place = { workflow: survey, modelKey: what, step: 'step1' } as const;
      store.dispatch(workflowActions.storeStep({ ...place, result: {} }));
    }
    await show();
    await page.getByRole('button', { name: /^판매/ }).hover();
    await press('모델 닫기');
    const question = `정말로 "판매" 모델을 닫으시겠습니까? ${lost}`;
    await expect.element(page.getByText(question)).toBeVisible();
    await expect.poll(() => document.activeElement?.textContent).toBe(focused);
    await page.getByRole('button', { name: '닫기', exact: true }).last().click();
    // 판매 was the only open model, so closing it has to put a new one in its place.
    expect(Object.values(common().multiModelData).map((model) => model.modelName)).toEqual(['새모델']);
    expect(activeName()).toBe('새모델');
  },
);

test('the question whether to close a model tells it apart from a copy of its name', async () => {
  for (const key of ['a', 'b']) open('판매', { key });
  await show();
  // Equal names keep the order in which they were opened, so the last row is b, labelled #2.
  await page.getByRole('button', { name: '모델 닫기' }).last().click();
  await expect.element(page.getByText('정말로 "판매 (#2)" 모델을 닫으시겠습니까?')).toBeVisible();
});

test('the question whether to close a project tells which of its models nobody has saved', async () => {
  open('판매', { key: 'a', projectNm: '영업', changed: true, isOnlyHere: false });
  // Without isOnlyHere: false this one counts as saved nowhere. It is therefore named as lost
  // whole, while the first is only covered by the sentence on unsaved changes.
  open('판매', { key: 'b', projectNm: '영업', changed: true });
  await show();
  // Nothing hovers over the row first, so force skips the wait for the button to be ready for a
  // press.
  await page.getByRole('button', { name: '프로젝트 전체 닫기' }).click({ force: true });
  const lost = '전체가 사라집니다: 판매 (#2). 다른 모델의 저장하지 않은 변경 내용도 사라집니다.';
  await expect.element(page.getByText(lost)).toBeVisible();
});

test('what is changed under the question whether to close is told of as well', async () => {
  open('판매');
  await show();
  await page.getByRole('button', { name: /^판매/ }).hover();
  await press('모델 닫기');
  await expect.element(page.getByText('정말로 "판매" 모델을 닫으시겠습니까?')).toBeVisible();
  // Replaces the record of the same key while the dialog is open. The list handed over the earlier
  // record, so the dialog has to notice the newer one by itself.
  open('판매', { changed: true });
  await expect.element(page.getByText(/모델 전체가 사라집니다/)).toBeVisible();
});

test('Enter within an open Korean syllable takes the whole name, once', async () => {
  const keyboard = cdp() as unknown as { send(method: string, options: object): Promise<void> };
  await show();
  await press('새 모델');
  await keyboard.send('Input.insertText', { text: '주' });
  // The second syllable grows as an open composition: ㅁ, 무, 문. Only 주 is committed when the first
  // Enter comes.
  for (const text of ['ㅁ', '무', '문']) {
    await keyboard.send('Input.imeSetComposition', { text, selectionStart: 1, selectionEnd: 1 });
  }
  await userEvent.keyboard('{Enter}');
  // Commits the syllable after that Enter, and a second Enter follows. Together they may make one
  // model, with both syllables in its name.
  await keyboard.send('Input.insertText', { text: '문' });
  await userEvent.keyboard('{Enter}');
  await expect
    .poll(() => Object.values(common().multiModelData).map((model) => model.modelName))
    .toEqual(['주문']);
  await expect.element(page.getByRole('textbox')).not.toBeInTheDocument();
});

test('the settings of a row are those of its own model', async () => {
  open('회원');
  open('주문');
  await show();
  // 주문 sorts before 회원, so the last row is 회원, while 주문 was opened last and is on show.
  await page.getByRole('button', { name: '모델 설정' }).last().click();
  expect([activeName(), store.getState().settings.isOpen]).toEqual(['회원', true]);
});

test('a press on the model on show brings its details back; its project takes the name that is typed', async () => {
  open('회원', { projectNm: '영업' });
  await show();
  // The model is active already. With the focus on an entity, the press has something to bring
  // back.
  store.dispatch(commonActions.setFocusInfo({ focusArea: 'entity', id: '고객' }));
  await press(/^회원/);
  expect(common().focusInfo).toMatchObject({ focusArea: 'model', id: '회원' });
  await page.getByRole('button', { name: /^영업/ }).hover();
  await press('프로젝트명 변경');
  await expect.element(page.getByRole('textbox')).toHaveFocus();
  // Typed without clearing the field: the dialog selects the old name, so the first key replaces
  // it.
  await userEvent.keyboard('구매{Enter}');
  expect(common().modelInfo.projectNm).toBe('구매');
});

test('with the details open the model on show is still in sight', async () => {
  for (let i = 1; i <= 12; i++) open(`모델${i}`);
  await renderInStore(
    <div data-testid="list" style={{ maxHeight: 400, overflowY: 'auto' }}>
      <OpenModelList />
    </div>,
  );
  const active = page.getByRole('button', { name: /^모델12/ });
  const { style } = page.getByTestId('list').element() as HTMLElement;
  await expect.element(active).toBeInViewport({ ratio: 1 });
  // The list must be small before the details are toggled, since it is the toggle that makes the
  // active row scroll into sight.
  style.maxHeight = '100px';
  store.dispatch(commonActions.toggleDetailVisibility());
  await expect.element(active).toBeInViewport({ ratio: 1 });
  await press(/^모델10/);
  store.dispatch(commonActions.setActiveModelKey('모델1'));
  // The space before the count keeps 모델10, 모델11 and 모델12 from matching.
  await expect.element(page.getByRole('button', { name: /^모델1 / })).toBeInViewport({ ratio: 1 });
});
