import { type AttrItem, isNamed, toEdgeIdList } from '@/model/records/attributes';
import type { ModelRecord } from '@/model/records/model';
import {
  carriesLine,
  createCarriedKey,
  duplicateName,
  isCarried,
  shareKey,
  withoutLine,
} from './carriedKeys';
import type { PropagationTreeNode } from './identifierRecords';
import type { PropagationQuestion } from './keyChange';
import { ModelDraft } from './modelDraft';
import { renameCarriedKey } from './renameCarriedKey';
import { replaceItem } from './replaceItems';

/** Changes the ticked keys of a propagation tree. What was deleted meanwhile is passed over. */
export function applyPropagationSelection(
  model: ModelRecord,
  question: Omit<PropagationQuestion, 'kind'>,
  selectedIds: Iterable<string>,
): ModelRecord {
  const { mode, change, propagationTree, oldName = '', newName = '' } = question;
  const ticked = new Set(selectedIds);
  const draft = new ModelDraft(model);
  const changed = draft.items(change.entityId).find((item) => item.id === change.itemId) ?? change.sourceItem;

  const apply = (nodes: PropagationTreeNode[], source: AttrItem | undefined): void => {
    for (const node of nodes) {
      if (ticked.has(node.id)) {
        if (mode === 'add') addKey(draft, node, source ?? changed);
        else if (mode === 'remove') removeKey(draft, node);
        else renameKey(draft, node, oldName, newName);
      }
      const key = draft
        .items(node.entityId)
        .find((item) => carriesLine(item, node.edgeId) && item.text === node.attrName);
      apply(node.children, key);
    }
  };
  apply(propagationTree, changed);
  return draft.finish();
}

function addKey(draft: ModelDraft, node: PropagationTreeNode, source: AttrItem | undefined): void {
  const line = draft.line(node.edgeId);
  if (!line || !source) return;
  const items = draft.items(node.entityId);
  const existing = items.find((item) =>
    node.attrId ? item.id === node.attrId : item.text === node.attrName,
  );
  if (existing && carriesLine(existing, line.id)) return;
  if (existing && node.attrId) {
    const edgeId = [...toEdgeIdList(existing.edgeId).filter(Boolean), line.id];
    draft.changeItem(node.entityId, existing.id, { edgeId });
  } else if (existing && isCarried(existing)) {
    draft.changeItem(node.entityId, existing.id, shareKey(existing, line));
  } else if (!existing && !node.attrId) {
    const named = items.filter(isNamed);
    draft.setItems(node.entityId, [...named, createCarriedKey(line, source, node.attrName)]);
  } else {
    return;
  }
  draft.mapName(line.id, source.text, node.attrName);
  draft.relabel(line.id);
}

function removeKey(draft: ModelDraft, node: PropagationTreeNode): void {
  const items = draft.items(node.entityId);
  const key = items.find((item) => item.id === node.attrId);
  if (!key) return;
  const rest = withoutLine(key, node.edgeId);
  draft.setItems(
    node.entityId,
    items.flatMap((item) => (item !== key ? [item] : isCarried(rest) ? [rest] : [])),
  );
  draft.relabel(node.edgeId);
}

/** Two keys of one entity may follow the same rename; only a clash the user was shown makes equal names. */
function renameKey(draft: ModelDraft, node: PropagationTreeNode, oldName: string, newName: string): void {
  const items = draft.items(node.entityId);
  const key = items.find((item) => item.id === node.attrId);
  if (!key) return;
  const isTaken = node.conflictReason !== 'duplicate' && items.some((item) => item.text === newName);
  const name = isTaken ? duplicateName(newName, items) : newName;
  replaceItem(draft, node.entityId, renameCarriedKey(key, oldName, name));
}
