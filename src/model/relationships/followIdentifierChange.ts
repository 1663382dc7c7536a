import type { AttrItem } from '@/model/records/attributes';
import { attributesOf, entityNameOf, getOutgoingEdges } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { applyPropagationSelection } from './applyPropagationSelection';
import { isConfirmed } from './carriedKeys';
import { collectRecursively, type Followed } from './collectRecursively';
import {
  applyDemotion,
  collectAffectedEntities,
  type DemotionAction,
  looseColumnMessages,
} from './demoteIdentifier';
import { changedTo, type FollowUp, type KeyChange, type PropagationQuestion } from './keyChange';
import { ModelDraft } from './modelDraft';
import { settleOwnKeys } from './ownKeys';
import { replaceItems } from './replaceItems';

/**
 * Finds what attributes that became identifiers, or ceased to be, mean for the keys made of them, and asks.
 * `remembered` is the answer the user wants for all demotions.
 */
export function followIdentifierChange(
  model: ModelRecord,
  { entityId, itemIds, isIdentifier }: FollowUp,
  remembered?: DemotionAction,
): KeyChange {
  const items = attributesOf(model, entityId).filter((item) => item.text && itemIds.includes(item.id));
  if (items.length === 0 || !getOutgoingEdges(model.edges, entityId).some(isConfirmed)) {
    return changedTo(model);
  }
  if (isIdentifier) {
    const followed = items.map((item) => ({
      itemId: item.id,
      oldName: '',
      newName: item.text,
      identifier: item,
    }));
    const draft = new ModelDraft(model);
    settleOwnKeys(draft, entityId);
    const settled = draft.finish();
    return changedTo(settled, askAbout(settled, entityId, 'add', followed));
  }
  const [item] = items;
  const { id: itemId, text: sourceAttrName } = item;
  const found = collectAffectedEntities(model, entityId, item);
  if (found.affectedEntities.length === 0) {
    // Copies that were there before stay; they only let go of the line that no longer brings them.
    const kept = applyDemotion(model, entityId, itemId, 'keep').model;
    return changedTo(kept, [], [...found.messages, ...looseColumnMessages(model, kept, { entityId, item })]);
  }
  if (remembered) return applyDemotion(model, entityId, itemId, remembered);
  const sourceEntityName = entityNameOf(model.nodes, entityId);
  const { affectedEntities, messages } = found;
  const question = { entityId, itemId, sourceEntityName, sourceAttrName, affectedEntities };
  return changedTo(model, [{ kind: 'demotion', ...question }], messages);
}

/** The question about the keys that these identifiers reach; none when they reach no key. */
export function askAbout(
  model: ModelRecord,
  entityId: string,
  mode: PropagationQuestion['mode'],
  followed: Followed[],
): PropagationQuestion[] {
  const changes = collectRecursively(model, entityId, mode, followed);
  if (changes.every(({ tree }) => tree.length === 0)) return [];
  const sourceEntityName = entityNameOf(model.nodes, entityId);
  return [{ kind: 'propagation', mode, entityId, sourceEntityName, changes }];
}

/**
 * `selectedIds`: the keys that follow, or null when the user cancelled. Then renamed identifiers get their old
 * names back, and the keys of removed ones stay as ordinary attributes.
 */
export function answerPropagation(
  model: ModelRecord,
  question: PropagationQuestion,
  selectedIds: string[] | null,
): KeyChange {
  const { mode, entityId, changes } = question;
  if (selectedIds || mode === 'remove') {
    return changedTo(applyPropagationSelection(model, question, selectedIds ?? []));
  }
  if (mode === 'add') return changedTo(model);
  const renamed = new Map(changes.map((change) => [change.itemId, change]));
  const draft = new ModelDraft(model);
  const oldNameOf = ({ id, text }: AttrItem) => {
    const change = renamed.get(id);
    return change?.newName === text ? change.oldName : text;
  };
  replaceItems(
    draft,
    entityId,
    draft.items(entityId).map((item) => ({ ...item, text: oldNameOf(item) })),
  );
  return changedTo(draft.finish());
}
