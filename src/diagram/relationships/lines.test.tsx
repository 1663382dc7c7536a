/*
 * Exercises relationship lines on a diagram drawn in a real browser: drawing, moving and deleting
 * them, the questions about keys that follow, the settings of a line and the panel for groups. A
 * case builds a small model, shows it, acts by mouse, finger, keyboard or direct call, and then
 * compares rows, lines, dialogs or undo steps. In the rows `#` marks an attribute of the
 * identifier, and `*` is what a key gets that comes with a non-identifying line. Store and history
 * are shared by the cases, so diagram mode and history are set anew before each.
 */
import { beforeEach, expect, test } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { EventBus } from '@/core/bus/EventBus';
import { historyManager } from '@/core/history/historyManager';
import { undo } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { confirmNodeDelete, deleteLines } from '@/diagram/selection/deletion';
import { setLineMenu } from '@/diagram/view/lineMenu';
import { renameAttribute, setSymbol } from '@/editing/attributes';
import { updateEntity } from '@/editing/entities';
import type { ModelRecord } from '@/model/records/model';
import { buildModel, lineOf, type Relation, rowsOf } from '../../../test/buildModel';
import { faultsOf } from '../../../test/checkModel';
import { hearMessages } from '../../../test/hearMessages';
import { boxOf, showDiagram } from '../../../test/showDiagram';
import { pickLineForGroup } from './groupEdit';
import { renameEditedKey } from './RelationshipAttributes';

/**
 * At zoom 1 a pixel on the screen is also one in the model, so distances need no conversion.
 */
const show = (model: ModelRecord) => showDiagram({ ...model, viewport: { x: 50, y: 50, zoom: 1 } });

/**
 * `places` needs an entry for every node of the model, as a missing one fails at the index. Model
 * and nodes are copied, so the model passed in keeps its positions.
 */
const placed = (
  model: ModelRecord,
  places: Record<string, readonly [x: number, y: number]>,
): ModelRecord => ({
  ...model,
  nodes: model.nodes.map((node) => ({ ...node, position: { x: places[node.id][0], y: places[node.id][1] } })),
});

/** Where a handle, or a point `inward` along the line from it, is on the screen. */
function spot(entity: string, side: 'left' | 'right', slot: number, away = 1) {
  // `slot` counts tenths of the height, so 5 is the middle, and `away` is in screen pixels. With
  // the left side at 300, an `away` of 1 gives x 299, just outside, and -50 gives 350, inside the
  // box. The box is measured as drawn, so zoom and viewport are already counted in.
  const box = boxOf(entity).getBoundingClientRect();
  return { x: side === 'left' ? box.left - away : box.right + away, y: box.top + (box.height * slot) / 10 };
}

type Place = ReturnType<typeof spot>;

/**
 * Tests compare two of these counts, before and after an action, so steps made while preparing do
 * not matter.
 */
const steps = () => historyManager.getSize(activeModel().key).past;

/**
 * The callback of the first frame still runs before that frame is painted; the second one comes
 * after it, when the effects of an event can be seen.
 */
const nextFrame = () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));

/** What the mouse does between two places; the element under it gets the press, as in the window. */
async function drag(from: Place, to: Place, keys: MouseEventInit = {}) {
  // The events must bubble, since React listens at the root and not at the element itself. `keys`
  // comes last and could replace any of the other values.
  const at = ({ x, y }: Place) => ({ clientX: x, clientY: y, bubbles: true, view: window, ...keys });
  const send = (type: string, place: Place) => {
    // Looked up anew for each event, because handles and lines may appear or move under the
    // pointer during the drag.
    const target = document.elementFromPoint(place.x, place.y) ?? document.body;
    const Kind = type.startsWith('pointer') ? PointerEvent : MouseEvent;
    target.dispatchEvent(new Kind(type, at(place)));
  };
  // The pointer arrives and gets its frames before the press, so that whatever shows up on
  // hovering is there when `mousedown` looks for its target.
  send('pointermove', from);
  await nextFrame();
  send('mousedown', from);
  send('mousemove', { x: (from.x + to.x) / 2, y: (from.y + to.y) / 2 });
  // A quick hand stops with the movement that reaches the place.
  send('pointermove', to);
  send('mousemove', to);
  await nextFrame();
  send('mouseup', to);
  await nextFrame();
}

beforeEach(() => {
  // One case switches to the physical view, and the mode would otherwise stay for those after it.
  store.dispatch(commonActions.setDiagramMode('L'));
  // All models here have one key. With the most steps that it keeps, nobody could count new ones.
  historyManager.restore('test-model', {});
});

test('a line drawn from child to parent brings the keys down, and one undo takes all back', async () => {
  await show(buildModel({ 고객: ['#고객ID'], 주문: ['#주문번호'], 상세: ['#순번'] }, [['주문', '상세']]));
  store.dispatch(commonActions.setRelType('IR'));
  await drag(spot('주문', 'left', 5), spot('고객', 'right', 5));
  // 고객ID goes on to 상세 as well, because 주문 hands its whole identifier down the line between them.
  expect(rowsOf(activeModel(), '주문')).toEqual(['#고객ID', '#주문번호']);
  expect(rowsOf(activeModel(), '상세')).toEqual(['#고객ID', '#주문번호', '#순번']);
  undo();
  // Only the line that the model began with is left. Were the keys of 상세 written as a step of
  // their own, this single undo would leave 고객ID there or the new line in place.
  expect(activeModel().edges).toHaveLength(1);
  expect(rowsOf(activeModel(), '상세')).toEqual(['#주문번호', '#순번']);
});

test.each([
  { keys: { shiftKey: true }, expected: { isIdenRel: false, isConfirmed: true } },
  { keys: { ctrlKey: true }, expected: { isIdenRel: true, isConfirmed: false } },
])('keys held at the start of a drag choose the kind of line: $keys', async ({ keys, expected }) => {
  await show(buildModel({ 고객: ['#고객ID'], 주문: [] }));
  // The store says identifying in both cases, so the differences come from the keys: shift makes
  // the line non-identifying, and ctrl leaves it identifying but unconfirmed.
  store.dispatch(commonActions.setRelType('IR'));
  await drag(spot('주문', 'left', 3), spot('고객', 'right', 3), keys);
  expect(lineOf(activeModel(), '고객', '주문').data).toMatchObject(expected);
});

test.each([
  { zoom: 0.5, inward: 50 },
  { zoom: 1, inward: 50 },
  { zoom: 2, inward: 50 },
  // Beyond the middle of the box: the line would cross it to reach the far side.
  { zoom: 1, inward: 100 },
])(
  'a line let go $inward px inside a box takes the nearest free point on its way, at zoom $zoom',
  async ({ zoom, inward }) => {
    const model = buildModel({ 고객: ['#고객ID'], 주문: [], 상세: [] }, [['고객', '상세']]);
    const [line] = model.edges;
    // The line to 상세 takes up handle 4 on the right of 고객, so the new line has to find another
    // one.
    const edges = [{ ...line, sourceHandle: 'source_right4' }];
    const places = { 고객: [0, 0], 주문: [240, 0], 상세: [0, 300] } as const;
    await showDiagram({ ...placed({ ...model, edges }, places), viewport: { x: 20, y: 50, zoom } });
    store.dispatch(commonActions.setRelType('NR'));
    // The mouse lets go at slot 4.2. Handle 4 would be nearest but is taken; 5 is 0.8 slots away
    // and 3 is 1.2, so the line gets 5. The inward way is multiplied by the zoom to mean the same
    // distance in the model.
    await drag(spot('주문', 'left', 5), spot('고객', 'right', 4.2, -inward * zoom));
    expect(lineOf(activeModel(), '고객', '주문').sourceHandle).toBe('source_right5');
    const count = activeModel().edges.length;
    // Two drags that must draw nothing: one ends in the box it started from, the other on the bare
    // canvas, 60 model pixels to the right of 상세.
    await drag(spot('주문', 'left', 7), spot('주문', 'left', 7, -50 * zoom));
    await drag(spot('주문', 'left', 7), spot('상세', 'right', 5, 60 * zoom));
    expect(activeModel().edges).toHaveLength(count);
  },
);

test.each([
  { what: 'draws the line to its parent', others: [], drawn: ['고객'] },
  { what: 'draws none when another finger comes to zoom', others: [{ x: 600, y: 600 }], drawn: [] },
])('a finger that taps the child and pulls $what', async ({ others, drawn }) => {
  await show(buildModel({ 고객: ['#고객ID'], 주문: [] }));
  // Touches are sent through the browser's own protocol, so the browser makes the touch events
  // itself, as it would for a finger.
  const screen = cdp() as unknown as { send(method: string, options: object): Promise<void> };
  // The page under test is a frame, drawn smaller than it is.
  const frame = window.frameElement?.getBoundingClientRect() ?? new DOMRect();
  // The protocol counts from the outer page. With the frame at x 100 and a scale of 0.5, a point
  // at 300 inside it is sent as 100 + 150 = 250.
  const scale = frame.width / innerWidth;
  const touch = async (type: string, ...fingers: Place[]) => {
    const touchPoints = fingers.map(({ x, y }, id) => ({
      x: frame.x + x * scale,
      y: frame.y + y * scale,
      id,
    }));
    await screen.send('Input.dispatchTouchEvent', { type, touchPoints });
    await nextFrame();
  };
  // A tap inside the box comes first: a finger cannot hover, and the handles have to be there
  // before one can be pulled.
  await touch('touchStart', spot('주문', 'left', 1, -60));
  await touch('touchEnd');
  await expect.poll(() => document.querySelector('.entity-handle')).not.toBeNull();
  await touch('touchStart', spot('주문', 'left', 7, 6));
  // The finger comes near the right side of 고객, then almost touches it, then goes 40 px into the
  // box, so the drag passes the handles before it ends.
  for (const away of [100, 5, -40]) await touch('touchMove', spot('고객', 'right', 7, away));
  // In the second case another finger lands while the first is still down. From then on it is a
  // zoom, and lifting both must not leave a line.
  await touch('touchMove', spot('고객', 'right', 7, -50), ...others);
  await touch('touchEnd');
  // The source is 고객 although the finger started at 주문, since a drag goes from child to parent and
  // a line is stored from parent to child.
  expect(activeModel().edges.map((line) => line.source)).toEqual(drawn);
  expect(document.querySelector('.react-flow__connection')).toBeNull();
});

test('a line that the pointer passes at the start of a drag stays marked no longer', async () => {
  const model = buildModel({ 고객: ['#고객ID'], 주문: [], 상세: [] }, [['고객', '상세', 'NR']]);
  await show(placed(model, { 고객: [0, 0], 주문: [300, 0], 상세: [300, 300] }));
  // Stands for the pointer crossing the line on its way; no `mouseout` follows, so the drag itself
  // has to clear the mark.
  document.querySelector('.relationship-hit')?.dispatchEvent(new MouseEvent('mouseover', { bubbles: true }));
  await expect.poll(() => store.getState().base.common.hoveredEdgeId).toBe(model.edges[0].id);
  await drag(spot('주문', 'left', 3), spot('고객', 'right', 3));
  expect(store.getState().base.common.hoveredEdgeId).toBeNull();
});

test.each([14, 45])('pulling a line %i px from its end moves this line, not its neighbour', async (away) => {
  const model = buildModel({ 고객: ['#고객ID'], 상품: ['#상품ID'], 송장: [], 주문: [] }, [
    ['고객', '주문', 'NR'],
    ['상품', '주문', 'NR'],
  ]);
  // The two lines end at neighbouring handles, 4 and 5, on the left of 주문. The handle is written
  // both on the line and in its data, so that the two agree.
  const edges = model.edges.map((line, i) => {
    const targetHandle = `target_left${4 + i}`;
    return { ...line, targetHandle, data: { ...line.data, targetHandle } };
  });
  const places = { 고객: [0, 0], 상품: [0, 300], 주문: [420, 150], 송장: [420, 450] } as const;
  await show(placed({ ...model, edges }, places));
  // At 14 px the press is close to the handle, at 45 px well out on the line; in both cases the
  // line at handle 4 is meant.
  const from = spot('주문', 'left', 4, away);
  // Only the real mouse hovers.
  const canvas = page.elementLocator(document.querySelector('.react-flow') as HTMLElement);
  const { left, top } = canvas.element().getBoundingClientRect();
  const inCanvas = ({ x, y }: Place) => ({ x: x - left, y: y - top });
  await userEvent.hover(canvas, { position: inCanvas(from) });
  await nextFrame();
  await userEvent.dragAndDrop(canvas, canvas, {
    sourcePosition: inCanvas(from),
    targetPosition: inCanvas(spot('송장', 'left', 5)),
    steps: 6,
  });
  const ends = activeModel().edges.map((line) => `${line.source}→${line.target}`);
  // The line from 고객 now ends at 송장 and the one from 상품 has stayed. A grip on the neighbour would
  // have swapped the two results.
  expect(ends).toEqual(['고객→송장', '상품→주문']);
  expect(rowsOf(activeModel(), '송장')).toEqual(['*고객ID']);
});

test.each([
  { answer: '취소', lines: 0, rows: ['고객ID'] },
  { answer: '추가 (_dup1)', lines: 1, rows: ['#고객ID_dup1', '고객ID'] },
])('a clash is asked about; after $answer one undo takes all back', async ({ answer, lines, rows }) => {
  // 주문 already has an attribute named 고객ID, so the key that comes down the line meets its own
  // name.
  await show(buildModel({ 고객: ['#고객ID'], 주문: ['고객ID'] }));
  store.dispatch(commonActions.setRelType('IR'));
  const before = steps();
  await drag(spot('주문', 'left', 5), spot('고객', 'right', 5));
  await expect.element(page.getByText('속성명 충돌')).toBeVisible();
  await userEvent.click(page.getByRole('button', { name: answer }));
  expect(activeModel().edges).toHaveLength(lines);
  expect(rowsOf(activeModel(), '주문')).toEqual(rows);
  // `lines` is also the number of steps expected: a refused line leaves none, and a line with its
  // renamed key makes one, although the question stood between drawing and answering.
  expect(steps() - before).toBe(lines);
  if (lines > 0) undo();
  expect(activeModel().edges).toHaveLength(0);
  expect(rowsOf(activeModel(), '주문')).toEqual(['고객ID']);
});

/** Opens the settings of the line from 고객 to 주문. */
async function openSettings() {
  await show(buildModel({ 고객: ['#고객ID'], 주문: ['#주문번호'] }, [['고객', '주문']]));
  const { x, y } = spot('고객', 'right', 5, 0);
  // Halfway between the two boxes, at the height of the middle of 고객. Hovering there brings up the
  // button that opens the settings.
  const middle = { x: (x + spot('주문', 'left', 5, 0).x) / 2, y };
  const canvas = page.elementLocator(document.querySelector('.react-flow') as HTMLElement);
  const { left, top } = canvas.element().getBoundingClientRect();
  await userEvent.hover(canvas, { position: { x: middle.x - left, y: middle.y - top } });
  await userEvent.click(page.getByRole('button', { name: 'Edge settings' }));
}

/** Writes another name for the key of that line. */
async function editKey(name: string) {
  await openSettings();
  await userEvent.click(page.getByRole('button', { name: '수정' }));
  // The name is typed but not yet entered. Whether it counts depends on what the caller does next,
  // such as pressing Enter or leaving the settings.
  await userEvent.fill(page.getByRole('textbox', { name: '타겟속성명' }), name);
}

test('a clicked line offers its settings above the box that hides its middle, where a double click presses but once', async () => {
  const model = buildModel({ 고객: ['#고객ID'], 상품: [], 주문: [] }, [['고객', '주문', 'NR']]);
  // 상품 stands between the two others and covers the middle of their line, where the buttons would
  // be out of reach beneath it.
  await show(placed(model, { 고객: [0, 0], 상품: [350, 0], 주문: [700, 0] }));
  const { x, y } = spot('고객', 'right', 5, 100);
  const canvas = page.elementLocator(document.querySelector('.react-flow') as HTMLElement);
  const { left, top } = canvas.element().getBoundingClientRect();
  const settings = page.getByRole('button', { name: 'Edge settings' });
  await userEvent.click(canvas, { position: { x: x - left, y: y - top } });
  await expect.poll(() => document.querySelector('.react-flow__edge.selected')).not.toBeNull();
  // Selecting alone does not show the buttons; they come once the pointer moves, here 200 px
  // further down and off the line.
  expect(settings.query()).toBeNull();
  await userEvent.hover(canvas, { position: { x: x - left, y: y - top + 200 } });
  await expect.element(settings).toBeVisible();
  const bin = page.getByRole('button', { name: 'Delete edge' }).element();
  // A `detail` of 2 marks the second click of a double click. The bin has to ignore it, or the
  // line would be gone before its settings are opened.
  bin.dispatchEvent(new MouseEvent('click', { detail: 2, bubbles: true }));
  await userEvent.dblClick(settings);
  // Pressing the button again closes the settings, so a double click that counted twice would
  // leave no dialog here.
  expect(page.getByRole('dialog').elements()).toHaveLength(1);
  await expect.element(page.getByRole('dialog', { name: '관계 설정' })).toBeVisible();
});

/**
 * A question can stand above the settings and have a button of the same name; the last one found
 * belongs to the dialog that opened last.
 */
const inSettings = (name: string) =>
  userEvent.click(page.getByRole('dialog').getByRole('button', { name, exact: true }).last());

// Five ways out while the name is typed but not entered. Confirming, pressing outside and pressing
// the button again keep 주문자ID; 취소, the cross and Escape drop it for 고객ID.
test.each([
  { leave: '확인', key: '#주문자ID', act: () => inSettings('확인') },
  {
    leave: 'a press outside',
    key: '#주문자ID',
    act: () =>
      userEvent.click(document.querySelector('.react-flow__pane') as Element, {
        position: { x: 1100, y: 700 },
      }),
  },
  {
    leave: 'their button is pressed again',
    key: '#주문자ID',
    act: () => userEvent.click(page.getByRole('button', { name: 'Edge settings' })),
  },
  { leave: '취소', key: '#고객ID', act: () => inSettings('취소') },
  { leave: 'the cross above', key: '#고객ID', act: () => inSettings('닫기') },
  { leave: 'Escape', key: '#고객ID', act: () => userEvent.keyboard('{Escape}') },
])('the new name of a key is $key after $leave', async ({ key, act }) => {
  await editKey('주문자ID');
  await act();
  expect(rowsOf(activeModel(), '주문')).toEqual([key, '#주문번호']);
});

test.each([
  { after: 'a new name', name: '주문자ID' },
  { after: 'a name that is taken, and 확인', name: '주문번호', answer: '확인' },
  { after: 'a name that is taken, and 취소', name: '주문번호', answer: '취소' },
])('after $after the keyboard stays with the key in the settings of its line', async ({ name, answer }) => {
  // 주문번호 is already an attribute of 주문, so two of the cases raise a question first. Its dialog
  // takes the keyboard and must hand it back whichever answer is given.
  await editKey(name);
  await userEvent.keyboard('{Enter}');
  if (answer) await inSettings(answer);
  await expect.element(page.getByRole('button', { name: '수정' })).toHaveFocus();
});

test('the settings of a line have the keyboard when they are opened by it, and give it back', async () => {
  await openSettings();
  const opener = page.getByRole('button', { name: 'Edge settings' });
  await expect.element(opener).toHaveFocus();
  // Escape closes the settings, Enter presses the button that got the keyboard back, and Delete
  // must then do nothing to the line, which the settings now opened belong to.
  await userEvent.keyboard('{Escape}{Enter}{Delete}');
  await expect.element(page.getByRole('checkbox', { name: '식별관계' })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(opener).toHaveFocus();
  // Opened by the mouse, the settings leave the keyboard where it was, unlike after Enter.
  await userEvent.click(opener);
  await expect.element(page.getByRole('dialog')).toBeVisible();
  await expect.element(opener).toHaveFocus();
});

test.each<{ what: string; lines: Relation[]; key: string; maps: object[]; rows: string[] }>([
  {
    what: 'shares its key',
    lines: [
      ['언어', '영화', 'NR'],
      ['언어', '영화', 'NR'],
    ],
    key: '영화.언어',
    maps: [{ 언어: '언어' }, { 언어: '원어' }],
    rows: ['#영화', '원어', '자막', '*언어'],
  },
  {
    what: 'has found its key',
    lines: [['언어', '영화', 'NR', { 언어: '자막' }]],
    key: '영화.자막',
    maps: [{ 언어: '원어' }],
    rows: ['#영화', '원어', '*자막'],
  },
])('a line that $what takes another attribute for it, and the first one stays', async (given) => {
  await show(buildModel({ 언어: ['#언어'], 영화: ['#영화', '원어', '자막'] }, given.lines));
  // The last line of each case is the one that changes. In the first case both lines use 언어 and
  // only the second moves to 원어; in the second case the single line gives up 자막.
  renameEditedKey(activeModel().edges[given.lines.length - 1], { id: given.key, text: '원어' });
  expect(activeModel().edges.map(({ data }) => data?.nameMaps)).toEqual(given.maps.map((map) => [map]));
  // The attribute left behind stays in the entity, even where no line uses it any longer, and the
  // model must still pass the check for faults.
  expect([rowsOf(activeModel(), '영화'), faultsOf(activeModel())]).toEqual([given.rows, []]);
});

test.each([
  { whose: "a tree's company", line: 0, wrong: '#부서명' },
  { whose: 'the company of the row above', line: 1, wrong: '부서명' },
])('a wrong column for $whose is given up again, and stays what it was', async ({ line, wrong }) => {
  const lines: Relation[] = [
    ['회사', '부서'],
    ['부서', '부서', 'NR', { 부서코드: '상위부서코드' }],
  ];
  const rows = ['#회사코드', '#부서코드', '부서명', '*상위부서코드'];
  await show(buildModel({ 회사: ['#회사코드'], 부서: rows }, lines));
  const pick = (name: string, other: string) => {
    renameEditedKey(activeModel().edges[line], { id: `부서.${name}`, text: other });
    const { nameMaps } = activeModel().edges[line].data ?? {};
    return [rowsOf(activeModel(), '부서'), nameMaps?.[0], faultsOf(activeModel())];
  };
  // `with` copies the rows and replaces the third. For the line from 회사 부서명 becomes part of the
  // identifier; for the line within 부서 it keeps its plain mark.
  expect(pick('회사코드', '부서명')).toEqual([rows.with(2, wrong), { 회사코드: '부서명' }, []]);
  // Going back has to restore the mark of 부서명 too, so the rows equal those at the start.
  expect(pick('부서명', '회사코드')).toEqual([rows, { 회사코드: '회사코드' }, []]);
});

test('in the physical view questions and the settings of a line speak of tables and columns', async () => {
  // The part after the colon is the physical name. 구매자 and 고객번호 differ as attributes but share the
  // column cust_no, so the clash shows up in the physical view.
  await show(
    buildModel({
      고객: ['#고객번호:cust_no', '등급:grade'],
      주문: ['#주문번호:no', '비고:memo', '구매자:cust_no'],
    }),
  );
  updateEntity('고객', { physicalName: 'customer' });
  updateEntity('주문', { physicalName: 'orders' });
  store.dispatch(commonActions.setDiagramMode('P'));
  store.dispatch(commonActions.setRelType('NR'));
  // Takes the text of the dialog opened last, as a question may stand above the settings. Cells
  // join without a space, so key and column read as `cust_nocust_no`.
  const said = () => page.getByRole('dialog').last().element().textContent;
  await drag(spot('주문', 'left', 5), spot('고객', 'right', 5));
  await expect.poll(said).toMatch(/customer.*orders.*cust_no/);
  expect(said()).not.toMatch(/고객|주문|구매자/);
  await userEvent.click(page.getByRole('button', { name: '대체' }));

  pickLineForGroup(activeModel().edges[0]);
  await expect.poll(said).toMatch(/^관계 그룹 설정.*customer→orders/);
  await userEvent.keyboard('{Escape}');

  setLineMenu({ lineId: activeModel().edges[0].id, x: 300, y: 300, opener: document.body });
  await expect.poll(said).toMatch(/customer.*orders.*cust_nocust_no/);
  await userEvent.click(page.getByRole('button', { name: '수정' }));
  await userEvent.fill(page.getByRole('textbox', { name: '타겟속성명' }), 'buyer_no');
  await userEvent.keyboard('{Enter}');
  // Renaming in this view changes the column and leaves the attribute's own name 구매자 as it was.
  expect(activeModel().attrs[1].items[2]).toMatchObject({ text: '구매자', physicalName: 'buyer_no' });
  // 비고 now takes the same column name, and the open settings follow at once, naming the column of
  // the line buyer_no_2.
  renameAttribute('주문', '주문.비고', 'buyer_no', true);
  await expect.poll(said).toMatch(/cust_nobuyer_no_2/);
  deleteLines([activeModel().edges[0].id]);
  await expect.poll(said).toMatch(/^관계선 삭제.*buyer_no_2/);
  expect(said()).not.toContain('구매자');
  await userEvent.keyboard('{Escape}');

  // The order matters: 등급 has to join the identifier before it can leave it. Enter answers each
  // question, so the next round starts without one open.
  for (const [symbol, told] of [
    ['#', /^식별속성 추가.*customer.*grade.*orders·grade/],
    ['o', /^식별속성 삭제.*customer.*grade.*orders.*grade/],
  ] as const) {
    setSymbol('고객', '고객.등급', symbol);
    await expect.poll(said).toMatch(told);
    expect(said()).not.toMatch(/고객|주문|등급/);
    await userEvent.keyboard('{Enter}');
  }
  confirmNodeDelete('고객');
  await expect.poll(said).toContain('선택한 엔터티 "customer"');
  await userEvent.keyboard('{Escape}');
});

test('after 취소 in the settings of a line, line and keys still agree', async () => {
  await editKey('주문자ID');
  await userEvent.keyboard('{Enter}');
  // Enter has settled the new name, and this click makes the line non-identifying. Both change
  // keys of 주문, whereas the marker chosen next is a matter of looks.
  await userEvent.click(page.getByRole('checkbox', { name: '식별관계' }));
  await userEvent.click(page.getByRole('button', { name: 'Zero or One' }));
  expect(lineOf(activeModel(), '고객', '주문').data).toMatchObject({ markerEnd: '..ZeroOrOne' });

  await userEvent.click(page.getByRole('dialog').getByRole('button', { name: '취소' }));
  // 취소 takes back the marker but not the changes to the keys: 주문자ID keeps its name and its place
  // outside the identifier, and the line still says the same in `isIdenRel` and `nameMaps`.
  expect(rowsOf(activeModel(), '주문')).toEqual(['*주문자ID', '#주문번호']);
  expect(lineOf(activeModel(), '고객', '주문').data).toMatchObject({
    isIdenRel: false,
    markerEnd: '..ZeroOneOrMore',
    nameMaps: [{ 고객ID: '주문자ID' }],
  });
});

test.each([
  { leave: '확인', added: 1 },
  { leave: '취소', added: 0 },
])(
  'the look chosen in the settings of a line leaves $added undo steps after $leave',
  async ({ leave, added }) => {
    // This is the name that the key already has, so the two choices of looks that follow are all
    // that could add a step.
    await editKey('고객ID');
    const before = steps();
    await userEvent.click(page.getByRole('button', { name: 'Zero or One' }));
    await userEvent.click(page.getByText('숨김', { exact: true }));
    await inSettings(leave);
    // Marker and visibility are two choices but one step once confirmed; after 취소 nothing is left
    // to undo.
    expect(steps() - before).toBe(added);
  },
);

test('Escape closes the panel of a group also while a button in it has the keyboard', async () => {
  const model = buildModel({ 고객: ['#고객ID'], 주문: [] }, [['고객', '주문', 'NR']]);
  await show(placed(model, { 고객: [0, 0], 주문: [700, 0] }));
  pickLineForGroup(model.edges[0]);
  // The click leaves the keyboard on this button inside the panel, so Escape has to work from
  // there and not just from the canvas.
  await userEvent.click(page.getByRole('button', { name: /배타적 관계/ }));
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test('lines picked for a group are all marked, also where the rest is only a picture', async () => {
  const model = buildModel({ 고객: ['#고객ID'], 상품: ['#상품ID'], 주문: [] }, [
    ['고객', '주문', 'NR'],
    ['상품', '주문', 'NR'],
  ]);
  // The small zoom brings up the simpler drawing of the lines, in which the picked ones have to
  // stand out as well.
  await showDiagram({ ...model, viewport: { x: 50, y: 50, zoom: 0.4 } });
  for (const line of model.edges) pickLineForGroup(line);
  await expect.poll(() => document.querySelectorAll('.relationship-line[stroke="#22c55e"]')).toHaveLength(2);
});

test('the panel of a group goes with its lines, and takes up each new name for the same key', async () => {
  const model = buildModel({ 개인: ['#개인ID'], 법인: ['#법인ID'], 단체: ['#단체ID'], 계약: [] }, [
    ['개인', '계약', 'NR'],
    ['법인', '계약', 'NR'],
    ['단체', '계약', 'NR'],
  ]);
  await show(placed(model, { 개인: [0, 0], 법인: [0, 230], 단체: [0, 460], 계약: [700, 230] }));
  const name = page.getByRole('textbox', { name: '통합 속성명' });
  // Giving one key the name of another at the same entity offers a group for their two lines, with
  // that name filled in.
  renameAttribute('계약', '계약.개인ID', '법인ID');
  await expect.element(name).toHaveValue('법인ID');
  // The same attribute meets a third key. The offer has to be replaced by one for 개인 and 단체, not
  // keep the name from before.
  renameAttribute('계약', '계약.개인ID', '단체ID');
  await expect.element(name).toHaveValue('단체ID');

  // Both lines of the offered group go with their entities, so the panel has nothing left to show.
  // Were its state kept, the pick below would add to the old group instead of starting a new one.
  EventBus.emit('ENTITY-DELETE-DIRECT', ['개인', '단체']);
  await expect.element(name).not.toBeInTheDocument();
  pickLineForGroup(lineOf(activeModel(), '법인', '계약'));
  await expect.element(page.getByRole('dialog', { name: '관계 그룹 설정' })).toBeVisible();
});

test('the panel of an arc calls the merged key by the name that it has now', async () => {
  const model = buildModel({ 개인: ['#고객ID'], 법인: ['#고객ID'], 계약: [] }, [
    ['개인', '계약', 'NR'],
    ['법인', '계약', 'NR'],
  ]);
  const arc = {
    edgeIds: model.edges.map(({ id }) => id),
    mergeAttributes: true,
    mergedAttributeName: '고객ID',
  };
  const details = { id: 'arc', targetEntityId: '계약', notation: 'BARKER' as const, createdAt: '' };
  await show({ ...model, exclusiveGroups: [{ ...details, ...arc }] });
  // The arc still stores 고객ID as its merged name. The panel has to ask the attribute itself, which
  // is now called 당사자ID.
  renameAttribute('계약', '계약.고객ID', '당사자ID');
  pickLineForGroup(activeModel().edges[0]);
  await expect.element(page.getByRole('textbox', { name: '통합 속성명' })).toHaveValue('당사자ID');
});

test('a second arc at an entity leaves the first one as it is', async () => {
  const parents = ['개인', '법인', '차량', '건물'];
  const model = buildModel(
    Object.fromEntries([...parents.map((parent) => [parent, [`#${parent}ID`]]), ['계약', []]]),
    parents.map((parent) => [parent, '계약', 'NR']),
  );
  const [first, second, ...others] = model.edges;
  const arc = { edgeIds: [first.id, second.id], mergeAttributes: false, mergedAttributeName: '' };
  const details = { id: 'arc', targetEntityId: '계약', notation: 'BARKER' as const, createdAt: '' };
  await show({ ...model, exclusiveGroups: [{ ...details, ...arc }] });
  // Neither line is in the arc. The first one opens the arc that ends at the same entity, with 차량
  // added; the second is then added to what is open, so the panel lists four lines.
  for (const line of others) pickLineForGroup(line);
  // With 개인 gone the arc still has 법인. Once that goes too, none of its own lines is left, and 차량
  // and 건물 become a new group.
  for (const name of ['개인', '법인']) {
    await userEvent.click(page.getByRole('listitem').filter({ hasText: name }).getByTitle('제거'));
  }
  // The new group has no kind yet, as that went with the old arc, so it has to be chosen before
  // applying.
  await userEvent.click(page.getByRole('button', { name: /배타적 관계/ }));
  await userEvent.click(page.getByRole('button', { name: '적용' }));
  expect(activeModel().exclusiveGroups.map(({ edgeIds }) => edgeIds)).toEqual([
    arc.edgeIds,
    others.map(({ id }) => id),
  ]);
});

test('an arc whose lines only share the number of a tenant asks what its merged key is to be called', async () => {
  // Both parents hand down 테넌트, but 회원 and 회사 remain apart, so the keys of the two lines coincide
  // in part and not as a whole.
  const model = buildModel({ 개인: ['#테넌트', '#회원'], 법인: ['#테넌트', '#회사'], 계약: [] }, [
    ['개인', '계약', 'NR'],
    ['법인', '계약', 'NR'],
  ]);
  const arc = { edgeIds: model.edges.map(({ id }) => id), mergeAttributes: false, mergedAttributeName: '' };
  const details = { id: 'arc', targetEntityId: '계약', notation: 'BARKER' as const, createdAt: '' };
  await show({ ...model, exclusiveGroups: [{ ...details, ...arc }] });
  pickLineForGroup(activeModel().edges[0]);
  await userEvent.click(page.getByRole('checkbox', { name: '속성 통합' }));
  await expect.element(page.getByRole('textbox', { name: '통합 속성명' })).toHaveValue('');
});

test('lines picked by double click become an arc, which goes with its lines and comes and goes with undo', async () => {
  const parents = ['개인', '법인', '단체'];
  const model = buildModel(
    { 개인: ['#개인ID'], 법인: ['#법인ID'], 단체: ['#단체ID'], 계약: [] },
    parents.map((parent) => [parent, '계약', 'NR']),
  );
  await show(placed(model, { 개인: [0, 0], 법인: [0, 230], 단체: [0, 460], 계약: [700, 230] }));
  const told = hearMessages();
  const canvas = page.elementLocator(document.querySelector('.react-flow') as HTMLElement);
  const { left, top } = canvas.element().getBoundingClientRect();
  for (const parent of parents) {
    // 30 px out from the parent, on its own line and clear of the others, which run towards the
    // same entity.
    const { x, y } = spot(parent, 'right', 5, 30);
    // `userEvent` changes the positions that it is given, so each call gets one of its own.
    await userEvent.hover(canvas, { position: { x: x - left, y: y - top } });
    await userEvent.dblClick(canvas, { position: { x: x - left, y: y - top } });
  }
  await userEvent.click(page.getByRole('button', { name: /배타적 관계/ }));
  await userEvent.click(page.getByRole('button', { name: '적용' }));
  // One message for the whole group, counting its three lines, shows that they were applied
  // together.
  expect(told).toEqual(['3개의 관계선에 배타적 관계가 설정되었습니다.']);
  await expect.poll(() => document.querySelectorAll('.relationship-arc')).toHaveLength(1);

  // One line remains after this, and an arc with a single line offers no choice, so it goes from
  // the model and from the drawing.
  EventBus.emit('ENTITY-DELETE-DIRECT', ['개인', '법인']);
  expect(activeModel().exclusiveGroups).toEqual([]);
  await expect.poll(() => document.querySelectorAll('.relationship-arc')).toHaveLength(0);
  // The first undo brings back both entities and the arc; the second takes the arc away, while the
  // three lines stay.
  for (const groups of [1, 0]) {
    const left = () => {
      undo();
      return activeModel().exclusiveGroups;
    };
    await expect.poll(left).toHaveLength(groups);
  }
  expect(activeModel().edges).toHaveLength(3);
});

test('deleting two lines that share a column asks about it, too', async () => {
  // 사원 gets 회사코드 twice, through 부서 and straight from 회사, and both lines share one column for it.
  await show(
    buildModel({ 회사: ['#회사코드'], 부서: ['#부서코드'], 사원: ['#사번'] }, [
      ['회사', '부서'],
      ['부서', '사원', 'NR'],
      ['회사', '사원', 'NR'],
    ]),
  );
  // Picks just the two lines that end at 사원. Deleted one by one, the first would still leave 회사코드
  // in use by the other; deleted together, nothing needs it.
  deleteLines(activeModel().edges.flatMap(({ id, target }) => (target === '사원' ? id : [])));
  await expect.element(page.getByRole('dialog')).toHaveTextContent(/회사코드.*부서코드/);
  await page.getByRole('button', { name: '속성도 삭제' }).click();
  expect(rowsOf(activeModel(), '사원')).toEqual(['#사번']);
});

test('deleting two lines at once asks about all columns that go, and not about a line that has none left', async () => {
  await show(
    buildModel({ 고객: ['#고객ID'], 주문: [], 상세: ['#순번'] }, [
      ['고객', '주문'],
      ['주문', '상세'],
    ]),
  );
  // 상세 holds 고객ID by way of 주문, so deleting both lines affects it as well as 주문.
  deleteLines(activeModel().edges.map(({ id }) => id));
  await expect.element(page.getByRole('dialog')).toHaveTextContent('상세: 고객ID');
  await page.getByRole('button', { name: '속성도 삭제' }).click();
  // Once the columns are gone, nothing is left to ask about the second line, so no further dialog
  // may follow the answer.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect([activeModel().edges, rowsOf(activeModel(), '상세')]).toEqual([[], ['#순번']]);
  // Lines and columns return together, although a question came between the deletion and its
  // answer.
  undo();
  expect([activeModel().edges.length, rowsOf(activeModel(), '상세')]).toEqual([2, ['#고객ID', '#순번']]);
});
