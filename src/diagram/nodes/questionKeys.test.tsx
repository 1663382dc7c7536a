/*
 * Checks in a real browser who has the keyboard when a typed attribute name raises a question, and
 * what the model holds after each answer. Each test builds a small model, shows it, opens an
 * attribute by a click and types. Rows are then compared as text: # marks an identifier, * a key
 * that came over an NR line without being one. The tests share the active model of the store, so
 * each shows a model of its own before it types.
 */
import { expect, test } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { isUndoRedoInProgress, undo } from '@/core/history/recording';
import { activeModel } from '@/core/state/store';
import { buildModel, type Relation, rowsOf } from '../../../test/buildModel';
import { faultsOf } from '../../../test/checkModel';
import { boxOf, showDiagram } from '../../../test/showDiagram';

const press = userEvent.keyboard;
/**
 * The DevTools protocol can send what userEvent.keyboard is not used for here: composed text and a
 * key that repeats while held down.
 */
const keyboard = () => cdp() as unknown as { send(method: string, options: object): Promise<void> };
/**
 * Reads the model anew at each call, so a test can compare before and after.
 */
const rows = () => ['고객', '주문'].map((entity) => rowsOf(activeModel(), entity));
const before = [['#고객번호', '이름'], ['#고객번호']];

/**
 * The line hands 고객번호 on to 주문, which has no attribute of its own; a change to the key in 고객
 * therefore touches both entities and raises the question.
 */
async function openKey(entity = '고객') {
  const model = buildModel({ 고객: ['#고객번호', '이름'], 주문: [] }, [['고객', '주문']]);
  await showDiagram({ ...model, key: crypto.randomUUID() });
  await userEvent.click(page.elementLocator(boxOf(entity)).getByText('고객번호', { exact: true }).last());
}

// Each case gives the keys that raise the question and the rows of 고객 and 주문 once it is confirmed.
// An entity that loses its last attribute is expected to keep one empty row, hence [''] in the
// removal.
test.each([
  ['a new name and the arrow to the next row', '{End}X{ArrowDown}', [['#고객번호X', '이름'], ['#고객번호X']]],
  ['a new name and Enter', '{End}X{Enter}', [['#고객번호X', '', '이름'], ['#고객번호X']]],
  ['a name cut out and pasted', '{End}X{Control>}xv{/Control}', [['#고객번호X', '이름'], ['#고객번호X']]],
  ['a name that is taken', '{Home}{Shift>}{End}{/Shift}이름{Enter}', [['', '#이름'], ['#고객번호']]],
  ['the removal of a key', '{Control>}{Backspace}{/Control}', [['이름'], ['']]],
])('after %s the question has the keyboard', async (_, keys, confirmed) => {
  await openKey();
  await press(keys);
  await expect.element(page.getByRole('dialog')).toBeVisible();
  // A syllable that was on its way goes to the caret, wherever the focus is.
  await keyboard().send('Input.insertText', { text: 'ㅎ' });
  // Neither the letters nor the syllable before them may reach the name field: after Escape both
  // the model and the field hold what they held at the start.
  await press('abc{Escape}');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(rows()).toEqual(before);
  await expect.element(page.getByLabelText('속성명')).toHaveValue('고객번호');
  await expect.element(page.getByLabelText('속성명')).toHaveFocus();

  // The same keys once more: a cancelled question must not keep the next one from opening.
  await press(keys);
  await expect.element(page.getByRole('dialog')).toBeVisible();
  // The pause sets the answering Enter apart from the keys that raised the question; an Enter that
  // still belongs to the name is expected to answer nothing.
  await new Promise((resolve) => setTimeout(resolve, 60));
  await press('{Enter}');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(rows()).toEqual(confirmed);
  await expect.element(page.getByLabelText('속성명')).toHaveFocus();
});

test.each([
  ['an attribute', '고객', '이름', ['이름']],
  ['a key', '주문', '고객번호', []],
])(
  'after the name of %s typed again a list goes on in a new row at the same place, without an undo step of its own',
  async (_, entity, name, behind) => {
    // Adds 주소 below the key, then gives the next row a name the entity already has, which raises
    // the question.
    await openKey(entity);
    const rowsNow = () => rowsOf(activeModel(), entity);
    await press(`{End}{Enter}주소{Enter}${name}{Enter}`);
    await expect.element(page.getByRole('dialog')).toBeVisible();
    await new Promise((resolve) => setTimeout(resolve, 60));
    // The first Enter answers; what follows is typed without a click, so it arrives only if the
    // list has taken the keyboard back with an open row.
    await press('{Enter}전화{Enter}');
    expect(rowsNow()).toEqual(['#고객번호', '주소', '전화', '', ...behind]);
    // Three undos take away the empty row, then 전화, then 주소. Had the refused name left a step of
    // its own, the rows would lag one step behind.
    for (const left of [['주소', '전화'], ['주소'], []]) {
      undo();
      expect(rowsNow()).toEqual(['#고객번호', ...left, ...behind]);
      // The next undo has to wait until the flag of this one is cleared.
      await expect.poll(() => isUndoRedoInProgress.current).toBe(false);
    }
  },
);

// Here row is what is typed before the name in a new row; Shift and 3 give the # that makes it an
// identifier. Where from holds a key, no row is added and the key of the line is renamed instead.
test.each([
  { what: 'typed into a new row', from: [], row: '', left: ['*번호', '번호_dup1', ''] },
  { what: 'typed as identifier', from: [], row: '{Shift>}3{/Shift}', left: ['*번호', '#번호_dup1', ''] },
  { what: 'given to the key of a line', from: ['#번호'], row: '', left: ['#번호', '*번호_dup1', ''] },
])('Enter leaves an entity its own key where the name $what is one that any table may use', async (given) => {
  const { from, row, left } = given;
  // With a 번호 of its own in 주문, the line's key starts out as 회원, so that the two names meet only
  // when the test types 번호 over it.
  const renamed = from.length > 0 ? { 번호: '회원' } : undefined;
  const model = buildModel({ 회원: ['#번호'], 주문: from }, [['회원', '주문', 'NR', renamed]]);
  await showDiagram({ ...model, key: crypto.randomUUID() });
  const key = renamed ? '회원' : '번호';
  await userEvent.click(page.elementLocator(boxOf('주문')).getByText(key, { exact: true }).last());
  // Either the whole old name is marked, to be typed over, or a new row is opened below.
  await press(renamed ? '{Home}{Shift>}{End}{/Shift}' : `{End}{Enter}${row}`);
  await press('번호{Enter}');
  await expect.element(page.getByRole('button', { name: '추가 (_dup1)' })).toHaveFocus();
  await new Promise((resolve) => setTimeout(resolve, 60));
  await press('{Enter}');
  expect(rowsOf(activeModel(), '주문')).toEqual(left);
  expect(faultsOf(activeModel())).toEqual([]);
});

test.each([
  ['before', '{Shift>}3{/Shift}번호{ArrowUp}'],
  ['after', '번호{Shift>}3{/Shift}'],
])(
  'with its mark typed %s its name a key is added, and the next question has the keyboard',
  async (_, keys) => {
    // A chain: 번호 reaches 회원 as a plain key and goes no further. Once 회원 gets an identifier of its
    // own, that one has to go on to 주문, which is what the second question asks about.
    const lines: Relation[] = [
      ['등급', '회원', 'NR'],
      ['회원', '주문', 'NR'],
    ];
    await showDiagram({
      ...buildModel({ 등급: ['#번호'], 회원: [], 주문: ['#주문'] }, lines),
      key: crypto.randomUUID(),
    });
    await userEvent.click(page.elementLocator(boxOf('회원')).getByText('번호', { exact: true }).last());
    await press(`{End}{Enter}${keys}`);
    // The buttons are never clicked: each must have the focus by itself for Enter to reach it.
    for (const answer of ['추가 (_dup1)', /추가 적용/]) {
      await expect.element(page.getByRole('button', { name: answer })).toHaveFocus();
      await new Promise((resolve) => setTimeout(resolve, 60));
      await press('{Enter}');
    }
    expect([rowsOf(activeModel(), '회원'), rowsOf(activeModel(), '주문')]).toEqual([
      ['*번호', '#번호_dup1'],
      ['#주문', '*번호_dup1'],
    ]);
    await expect.element(page.getByLabelText('속성명')).toHaveFocus();
  },
);

/**
 * Returns a function, so that a table of cases can hold the click and the test run it later. The
 * exact name matters, as other buttons have 적용 within a longer label.
 */
const click = (name: string) => () => userEvent.click(page.getByRole('button', { name, exact: true }));

/**
 * Two lines give 주문 two keys, and 상품번호 is opened; typing 고객번호 over it makes both keys bear one
 * name.
 */
async function openOneOfTwoKeys() {
  const model = buildModel({ 고객: ['#고객번호'], 상품: ['#상품번호'], 주문: [] }, [
    ['고객', '주문', 'NR'],
    ['상품', '주문', 'NR'],
  ]);
  await showDiagram({ ...model, key: crypto.randomUUID() });
  await userEvent.click(page.elementLocator(boxOf('주문')).getByText('상품번호', { exact: true }).last());
}

// Refusing leaves the field at the old name 상품번호, accepting puts it at 고객번호, whether by mouse or
// by key.
test.each([
  ['취소', '상품번호', click('취소')],
  ['적용', '고객번호', click('적용')],
  ['Escape', '상품번호', () => press('{Escape}')],
  ['Enter', '고객번호', () => press('{Enter}')],
])('after "%s" in the panel for two keys of one name the keyboard is at %s', async (_, name, answer) => {
  await openOneOfTwoKeys();
  await press('{Home}{Shift>}{End}{/Shift}고객번호{Enter}');
  await expect.element(page.getByRole('button', { name: '적용', exact: true })).toHaveFocus();
  // A late syllable must not end up in the name, which is compared in full below.
  await keyboard().send('Input.insertText', { text: 'ㅎ' });
  await answer();
  await expect.element(page.getByLabelText('속성명')).toHaveFocus();
  await expect.element(page.getByLabelText('속성명')).toHaveValue(name);
});

test('who leaves the panel for two keys of one name and gives the same name again is in the panel again', async () => {
  await openOneOfTwoKeys();
  for (let times = 0; times < 2; times++) {
    // In the second round the panel is still open, and this click on the field is what leaves it.
    await userEvent.click(page.getByLabelText('속성명', { exact: true }));
    await press('{Home}{Shift>}{End}{/Shift}고객번호{Enter}');
    await expect.element(page.getByRole('button', { name: '적용', exact: true })).toHaveFocus();
  }
});

test('the Enter that ended a Korean name and comes twice does not answer the panel', async () => {
  await openOneOfTwoKeys();
  await press('{Home}{Shift>}{End}{/Shift}고객번');
  await keyboard().send('Input.imeSetComposition', { text: '호', selectionStart: 1, selectionEnd: 1 });
  const enter = { key: 'Enter', code: 'Enter', windowsVirtualKeyCode: 229 };
  // Enter goes down while 호 is still being composed; the text is inserted only afterwards.
  await keyboard().send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...enter });
  const again = new KeyboardEvent('keydown', { ...enter, bubbles: true, cancelable: true });
  await keyboard().send('Input.insertText', { text: '호' });
  const apply = page.getByRole('button', { name: '적용', exact: true });
  await expect.element(apply).toHaveFocus();
  // dispatchEvent returns false when a listener has cancelled the event, so the second Enter is
  // swallowed although the button has the focus.
  expect(apply.element().dispatchEvent(again)).toBe(false);
});

test('an identifier with a new name leaves the keys alone that were given names of their own', async () => {
  // 휴가 takes the key under its own name, 승인 under the name 승인자. Only the first follows the new
  // name, hence the count of 1 in the button.
  const model = buildModel({ 직원: ['#직원번호'], 휴가: [], 승인: [] }, [
    ['직원', '휴가', 'NR'],
    ['직원', '승인', 'NR', { 직원번호: '승인자' }],
  ]);
  await showDiagram({ ...model, key: crypto.randomUUID() });
  await userEvent.click(page.elementLocator(boxOf('직원')).getByText('직원번호', { exact: true }).last());
  await press('{End}{Shift>}{Home}{/Shift}사번{Enter}');
  await page.getByRole('button', { name: '변경 적용 (1개)' }).click();
  expect(['직원', '휴가', '승인'].map((entity) => rowsOf(activeModel(), entity))).toEqual([
    ['#사번', ''],
    ['*사번'],
    ['*승인자'],
  ]);
  expect(faultsOf(activeModel())).toEqual([]);
});

test('the Enter that ended the name, held down, does not answer the question', async () => {
  await openKey();
  const enter = { key: 'Enter', code: 'Enter', windowsVirtualKeyCode: 13, text: '\r' };
  await press('{End}X');
  await keyboard().send('Input.dispatchKeyEvent', { type: 'keyDown', ...enter });
  // Four repeats, 40 ms apart, last about 160 ms. That is longer than the 60 ms the other tests
  // wait, so time alone must not turn a held key into an answer.
  for (let i = 0; i < 4; i++) {
    await new Promise((resolve) => setTimeout(resolve, 40));
    await keyboard().send('Input.dispatchKeyEvent', { type: 'keyDown', autoRepeat: true, ...enter });
  }
  await keyboard().send('Input.dispatchKeyEvent', { type: 'keyUp', ...enter });
  await expect.element(page.getByRole('dialog')).toBeVisible();
  expect(rows()[1]).toEqual(['#고객번호']);
});
