/*
 * Plays a made-up user against a drawn diagram, with actions drawn from a seeded number sequence,
 * so a seed gives the same draws on each run. Each step fires one action through the event bus,
 * the editing functions or key presses, then answers the dialogs it opened, then checks the active
 * model for faults. When enough steps are done, everything is undone and the result is compared
 * with the model the run began with. The actions read the active model afresh each time, so they
 * act on whatever the earlier ones left.
 */
import { expect, test } from 'vitest';
import { EventBus } from '@/core/bus/EventBus';
import { historyManager } from '@/core/history/historyManager';
import { isSameWork } from '@/core/history/isSameWork';
import { isUndoRedoInProgress } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { deleteAttribute, renameAttribute, setSymbol } from '@/editing/attributes';
import { saveGroup } from '@/editing/groups';
import { buildModel } from '../../test/buildModel';
import { faultsOf } from '../../test/checkModel';
import { showDiagram } from '../../test/showDiagram';
import { initialOptions } from './relationships/groupEdit';

/**
 * An upper bound: a run stops sooner when its history is nearly full.
 */
const STEPS = 60;
/** Two fewer than the history keeps, since some edits are two steps. */
const MOST_UNDOABLE = historyManager.maxHistorySize - 2;

const press = (code: string, key: string, ctrlKey = false) =>
  document.body.dispatchEvent(new KeyboardEvent('keydown', { code, key, ctrlKey, bubbles: true }));

/**
 * Resolves in a task queued from the next animation frame, so that what an action changed can
 * reach the page before buttons are looked for.
 */
const drawn = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

/** Says yes to most of what is asked. */
async function answerQuestions(random: (below: number) => number): Promise<void> {
  // One answer may lead to another question, so it asks again until no enabled dialog button is
  // left, for at most 20 rounds.
  for (let i = 0; i < 20; i++) {
    await drawn();
    const buttons = [...document.querySelectorAll<HTMLButtonElement>('[role="dialog"] button:enabled')];
    // One draw in four looks for the cancel button, the others for a word that agrees.
    const answer = random(4) === 0 ? /취소/ : /삭제|추가|적용|진행|확인/;
    // The last match in document order is taken, so where dialogs are stacked the later one in the
    // page is answered first. With no match nothing is clicked, and the next round draws anew.
    const button = buttons.findLast(({ textContent }) => answer.test(textContent ?? ''));
    if (buttons.length === 0) return;
    button?.click();
  }
}

// Fixed seeds let a failing run be repeated by its number.
test.each([1, 2, 3, 44])(
  'whatever user %i does, the model stays sound and can be undone to its start',
  async (seed) => {
    let state = seed * 7919;
    // The product stays below 2^53, so the arithmetic is exact, and the state never becomes 0. For
    // seed 1 the state goes from 7919 to 382258049, and random(4) then gives 1.
    const random = (below: number) => {
      state = (state * 48271) % 2147483647;
      return state % below;
    };
    // An empty list gives undefined, since a remainder by 0 is NaN; hence the optional chaining in
    // entity and line.
    const pick = <Item,>(list: Item[]): Item => list[random(list.length)];

    const key = `random-${seed}`;
    const model = buildModel({ 고객: ['#고객번호', '이름'], 주문: ['#주문번호'], 상품: ['#상품번호'] }, [], {
      key,
    });
    await showDiagram(model);
    // A second model under its own key gives the switch action somewhere to go.
    store.dispatch(commonActions.addMultiModelData({ ...model, key: 'other' }));

    const entity = () => pick(activeModel().attrs)?.entityId ?? '';
    const line = () => pick(activeModel().edges)?.id ?? '';
    const text = () => `${pick(['고객', '주문', '번호', '한글'])}${random(4)}`;
    const actions: Record<string, () => void> = {
      add: () => EventBus.emit('ENTITY-ADD', { entityName: text() }),
      write: () => EventBus.emit('MEMO-ADD', { content: text() }),
      relate: () =>
        EventBus.emit('RELATIONSHIP-ADD', {
          sourceEntityId: entity(),
          targetEntityId: entity(),
          relationType: pick(['IR', 'NR']),
        }),
      rename: () => EventBus.emit('ENTITY-UPDATE', { entityId: entity(), entityName: text() }),
      extend: () =>
        EventBus.emit('ATTRIBUTE-ADD', {
          entityId: entity(),
          attributeName: text(),
          isIdentifier: random(2) === 0,
        }),
      reidentify: () => {
        const { entityId, items } = pick(activeModel().attrs);
        const { id, text: name } = pick(items);
        const act = pick(['#', 'o', 'rename', 'delete'] as const);
        if (act === 'rename') renameAttribute(entityId, id, `${name}${random(4)}`);
        else if (act === 'delete') deleteAttribute(entityId, id);
        else setSymbol(entityId, id, act);
      },
      unrelate: () => EventBus.emit('EDGE-DELETE', line()),
      suggest: () => EventBus.emit('EDGE_UNCONFIRM', { edgeId: line() }),
      confirm: () => EventBus.emit('EDGE_CONFIRM', { edgeId: line() }),
      group: () => {
        const kind = pick(['exclusive', 'subtype'] as const);
        const end = kind === 'exclusive' ? 'target' : 'source';
        const first = pick(activeModel().edges);
        // Only lines that share an end can form a group: the child for an exclusive one, the
        // parent for a subtype. Without any lines the filter never calls back, so the undefined
        // first does no harm.
        const lines = activeModel().edges.filter((other) => other[end] === first[end]);
        const lineIds = lines.map(({ id }) => id);
        if (lines.length > 1) saveGroup({ kind, lineIds, options: initialOptions({ lineIds }) });
      },
      remove: () => EventBus.emit('ENTITY-DELETE', entity()),
      copy: () => {
        // Select all, copy and paste can double the boxes each time, so this stops once there are
        // more than 12.
        if (activeModel().nodes.length > 12) return;
        press('KeyA', 'a', true);
        press('KeyC', 'c', true);
        press('KeyV', 'v', true);
      },
      nudge: () => {
        press('KeyA', 'a', true);
        // Less than 30 pixels are no step.
        press('ArrowLeft', 'ArrowLeft', true);
      },
      switch: () => {
        // Ends on the tested model again, because the checks and the history count are about that
        // key.
        for (const shown of ['other', key]) {
          EventBus.emit('FLOW-SAVE', { isLeaving: true });
          store.dispatch(commonActions.setActiveModelKey(shown));
        }
      },
      undo: () => EventBus.emit('UNDO-EVENT'),
      redo: () => EventBus.emit('REDO-EVENT'),
    };

    const done: string[] = [];
    const names = Object.keys(actions);
    // Were the history to overflow, its oldest steps would be gone and the start could not be
    // reached by undoing.
    while (done.length < STEPS && historyManager.getSize(key).past < MOST_UNDOABLE) {
      // Of the 20 entries 4 are relate and 2 are extend, so lines and attributes, on which many
      // other actions depend, turn up more often.
      const name = pick([...names, 'relate', 'relate', 'relate', 'extend']);
      // Noted before it runs, so that the failure message ends with the action that broke the
      // model.
      done.push(name);
      actions[name]();
      await answerQuestions(random);
      expect(faultsOf(activeModel()), done.join(', ')).toEqual([]);
    }

    EventBus.emit('FLOW-SAVE');
    while (historyManager.canUndo(key)) {
      actions.undo();
      // This loop never yields, so nothing that waits for a later frame could clear the flag
      // between two undos.
      isUndoRedoInProgress.current = false;
    }
    expect(isSameWork(activeModel(), model), done.join(', ')).toBe(true);
  },
);
