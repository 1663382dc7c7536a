/*
 * Shows small diagrams in a real browser and checks what floats above them: toolbars, the map,
 * panels and messages, along with where the view goes and where new boxes land. Most checks
 * compare rectangles on the screen, and they poll because layout and movement take some frames to
 * settle. The store and the size of the page outlast a single test, so the view mode is set before
 * each one, and tests that need a narrow page widen it again.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { EventBus } from '@/core/bus/EventBus';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { showMessage } from '@/diagram/canvas/showMessage';
import { cancelGroupEdit, pickLineForGroup } from '@/diagram/relationships/groupEdit';
import { addSelectedMemo } from '@/diagram/selection/addBoxes';
import { selectNodes, setSelectionMode } from '@/diagram/selection/selection';
import { bringIntoView } from '@/diagram/view/wantedPlace';
import { buildModel } from '../../test/buildModel';
import { boxOf, findBox, showDiagram } from '../../test/showDiagram';

/**
 * Fails with the selector in its message when nothing matches. An element that is there but not
 * displayed has a width of 0, which the tests of the map rely on.
 */
const rectOf = (selector: string) => {
  const element = document.querySelector(selector);
  if (!element) throw new Error(`There is no ${selector}`);
  return element.getBoundingClientRect();
};

/** Two entities with little room between them, at the left edge of the view. */
const shortLine = () => {
  const model = buildModel({ 고객: ['#고객번호', '고객명'], 주문: ['#주문번호'] }, [['고객', '주문', 'NR']]);
  // The boxes start 300 units apart; with the viewport at x 10 the first one lies 10 pixels from
  // the left edge of the canvas.
  const nodes = model.nodes.map((node, i) => ({ ...node, position: { x: i * 300, y: 200 } }));
  return { ...model, nodes, viewport: { x: 10, y: 0, zoom: 1 } };
};

beforeEach(() => {
  store.dispatch(commonActions.setViewMode('detailed'));
});

test('the tools of an entity at the edge are all on the canvas, and make room for those of a row', async () => {
  await showDiagram(shortLine());
  await userEvent.click(page.getByText('고객', { exact: true }).first());
  await expect.poll(() => rectOf('.entity-toolbar').left).toBeGreaterThan(rectOf('.diagram-canvas').left);
  await expect.element(page.getByRole('button', { name: 'Delete entity' })).toBeVisible();
  await userEvent.click(page.getByText('고객명'));
  await expect.element(page.getByTitle('속성 삭제')).toBeVisible();
  // The tools of the entity have to go once a row has its own.
  await expect.element(page.getByLabelText('Delete entity')).not.toBeVisible();
});

test('all tools of a row are on the canvas, also after a row that had fewer', async () => {
  // The second box stands at x 300, so its left edge comes to innerWidth - 250 on the canvas,
  // close to the right side where tools could stick out.
  await showDiagram({ ...shortLine(), viewport: { x: innerWidth - 550, y: 0, zoom: 1 } });
  // Inside 주문 this is the row that the relationship with 고객 brings along. The arrow key then moves
  // on to the row above, whose tools need more room.
  await userEvent.click(page.elementLocator(boxOf('주문')).getByText('고객번호').last());
  await userEvent.keyboard('{ArrowUp}');
  await expect.element(page.getByTitle('속성 삭제')).toBeVisible();
  expect(rectOf('.attr-tools').right).toBeLessThanOrEqual(rectOf('.diagram-canvas').right);
});

test('the tools of a selection are all on a canvas that is hardly wider', async () => {
  // Narrow enough that the tools of a selection have hardly any room to spare.
  await page.viewport(480, 800);
  await showDiagram(shortLine());
  selectNodes(['고객', '주문']);
  setSelectionMode('copy');
  await expect.element(page.getByRole('button', { name: '취소 (Esc)' })).toBeVisible();
  const [tools, canvas] = [rectOf('.selection-tool'), rectOf('.diagram-canvas')];
  expect([tools.left >= canvas.left, tools.right <= canvas.right]).toEqual([true, true]);
  expect(tools.top).toBeGreaterThan(rectOf('.diagram-actions').bottom);
  // Later tests count on a wide page.
  await page.viewport(1400, 900);
});

test('the map leaves where it would lie over the zoom buttons or the panel of a group', async () => {
  await page.viewport(240, 600);
  await showDiagram(shortLine());
  await expect.element(page.getByLabelText('확대')).toBeVisible();
  // The map stays in the document and is only not displayed, otherwise rectOf would throw.
  await expect.poll(() => rectOf('.diagram-map').width).toBe(0);
  await page.viewport(1400, 900);
  await expect.poll(() => rectOf('.diagram-map').width).toBeGreaterThan(0);
  // There is one line in this model; picking it opens the panel of a group, which takes the place
  // of the map.
  for (const line of activeModel().edges) pickLineForGroup(line);
  await expect.poll(() => rectOf('.diagram-map').width).toBe(0);
  cancelGroupEdit();
  await expect.poll(() => rectOf('.diagram-map').width).toBeGreaterThan(0);
});

test('the map is drawn again when the page gets another scale', async () => {
  await showDiagram(shortLine());
  const map = document.querySelector('.diagram-map canvas') as HTMLCanvasElement;
  // A canvas that has not been drawn on holds nothing but zeros.
  const isDrawn = () =>
    !!map
      .getContext('2d')
      ?.getImageData(0, 0, map.width, map.height)
      .data.some((value) => value > 0);
  await expect.poll(isDrawn).toBe(true);
  // Replacing the getter tells nobody that the scale has changed; the new page size further down
  // gives the map cause to look at it again.
  vi.spyOn(window, 'devicePixelRatio', 'get').mockReturnValue(0.5);
  onTestFinished(() => void vi.restoreAllMocks());
  const { width } = map;
  await page.viewport(1500, 900);
  await expect.poll(() => map.width).toBeLessThan(width);
  // Setting the width of a canvas empties it, so a smaller width alone would not prove that the
  // map was drawn again.
  expect(isDrawn()).toBe(true);
  await page.viewport(1400, 900);
});

test('the settings of a line leave its child in sight', async () => {
  await showDiagram(shortLine());
  const line = rectOf('.relationship-line');
  const canvas = page.elementLocator(document.querySelector('.react-flow') as HTMLElement);
  const { left, top } = canvas.element().getBoundingClientRect();
  // The position for hovering counts from the corner of the canvas, while the rectangle of the
  // line counts from that of the window. The pointer goes to the middle of the line.
  const position = { x: line.left + line.width / 2 - left, y: line.top + line.height / 2 - top };
  await userEvent.hover(canvas, { position });
  await userEvent.click(page.getByRole('button', { name: 'Edge settings' }));
  const panel = page.getByRole('dialog', { name: '관계 설정' }).element().getBoundingClientRect();
  const child = boxOf('주문').getBoundingClientRect();
  // Two rectangles are clear of each other when they are apart in one direction, across or down.
  const isBeside = panel.left >= child.right || panel.right <= child.left;
  expect(isBeside || panel.top >= child.bottom || panel.bottom <= child.top).toBe(true);
});

test('a refusal looks like a warning, and leaves the top of the diagram in sight', async () => {
  await showDiagram(shortLine());
  showMessage('⚠️ 순환 식별관계가 감지되었습니다', 'warning');
  // The pattern starts with the first word, so the sign in front of it must not be part of the
  // text shown.
  const message = page.getByRole('status').filter({ hasText: /^순환/ });
  await expect.element(message).toBeVisible();
  expect(message.element().querySelector('.text-amber-500')).not.toBeNull();
  const { top, height } = rectOf('.diagram-canvas');
  expect(message.element().getBoundingClientRect().top).toBeGreaterThan(top + height / 2);
});

test('a long message stays until it can have been read', async () => {
  // Only timeouts stand still; animation frames go on, so the messages can still appear.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const long = '새로 등록된 단어가 없습니다. 표준사전에서 삭제한 단어 3개는 제외했습니다.';
  showMessage(long);
  showMessage('등록했습니다.');
  await expect.element(page.getByText('등록했습니다.')).toBeVisible();
  // This is enough for the short message to go, while the long one, shown before it, has to stay.
  vi.advanceTimersByTime(2500);
  await expect.element(page.getByText('등록했습니다.')).not.toBeInTheDocument();
  await expect.element(page.getByText(long)).toBeVisible();
});

test('a box that fits its text is as wide in the short view as in the long one', async () => {
  const model = buildModel({ 고객: ['#고객번호', '마지막으로 주문한 상품의 분류 이름과 그 설명'] });
  const nodes = model.nodes.map((node) => ({ ...node, data: { ...node.data, sizeMode: 'fit' } }));
  await showDiagram({ ...model, nodes: nodes as typeof model.nodes });
  const width = boxOf('고객').offsetWidth;
  expect(width).toBeGreaterThan(220);
  store.dispatch(commonActions.setViewMode('compact'));
  // The width may be measured only once the short view is in place, which shows in the one row
  // that is left out.
  await expect.poll(() => document.querySelectorAll('.is-left-out .attr-row')).toHaveLength(1);
  expect(boxOf('고객').offsetWidth).toBe(width);
});

test('new memos on a crowded canvas are all in sight, beside the map', async () => {
  await page.viewport(1400, 900);
  // Fourteen entities without attributes, so that free places are scarce.
  const entities = Object.fromEntries(Array.from({ length: 14 }, (_, i) => [`표${i}`, []]));
  await showDiagram(buildModel(entities, [], { key: 'crowded' }));
  const isSeen = () => {
    const { left, top, right, bottom } = rectOf('.react-flow__node-memoNode.selected');
    const canvas = rectOf('.diagram-canvas');
    const map = rectOf('.diagram-map');
    const isInside =
      left >= canvas.left && right <= canvas.right && top >= canvas.top && bottom <= canvas.bottom;
    // Within the canvas a memo is clear of the map when it ends to the left of it or above it.
    return isInside && (right <= map.left || bottom <= map.top);
  };
  for (let i = 0; i < 5; i++) {
    addSelectedMemo();
    // Each new memo takes the selection over from the last, so the single selected one is the one
    // just added.
    await expect.poll(() => document.querySelectorAll('.react-flow__node-memoNode.selected')).toHaveLength(1);
    await expect.poll(isSeen).toBe(true);
  }
});

test('an entity added while the view is on its way stands where the view arrives', async () => {
  const model = shortLine();
  // Far outside the view, so that the way there takes a while.
  model.nodes[1].position = { x: 5000, y: 3000 };
  await showDiagram(model);
  EventBus.emit('NODE_SELECTED_FROM_MENU', '주문');
  // The view has set out by now but should not have arrived; an entity placed by where the view is
  // at this moment would be left behind.
  await new Promise((resolve) => setTimeout(resolve, 100));
  EventBus.emit('ENTITY-ADD', { id: '새 상품', entityName: '새 상품' } as never);
  const canvas = rectOf('.diagram-canvas');
  const isInView = (id: string) => {
    const box = findBox(id)?.getBoundingClientRect();
    return !!box && box.left >= canvas.left && box.right <= canvas.right;
  };
  // A box that is not found counts as out of view, so this also waits for the new entity to
  // appear.
  await expect.poll(() => ['주문', '새 상품'].map(isInView)).toEqual([true, true]);
});

test.each([
  { columnCount: 1, viewMode: 'compact' },
  { columnCount: 4, viewMode: 'detailed' },
  { columnCount: 3, viewMode: 'compact', sizeMode: 'fit' },
] as const)('an attribute found in a large table is in the middle of the view: %o', async (look) => {
  const name = '계약 조건을 바꾼 직원의 부서 이름';
  const model = buildModel({
    계약: Array.from({ length: 200 }, (_, i) => `${i % 3 ? '' : '#'}${name} ${i}`),
  });
  // The view mode belongs to the store; the rest of the case goes into the data of the box.
  const { viewMode, ...data } = look;
  Object.assign(model.nodes[0].data, data);
  await showDiagram(model);
  store.dispatch(commonActions.setViewMode(viewMode));
  const attrId = model.attrs[0].items[199].id;
  store.dispatch(commonActions.setFocusInfo({ focusArea: 'property', entityId: '계약', attrId }));
  bringIntoView('계약', 199);
  const canvas = rectOf('.diagram-canvas');
  const distance = () => {
    const row = document.querySelector('.attr-row-focused')?.getBoundingClientRect();
    if (!row) return undefined;
    // Left plus right is twice the middle, so both differences are twice the distance between the
    // centres, which the 2 below takes back. Dividing by 10 before rounding gives 0 for anything
    // under 5 pixels.
    const across = row.left + row.right - canvas.left - canvas.right;
    const down = row.top + row.bottom - canvas.top - canvas.bottom;
    return Math.round(Math.hypot(across, down) / 2 / 10);
  };
  await expect.poll(distance).toBe(0);
});

test('a drag that passes over the map leaves the view where it is', async () => {
  const model = shortLine();
  model.nodes[1].position = { x: 5000, y: 3000 };
  await showDiagram(model);
  const place = () => document.querySelector<HTMLElement>('.react-flow__viewport')?.style.transform;
  const before = place();
  const { left, top } = rectOf('.diagram-map');
  // The pressed button makes this a drag that began elsewhere, since the map never gets a
  // pointerdown.
  const at = { clientX: left + 20, clientY: top + 20, buttons: 1, bubbles: true };
  document.elementFromPoint(at.clientX, at.clientY)?.dispatchEvent(new PointerEvent('pointermove', at));
  // Two frames give a change that waits for the next frame the time to reach the page.
  await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
  expect(place()).toBe(before);
});
