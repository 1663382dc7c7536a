/*
 * Works the diagram in a real browser by key, mouse, paste and syllable composition, then compares
 * the model in the store, the page or the saved data with what must have come of it. A test builds
 * a small model, draws it through show under a fresh key, acts on whatever element has the focus,
 * and reads the rows back as short texts in which # marks a key and an empty string is a row
 * without a name. The store, the autosave and the browser's storage are shared by the tests, so
 * modes are set back after each one and an autosave that was started is stopped again. Where the
 * program works with a delay, the tests poll or wait before the next step, since a key pressed too
 * early would meet the old state.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { EventBus } from '@/core/bus/EventBus';
import { isUndoRedoInProgress, undo } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, modelAutosave, store } from '@/core/state/store';
import { modelDataDB } from '@/core/storage/modelDataDB';
import { addModel, renameModel, showModel } from '@/editing/models';
import { openQuestion } from '@/editing/questions';
import type { ModelRecord } from '@/model/records/model';
import { createNewImageNode, createNewMemoNode } from '@/model/records/nodes';
import { buildModel, lineOf, rowsOf } from '../../../test/buildModel';
import { faultsOf } from '../../../test/checkModel';
import { hearMessages } from '../../../test/hearMessages';
import { boxOf, showDiagram } from '../../../test/showDiagram';

// A key of its own gives each model its own view and history.
const show = (model: ModelRecord) => showDiagram({ ...model, key: crypto.randomUUID() });

const box = (id: string) => page.elementLocator(boxOf(id));
/**
 * The match is exact, so 주소 does not find 주소(집). Where a text stands more than once in the box,
 * the last one is taken.
 */
const row = (entity: string, text: string) => box(entity).getByText(text, { exact: true }).last();
/**
 * Read from the store and not from the page, so letters that are only in the open field do not
 * show up here. The entity is looked up by its id, which stays the same when its name changes.
 */
const rows = (entity: string) => rowsOf(activeModel(), entity);
const press = userEvent.keyboard;
/**
 * A browser inserts nothing for a paste event that a script has made. Whatever arrives in the
 * field or the list is therefore the work of the program's own handlers.
 */
const paste = (text: string) => {
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', text);
  const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
  document.activeElement?.dispatchEvent(event);
};
/**
 * The keydown has to come before the paste: it is all that tells a list laid over the rows from
 * text that goes into the name. What is passed as `held` replaces the Ctrl key and does not add to
 * it.
 */
const pasteList = (text: string, held: KeyboardEventInit = { ctrlKey: true }) => {
  const key = { ...held, key: 'v', code: 'KeyV', bubbles: true, cancelable: true };
  document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', key));
  paste(text);
};
/**
 * The line brings the key of 고객 into 주문, which so has the rows #주문번호 and *고객번호. With NR the
 * carried attribute is no key there; the models below that leave the kind out get #고객번호 instead.
 */
const sales = () =>
  buildModel({ 고객: ['#고객번호', '이름', '주소'], 주문: ['#주문번호'] }, [['고객', '주문', 'NR']]);

// Spies and the two modes outlive a test, and the next one would otherwise start in the physical
// or compact view, where other names or fewer rows are on show.
afterEach(() => {
  vi.restoreAllMocks();
  store.dispatch(commonActions.setDiagramMode('L'));
  store.dispatch(commonActions.setViewMode('detailed'));
});

test('attributes are typed one after the other, their symbols included, without the mouse', async () => {
  await show(buildModel({ 새엔터티명: [] }));
  boxOf('새엔터티명').focus();
  // Enter and F2 open the name, Tab leads from it into a first row. Shift with 3 or 8 gives the
  // symbols # and *, which mark the row and do not become part of its name.
  await press('{Enter}{F2}고객{Tab}고객ID{Shift>}3{/Shift}{Enter}이름{Shift>}8{/Shift}{Enter}주소{Enter}');
  expect(rows('새엔터티명')).toEqual(['#고객ID', '*이름', '주소', '']);
  // From the empty last row two steps up lead to 이름, which then moves above 고객ID and becomes a
  // key. Enter with the caret at the start puts the new row above instead of below, so 번호 comes
  // first, and ArrowDown returns to 이름 for the deletion that follows.
  await press('{ArrowUp}{ArrowUp}{Control>}{ArrowUp}{/Control}{Shift>}3{/Shift}{Home}{Enter}번호{ArrowDown}');
  expect(rows('새엔터티명')).toEqual(['번호', '#이름', '#고객ID', '주소', '']);
  await press('{Control>}{Delete}{/Control}');
  expect(rows('새엔터티명')).toEqual(['번호', '#고객ID', '주소', '']);
  expect(activeModel().nodes[0].data.entityName).toBe('고객');
});

test('the menu of an entity is walked through by key, and Escape leads back to its button', async () => {
  await show(sales());
  await userEvent.hover(box('고객'));
  boxOf('고객').focus();
  await press('{Enter}');
  const more = page.getByRole('button', { name: 'More options' });
  // Tabs until the button is reached, so that the number of stops before it does not matter to the
  // test.
  while (document.activeElement !== more.element()) await press('{Tab}');
  await press('{Enter}{Tab}');
  await expect.element(page.getByRole('button', { name: 'Copy', exact: true })).toHaveFocus();
  await press('{Escape}');
  await expect.element(more).toHaveFocus();
  // The mouse still rests on the box.
  expect(document.querySelector('.entity-handle')).not.toBeNull();
});

test('the menu of an entity or a row goes with its button, and does not come back', async () => {
  await show(sales());
  const menus = page.getByRole('dialog');
  await userEvent.click(box('고객').getByText('고객', { exact: true }));
  await userEvent.click(page.getByRole('button', { name: 'More options' }));
  await press('{Control>}a{/Control}');
  await userEvent.click(box('주문').getByText('주문', { exact: true }));
  // The button now stands at the other box. Waiting for it makes sure that the selection has moved
  // before the test looks for a menu that stayed open or came along.
  await expect.element(page.getByRole('button', { name: 'More options' })).toBeVisible();
  await expect.element(menus).not.toBeInTheDocument();

  await userEvent.click(box('고객').getByText('이름'));
  await userEvent.click(box('고객').getByLabelText('속성 구분').nth(1));
  await expect.element(menus).toBeVisible();
  const { attrs } = activeModel();
  const without = [{ ...attrs[0], items: attrs[0].items.slice(0, 1) }, ...attrs.slice(1)];
  // First only 고객번호 is left, which takes away the row whose menu is open, then all three rows
  // return with the same ids. Waiting for 1 and then 3 rows has both states drawn; otherwise React
  // could draw them as one and the row would never have been gone.
  for (const next of [without, attrs]) {
    store.dispatch(commonActions.setModelInfo({ ...activeModel(), attrs: next }));
    await expect.poll(() => boxOf('고객').querySelectorAll('.attr-row')).toHaveLength(next[0].items.length);
  }
  await expect.element(menus).not.toBeInTheDocument();
});

test.each(['there', 'on its way'])(
  'an entity too far away to be named comes near with F2, and is named with the next: %s',
  async (place) => {
    await show({ ...sales(), viewport: { x: 100, y: 100, zoom: 0.3 } });
    await userEvent.click(boxOf('고객'));
    await press('{F2}');
    // In one case the second F2 waits until the name can be read, in the other it is pressed while
    // the view may still be moving. Both must end in the open name field.
    if (place === 'there') await expect.element(box('고객').getByText('고객', { exact: true })).toBeVisible();
    await press('{F2}');
    await expect.element(page.getByLabelText('엔터티명')).toHaveFocus();
    await press('회원{Tab}');
    expect(activeModel().nodes[0].data.entityName).toBe('회원');
  },
);

test.each([
  ['completes', false],
  ['takes away and types anew', true],
])(
  'Enter within a Korean syllable that the system %s keeps the name whole and adds one row',
  async (_, isTypedAnew) => {
    const keyboard = cdp() as unknown as { send(method: string, options: object): Promise<void> };
    const compose = (text: string) =>
      keyboard.send('Input.imeSetComposition', {
        text,
        selectionStart: text.length,
        selectionEnd: text.length,
      });
    // Ends the syllable in one of two ways: the text replaces the composition directly, or the
    // composition is emptied first and the text follows 10 ms later. In that gap the field lacks
    // the syllable, and a name read then would be 가입번.
    const complete = async (text: string) => {
      if (isTypedAnew) {
        await compose('');
        await new Promise((resolve) => setTimeout(resolve, 10));
      }
      await keyboard.send('Input.insertText', { text });
    };
    await show(sales());
    await userEvent.click(row('고객', '주소'));
    await press('{End}{Enter}');
    await keyboard.send('Input.insertText', { text: '가입번' });
    await compose('ㅎ');
    await compose('호');
    // Enter arrives while 호 is still being composed and is only completed afterwards. The name
    // must become 가입번호, with the syllable neither lost nor doubled nor carried into the new row,
    // and the one key press must add one row.
    await press('{Enter}');
    await complete('호');
    await expect.poll(() => rows('고객')).toEqual(['#고객번호', '이름', '주소', '가입번호', '']);

    await userEvent.dblClick(box('고객').getByText('고객').first());
    await compose('회');
    await press('{Tab}');
    await complete('회원');
    await expect.poll(() => activeModel().nodes[0].data.entityName).toBe('회원');
    // The keyboard has moved on to the first attribute, and the syllable completed after Tab has
    // not landed there.
    expect(document.activeElement).toHaveProperty('value', '고객번호');
  },
);

test('from row to row the keyboard never leaves its field, in which no letter gets lost', async () => {
  await show(sales());
  await userEvent.click(row('고객', '이름'));
  const left = vi.fn();
  // The listener sits on the one input that is open now. That it hears no blur until the end
  // proves that this same element serves row after row; a new input for each row would take the
  // focus away from it.
  document.activeElement?.addEventListener('blur', left);
  // 회원 and 등급 become rows below 이름. The way back up turns the first into 회원명, Tab leads on to 등급,
  // which becomes 등급코드, and after Shift+Tab the move takes 회원명 above 이름.
  await press(
    '{End}{Enter}회원{Enter}등급{ArrowUp}{End}명{Tab}{End}코드{Shift>}{Tab}{/Shift}{Control>}{ArrowUp}{/Control}',
  );
  expect(rows('고객')).toEqual(['#고객번호', '회원명', '이름', '등급코드', '주소']);
  expect(left).not.toHaveBeenCalled();
});

test.each([
  { opened: '텍스트 스타일 설정', index: 0, backToField: '{Shift>}{Tab}{/Shift}' },
  { opened: '속성 구분', index: 1, backToField: '{Tab}' },
])(
  'what $opened opens beside a row closes when the keyboard goes on to the next',
  async ({ opened, index, backToField }) => {
    await show(sales());
    await userEvent.click(row('고객', '이름'));
    await userEvent.click(box('고객').getByRole('button', { name: opened }).nth(index));
    await expect.element(page.getByRole('dialog')).toBeVisible();
    // The style button comes after the field and the kind button before it, so the way back is
    // Shift+Tab for one and Tab for the other. ArrowDown counts as a step to the next row only
    // from within the field.
    await press(`${backToField}{ArrowDown}`);
    await expect.element(page.getByLabelText('속성명')).toHaveValue('주소');
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  },
);

test('a renamed foreign key keeps its line; a name that is taken asks and changes nothing', async () => {
  await show(sales());
  await userEvent.click(row('주문', '고객번호'));
  await press('{Home}{Shift>}{End}{/Shift}구매자번호{Enter}');
  expect(rows('주문')).toEqual(['#주문번호', '*구매자번호', '']);
  // The line keeps a map from the name in 고객 to the name in 주문. Without the new entry the carried
  // attribute would no longer be found under the key it comes from.
  expect(lineOf(activeModel(), '고객', '주문').data).toMatchObject({
    nameMaps: [{ 고객번호: '구매자번호' }],
    label: '구매자번호',
  });
  // Typed into the empty row that Enter has just added. As 주문 already has a 주문번호, the question
  // comes up and the row stays unnamed in the store until it is answered.
  await press('주문번호{Enter}');
  await expect.element(page.getByRole('dialog')).toBeVisible();
  expect(rows('주문')).toEqual(['#주문번호', '*구매자번호', '']);
});

test('an entity that others rename while its name is open gets what is typed, or keeps their name', async () => {
  const renameElsewhere = (entityName: string) => {
    const model = activeModel();
    const [{ data }, ...others] = model.nodes;
    const nodes = [{ ...model.nodes[0], data: { ...data, entityName } }, ...others] as ModelRecord['nodes'];
    store.dispatch(commonActions.setModelInfo({ ...model, nodes }));
  };
  const name = () => activeModel().nodes[0].data.entityName;
  await show(sales());
  boxOf('고객').focus();
  await press('{Enter}{F2}회');
  renameElsewhere('손님');
  // 회 was typed before the other name arrived and 원 after it. The field must keep its own text
  // meanwhile, or the result would be a mixture with 손님.
  await press('원{Tab}');
  expect(name()).toBe('회원');

  await userEvent.dblClick(box('고객').getByText('회원').first());
  renameElsewhere('구매자');
  // Nothing was typed since the field opened, so its old text 회원 must not be written back over
  // 구매자.
  await press('{Tab}');
  expect(name()).toBe('구매자');
});

test('what is pasted over the first letters of an open name is the name, also after the program has ended', async () => {
  await show(sales());
  boxOf('고객').focus();
  await press('{Enter}{F2}ㅈ{Control>}a{/Control}');
  paste('제조사');
  // The field is still open here, so the name is read from what the autosave would write and not
  // from the model alone.
  expect(modelAutosave.toSave(activeModel()).nodes[0].data.entityName).toBe('제조사');
});

test('a name that is still being typed survives a crash, and asks nothing', async () => {
  await show(buildModel({ 고객: ['#고객번호'], 주문: [] }, [['고객', '주문']]));
  modelAutosave.start();
  await userEvent.click(row('고객', '고객번호'));
  await press('{End}X');
  await modelAutosave.flush();
  const [saved] = (await modelDataDB.loadModels())?.multiModelData ?? [];
  // Renaming a key that 주문 carries normally asks first. The saved copy has the new name all the
  // same and is free of faults, while the model in the store still has the old one.
  expect([rowsOf(saved, '고객'), faultsOf(saved)]).toEqual([['#고객번호X'], []]);
  expect(rows('고객')).toEqual(['#고객번호']);
  modelAutosave.stop();
});

// `steps` tells whether the edit has become a step that can be undone. Names that would need an
// answer go only into the saved data, a taken one with a suffix: 주소 becomes 주소_dup1. A name that
// asks nothing is an ordinary edit, and an emptied key keeps the name it had.
test.each([
  {
    what: 'a name that its keys would have to follow',
    at: '고객번호',
    keys: 'X',
    saved: '#고객번호X',
    steps: 0,
  },
  {
    what: 'a name that is taken',
    at: '이름',
    keys: '{Shift>}{Home}{/Shift}주소',
    saved: '주소_dup1',
    steps: 0,
  },
  { what: 'a name that asks nothing', at: '주문번호', keys: 'X', saved: '#주문번호X', steps: 1 },
  {
    what: 'the empty field of a key',
    at: '고객번호',
    keys: '{Shift>}{Home}{/Shift}{Delete}',
    saved: '#고객번호',
    steps: 1,
  },
])('a page that closes over $what saves $saved', async ({ at, keys, saved, steps }) => {
  await show(sales());
  modelAutosave.start();
  await userEvent.click(row(at === '주문번호' ? '주문' : '고객', at));
  await press(`{End}${keys}`);
  // Who closes a window from the task bar takes the keyboard away first.
  document.activeElement?.dispatchEvent(new FocusEvent('focusout', { bubbles: true }));
  // Losing the focus on the way out must not open a question, because nobody would be there to
  // answer it.
  expect(openQuestion()).toBe(undefined);
  window.dispatchEvent(new Event('beforeunload'));
  await modelAutosave.flush();
  const [model] = (await modelDataDB.loadModels())?.multiModelData ?? [];
  expect([...rowsOf(model, '고객'), ...rowsOf(model, '주문')]).toContain(saved);
  expect(store.getState().base.common.canUndo).toBe(steps > 0);
  modelAutosave.stop();
});

test('what the keys of the list did is undone where they were pressed', async () => {
  await show(sales());
  await userEvent.click(row('고객', '주소'));
  await press('{Shift>}8{/Shift}');
  expect(rows('고객')).toEqual(['#고객번호', '이름', '*주소']);
  await press('{Control>}z{/Control}');
  expect(rows('고객')).toEqual(['#고객번호', '이름', '주소']);
  await expect.element(page.getByLabelText('속성명')).toHaveFocus();

  await press('{End}{Enter}비고{Shift>}8{/Shift}');
  expect(rows('고객')).toEqual(['#고객번호', '이름', '주소', '*비고']);
  // The next undo has to wait until the one before has ended.
  await expect.poll(() => isUndoRedoInProgress.current).toBe(false);
  await press('{Control>}z{/Control}');
  expect(rows('고객')).toEqual(['#고객번호', '이름', '주소', '비고']);
});

test('after undo has taken the open row the keyboard is in the one above; a name typed anew does not replace it', async () => {
  await show(sales());
  await userEvent.click(row('고객', '주소'));
  await press('{Enter}전화{Enter}{Control>}z{/Control}');
  expect(rows('고객')).toEqual(['#고객번호', '이름', '주소', '전화']);
  await press('팩스{Enter}{Control>}zzz{/Control}');
  expect(rows('고객')).toEqual(['#고객번호', '이름', '주소']);
  // The row that undo took had a name, so the name above is not marked and the caret stands at its
  // end: 2 makes 주소2. Were it marked, 2 would be the whole name.
  await press('2{Enter}');
  expect(rows('고객')).toEqual(['#고객번호', '이름', '주소2', '']);
  await press('팩스{Control>}zzz{/Control}3');
  expect(rows('고객')).toEqual(['#고객번호', '이름', '주소2']);
  // The 3 is so far only in the field; the store still has 주소2.
  expect(page.getByLabelText('속성명').element()).toHaveProperty('value', '주소23');
});

test('a program that ends while a question is open leaves no half change', async () => {
  await show(buildModel({ 고객: ['#고객번호'], 주문: [] }, [['고객', '주문']]));
  modelAutosave.start();
  const saved = async () => {
    await modelAutosave.flush();
    const [model] = (await modelDataDB.loadModels())?.multiModelData ?? [];
    return [rowsOf(model, '고객'), rowsOf(model, '주문')];
  };
  await userEvent.click(row('고객', '고객번호'));
  await press('{End}X{Enter}');
  await expect.element(page.getByRole('dialog')).toBeVisible();
  // Once the question is open the edit waits for its answer, so what is saved shows the old name
  // in both entities. A save with X in only one of them would break the line between them.
  expect(await saved()).toEqual([['#고객번호'], ['#고객번호']]);
  await page.getByRole('button', { name: /변경 적용/ }).click();
  // The answer renames the key on both sides and also carries out the rest of what Enter stood
  // for, the new empty row.
  expect(await saved()).toEqual([['#고객번호X', ''], ['#고객번호X']]);
  modelAutosave.stop();
});

test('a question that waits in its model holds back only its own edit, and has the keyboard once it is back', async () => {
  await show(buildModel({ 고객: ['#고객번호'], 주문: [] }, [['고객', '주문']]));
  modelAutosave.start();
  // Kept now, since adding a model puts that one on show and the active model is then another.
  const { key } = activeModel();
  const saved = async () => {
    await modelAutosave.flush();
    const models = (await modelDataDB.loadModels())?.multiModelData ?? [];
    return models.flatMap((model) => [
      model.modelName,
      ...model.attrs.map((_, i) => rowsOf(model, model.attrs[i].entityId)),
    ]);
  };
  await userEvent.click(row('고객', '고객번호'));
  await press('{End}X{Enter}');
  await expect.element(page.getByRole('dialog')).toBeVisible();

  addModel({ ...buildModel({ 상품: ['상품명'] }), key: crypto.randomUUID(), modelName: '새모델' });
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  renameModel(key, '판매');
  await userEvent.click(row('상품', '상품명'));
  await press('{End}X');
  // The rename of the model that is not on show is saved although its question still waits, and so
  // is the X typed in the other model. Only the edit in question is left out.
  expect(await saved()).toEqual(['판매', ['#고객번호'], ['#고객번호'], '새모델', ['상품명X']]);

  showModel(key);
  await expect.element(page.getByRole('dialog')).toBeVisible();
  // Enter goes to whatever has the focus at that moment, and a dialog that is visible need not
  // have it yet.
  await new Promise((resolve) => setTimeout(resolve, 60));
  await press('{Enter}');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(await saved()).toEqual(['판매', ['#고객번호X', ''], ['#고객번호X'], '새모델', ['상품명X']]);
  modelAutosave.stop();
});

test('in the compact view keys and deletion act on the row that is shown', async () => {
  await show(buildModel({ 고객: ['이름', '주소', '#번호', '메모', '#순번'] }));
  store.dispatch(commonActions.setViewMode('compact'));
  await userEvent.click(row('고객', '순번'));
  // Only the two keys are on show. 순번 therefore moves past 번호, its neighbour on the page, and with
  // that past the hidden 메모 too; one place in the full list would have changed nothing that the
  // user sees.
  await press('{Control>}{ArrowUp}{/Control}');
  expect(rows('고객')).toEqual(['이름', '주소', '#순번', '#번호', '메모']);
  await press('{Control>}{Delete}{/Control}');
  expect(rows('고객')).toEqual(['이름', '주소', '#번호', '메모']);
  await press('{End}{Enter}지점{Shift>}3{/Shift}{Enter}비고');
  // 비고 is still in the open field, so its row is empty in the store. The new rows stand right
  // after 번호 and before the hidden 메모.
  expect(rows('고객')).toEqual(['이름', '주소', '#번호', '#지점', '', '메모']);
  await expect.element(page.getByLabelText('속성명')).toHaveValue('비고');
});

test('an attribute that a line carries stays, and says why', async () => {
  // A real alert would halt the page and with it the test.
  const alert = vi.spyOn(window, 'alert').mockImplementation(() => {});
  await show(sales());
  await userEvent.click(row('주문', '고객번호'));
  await press('{Control>}{Delete}{/Control}');
  expect(alert).toHaveBeenCalledOnce();
  expect(rows('주문')).toEqual(['#주문번호', '*고객번호']);
});

test('Ctrl+V lays a copied list over the rows; any other paste goes into the name', async () => {
  await show(sales());
  await userEvent.click(row('고객', '주소'));
  await press('{End}');
  paste('(집)');
  await expect.poll(() => rows('고객')).toEqual(['#고객번호', '이름', '주소(집)']);
  // Commas and line breaks separate the names, spaces within a name do not. The first name
  // replaces that of the open row, the other two become rows of their own below it.
  pasteList('집 주소, 회사 주소\n전화');
  expect(rows('고객')).toEqual(['#고객번호', '이름', '집 주소', '회사 주소', '전화']);
});

test.each([
  {
    platform: 'MacIntel',
    pasted: ['#고객번호', '이름', '집', '회사'],
    undone: ['#고객번호', '이름', '주소'],
  },
  { platform: 'Win32', pasted: ['#고객번호', '이름', '주소(집) 집 회사'] },
])('Cmd pastes lists and undoes on a Mac; the Windows key does not: $platform', async (expected) => {
  vi.spyOn(navigator, 'platform', 'get').mockReturnValue(expected.platform);
  await show(sales());
  await userEvent.click(row('고객', '주소'));
  await press('{End}');
  pasteList('(집)', { metaKey: true });
  await expect.poll(() => rows('고객')).toEqual(['#고객번호', '이름', '주소(집)']);
  // On the Mac this is a list: 집 replaces the name and 회사 gets a row. Elsewhere it is text for the
  // field, where the line break turns into a space, so 주소(집) becomes 주소(집) 집 회사.
  pasteList(' 집\n회사', { metaKey: true });
  await expect.poll(() => rows('고객')).toEqual(expected.pasted);
  // Two undos take back the list and then the (집) before it. With the Windows key nothing happens,
  // which is why that case has no `undone` and is compared with `pasted` again.
  await press('{Meta>}zz{/Meta}');
  expect(rows('고객')).toEqual(expected.undone ?? expected.pasted);
});

// Each result is the logical name, a colon and the physical name. The list starts at 주소, or at 번호
// in the compact view, where 주소 is hidden and skipped: A and B go to 번호 and 순번. C finds no row
// left and makes a new one, which in the physical view gets C as both names.
test.each([
  { mode: 'L', view: 'detailed', expected: ['번호:NO', 'A:', 'B:SEQ', 'C:'] },
  { mode: 'P', view: 'detailed', expected: ['번호:NO', '주소:A', '순번:B', 'C:C'] },
  { mode: 'L', view: 'compact', expected: ['A:NO', '주소:', 'B:SEQ', 'C:'] },
  { mode: 'P', view: 'compact', expected: ['번호:A', '주소:', '순번:B', 'C:C'] },
] as const)(
  'a pasted list changes only the names on show: $mode, $view',
  async ({ mode, view, expected }) => {
    await show(buildModel({ 고객: ['#번호:NO', '주소', '#순번:SEQ'] }));
    await userEvent.click(row('고객', view === 'compact' ? '번호' : '주소'));
    store.dispatch(commonActions.setDiagramMode(mode));
    store.dispatch(commonActions.setViewMode(view));
    // The field of the same row, now with the name that this view shows.
    await expect.poll(() => document.querySelectorAll('.attr-row')).toHaveLength(view === 'compact' ? 2 : 3);
    pasteList('A\nB\nC');
    const names = activeModel().attrs[0].items.map((item) => `${item.text}:${item.physicalName}`);
    expect(names).toEqual(expected);
  },
);

test('copied names are those on show; when nothing could be copied, the user knows', async () => {
  const told = hearMessages();
  const copy = vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValue(new Error('not allowed'));
  await show(buildModel({ 고객: ['#번호:NO', '주소'] }));
  await userEvent.click(row('고객', '주소'));
  store.dispatch(commonActions.setDiagramMode('P'));
  await press('{Control>}ac{/Control}');
  // 주소 has no physical name, so the name shown in its place is copied.
  expect(copy).toHaveBeenCalledWith('NO\n주소');
  await expect.poll(() => told).toEqual(['클립보드에 복사하지 못했습니다.']);
});

test('a name typed back after a wrong paste is the name', async () => {
  await show(sales());
  await userEvent.dblClick(box('고객').getByText('고객').first());
  paste('주문내역');
  expect(activeModel().nodes[0].data.entityName).toBe('주문내역');
  // The field closes with the name it opened with. Comparing only those two would find no change
  // and leave the pasted 주문내역 in the model, where it was stored at once.
  await press('{Control>}a{/Control}고객{Tab}');
  expect(activeModel().nodes[0].data.entityName).toBe('고객');
});

test('with all attributes marked, Delete and arrows leave the entity itself alone', async () => {
  await show(sales());
  await userEvent.click(row('고객', '주소'));
  await press('{Control>}a{/Control}{Delete}{ArrowRight}');
  // A check for something that is absent passes immediately, so a dialog or a move that comes late
  // is given time to appear first.
  await new Promise((resolve) => setTimeout(resolve, 250));
  expect(document.querySelector('[role="dialog"]')).toBeNull();
  expect(activeModel().nodes[0].position).toEqual({ x: 0, y: 0 });
});

test('in the physical view two columns of one name are told apart, and an open field has the stored name', async () => {
  await show(buildModel({ 항로: ['#출발:ARPT_CD', '#도착:ARPT_CD'] }));
  store.dispatch(commonActions.setDiagramMode('P'));
  await expect.element(row('항로', 'ARPT_CD')).toBeVisible();
  // The suffix _2 exists only on the page to tell the two apart. The open field has to show the
  // stored name, or leaving it would make the suffix part of the name.
  await userEvent.click(row('항로', 'ARPT_CD_2'));
  await expect.element(page.getByRole('textbox')).toHaveValue('ARPT_CD');
});

test('in the physical view a suggestion is stored only once it was changed', async () => {
  await show(sales());
  store.dispatch(commonActions.setDiagramMode('P'));
  await userEvent.click(row('고객', '이름'));
  await press('{ArrowDown}');
  const nameOf = (i: number) => activeModel().attrs[0].items[i].physicalName;
  expect([nameOf(1), nameOf(2)]).toEqual(['', '']);
  // The suggestion 주소 stands in the field as text, so what is typed goes on from it and the whole
  // of 주소_NM is stored. 이름 was only visited and stays without a physical name.
  await press('{End}_NM{ArrowUp}');
  expect([nameOf(1), nameOf(2)]).toEqual(['', '주소_NM']);
  // No word of the entity's name is in the dictionary: the suggestion is only "XX".
  const { modelInfo } = store.getState().base.common;
  store.dispatch(
    commonActions.setModelInfo({ ...modelInfo, modelConfig: { tableName: 'tableName_option2' } }),
  );
  await userEvent.dblClick(box('고객').getByText('XX', { exact: true }));
  await expect.element(page.getByLabelText('엔터티명')).toHaveValue('XX');
  await userEvent.click(row('고객', '이름'));
  expect(activeModel().nodes[0].data.physicalName).toBe('');
});

test('a row that is reached with the keyboard comes into view', async () => {
  const names = Array.from({ length: 60 }, (_, i) => `속성${i + 1}`);
  await show(buildModel({ 고객: names }));
  await userEvent.click(row('고객', '속성1'));
  // Repeats the key 59 times, from the first row to the sixtieth, which lies far below the visible
  // part.
  await press('{ArrowDown>59}');
  await expect.element(page.getByLabelText('속성명')).toHaveValue('속성60');
  await expect.element(page.getByLabelText('속성명')).toBeInViewport({ ratio: 1 });
});

test('each visit to a memo, each resize and each colour is a step of its own', async () => {
  const memo = createNewMemoNode({ position: { x: 400, y: 300 }, width: 300, height: 200 });
  await show({ ...sales(), nodes: [memo] });
  const data = () => activeModel().nodes[0].data;
  const text = page.getByRole('textbox', { name: '메모' });
  for (const word of ['가', '나']) {
    await userEvent.click(text);
    await press(word);
    (document.activeElement as HTMLElement).blur();
  }
  const corner = document.querySelector('.memo-corner') as Element;
  // The corner has moved after the first turn, so its place is measured anew. Dragging by 50 takes
  // the width from 300 to 350 and then to 400.
  for (let i = 0; i < 2; i++) {
    const { left, top } = corner.getBoundingClientRect();
    const at = (way: number) => ({ clientX: left + way, clientY: top, bubbles: true });
    corner.dispatchEvent(new MouseEvent('mousedown', at(0)));
    window.dispatchEvent(new MouseEvent('mousemove', at(50)));
    window.dispatchEvent(new MouseEvent('mouseup', at(50)));
    await expect.poll(() => data().width).toBe(350 + i * 50);
  }
  await userEvent.hover(text);
  await userEvent.click(page.getByTitle('스타일 설정'));
  await userEvent.click(page.getByRole('button', { name: '상세 설정' }));
  for (const colour of ['#ffffff', '#e8f5e9']) await userEvent.click(page.getByTitle(colour).first());

  const states: unknown[] = [];
  // Each state is noted before it is undone, so the list runs from the newest to the oldest and
  // leaves out the untouched memo. Two texts, two widths and two colours make the six entries.
  while (store.getState().base.common.canUndo) {
    states.push([data().content, data().width, data().backgroundColor]);
    undo();
    await expect.poll(() => isUndoRedoInProgress.current).toBe(false);
  }
  expect(states).toEqual([
    ['가나', 400, '#e8f5e9'],
    ['가나', 400, '#ffffff'],
    ['가나', 400, '#ffffd8'],
    ['가나', 350, '#ffffd8'],
    ['가나', 300, '#ffffd8'],
    ['가', 300, '#ffffd8'],
  ]);
});

test('a memo is written in pauses without moving the caret', async () => {
  const memo = createNewMemoNode({ position: { x: 400, y: 300 }, content: '주문은 한 번' });
  await show({ ...sales(), key: 'memo', nodes: [memo] });
  const text = page.getByRole('textbox', { name: '메모' });
  await userEvent.click(text);
  await press('{Home}{ArrowRight>3}하루에 ');
  // Three steps from the start the caret is before the space, so the typed space and the old one
  // stand side by side. Once the pause has stored this text, 꼭 must land between them; a caret
  // thrown to the end would put it after 번.
  await expect.poll(() => activeModel().nodes[0].data.content).toBe('주문은하루에  한 번');
  await press('꼭');
  await expect.element(text).toHaveValue('주문은하루에 꼭 한 번');
});

test.each(['고객', '메모'])(
  'what is being typed as %s stays in its model when a copy comes on show',
  async (what) => {
    const memo = createNewMemoNode({ position: { x: 400, y: 300 }, content: '메모' });
    const model = { ...sales(), nodes: [...sales().nodes, memo] };
    const copy = { ...model, key: 'copy' };
    await show(model);
    const { key } = activeModel();
    await userEvent.dblClick(
      what === '고객' ? box('고객').getByText('고객').last() : page.getByLabelText('메모'),
    );
    await press('새 글');
    EventBus.emit('FLOW-SAVE', { isLeaving: true });
    store.dispatch(commonActions.setModelInfo(copy));
    // Long enough for a delayed write to run after the switch. The copy has nodes with the same
    // ids, so such a write would find its target there and change the wrong model.
    await new Promise((resolve) => setTimeout(resolve, 1200));
    expect(activeModel().nodes).toEqual(copy.nodes);
    expect(JSON.stringify(store.getState().base.common.multiModelData[key])).toContain('새 글');
  },
);

test('an entity stays within reach inside a frame drawn around it', async () => {
  const model = sales();
  const frame = { position: { x: -50, y: -50 }, width: 400, height: 400, backgroundColor: 'transparent' };
  await show({ ...model, nodes: [...model.nodes, createNewMemoNode(frame)] });
  // The frame covers the whole entity and is selected by this click on a free part of it. The row
  // must still receive the next click and not the frame.
  await userEvent.click(page.getByRole('textbox', { name: '메모' }), { position: { x: 200, y: 350 } });
  await userEvent.click(row('고객', '주소'));
  await expect.element(page.getByLabelText('속성명')).toHaveValue('주소');
});

test('a memo that is still being typed is whole in whatever is saved', async () => {
  const memo = createNewMemoNode({ position: { x: 400, y: 300 } });
  await show({ ...sales(), key: 'memo', nodes: [memo] });
  await userEvent.click(page.getByPlaceholder('메모를 입력하세요...'));
  await press('주문은 하루에 한 번');
  EventBus.emit('FLOW-SAVE');
  // Read without waiting: the text has to be in the model when the event returns, since whoever
  // sends it saves right afterwards.
  expect(activeModel().nodes[0].data.content).toBe('주문은 하루에 한 번');
});

test('pinned figures of a column stay until they are closed; a style leaves keys alone', async () => {
  const model = sales();
  const [customers, orders] = model.attrs;
  // 100 null and 20 blank values make the 120건 looked for below, and 120 of 2000 is the ratio
  // 0.06.
  const qualityResult = {
    columnType: 'string',
    totalCount: 2000,
    nullCount: 100,
    blankCount: 20,
    zeroCount: 0,
    emptyRatio: 0.06,
  };
  const items = customers.items.with(1, { ...customers.items[1], physicalName: 'NM', qualityResult });
  // With room for the figures beside the entity.
  const viewport = { x: 400, y: 50, zoom: 1 };
  await show({ ...model, viewport, attrs: [{ ...customers, items }, orders] });
  const square = page.elementLocator(
    document.querySelector('.attr-row .quality-square:not(.is-empty)') as Element,
  );
  const figures = page.getByText('데이터 품질조사 결과');
  await userEvent.hover(square);
  await expect.element(figures).toBeVisible();
  await userEvent.dblClick(square);
  const placeOf = () => figures.element().getBoundingClientRect().y;
  const beside = placeOf();
  const at = { clientX: 300, clientY: 300, bubbles: true };
  figures.element().dispatchEvent(new MouseEvent('mousedown', at));
  window.dispatchEvent(new MouseEvent('mousemove', { ...at, clientY: 500 }));
  window.dispatchEvent(new MouseEvent('mouseup', at));
  // Dragged from 300 to 500, the pinned figures must stand 200 lower. The next double click on the
  // square brings them back beside the entity.
  await expect.poll(placeOf).toBe(beside + 200);
  await userEvent.dblClick(square);
  expect(placeOf()).toBe(beside);
  await userEvent.click(row('고객', '주소'));
  await expect.element(page.getByText('120건')).toBeVisible();
  await userEvent.click(page.getByRole('button', { name: '닫기' }).first());
  await expect.element(figures).not.toBeInTheDocument();

  await userEvent.click(page.getByLabelText('속성명'));
  // The first Ctrl+B makes 주소 bold. Two rows up is the key 고객번호, where the same keys must leave no
  // style.
  await press('{Control>}b{/Control}{ArrowUp}{ArrowUp}{Control>}b{/Control}');
  expect(activeModel().attrs[0].items.map((item) => item.style)).toEqual([
    undefined,
    undefined,
    { bold: true },
  ]);
});

test('a model opens without asking anybody for its pictures', async () => {
  const position = { x: 100, y: 100 };
  // Names under this top-level domain are reserved and never resolve, so the test reaches no real
  // host.
  const address = 'https://author.invalid/seen.png';
  const nodes = [
    createNewImageNode({ position, url: address }),
    createNewMemoNode({ position: { x: 500, y: 100 }, backgroundColor: `url(${address})` }),
  ];
  await show({ ...sales(), key: 'pictures', nodes });
  await expect.element(page.getByText('No Image')).toBeVisible();
  // The address must be missing both as the source of the image and as the background of the memo,
  // because a browser fetches either as soon as it is drawn. The model itself keeps it.
  expect(document.querySelector('.react-flow')?.innerHTML).not.toContain(address);
  expect(activeModel().nodes[0].data.url).toBe(address);
});
