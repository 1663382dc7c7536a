/*
 * Makes random changes to a model, as a user might, and answers the questions they raise. An Edit
 * gets a model and a Pick, which makes its choices, and returns a KeyChange; settle then turns
 * that into a plain model. Edits that do not fit the drawn record return the model as it is.
 * Settled models are frozen, so a later rule that writes into one fails at once. randomNumbers
 * gives a sequence that can be repeated from its seed, but the counter for new names runs on
 * across edits.
 */
import { type AttrItem, createEmptyAttr, marksOf } from '@/model/records/attributes';
import type { RelType } from '@/model/records/edges';
import { HANDLE_SPOTS } from '@/model/records/handles';
import type { ModelRecord } from '@/model/records/model';
import { changeAttributes } from '@/model/relationships/changeAttributes';
import { nodesOf } from '@/model/relationships/collectRecursively';
import {
  confirmRelationship,
  restoreRelationship,
  unconfirmRelationship,
} from '@/model/relationships/confirmRelationship';
import { correctAttributes } from '@/model/relationships/correctAttributes';
import { connectEntities } from '@/model/relationships/createRelationship';
import { applyDemotion } from '@/model/relationships/demoteIdentifier';
import { answerPropagation, followIdentifierChange } from '@/model/relationships/followIdentifierChange';
import { changedTo, type KeyChange, type KeyQuestion } from '@/model/relationships/keyChange';
import { mergeAttributes } from '@/model/relationships/mergeAttributes';
import { reconnectRelationship } from '@/model/relationships/reconnectRelationship';
import { setIdentifying, setNullable } from '@/model/relationships/relationshipOptions';
import {
  removeNodes,
  removeRelationship,
  removeRelationshipKeepAttrs,
} from '@/model/relationships/removeRelationship';
import {
  cancelAttributeConflicts,
  resolveAttributeConflicts,
} from '@/model/relationships/resolveAttributeConflicts';

/**
 * Chooses one member of a list. The caller supplies it, so a repeatable Pick makes the same
 * choices again.
 */
export type Pick = <Item>(list: readonly Item[]) => Item;
export type Edit = (model: ModelRecord, pick: Pick) => KeyChange;

/**
 * Handles are drawn by role, so a source end is never given a spot meant for targets.
 */
const spots = (role: string) => HANDLE_SPOTS.filter((spot) => spot.role === role).map((spot) => spot.id);

/**
 * Lifts a change of one line to an Edit. Without lines there is nothing to pick, and the model
 * stays as it is.
 */
const onLine =
  (change: (model: ModelRecord, lineId: string, pick: Pick) => KeyChange): Edit =>
  (model, pick) =>
    model.edges.length > 0 ? change(model, pick(model.edges).id, pick) : changedTo(model);

/**
 * Both ends are drawn independently, so an entity may be connected to itself. With an even Pick,
 * three of four lines are confirmed and two of three are of type IR.
 */
const draw: Edit = (model, pick) =>
  connectEntities(
    model,
    {
      source: pick(model.nodes).id,
      target: pick(model.nodes).id,
      sourceHandle: pick(spots('source')),
      targetHandle: pick(spots('target')),
      isConfirmed: pick([true, true, true, false]),
    },
    pick<RelType>(['IR', 'IR', 'NR']),
  );

/** What the user does in the attribute list of an entity. */
const onItem =
  (edit: (item: AttrItem) => Partial<AttrItem> | null, includesKeys = false): Edit =>
  (model, pick) => {
    // The text of the item is read right away, so the picked group must have at least one item.
    const group = pick(model.attrs);
    const item = pick(group.items);
    // Items without a name are left alone, and so are those that came over a line, unless
    // includesKeys is set. An edgeId may be one id or a list, hence the flattening.
    if (!item.text || (!includesKeys && [item.edgeId].flat().some(Boolean))) return changedTo(model);
    const fields = edit(item);
    // The picked item is recognised by identity. Fields from the edit are laid over a copy of it,
    // whereas null removes it from the list.
    const items = group.items.flatMap((other) =>
      other !== item ? [other] : fields ? [{ ...item, ...fields }] : [],
    );
    return changeAttributes(model, group.entityId, items);
  };

/**
 * Shared by all edits that invent a name and never set back here, so invented names do not repeat
 * within a run.
 */
let names = 0;

/**
 * Pairs of a label and an edit. An entry that stands here several times, as "draw" does, is drawn
 * that much more often by an even Pick, which keeps lines coming while other edits remove them.
 */
export const EDITS: [string, Edit][] = [
  ['draw', draw],
  ['draw', draw],
  ['draw', draw],
  ['remove', onLine((model, id) => removeRelationship(model, id))],
  ['remove, keep keys', onLine((model, id) => removeRelationshipKeepAttrs(model, id))],
  [
    'reconnect',
    onLine((model, id, pick) => {
      // Surely found, because onLine picked the id from the edges of this same model.
      const line = model.edges.find((edge) => edge.id === id)!;
      const ends = { sourceHandle: pick(spots('source')), targetHandle: pick(spots('target')) };
      // At most one end moves to another entity. With "none" only the handles change, and a moved
      // end may also land on the entity it had.
      const moved = pick(['source', 'target', 'none']);
      const source = moved === 'source' ? pick(model.nodes).id : line.source;
      const target = moved === 'target' ? pick(model.nodes).id : line.target;
      return reconnectRelationship(model, id, { source, target, ...ends });
    }),
  ],
  ['confirm', onLine(confirmRelationship)],
  ['unconfirm', onLine(unconfirmRelationship)],
  ['restore', onLine((model, id) => (isBare(model, id) ? restoreRelationship(model, id) : changedTo(model)))],
  ['make identifying', onLine((model, id) => setIdentifying(model, id, true))],
  ['make non-identifying', onLine((model, id) => setIdentifying(model, id, false))],
  ['allow null', onLine((model, id, pick) => setNullable(model, id, pick([true, false])))],
  ['promote', onItem(() => ({ symbol: '#', isIdentifier: true, isNotNull: true }))],
  ['demote', onItem(() => ({ symbol: 'o', isIdentifier: false, isNotNull: false }))],
  ['mark', (model, pick) => onItem(() => marksOf(pick(['#', '*', 'o'])), true)(model, pick)],
  ['delete attribute', onItem(() => null)],
  ['empty name', onItem(() => ({ text: '' }))],
  ['rename', onItem(() => ({ text: `이름${++names}` }), true)],
  ['name the column', onItem(() => ({ physicalName: `COL_${++names}` }), true)],
  [
    'swap names',
    (model, pick) => {
      const { entityId, items } = pick(model.attrs);
      const names = items.filter((item) => item.isIdentifier && item.text).map((item) => item.text);
      // Moves the names round by one: of A, B and C, A becomes C, B becomes A and C becomes B,
      // since at(-1) is the last name. All names change at once, so each new name is still in use
      // by a neighbour when the change begins.
      const next = new Map(names.map((name, i) => [name, names.at(i - 1) ?? name]));
      return changeAttributes(
        model,
        entityId,
        items.map((item) => (item.isIdentifier ? { ...item, text: next.get(item.text) ?? item.text } : item)),
      );
    },
  ],
  [
    'correct many',
    (model, pick) => {
      // The eight corrections are drawn independently, so several may hit the same attribute, and
      // a text may already belong to another one. The list of texts is built before one is picked,
      // so the counter goes up even if the new name is not used.
      const corrections = Array.from({ length: 8 }, () => {
        const { entityId, items } = pick(model.attrs);
        const text = pick([pick(items).text, pick(pick(model.attrs).items).text, `정정${++names}`]);
        const fields = pick<Partial<AttrItem>>([{ text }, { physicalName: pick(items).physicalName }]);
        return { entityId, attrId: pick(items).id, fields };
      });
      return changedTo(correctAttributes(model, corrections).model);
    },
  ],
  [
    'merge',
    (model, pick) => {
      const { entityId, items } = pick(model.attrs);
      // Both picks may give the same item; the check of the texts below then leaves the model
      // alone.
      const [sourceItem, targetItem] = [pick(items), pick(items)];
      const areNamed = sourceItem.text && targetItem.text;
      if (sourceItem.text === targetItem.text || !areNamed) return changedTo(model);
      const values = { oldValue: sourceItem.text, newValue: targetItem.text };
      // The merged attribute gets no name of its own, one that already exists in the entity, or a
      // new one.
      const name = pick([undefined, pick(items).text, `통합${++names}`]);
      return mergeAttributes(model, { entityId, sourceItem, targetItem, ...values }, name);
    },
  ],
  [
    'replace an entity',
    (model, pick) => {
      const { model: next } = removeNodes(model, [pick(model.nodes).id]);
      const id = `새${++names}`;
      // Copied from the model before the removal, so there is a node to copy even if the removed
      // entity was the only one. The id, entityId and name must be replaced together, as the
      // attributes find their entity by that id.
      const node = { ...model.nodes[0], id, data: { ...model.nodes[0].data, entityId: id, entityName: id } };
      // The new entity starts with one named identifier, so later edits find an item to work on
      // and lines have a key to carry.
      const items = [
        { ...createEmptyAttr(), text: `${id}ID`, symbol: '#', isIdentifier: true, isNotNull: true } as const,
      ];
      return changedTo({
        ...next,
        nodes: [...next.nodes, node as (typeof next.nodes)[number]],
        attrs: [...next.attrs, { entityId: id, items }],
      });
    },
  ],
];

/**
 * True if no attribute refers to the line. The "restore" edit goes ahead only in this case.
 */
const isBare = (model: ModelRecord, lineId: string) =>
  !model.attrs.some((group) => group.items.some((item) => [item.edgeId].flat().includes(lineId)));

/** Answers every question with some answer. */
export function settle(change: KeyChange, pick: Pick): ModelRecord {
  // The first model is frozen too, before any answer is worked out from it.
  let model = freeze(change.model);
  const questions = [...change.questions];
  for (let question = questions.shift(); question; question = questions.shift()) {
    const answer = answerTo(model, question, pick);
    model = freeze(answer.model);
    // New questions go to the front in their own order: if answering the first of A and B raises C
    // and D, then C, D and B are left.
    questions.unshift(...answer.questions);
  }
  return model;
}

/**
 * Unlike pressing Enter, this also takes the ways out: cancelling a conflict, refusing a
 * propagation, or deleting as well as keeping on a demotion.
 */
function answerTo(model: ModelRecord, question: KeyQuestion, pick: Pick): KeyChange {
  switch (question.kind) {
    case 'conflict': {
      const answer = pick(['replace', 'duplicate', 'cancel'] as const);
      if (answer === 'cancel') return cancelAttributeConflicts(model, question);
      return resolveAttributeConflicts(model, question, answer);
    }
    case 'propagation': {
      const nodes = nodesOf(question.changes.flatMap((change) => change.tree));
      // Two attributes of one name are the user's own affair.
      if (nodes.some((node) => node.conflictReason === 'duplicate')) {
        return answerPropagation(model, question, null);
      }
      const ids = nodes.map((node) => node.id);
      // Accepts all ids, a random part of them, or none by null. The random part is drawn even if
      // it is not chosen, so the number of picks used depends on the number of nodes.
      return answerPropagation(model, question, pick([ids, ids.filter(() => pick([true, false])), null]));
    }
    case 'demotion':
      return applyDemotion(model, question.entityId, question.itemId, pick(['delete', 'keep']));
    case 'follow-up':
      return followIdentifierChange(model, question);
  }
}

/** A rule that changes a record in place would damage the undo history; on frozen records it throws. */
export function freeze<Value>(value: Value): Value {
  // Stops at values that are already frozen, which spares shared records a second walk and ends
  // cycles. What lies inside an object that was frozen only on its surface is therefore not
  // reached.
  if (value && typeof value === 'object' && !Object.isFrozen(value)) {
    Object.freeze(value);
    Object.values(value).forEach(freeze);
  }
  return value;
}

/**
 * A multiplicative generator modulo 2^31 - 1. Seed 1 gives 48271 / 2147483647, about 0.0000225.
 * Seeds from 1 to 2147483646 keep the results strictly between 0 and 1, while seed 0 would give 0
 * forever. The products stay far below 2^53, so they are exact.
 */
export function randomNumbers(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state * 48271) % 2147483647;
    return state / 2147483647;
  };
}
