import { expect, test } from 'vitest';
import { EventBus } from '@/core/bus/EventBus';
import { historyManager } from '@/core/history/historyManager';
import { isSameWork } from '@/core/history/isSameWork';
import { isUndoRedoInProgress } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { saveGroup } from '@/editing/groups';
import { buildModel } from '../../test/buildModel';
import { faultsOf } from '../../test/checkModel';
import { showDiagram } from '../../test/showDiagram';
import { initialOptions } from './relationships/groupEdit';

const STEPS = 60;
/** Some edits are two steps. */
const MOST_UNDOABLE = historyManager.maxHistorySize - 2;

const press = (code: string, key: string, ctrlKey = false) =>
  document.body.dispatchEvent(new KeyboardEvent('keydown', { code, key, ctrlKey, bubbles: true }));

const drawn = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

/** Says yes to whatever is asked. */
async function answerQuestions(): Promise<void> {
  for (let i = 0; i < 20; i++) {
    await drawn();
    const buttons = [...document.querySelectorAll<HTMLButtonElement>('[role="dialog"] button:enabled')];
    const yes = buttons.findLast((button) => /삭제|추가|적용|진행|확인/.test(button.textContent ?? ''));
    if (!yes) return;
    yes.click();
  }
}

test.each([1, 2, 3, 44])(
  'whatever user %i does, the model stays sound and can be undone to its start',
  async (seed) => {
    let state = seed * 7919;
    const random = (below: number) => {
      state = (state * 48271) % 2147483647;
      return state % below;
    };
    const pick = <Item,>(list: Item[]): Item => list[random(list.length)];

    const key = `random-${seed}`;
    const model = buildModel({ 고객: ['#고객번호', '이름'], 주문: ['#주문번호'], 상품: ['#상품번호'] }, [], {
      key,
    });
    await showDiagram(model);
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
      unrelate: () => EventBus.emit('EDGE-DELETE', line()),
      suggest: () => EventBus.emit('EDGE_UNCONFIRM', { edgeId: line() }),
      confirm: () => EventBus.emit('EDGE_CONFIRM', { edgeId: line() }),
      group: () => {
        const kind = pick(['exclusive', 'subtype'] as const);
        const end = kind === 'exclusive' ? 'target' : 'source';
        const first = pick(activeModel().edges);
        const lines = activeModel().edges.filter((other) => other[end] === first[end]);
        const lineIds = lines.map(({ id }) => id);
        if (lines.length > 1) saveGroup({ kind, lineIds, options: initialOptions({ lineIds }) });
      },
      remove: () => EventBus.emit('ENTITY-DELETE', entity()),
      copy: () => {
        if (activeModel().nodes.length > 12) return;
        press('KeyA', 'a', true);
        press('KeyC', 'c', true);
        press('KeyV', 'v', true);
      },
      nudge: () => {
        press('KeyA', 'a', true);
        press('ArrowLeft', 'ArrowLeft');
      },
      switch: () => {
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
    while (done.length < STEPS && historyManager.getSize(key).past < MOST_UNDOABLE) {
      const name = pick([...names, 'relate', 'relate', 'relate', 'extend']);
      done.push(name);
      actions[name]();
      await answerQuestions();
      expect(faultsOf(activeModel()), done.join(', ')).toEqual([]);
    }

    EventBus.emit('FLOW-SAVE');
    while (historyManager.canUndo(key)) {
      actions.undo();
      isUndoRedoInProgress.current = false;
    }
    expect(isSameWork(activeModel(), model), done.join(', ')).toBe(true);
  },
);
