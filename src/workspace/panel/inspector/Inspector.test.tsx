/*
 * Runs the inspector in a browser against the real store and history. Each test starts from a
 * fresh model, sets the focus as a click in the diagram would, works the fields by their
 * accessible names, and then reads the model back from the store. Many also go back and forth in
 * the history, since the grouping of typed letters into undo steps depends on focus, blur and key
 * events working together.
 */
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { EventBus } from '@/core/bus/EventBus';
import { redo, undo } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import type { FocusInfo } from '@/core/state/commonState';
import { activeModel, store } from '@/core/state/store';
import { RelationshipDialogs } from '@/diagram/relationships/RelationshipDialogs';
import { updateAttribute } from '@/editing/attributes';
import { editModel } from '@/editing/editModel';
import { updateEntity } from '@/editing/entities';
import { buildModel, lineOf, rowsOf } from '../../../../test/buildModel';
import { renderInStore } from '../../../../test/renderInStore';
import { Inspector } from './Inspector';

const field = (name: string) => page.getByRole('textbox', { name });
const dataOf = (id: string) => activeModel().nodes.find((node) => node.id === id)?.data;
const itemOf = (entityId: string, id: string) =>
  activeModel()
    .attrs.find((group) => group.entityId === entityId)
    ?.items.find((item) => item.id === `${entityId}.${id}`);
const focus = (target: FocusInfo) => store.dispatch(commonActions.setFocusInfo(target));
/**
 * Attribute ids carry their entity in front: 고객 and 금액 give 고객.금액, the same form that `itemOf`
 * looks for.
 */
const focusItem = (entityId: string, id: string) =>
  focus({ focusArea: 'property', entityId, attrId: `${entityId}.${id}` });
const pause = () => new Promise((resolve) => setTimeout(resolve, 150));

/**
 * Counts up so that each test gets a model key of its own, and with it a newly mounted inspector.
 */
let round = 0;
beforeEach(async () => {
  // The old listeners go first: the bus outlives a single test, and a handler left beside the new
  // one could undo two steps for one event.
  EventBus.off('UNDO-EVENT');
  EventBus.off('REDO-EVENT');
  EventBus.on('UNDO-EVENT', undo);
  EventBus.on('REDO-EVENT', redo);
  store.dispatch(commonActions.resetState());
  // The mark before a name sets its kind: # for an identifier, * for not null, none for an
  // attribute that may be empty.
  const model = buildModel(
    { 고객: ['#고객번호', '이름', '*금액'], 주문: ['#주문번호', '비고'] },
    [['고객', '주문']],
    { key: `inspected ${++round}`, modelName: '판매', projectNm: '영업' },
  );
  store.dispatch(commonActions.setModelInfo(model));
  await renderInStore(<Inspector />);
});

test('as long as nothing was clicked the model on show is described', async () => {
  await expect.element(page.getByRole('heading', { name: '판매' })).toBeVisible();
});

// The focus is never changed after the deletion, so it still names an object that is gone. Each
// panel has to fall back to the model by itself and find its object again after undo.
test('once what was clicked is deleted the model is described, until undo brings it back', async () => {
  const model = page.getByRole('heading', { name: '판매' });
  const { id } = lineOf(activeModel(), '고객', '주문');
  for (const target of [
    { focusArea: 'entity', id: '고객' },
    { focusArea: 'property', entityId: '고객', attrId: '고객.이름' },
    { focusArea: 'edge', id },
  ] as const) {
    focus(target);
    await expect.element(model).not.toBeInTheDocument();
    // Empties the whole model in one step, so a single undo restores whichever object the round is
    // about.
    editModel(() => ({ nodes: [], edges: [], attrs: [] }));
    await expect.element(model).toBeVisible();
    undo();
    await expect.element(model).not.toBeInTheDocument();
    await pause();
  }
});

// The rename comes after the focus was set, so the heading must follow the store. Focus and blur
// without a letter must not write, or the empty physical name would be replaced.
test('an entity is shown as it is now, and a visit to a field alone changes nothing', async () => {
  focus({ focusArea: 'entity', id: '고객' });
  await expect.element(page.getByRole('heading', { name: '고객' })).toBeVisible();
  updateEntity('고객', { entityName: '회원' });
  await userEvent.click(field('물리명'));
  await userEvent.tab();
  expect(dataOf('고객')).toMatchObject({ entityName: '회원', physicalName: '' });
  await expect.element(page.getByRole('heading', { name: '회원' })).toBeVisible();
});

test('what is typed in one visit is one step, and the next field another', async () => {
  focus({ focusArea: 'entity', id: '고객' });
  await userEvent.type(field('물리명'), 'CUST');
  await userEvent.clear(field('설명'));
  await userEvent.type(field('설명'), '사는 사람');
  await page.getByRole('checkbox', { name: '운영' }).click();
  expect(dataOf('고객')).toMatchObject({
    physicalName: 'CUST',
    entityDescription: '사는 사람',
    lifecycle: '운영',
  });
  // Three steps lie behind: the checkbox, the description and the physical name. Clearing and
  // retyping the description was one visit, so its undo returns the text from before the clearing,
  // not an empty one.
  for (const expected of [
    { lifecycle: '설계', entityDescription: '사는 사람' },
    { entityDescription: '신규엔터티 설명...', physicalName: 'CUST' },
    { physicalName: '' },
  ]) {
    undo();
    await pause();
    expect(dataOf('고객')).toMatchObject(expected);
  }
  await expect.element(field('물리명')).toHaveValue('');
});

test('undo in a field takes back what was typed there, nothing else, and another window is no way out', async () => {
  focus({ focusArea: 'entity', id: '고객' });
  updateEntity('고객', { entityName: '회원' });
  await userEvent.type(field('물리명'), 'CUST');
  // The first undo takes CUST out. The second finds the text as it was on entering and does
  // nothing; without that check it would go on to the rename to 회원.
  for (const physicalName of ['', '']) {
    await userEvent.keyboard('{Control>}z{/Control}');
    await pause();
    expect(dataOf('고객')).toMatchObject({ entityName: '회원', physicalName });
  }
  // Blur and focus events arrive while the field stays the active element, as when the window goes
  // behind another. The visit must go on, or the text that redo puts back would be forgotten.
  for (const type of ['focusout', 'focusin'])
    document.activeElement?.dispatchEvent(new FocusEvent(type, { bubbles: true }));
  await userEvent.keyboard('{Control>}y{/Control}');
  expect(dataOf('고객')).toMatchObject({ physicalName: 'CUST' });
});

test('a shorter length empties the precision; one undo brings it back', async () => {
  focusItem('고객', '금액');
  await page.getByRole('button', { name: /데이터 타입/ }).click();
  await page.getByRole('combobox', { name: '데이터 타입' }).click();
  await page.getByRole('option', { name: 'NUMERIC' }).click();
  // The length is still empty and sets no bound, so 8 is accepted. Typing 15 afterwards passes
  // through 1, which empties the precision until the 5 follows.
  await userEvent.type(field('정밀도'), '8');
  await userEvent.type(field('길이'), '15');
  await expect.element(page.getByRole('button', { name: /NUMERIC\(15,8\)/ })).toBeVisible();
  // Still the same visit to the length field, so the precision noted on entering is 8. As 8 is
  // more than 5, it is emptied and the message appears.
  await userEvent.fill(field('길이'), '5');
  await expect
    .element(page.getByText('Data Precision은 Data Length보다 작거나 같아야 합니다.'))
    .toBeVisible();
  expect(itemOf('고객', '금액')).toMatchObject({ dataLength: '5', dataPrecision: '' });
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.element(field('정밀도')).toHaveValue('8');
  // Typing 15 and then 5 was one visit that began with an empty length, so undo goes back to empty
  // and not to 15.
  await expect.element(field('길이')).toHaveValue('');
  await pause();
  await userEvent.keyboard('{Control>}y{/Control}');
  await expect.element(field('길이')).toHaveValue('5');
});

test('a type that a script brought stays when its list is only looked at; typing finds another', async () => {
  // DECIMAL is not among the types on offer; it is in the list only because the present type is
  // added to it.
  updateAttribute('고객', '고객.금액', { dataType: 'DECIMAL', dataLength: '9' });
  focusItem('고객', '금액');
  const fold = page.getByRole('button', { name: /DECIMAL\(9\)/ });
  // Folds stay as they were left.
  if ((await fold.findElement()).ariaExpanded === 'false') await fold.click();
  await expect.element(page.getByText('DECIMAL', { exact: true })).toBeVisible();

  await page.getByRole('combobox', { name: '데이터 타입' }).click();
  // Enter takes the option that is marked when the list opens. That has to be the present type, or
  // a mere look would change it.
  await userEvent.keyboard('{Enter}');
  expect(itemOf('고객', '금액')).toMatchObject({ dataType: 'DECIMAL', dataLength: '9' });
  // VARCHAR has a use for a length too, so the 9 survives the change.
  await userEvent.keyboard('varch{Enter}');
  expect(itemOf('고객', '금액')).toMatchObject({ dataType: 'VARCHAR', dataLength: '9' });
});

test('PK goes back to where NN stands', async () => {
  focusItem('주문', '비고');
  const pk = page.getByRole('switch', { name: 'PK' });
  const nn = page.getByRole('switch', { name: 'NN' });
  await pk.click();
  // The NN switch keeps its own stand while PK is on: the attribute is not null now, yet the
  // switch stays off, and that is where PK returns to.
  await expect.element(nn).not.toBeChecked();
  expect(itemOf('주문', '비고')).toMatchObject({ symbol: '#', isIdentifier: true, isNotNull: true });
  await pk.click();
  expect(itemOf('주문', '비고')).toMatchObject({ symbol: 'o', isIdentifier: false, isNotNull: false });
  await nn.click();
  await pk.click();
  await pk.click();
  // NN was switched on before PK this time, so leaving PK ends at * instead of o.
  expect(itemOf('주문', '비고')?.symbol).toBe('*');
  await pk.click();
  // Switching NN off under PK takes PK along, as an identifier cannot be empty: # becomes o.
  await nn.click();
  expect(itemOf('주문', '비고')?.symbol).toBe('o');
  await expect.element(pk).not.toBeChecked();
});

test('NN stands where it stood when its question is cancelled', async () => {
  // The question that NN raises for this identifier is answered in these dialogs, so they are
  // rendered beside the inspector.
  await renderInStore(<RelationshipDialogs />);
  focusItem('고객', '고객번호');
  const nn = page.getByRole('switch', { name: 'NN' });
  await nn.click();
  await expect.element(nn).not.toBeChecked();
  await page.getByRole('button', { name: '취소' }).click();
  expect(itemOf('고객', '고객번호')?.symbol).toBe('#');
  await expect.element(nn).toBeChecked();
});

test('a relationship shows its ends and takes another cardinality', async () => {
  const { id } = lineOf(activeModel(), '고객', '주문');
  focus({ focusArea: 'edge', id });
  updateEntity('고객', { physicalName: 'customer' });
  store.dispatch(commonActions.setDiagramMode('P'));
  // In mode P an end shows its physical name. 주문 has none and keeps its entity name.
  await expect.element(page.getByRole('heading', { name: 'customer 주문' })).toBeVisible();
  await expect.element(page.getByRole('switch', { name: '널허용' })).toBeDisabled();
  await page.getByRole('button', { name: '0..1' }).click();
  expect(lineOf(activeModel(), '고객', '주문').data?.markerEnd).toBe('_ZeroOrOne');
  await page.getByRole('switch', { name: '확정' }).click();
  await expect.element(page.getByText('(미확정: 속성 전파 없음)')).toBeVisible();
  expect(rowsOf(activeModel(), '주문')).toEqual(['#주문번호', '비고']);
  // The key stays the same, so nothing is mounted anew: the panel itself must notice that its line
  // is gone.
  store.dispatch(commonActions.setModelInfo({ ...activeModel(), edges: [] }));
  await expect.element(page.getByText('카디널리티')).not.toBeInTheDocument();
});

test('the project and description of a model are written at once, and are no undo steps', async () => {
  focus({ focusArea: 'model', id: activeModel().key });
  await expect.element(page.getByText('2개 엔터티')).toBeVisible();
  await page.getByRole('button', { name: '영업' }).click();
  // `fill` enters its text literally, braces included, so it is the key press on the next line
  // that cancels.
  await userEvent.fill(field('프로젝트명'), '구매{Escape}');
  await userEvent.keyboard('{Escape}');
  expect(activeModel()).toMatchObject({ projectNm: '영업', changed: false });
  await page.getByRole('button', { name: '영업' }).click();
  await userEvent.clear(field('프로젝트명'));
  // A blank project name is taken as an answer and stored as an empty text; the button then shows
  // its placeholder.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('button', { name: '(미지정)' })).toBeVisible();
  await userEvent.type(field('설명'), '주문');
  expect(activeModel()).toMatchObject({ projectNm: '', modelDescription: '주문', changed: true });
  expect(store.getState().base.common.canUndo).toBe(false);
  // No step of the history belongs to this visit, so the field itself writes back the text it was
  // entered with.
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(activeModel().modelDescription).toBe('');
  await userEvent.keyboard('{Control>}y{/Control}');
  expect(activeModel().modelDescription).toBe('주문');
});

test('undo in a description brings nothing of one model into another that came on show', async () => {
  focus({ focusArea: 'model' });
  await userEvent.type(field('설명'), '판매 설명');
  // Another key mounts the panel anew while the old visit still holds its text. Neither the undo
  // without a field nor the one in a newly entered field may write it into this model.
  store.dispatch(
    commonActions.setModelInfo({ ...activeModel(), key: `next ${round}`, modelDescription: '새 설명' }),
  );
  await userEvent.keyboard('{Control>}z{/Control}');
  await userEvent.click(field('설명'));
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(activeModel().modelDescription).toBe('새 설명');
});
