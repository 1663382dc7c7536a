/*
 * Runs the diagram in a real browser, with real layout, focus and keys, and checks the outcome in
 * the store or on the page. Each test opens a model with `showDiagram`, acts on it by mouse, keys,
 * bus events or store actions, and reads the result mostly through `activeModel`. Store and
 * history outlive a single test, so the state they are left in matters to the next one. Drawing
 * and some writes come later than the act that causes them: such checks poll, while a plain
 * `expect` demands that the change is already there.
 */
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { EventBus } from '@/core/bus/EventBus';
import { historyManager } from '@/core/history/historyManager';
import { isUndoRedoInProgress, undo } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { copyNode } from '@/diagram/selection/clipboard';
import { confirmNodeDelete } from '@/diagram/selection/deletion';
import { canvasState } from '@/diagram/view/canvasState';
import { updateAttribute } from '@/editing/attributes';
import { createNewImageNode, createNewMemoNode } from '@/model/records/nodes';
import { Dialog, FloatingBox, FloatingPanel, isPageCovered } from '@/ui/kit';
import { buildModel } from '../../test/buildModel';
import { hearMessages } from '../../test/hearMessages';
import { renderInStore } from '../../test/renderInStore';
import { boxOf, findBox, showDiagram } from '../../test/showDiagram';

const common = () => store.getState().base.common;

/**
 * Four entities and two lines, with the names serving as ids. Tests also rely on the order: 고객 is
 * node 0 and 상품 is node 2. The entity '[임시] 주문' is the one that mode 'P' hides.
 */
const sales = () =>
  buildModel(
    { 고객: ['#고객번호'], 주문: ['#주문번호'], 상품: ['#상품번호'], '[임시] 주문': [] },
    [
      ['고객', '주문'],
      ['상품', '주문', 'NR'],
    ],
    { key: 'sales', modelName: '판매' },
  );

const lines = () => document.querySelectorAll('.relationship-line').length;

/**
 * Takes the box 60 pixels from its left and 12 from its top edge. The pointer stops half way, so a
 * drag by 100 and 40 passes 50 and 20 first. All events are sent without a pause, so the caller
 * sees the store before any delayed write.
 */
async function drag(id: string, dx: number, dy: number, held: MouseEventInit = {}) {
  const box = boxOf(id);
  const header = box.getBoundingClientRect();
  const [x, y] = [header.left + 60, header.top + 12];
  const at = (dx: number, dy: number) => ({
    ...held,
    clientX: x + dx,
    clientY: y + dy,
    bubbles: true,
    view: window,
  });
  // Only the press goes to the box. Moves and release go to the window, as the pointer may have
  // left the box by then.
  box.dispatchEvent(new MouseEvent('mousedown', at(0, 0)));
  window.dispatchEvent(new MouseEvent('mousemove', at(dx / 2, dy / 2)));
  window.dispatchEvent(new MouseEvent('mousemove', at(dx, dy)));
  window.dispatchEvent(new MouseEvent('mouseup', at(dx, dy)));
}

/**
 * Reads the store and not the page, so it tells when a drag has been written.
 */
const positionOf = (id: string) => activeModel().nodes.find((node) => node.id === id)?.position;

beforeEach(async () => {
  // For a moment after an undo no step is recorded: the next test's first edit has to be one.
  await expect.poll(() => isUndoRedoInProgress.current).toBe(false);
  // A test that ended in mode 'P' would otherwise hide an entity from the next one.
  store.dispatch(commonActions.setDiagramMode('L'));
});

test('every line in view is drawn, in another model too, and none for hidden entities', async () => {
  const model = sales();
  await showDiagram(model);
  await expect.poll(lines).toBe(2);
  store.dispatch(commonActions.setDiagramMode('P'));
  await expect.poll(() => findBox('[임시] 주문')).toBeNull();
  const other = buildModel({ 부서: ['#부서번호'], 사원: [] }, [['부서', '사원']], { key: 'staff' });
  store.dispatch(commonActions.setModelInfo(other));
  // Both values are read in one poll, so the box of the new model and its single line must be
  // there at the same time.
  await expect.poll(() => [findBox('부서') !== null, lines()]).toEqual([true, 1]);
  EventBus.emit('FLOW-SAVE');
  // All four are still there, the hidden one included: the flush must neither drop what mode 'P'
  // left out nor put the boxes of `staff` under this key.
  expect(common().multiModelData.sales.nodes).toHaveLength(4);
  expect(common().multiModelData.staff.nodes).toHaveLength(2);
});

test('lines end at their boxes in the same model opened once more, too', async () => {
  const model = buildModel({ 고객: ['#마지막으로 주문한 고객의 회원 관리 번호 (WWW)'], 주문: [] }, [
    ['고객', '주문'],
  ]);
  const nodes = model.nodes.map((node) => ({ ...node, data: { ...node.data, sizeMode: 'fit' } }));
  /** How far the line begins from the right side of its parent: its mark stands between them. */
  const gap = () => {
    const path = document.querySelector<SVGPathElement>('.react-flow__edge path[id]');
    // A path counts in the coordinates of its drawing. The screen matrix turns its first point
    // into window pixels, the same measure as the rectangle of the box.
    const start = path?.getPointAtLength(0).matrixTransform(path.getScreenCTM() ?? undefined);
    return start && Math.round(start.x - boxOf('고객').getBoundingClientRect().right);
  };
  await showDiagram({ ...model, nodes: nodes as typeof model.nodes });
  await expect.poll(gap).toBe(18);
  // The same boxes with the same ids under another key: whatever was measured for the first
  // opening must not spoil the second.
  store.dispatch(commonActions.setModelInfo({ ...activeModel(), key: 'again' }));
  // The new boxes are on the page one frame later.
  await new Promise(requestAnimationFrame);
  // Without the frame awaited above, the old boxes could satisfy this poll, since they gave 18 as
  // well.
  await expect.poll(gap).toBe(18);
});

test('a drag is one write and one step; two quick ones are written together', async () => {
  await showDiagram(sales());
  const start = positionOf('고객');
  await drag('고객', 100, 40);
  // Nothing is written yet right after the release. This delay is what lets the second drag join
  // the first in one write.
  expect(positionOf('고객')).toEqual(start);
  await drag('상품', 0, 60);
  await expect.poll(() => positionOf('고객')).toEqual({ x: 100, y: 40 });
  expect(positionOf('상품')?.y).toBe(60);
  undo();
  expect(positionOf('고객')).toEqual(start);
  // One undo has emptied the history, so the two drags made a single step.
  expect(common().canUndo).toBe(false);
});

test('a drag with Ctrl leaves a copy behind, and one undo takes back both', async () => {
  await showDiagram(sales());
  const start = positionOf('고객');
  await drag('고객', 100, 40, { ctrlKey: true });
  // Read without a poll: a drag with Ctrl has to be in the store as soon as it ends. The box that
  // moved keeps its id, and the copy at the old place is appended as the last node.
  expect(positionOf('고객')).toEqual({ x: 100, y: 40 });
  const copy = activeModel().nodes.at(-1);
  expect([copy?.position, copy?.data.entityName]).toEqual([start, '고객']);
  undo();
  expect([positionOf('고객'), activeModel().nodes.length]).toEqual([start, 4]);
  expect(common().canUndo).toBe(false);
});

test('what was undone while boxes are dragged with Ctrl takes no earlier edit along', async () => {
  await showDiagram(sales());
  // This is the earlier edit that has to survive: it makes a step of its own before the drag
  // begins.
  EventBus.emit('ENTITY-UPDATE', { id: '상품', entityName: '물건' });
  // Measured once, before anything moves, so that each `way` counts from the same starting point.
  const box = boxOf('고객').getBoundingClientRect();
  const send = (type: string, way: number) =>
    (type === 'mousedown' ? boxOf('고객') : window).dispatchEvent(
      new MouseEvent(type, {
        clientX: box.left + 60 + way,
        clientY: box.top + 12,
        ctrlKey: true,
        bubbles: true,
        view: window,
      }),
    );
  send('mousedown', 0);
  send('mousemove', 100);
  // More than four nodes means that the copy of the running drag is in the model. Undo is repeated
  // until it is gone, and each round waits until the last undo is over.
  while (activeModel().nodes.length > 4) {
    EventBus.emit('UNDO-EVENT');
    await expect.poll(() => isUndoRedoInProgress.current).toBe(false);
  }
  // The drag goes on after the undo, with the button still held, and has to record its end as a
  // new step.
  send('mousemove', 200);
  send('mouseup', 200);
  await expect.poll(() => positionOf('고객')?.x).not.toBe(0);
  EventBus.emit('UNDO-EVENT');
  // The last undo takes back the move alone. With x at 0 and the name still 물건, the renaming was
  // not swept along.
  expect([positionOf('고객')?.x, activeModel().nodes[2].data.entityName]).toEqual([0, '물건']);
});

test('what another view hides is selected no longer, and not deleted', async () => {
  await showDiagram(sales());
  await userEvent.keyboard('{Control>}a{/Control}');
  store.dispatch(commonActions.setDiagramMode('P'));
  await expect.poll(() => findBox('[임시] 주문')).toBeNull();
  await userEvent.keyboard('{Delete}');
  // All four were selected, but only three are asked about: the entity hidden by mode 'P' has left
  // the selection.
  await expect.element(page.getByText('선택한 3개의 엔터티를 삭제하시겠습니까?')).toBeVisible();
  await userEvent.keyboard('{Escape}');
});

test('the question before a deletion counts everything that goes', async () => {
  const at = (x: number) => ({ position: { x, y: 0 } });
  // The address of the pictures is empty, as only their number matters to the question.
  const pictures = [300, 600].map((x) => createNewImageNode({ ...at(x), url: '' }));
  await showDiagram({ ...sales(), nodes: [createNewMemoNode(at(0)), ...pictures] });
  await userEvent.keyboard('{Control>}a{/Control}{Delete}');
  await expect.element(page.getByText('선택한 메모 1개와 이미지 2개를 삭제하시겠습니까?')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  // The button of a picture asks twice; with the second question given up, the picture stays.
  await userEvent.click(page.getByTitle('삭제', { exact: true }).first());
  // The first question is accepted here, and the dialog expected next is the second one.
  await page.getByRole('dialog').getByRole('button', { name: '삭제' }).click();
  await expect.element(page.getByRole('dialog')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  expect(activeModel().nodes).toHaveLength(3);
});

test('the question about a long memo names its first words', async () => {
  const content = `주문은 하루에\n한 번 모아서 보낸다. ${'아주 긴 설명 '.repeat(300)}`;
  await showDiagram({ ...sales(), nodes: [createNewMemoNode({ position: { x: 0, y: 0 }, content })] });
  confirmNodeDelete(activeModel().nodes[0].id);
  // The line break has become a space, and of about 2400 characters 39 remain before the ellipsis.
  const words = '주문은 하루에 한 번 모아서 보낸다. 아주 긴 설명 아주 긴 설명 아주…';
  // The closing quote directly after the ellipsis makes sure that nothing more of the memo
  // follows.
  await expect.poll(() => page.getByRole('dialog').element().textContent).toContain(`"${words}"를 삭제하`);
  await userEvent.keyboard('{Escape}');
});

test('keys mean what stands on them, whatever language is typed', async () => {
  await showDiagram(sales());
  // `code` names the place of the key and `key` the Korean letter typed there. A handler that
  // looked for 'a' or 'z' in `key` would miss both presses.
  const press = (code: string, key: string) =>
    document.body.dispatchEvent(new KeyboardEvent('keydown', { code, key, ctrlKey: true, bubbles: true }));
  press('KeyA', 'ㅁ');
  // Copying and pasting are events of the browser, so these keys have to be pressed for real.
  await userEvent.keyboard('{Control>}cv{/Control}');
  // Four boxes and four copies: this also proves that the press on KeyA has selected everything.
  expect(activeModel().nodes).toHaveLength(8);
  press('KeyZ', 'ㅋ');
  expect(activeModel().nodes).toHaveLength(4);
});

test('one of several selected boxes can be picked with a click', async () => {
  await showDiagram(sales());
  await userEvent.keyboard('{Control>}a{/Control}');
  // A plain click inside a selection of many must narrow it to the box clicked, or the question
  // below would count four.
  await userEvent.click(page.getByText('고객', { exact: true }).first());
  await userEvent.keyboard('{Delete}');
  await expect.element(page.getByText('선택한 엔터티 "고객"을 삭제하시겠습니까?')).toBeVisible();
  await userEvent.keyboard('{Escape}');
});

test('a box can be taken anywhere inside its border, and lines begin only around it', async () => {
  await showDiagram(sales());
  await userEvent.hover(page.getByText('고객', { exact: true }).first());
  // The handles appear only once the pointer is over the box, so they have to be awaited before
  // their place is probed.
  await expect.poll(() => findBox('고객')?.querySelector('.entity-handle')).not.toBeNull();
  const inside = findBox('고객')?.querySelector('.entity-header')?.getBoundingClientRect();
  if (!inside) throw new Error('The box has no header');
  const isHandle = (x: number, y: number) => document.elementFromPoint(x, y)?.matches('.entity-handle');
  // Probes the topmost element every 4 pixels, one pixel below the upper edge. A handle reaching
  // into the box would start a line where the user wants to drag.
  for (let x = inside.left + 1; x < inside.right; x += 4) expect(isHandle(x, inside.top + 1)).toBe(false);
  // Eight pixels above the middle of the header a line can begin. Without this check, a box with
  // no reachable handles would pass as well.
  expect(isHandle(inside.left + inside.width / 2, inside.top - 8)).toBe(true);
});

test('changes made elsewhere show at once and survive the next flush', async () => {
  await showDiagram(sales());
  EventBus.emit('ENTITY-UPDATE', { id: '고객', entityName: '회원' });
  await expect.element(page.getByText('회원')).toBeVisible();
  // Makes the diagram write its state back to the store. If it still held the old name, this would
  // overwrite the change that came over the bus.
  EventBus.emit('FLOW-SAVE');
  expect(common().multiModelData.sales.nodes[0].data.entityName).toBe('회원');
  expect(common().multiModelData.sales.viewport).toMatchObject({ zoom: 1 });
});

test('Delete on a box asks; its lines and its child stay whole until the answer', async () => {
  await showDiagram(sales());
  await userEvent.click(page.getByText('고객', { exact: true }).first());
  await userEvent.keyboard('{Delete}');
  await expect.element(page.getByText('선택한 엔터티 "고객"을 삭제하시겠습니까?')).toBeVisible();
  // The question is still open: neither the box nor its lines may be gone yet.
  expect([activeModel().nodes.length, activeModel().edges.length]).toEqual([4, 2]);
  await userEvent.click(page.getByRole('button', { name: '삭제' }));
  expect([activeModel().nodes.length, activeModel().edges.length]).toEqual([3, 1]);
  const left = activeModel().attrs.find((group) => group.entityId === '주문')?.items[0];
  // The attribute that the child had received over the line stays with its text. Only its tie to
  // the deleted line is cleared.
  expect(left).toMatchObject({ text: '고객번호', edgeId: '' });
});

test('Delete on boxes and lines is one step, and none when its question is cancelled', async () => {
  const names = { 고객: [], 부서: [], 직원: [], 문서: [] };
  // Both lines start at 부서 and none touches 고객, so the lines go because they are selected and not
  // because a box takes them along.
  await showDiagram(
    buildModel(
      names,
      ['직원', '문서'].map((name) => ['부서', name] as const),
      { key: 'mixed' },
    ),
  );
  // Boxes, lines and recorded steps, in this order.
  const left = () => [
    activeModel().nodes.length,
    activeModel().edges.length,
    historyManager.getSize('mixed').past,
  ];
  const remove = async (boxes: string[]) => {
    // Sets the selection directly: the given boxes and every line of the model.
    canvasState.set({
      selectedNodes: new Set(boxes),
      selectedEdges: new Set(activeModel().edges.map(({ id }) => id)),
    });
    await userEvent.keyboard('{Delete}');
  };
  await remove(['고객']);
  await userEvent.keyboard('{Escape}');
  // Cancelling spares the lines too, although lines alone are deleted without a question.
  expect(left()).toEqual([4, 2, 0]);
  await remove(['고객']);
  await userEvent.keyboard('{Enter}');
  expect(left()).toEqual([3, 0, 1]);
  undo();
  // While the undo is under way no step is recorded, and the count below would stay at 0.
  await expect.poll(() => isUndoRedoInProgress.current).toBe(false);
  await remove([]);
  // The undo had brought the count of steps back to 0, and deleting both lines without a question
  // adds one.
  expect(left()).toEqual([4, 0, 1]);
});

/**
 * Pastes a real PNG of 1600 by 1200 and returns the event, so that a caller can see whether the
 * page took it over. The picture reaches the model later, which is why callers poll.
 */
async function pastePicture(): Promise<ClipboardEvent> {
  const canvas = new OffscreenCanvas(1600, 1200);
  canvas.getContext('2d')?.fillRect(0, 0, 9, 9);
  const clipboardData = new DataTransfer();
  clipboardData.items.add(new File([await canvas.convertToBlob()], 'p.png', { type: 'image/png' }));
  // `defaultPrevented` can become true only on a cancelable event.
  const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
  document.body.dispatchEvent(event);
  return event;
}

test('a pasted picture is shown small enough to work beside, and can be undone', async () => {
  await showDiagram(sales());
  expect((await pastePicture()).defaultPrevented).toBe(true);
  await expect.poll(() => activeModel().nodes).toHaveLength(5);
  // Both sides are halved, from 1600 by 1200 to 800 by 600, so the proportions stay.
  expect(activeModel().nodes[4].data).toMatchObject({ width: 800, height: 600 });
  undo();
  expect(activeModel().nodes).toHaveLength(4);
});

test('what was copied last is pasted: a later picture, or the boxes where nobody can tell', async () => {
  await showDiagram(sales());
  // Leaves out the four entities of the model: the list holds only what was pasted, oldest first.
  const types = () =>
    activeModel()
      .nodes.map((node) => node.type)
      .slice(4);
  await userEvent.click(page.getByText('고객', { exact: true }).first());
  await userEvent.keyboard('{Control>}c{/Control}');
  await pastePicture();
  await expect.poll(types).toEqual(['imageNode']);
  // The real clipboard still holds the copied box, as `pastePicture` only sends an event and does
  // not touch it.
  await userEvent.keyboard('{Control>}v{/Control}');
  expect(types()).toEqual(['imageNode', 'entityNode']);

  // With writing refused, the copy leaves no trace on the clipboard. Nobody can tell then whether
  // box or picture is newer, and the boxes win.
  const write = vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValue(new Error('not allowed'));
  copyNode();
  await pastePicture();
  await expect.poll(types).toEqual(['imageNode', 'entityNode', 'entityNode']);
  // Now the write succeeds, so a picture found in the paste must have been copied after the boxes.
  write.mockResolvedValue();
  copyNode();
  await pastePicture();
  await expect.poll(types).toEqual(['imageNode', 'entityNode', 'entityNode', 'imageNode']);
  // The spy sits on the browser's own clipboard object and would otherwise stay in place for later
  // tests.
  write.mockRestore();
});

test('the middle button pastes no boxes, and is left to text fields', async () => {
  await showDiagram(sales());
  await userEvent.click(page.getByText('고객', { exact: true }).first());
  await userEvent.keyboard('{Control>}c{/Control}');
  await renderInStore(
    <div style={{ position: 'fixed', top: 0, zIndex: 1 }}>
      <input aria-label="검색" />
      <input aria-label="필수" type="checkbox" disabled />
    </div>,
  );
  await userEvent.click(document.querySelector('.diagram-map')!, { button: 'middle' });
  // `force` skips the wait for an enabled element, which would never end at a disabled checkbox.
  await page.getByLabelText('필수').click({ button: 'middle', force: true });
  expect(activeModel().nodes).toHaveLength(4);
  // The counterpart to the check above: the clipboard did hold a box, so the middle button was not
  // harmless merely for want of content.
  await userEvent.keyboard('{Control>}v{/Control}');
  expect(activeModel().nodes).toHaveLength(5);
  const release = new MouseEvent('mouseup', { button: 1, bubbles: true, cancelable: true });
  // `dispatchEvent` returns false when a listener has prevented the default. True means that the
  // text field keeps its own use of the middle button.
  expect(page.getByLabelText('검색').element().dispatchEvent(release)).toBe(true);
});

test('boxes copied last change no name that is open when they are pasted', async () => {
  await showDiagram(sales());
  await userEvent.click(page.getByText('고객', { exact: true }).first());
  await userEvent.keyboard('{Control>}c{/Control}');
  await userEvent.click(page.getByText('고객번호', { exact: true }).first());
  await expect.element(page.getByLabelText('속성명')).toHaveFocus();
  await userEvent.keyboard('{Control>}v{/Control}');
  // The field has the focus, so neither a box nor the text that stands for it on the clipboard may
  // end up in the name.
  await expect.element(page.getByLabelText('속성명')).toHaveValue('고객번호');
});

test('a picture goes into the model it was pasted into or nowhere, and the user is told', async () => {
  await showDiagram(sales());
  const said = hearMessages();
  const paste = (content: string) => {
    const clipboardData = new DataTransfer();
    clipboardData.items.add(new File([content], 'p.svg', { type: 'image/svg+xml' }));
    document.body.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true }));
  };
  // The type claims an SVG but the content is none, so reading fails and the user has to hear of
  // it.
  paste('no picture');
  await expect.poll(() => said).toEqual(['이미지를 읽을 수 없어 붙여넣지 못했습니다.']);
  paste('<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9" />');
  // The other model is opened directly after the paste, while the picture is still being read.
  store.dispatch(commonActions.setModelInfo(buildModel({ 부서: [] }, [], { key: 'staff' })));
  await expect.poll(() => said.at(-1)).toMatch(/다른 모델이 열려 붙여넣지 않았습니다/);
  // Only the entity of `staff` is there: the late picture was not added to the model that happened
  // to be open.
  expect(activeModel().nodes).toHaveLength(1);
});

test('keys copy, paste and undo boxes, but never while a text is typed or a question stands', async () => {
  await showDiagram(sales());
  await userEvent.click(page.getByText('고객', { exact: true }).first());
  await userEvent.keyboard('{Control>}cvv{/Control}');
  const groups = () => activeModel().attrs.length;
  // Two pastes make six of four. The groups of attributes are counted as well, because each copy
  // needs one of its own and undo has to remove it again.
  expect([activeModel().nodes.length, groups()]).toEqual([6, 6]);
  await userEvent.keyboard('{Control>}zz{/Control}');
  expect([activeModel().nodes.length, groups()]).toEqual([4, 4]);

  // A plain field outside the diagram: keys typed there must neither select, delete nor move
  // boxes.
  const field = document.createElement('input');
  document.body.append(field);
  field.focus();
  const before = activeModel();
  await userEvent.keyboard('{Control>}a{/Control}{Delete}{ArrowRight}');
  field.remove();
  // With the field gone, the same keys reach the diagram and open the question.
  await userEvent.keyboard('{Control>}a{/Control}{Delete}');
  await expect.element(page.getByRole('button', { name: '취소' })).toBeVisible();
  // Behind an open question an arrow key must not move the selected boxes.
  await userEvent.keyboard('{ArrowRight}');
  // Nobody has the focus, as after a press on the dialog's text; the keys are still the question's.
  (document.activeElement as HTMLElement).blur();
  await userEvent.keyboard('{Control>}z{/Control}{Delete}{Escape}');
  // Gives a delayed write time to arrive, so that a move made by mistake would still be noticed.
  await new Promise((resolve) => setTimeout(resolve, 250));
  // Compares the list itself and not its content: even a change that was made and taken back would
  // leave another list.
  expect(activeModel().nodes).toBe(before.nodes);
});

/**
 * Does nothing when pressed. A click on it only brings the focus into the window under test.
 */
const apply = <button type="button">적용</button>;

test.each([
  {
    what: 'window that writes into models',
    beside: (
      <FloatingPanel isOpen data-writes-models>
        {apply}
      </FloatingPanel>
    ),
  },
  {
    what: 'box of settings',
    beside: (
      <FloatingBox at={{ x: 0, y: 0 }} label="설정">
        {apply}
      </FloatingBox>
    ),
  },
])('in a $what beside the diagram keys undo and redo, and do nothing else to boxes', async ({ beside }) => {
  await showDiagram(sales());
  // Records the one step that the keys below take back and restore.
  updateAttribute('고객', '고객.고객번호', { description: '새 설명' });
  await renderInStore(beside);
  await page.getByRole('button', { name: '적용' }).click();
  const description = () => activeModel().attrs[0].items[0].description;
  // The first two keys would select and delete all boxes if they got through to the diagram. Only
  // the undo may have an effect.
  await userEvent.keyboard('{Control>}a{/Control}{Delete}{Control>}z{/Control}');
  await expect.poll(description).not.toBe('새 설명');
  // The redo is pressed only after the undo has fully ended.
  await expect.poll(() => isUndoRedoInProgress.current).toBe(false);
  await userEvent.keyboard('{Control>}y{/Control}');
  await expect.poll(description).toBe('새 설명');
  expect(activeModel().nodes).toHaveLength(4);
  await expect.element(page.getByRole('button', { name: '취소' })).not.toBeInTheDocument();
});

/** A window that asks before it deletes: both buttons vanish when they are pressed. */
function Dictionary() {
  // Runs from 'open' over 'asking' to 'answered'. Each press removes the button that had the
  // focus, so at the end no element of the window holds it.
  const [state, setState] = useState('open');
  return (
    <>
      <FloatingPanel isOpen>
        {state === 'open' && (
          <button type="button" onClick={() => setState('asking')}>
            단어 삭제
          </button>
        )}
      </FloatingPanel>
      <Dialog isOpen={state === 'asking'}>
        <button type="button" onClick={() => setState('answered')}>
          예
        </button>
      </Dialog>
    </>
  );
}

test('undo in any other window leaves the diagram behind it alone, also after a question there', async () => {
  await showDiagram(sales());
  updateAttribute('고객', '고객.고객번호', { description: '새 설명' });
  await renderInStore(<Dictionary />);
  await page.getByRole('button', { name: '단어 삭제' }).click();
  await page.getByRole('button', { name: '예' }).click();
  // While the dialog covers the page, the key might be held back by it alone, and the test would
  // prove nothing about the window.
  await expect.poll(isPageCovered).toBe(false);
  await userEvent.keyboard('{Control>}z{/Control}');
  // The edit is still there: the key was meant for the window, though the focus had been lost with
  // its button.
  expect(activeModel().attrs[0].items[0].description).toBe('새 설명');
});

test('Tab leads from box to box and then along the lines, which bear the names of their entities', async () => {
  const model = buildModel({ 고객: [], 주문: [] }, [['고객', '주문']], { key: 'tabs' });
  await showDiagram(model);
  await expect.poll(lines).toBe(1);
  const reached: (string | null | undefined)[] = [];
  boxOf('고객').focus();
  for (let i = 0; i < 2; i++) {
    await userEvent.tab();
    // A box or line is told by its `data-id`. The text is a fallback that shows where the focus
    // went if the order is wrong.
    reached.push(document.activeElement?.getAttribute('data-id') ?? document.activeElement?.textContent);
  }
  expect(reached).toEqual(['주문', model.edges[0].id]);
  await expect.element(page.getByLabelText('고객 - 주문 관계선')).toHaveFocus();
});

/** How the view has moved and scaled the diagram. */
function viewNow() {
  // In the matrix of the layer `a` is the scale and `e` the shift to the right. A viewport with x
  // 50 and zoom 1 reads as exactly these numbers.
  const layer = document.querySelector('.react-flow__viewport') as Element;
  const { a: zoom, e: x } = new DOMMatrix(getComputedStyle(layer).transform);
  return { zoom, x };
}

test('every press on a zoom button counts, however quickly they follow each other', async () => {
  await showDiagram({ ...sales(), viewport: { x: 50, y: 50, zoom: 1 } });
  const button = document.querySelector<HTMLElement>('[aria-label="축소"]');
  // All five clicks come before the page can draw. If each started from the zoom last drawn, the
  // result would be 1 / 1.2, about 0.83, instead of about 0.40.
  for (let press = 0; press < 5; press++) button?.click();
  await expect.poll(() => viewNow().zoom).toBeCloseTo(1 / 1.2 ** 5, 5);
});

test.each([
  { over: '.relationship-hit', labels: ['Ready', 'Ready', 'Ready'], x: 50 },
  { over: '.react-flow__node', labels: ['Ready (Entity)', 'Entity Moving', 'Ready (Entity)'], x: 50 },
  { over: '.react-flow__pane', labels: ['Ready (Canvas)', 'Canvas Panning', 'Ready (Canvas)'], x: 59 },
])('in grab mode the pointer over $over says what it moves: $labels.1', async ({ over, labels, x }) => {
  // A fixed viewport gives the expected x its starting point of 50.
  await showDiagram({ ...sales(), viewport: { x: 50, y: 50, zoom: 1 } });
  await expect.poll(lines).toBe(2);
  // Two presses in a row switch the mode on, which the poll on the label waits for.
  const press = () => document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Alt' }));
  press();
  press();
  const label = () => document.querySelector('.grab-label')?.textContent;
  await expect.poll(label).toBe('Grab Mode Ready');
  // The first movement only finds out what lies under the pointer, and the second one moves it.
  // This gives the first two labels.
  const told = [1, 2].map(() => {
    const movement = new PointerEvent('pointermove', { bubbles: true, movementX: 9 });
    document.querySelector(over)?.dispatchEvent(movement);
    return label();
  });
  // After a short rest without movement the label has to fall back to its ready form, the third
  // one expected.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect([...told, label()]).toEqual(labels);
  // Over the empty pane x goes from 50 to 59: of two movements by 9 only the second pans. Over a
  // box or a line the view stays where it is.
  expect(viewNow().x).toBe(x);
  press();
});
