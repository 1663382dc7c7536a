/*
 * Drives the editing functions through pseudo-random walks and checks that a decision, meaning an
 * edit with the answers to all questions it opens, is one undo step. Each round notes the model
 * and the history size, runs one action, then answers or cancels questions until none is open. The
 * model must then have no faults, and undo and redo must lead to exactly the states before and
 * after. Store, history and open questions are shared across walks, so each walk uses a model key
 * of its own and starts without questions.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { historyManager } from '@/core/history/historyManager';
import { isSameWork } from '@/core/history/isSameWork';
import { redo, undo } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { nodesOf } from '@/model/relationships/collectRecursively';
import { applyDemotion } from '@/model/relationships/demoteIdentifier';
import { answerPropagation } from '@/model/relationships/followIdentifierChange';
import { keepBoth } from '@/model/relationships/keepBoth';
import { mergeAttributes } from '@/model/relationships/mergeAttributes';
import { resolveAttributeConflicts } from '@/model/relationships/resolveAttributeConflicts';
import { buildModel } from '../../test/buildModel';
import { faultsOf } from '../../test/checkModel';
import { deleteAttribute, insertRow, pasteNames, renameAttribute, setSymbol } from './attributes';
import { deleteNodes } from './entities';
import { answerQuestion, cancelQuestion, forgetQuestions, openQuestion, type Question } from './questions';
import {
  confirmLine,
  connect,
  deleteLine,
  restoreLine,
  setIdentifying,
  unconfirmLine,
} from './relationships';

beforeEach(() => {
  vi.useFakeTimers();
  forgetQuestions();
});
// Timers still waiting fire on the fake clock; with real timers back first, they could no longer
// be run from here.
afterEach(() => {
  vi.runOnlyPendingTimers();
  vi.useRealTimers();
});

const SEEDS = Array.from({ length: 20 }, (_, i) => i + 1);

test.each(SEEDS)('one step back takes back one decision: walk %i', (seed) => {
  // The seed alone decides the walk, so a failing one can be repeated. Products stay below 2^53
  // and are therefore exact. Seed 1 starts at 7919, the first draw makes that 382258049, and
  // `random(3)` would give 2.
  let state = seed * 7919;
  const random = (below: number) => {
    state = (state * 48271) % 2147483647;
    return state % below;
  };
  const pick = <Item>(list: readonly Item[]): Item => list[random(list.length)];
  const log: string[] = [];

  // Tells whether the model must now equal the one before the action. That holds for a cancelled
  // question, except a propagation in mode `add`, where the walk demands nothing.
  const answer = (question: Question): boolean => {
    const isCancelled = random(3) === 0;
    log.push(`${question.kind}${isCancelled ? ':취소' : ''}`);
    if (isCancelled) {
      cancelQuestion(question);
      return question.kind !== 'propagation' || question.mode !== 'add';
    }
    switch (question.kind) {
      case 'conflict': {
        const choice = pick(['replace', 'duplicate'] as const);
        answerQuestion(question, (model) => resolveAttributeConflicts(model, question, choice));
        break;
      }
      case 'propagation': {
        // About three in four nodes are ticked. Duplicates are left out first, so they use up no
        // random number.
        const nodes = nodesOf(question.changes.flatMap((change) => change.tree));
        const ids = nodes
          .filter((node) => node.conflictReason !== 'duplicate' && random(4))
          .map(({ id }) => id);
        answerQuestion(question, (model) => answerPropagation(model, question, ids));
        break;
      }
      case 'demotion': {
        const { entityId, itemId } = question;
        const choice = pick(['delete', 'keep'] as const);
        answerQuestion(question, (model) => applyDemotion(model, entityId, itemId, choice));
        break;
      }
      case 'merge': {
        const rule = pick([mergeAttributes, keepBoth]);
        answerQuestion(question, (model) => rule(model, question.mergeInfo));
      }
    }
    return false;
  };

  const names = ['가', '나', '다', '라', '마'];
  const key = `decisions-${seed}`;
  const model = buildModel(
    Object.fromEntries(names.map((name) => [name, [`#${name}번호`, `#${name}순번`, '이름']])),
    [],
    { key },
  );
  store.dispatch(commonActions.setModelInfo(model));
  // Looks into the active model at each call, since earlier rounds may have removed the entity or
  // attribute.
  const row = () => {
    const { entityId, items } = pick(activeModel().attrs);
    return { entityId, item: pick(items) };
  };
  // With no line left the id is empty, and the action has to cope with an unknown line.
  const line = () => pick(activeModel().edges)?.id ?? '';
  // Clashes are frequent, as '가번호' and its like exist from the start; one draw in 24 is the empty
  // name.
  const name = () => `${pick([...names, ''])}${pick(['번호', '순번', '이름', ''])}`;
  const draw = () =>
    connect({
      source: pick(activeModel().nodes).id,
      target: pick(activeModel().nodes).id,
      sourceHandle: `source_right${1 + random(9)}`,
      targetHandle: `target_left${1 + random(9)}`,
      relType: pick(['IR', 'IR', 'NR'] as const),
    });
  const actions: Record<string, () => unknown> = {
    draw,
    rename: () => {
      const { entityId, item } = row();
      return renameAttribute(entityId, item.id, name());
    },
    delete: () => {
      const { entityId, item } = row();
      return deleteAttribute(entityId, item.id);
    },
    symbol: () => {
      const { entityId, item } = row();
      return setSymbol(entityId, item.id, pick(['#', '*', 'o'] as const));
    },
    paste: () => {
      const { entityId, item } = row();
      return pasteNames(
        entityId,
        [item.id],
        Array.from({ length: 1 + random(3) }, () => name() || '새이름'),
      );
    },
    insert: () => {
      // Two edits in one action: a question can only concern the name, so cancelling it may leave
      // the new row.
      const { entityId, item } = row();
      const added = insertRow(entityId, item.id, 'after');
      return renameAttribute(entityId, added.id, name());
    },
    unrelate: () => deleteLine(line(), { keepsAttributes: random(2) === 0 }),
    identify: () => setIdentifying(line(), random(2) === 0),
    suggest: () => unconfirmLine(line()),
    confirm: () => confirmLine(line()),
    restore: () => restoreLine(line()),
    // At least three entities remain, so `pick` finds one in every round.
    remove: () => activeModel().nodes.length > 3 && deleteNodes([pick(activeModel().nodes).id]),
  };

  const move = (act: () => void) => {
    act();
    vi.advanceTimersByTime(100);
  };
  for (let i = 0; i < 60; i++) {
    // A full history drops its oldest step.
    if (historyManager.getSize(key).past > 20) historyManager.histories.delete(key);
    const before = activeModel();
    const steps = historyManager.getSize(key);
    // `draw` is listed three times among 14 entries, which keeps lines coming while other actions
    // delete them.
    const action = pick([...Object.keys(actions), 'draw', 'draw']);
    log.push(`\n${action}`);
    actions[action]();
    let isCancelled = false;
    // One answer can open the next question. Only the last verdict counts: cancelling a later
    // question must also take back what earlier answers did.
    for (let question = openQuestion(); question; question = openQuestion()) isCancelled = answer(question);
    const after = activeModel();
    const story = log.slice(-12).join(' ');
    expect(faultsOf(after), story).toEqual([]);
    if (isCancelled && action !== 'insert')
      expect(isSameWork(after, before), `cancelled: ${story}`).toBe(true);
    // Without a change the history must keep its size in both directions, and there is no step to
    // undo.
    if (isSameWork(after, before)) {
      expect(historyManager.getSize(key), `no step: ${story}`).toEqual(steps);
      continue;
    }
    move(undo);
    expect(isSameWork(activeModel(), before), `undone: ${story}`).toBe(true);
    move(redo);
    expect(isSameWork(activeModel(), after), `redone: ${story}`).toBe(true);
    // What can be redone outlives a decision that changes nothing.
    if (random(3) === 0) move(undo);
  }
});
