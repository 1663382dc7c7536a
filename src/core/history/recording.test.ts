/*
 * Drives undo and redo through the store as a user would: edits go in by editModel, undo and redo
 * put earlier diagrams back, and the tests read the active model, the history sizes and the
 * availability flags. Time is faked throughout, because after each undo or redo the next one is
 * refused for 100 ms. The history manager and the store outlive a single test, so each begins with
 * a model under a new random key.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { EventBus } from '@/core/bus/EventBus';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { editModel } from '@/editing/editModel';
import { randomId } from '@/model/records/ids';
import { identityOf } from '@/model/records/model';
import type { EntityBox } from '@/model/records/nodes';
import { buildModel } from '../../../test/buildModel';
import { historyManager } from './historyManager';
import { dropDetour, recordReload, redo, undo } from './recording';

const { setModelInfo, markModelSaved, setDiagramMode } = commonActions;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  const shop = buildModel({ 고객: ['#고객번호'], 주문: ['#주문번호'] });
  store.dispatch(setModelInfo({ ...shop, key: randomId(10) }));
});

afterEach(() => {
  // The lock of the last undo is released by a timer and lives in a module variable. Dropped with
  // the fake clock, that timer would leave the lock set, and the next test's first undo would do
  // nothing.
  vi.runOnlyPendingTimers();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const xOf = (id: string) => activeModel().nodes.find((node) => node.id === id)?.position.x;

function moveTo(id: string, x: number) {
  editModel(({ nodes }) => ({
    nodes: nodes.map((node) => (node.id === id ? { ...node, position: { x, y: 0 } } : node)),
  }));
}

/**
 * Moves the clock on by the length of the lock, so that a following undo or redo is accepted.
 */
function step(run: () => void) {
  run();
  vi.advanceTimersByTime(100);
}

/**
 * Nudges are left out of these numbers, though they can be undone.
 */
const sizes = () => historyManager.getSize(identityOf(activeModel()));

test('thirty steps lead back, and a model edited before them still has something to save', () => {
  // Each step holds the state before its move. Of 35 steps the newest 30 stay, from the sixth move
  // on, and that one started at 500.
  for (let i = 1; i <= 35; i++) moveTo('고객', i * 100);
  // Ten more undos than there are steps: the surplus ones find an empty past and change nothing.
  for (let i = 0; i < 40; i++) step(undo);
  expect(xOf('고객')).toBe(500);
  expect(activeModel().changed).toBe(true);
  expect(store.getState().base.common).toMatchObject({ canUndo: false, canRedo: true });
});

test('a model undone to the state it was opened in has nothing to save, until redo', () => {
  moveTo('고객', 500);
  // The diagram mode is among the settings that isSameWork ignores, so switching it does not count
  // as unsaved work after the undo.
  store.dispatch(setDiagramMode('P'));
  step(undo);
  expect(activeModel()).toMatchObject({ changed: false });
  step(redo);
  expect([xOf('고객'), activeModel().changed]).toEqual([500, true]);
});

test('a step still tells what it changed and when after it was undone and redone', () => {
  moveTo('고객', 500);
  const newest = () => historyManager.get(identityOf(activeModel()))?.past.at(-1);
  const { action, timestamp } = newest() ?? {};
  // Undo and redo each build a new record, and the clock moves 100 ms each time, so a step stamped
  // anew would show a later time.
  step(undo);
  step(redo);
  expect(newest()).toMatchObject({ action, timestamp });
});

test('undo after a save keeps the version the server gave, and leaves something to save', () => {
  moveTo('고객', 500);
  const { key } = activeModel();
  store.dispatch(setModelInfo({ ...activeModel(), dgrmVerNo: '7', openMethod: '서버' }));
  store.dispatch(markModelSaved(key));
  // Only the diagram comes from the step; key, version and open method stay those of the current
  // model. The saved state has the box at 500, so going back leaves a difference to save.
  step(undo);
  expect(activeModel()).toMatchObject({ key, dgrmVerNo: '7', openMethod: '서버', changed: true });
});

test('who edits right after an undo can undo that too', () => {
  moveTo('고객', 500);
  // Both run without time passing between them, so the edit arrives while the lock of the undo is
  // still set.
  step(() => {
    undo();
    moveTo('고객', 40);
  });
  // The new edit has emptied the redo list. Its own step starts at 0, where the undo had led, and
  // not at 500.
  expect(sizes()).toEqual({ past: 1, future: 0 });
  step(undo);
  expect(xOf('고객')).toBe(0);
});

test('boxes nudged since an edit go back by themselves, and redo moves them again', () => {
  const nameOf = () => activeModel().nodes[0].data.entityName;
  const rename = (entityName: string) =>
    editModel(({ nodes: [customer, ...others] }) => ({
      nodes: [{ ...customer, data: { ...customer.data, entityName } } as EntityBox, ...others],
    }));
  const start = xOf('고객') ?? 0;
  const seen = () => [nameOf(), (xOf('고객') ?? 0) - start];
  rename('회원');
  // Four small moves in a row are undone together: the third undo below leads from 49 straight to
  // 0.
  for (const dx of [1, 2, 25, 49]) moveTo('고객', start + dx);
  rename('손님');
  moveTo('고객', start + 50);
  // Only the two renames are counted, although four undos are needed to get back to the start.
  expect(sizes()).toEqual({ past: 2, future: 0 });

  const states = [seen()];
  for (const run of [undo, undo, undo, undo, redo, redo, redo, redo]) {
    step(run);
    states.push(seen());
  }
  const [all, ...way] = [
    ['손님', 50],
    ['손님', 49],
    ['회원', 49],
    ['회원', 0],
    ['고객', 0],
  ];
  // Nine states in all: the starting one, four on the way back, then the same places in reverse
  // order up to the starting one again.
  expect(states).toEqual([all, ...way, ...way.slice(0, -1).reverse(), all]);
});

test('a box nudged there and back leaves nothing to undo', () => {
  const start = xOf('고객') ?? 0;
  moveTo('고객', start + 5);
  // A nudge alone is enough to enable undo, even though no list shows it.
  expect(store.getState().base.common.canUndo).toBe(true);
  moveTo('고객', start);
  expect(store.getState().base.common.canUndo).toBe(false);
});

test('what can be redone stays when the server gives several models anew as they are', () => {
  const models = ['하나', '둘'].map((key) => {
    store.dispatch(setModelInfo({ ...activeModel(), key }));
    moveTo('고객', 500);
    step(undo);
    return activeModel();
  });
  // Recording a reload empties the redo list of each model. The manager keeps the old list with
  // the new step itself, so recording the second model does not disturb what the first gets back
  // when its step is dropped.
  models.forEach(recordReload);
  models.forEach(dropDetour);
  expect(models.map(({ key }) => historyManager.getSize(key))).toEqual([
    { past: 0, future: 1 },
    { past: 0, future: 1 },
  ]);
});

test('undo leaves the name, the project and the settings that the model was given since', () => {
  moveTo('고객', 500);
  const since = { modelName: '새 이름', projectNm: '새 과제', modelConfig: { tableName: 'TB_' } };
  // Dispatched directly, not through editModel, so the undo that follows takes back the move.
  store.dispatch(setModelInfo({ ...activeModel(), ...since }));
  step(undo);
  expect(activeModel()).toMatchObject(since);
});

test.each<{ what: string; change: (entity: EntityBox) => EntityBox }>([
  { what: 'renaming', change: (entity) => ({ ...entity, data: { ...entity.data, entityName: '회원' } }) },
  { what: 'replacing', change: (entity) => ({ ...entity, id: '회원' }) },
])('$what an entity can be undone', ({ change }) => {
  const [customer, ...others] = activeModel().nodes;
  editModel(() => ({ nodes: [change(customer as EntityBox), ...others] }));
  step(undo);
  // Checks identity, not equality: history shares the stored records, and undo puts the very same
  // one back.
  expect(activeModel().nodes[0]).toBe(customer);
});

test('an edit while no model is open makes none: the user is told to', () => {
  store.dispatch(commonActions.resetState());
  const tell = vi.fn();
  EventBus.on('SHOW-MSG', tell);
  expect(editModel(({ nodes }) => ({ nodes: [...nodes] }))).toBe(false);
  // Taken off before the checks, so that a failing one does not leave the listener on the shared
  // bus.
  EventBus.off('SHOW-MSG', tell);
  expect(tell).toHaveBeenCalledWith('먼저 새 모델을 작성해주세요.', 'warning');
  expect(store.getState().base.common.multiModelData).toEqual({});
});
