import type { AttrItem } from '@/model/records/attributes';
import { entityNameOf, findAttrGroup, getOutgoingEdges } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { applyPropagationSelection } from './applyPropagationSelection';
import { isConfirmed } from './carriedKeys';
import { collectRecursively } from './collectRecursively';
import {
  applyDemotion,
  collectAffectedEntities,
  type DemotionAction,
  unmappedLineMessages,
} from './demoteIdentifier';
import type { IdentifierChange } from './identifierRecords';
import { changedTo, type KeyChange, type PropagationQuestion } from './keyChange';
import { ModelDraft } from './modelDraft';
import { replaceItem } from './replaceItems';

/**
 * Finds what an identifier's change means for the keys made of it, and asks. `remembered` is the answer
 * the user wants for all demotions.
 */
export function followIdentifierChange(
  model: ModelRecord,
  change: IdentifierChange,
  remembered?: DemotionAction,
): KeyChange {
  const lines = getOutgoingEdges(model.edges, change.entityId).filter(isConfirmed);
  if (lines.length === 0) return changedTo(model);
  const item = itemOf(model, change);
  const attrName = change.text || item?.text || '';
  const identifier = { text: attrName, physicalName: item?.physicalName };

  switch (change.type) {
    case 'add':
    case 'non_identifier_to_identifier':
      return item ? askAbout(model, change, 'add', { ...identifier, text: attrName }) : changedTo(model);
    case 'remove': {
      if (!attrName) return changedTo(model);
      const asked = askAbout(model, change, 'remove', identifier);
      return asked.questions.length > 0
        ? asked
        : changedTo(model, [], unmappedLineMessages(model, lines, identifier));
    }
    case 'rename': {
      const { oldName, newName } = change;
      if (!oldName || !newName) return changedTo(model);
      return askAbout(model, change, 'rename', { ...identifier, text: newName });
    }
    case 'identifier_to_non_identifier': {
      const { affectedEntities, messages } = collectAffectedEntities(model, change.entityId, identifier);
      if (affectedEntities.length === 0) {
        // Copies that other lines carry too stay; they only let go of the line that no longer brings them.
        return changedTo(applyDemotion(model, change, 'keep').model, [], messages);
      }
      if (remembered) return applyDemotion(model, change, remembered);
      const sourceEntityName = entityNameOf(model.nodes, change.entityId);
      const question = { sourceEntityName, sourceAttrName: attrName, affectedEntities };
      return changedTo(model, [{ kind: 'demotion', change, ...question }], messages);
    }
    case 'update':
      return changedTo(model);
  }
}

function askAbout(
  model: ModelRecord,
  change: IdentifierChange,
  mode: PropagationQuestion['mode'],
  identifier: Pick<AttrItem, 'text' | 'physicalName'>,
): KeyChange {
  const { entityId, oldName, newName } = change;
  const propagationTree = collectRecursively(model, { entityId, identifier, mode, newName });
  if (propagationTree.length === 0) return changedTo(model);
  const names =
    mode === 'rename' ? { attrName: oldName ?? '', oldName, newName } : { attrName: identifier.text };
  const sourceEntityName = entityNameOf(model.nodes, entityId);
  const question = { mode, change, sourceEntityName, ...names, propagationTree };
  return changedTo(model, [{ kind: 'propagation', ...question }]);
}

/** `selectedIds`: the keys that follow, or null when the user cancelled. A cancelled rename is taken back. */
export function answerPropagation(
  model: ModelRecord,
  question: PropagationQuestion,
  selectedIds: string[] | null,
): KeyChange {
  if (selectedIds) return changedTo(applyPropagationSelection(model, question, selectedIds));
  const { mode, change, oldName, newName } = question;
  const item = itemOf(model, change);
  if (mode !== 'rename' || !oldName || !item || item.text !== newName) return changedTo(model);
  const draft = new ModelDraft(model);
  replaceItem(draft, change.entityId, { ...item, text: oldName });
  return changedTo(draft.finish());
}

const itemOf = (model: ModelRecord, { entityId, itemId }: IdentifierChange): AttrItem | undefined =>
  findAttrGroup(model.attrs, entityId)?.items.find((item) => item.id === itemId);
