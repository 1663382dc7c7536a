import { type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import type { ModelRecord } from '@/model/records/model';
import { asOrdinary, duplicateName, findKey, withoutLine } from './carriedKeys';
import { carryIdentifiers } from './carryIdentifiers';
import { nodesOf } from './collectRecursively';
import type { PropagationTreeNode } from './identifierRecords';
import type { IdentifierChange, PropagationQuestion } from './keyChange';
import { ModelDraft } from './modelDraft';
import { settleOwnKeys } from './ownKeys';
import { replaceItems } from './replaceItems';
import { asBefore } from './symbolsBefore';
import { isHeld } from './takeKeysBack';

/** Changes the ticked keys of a propagation question. What was deleted meanwhile is passed over. */
export function applyPropagationSelection(
  model: ModelRecord,
  { mode, entityId, changes }: Omit<PropagationQuestion, 'kind' | 'sourceEntityName'>,
  selectedIds: Iterable<string>,
): ModelRecord {
  const ticked = new Set(selectedIds);
  const draft = new ModelDraft(model);
  if (mode === 'rename') renameKeys(draft, changes, ticked);
  for (const { itemId, tree } of changes) {
    const source = draft.items(entityId).find((item) => item.id === itemId);
    if (mode === 'add' && source) addKeys(draft, tree, source, ticked);
    if (mode === 'remove') cutKeys(draft, tree, ticked);
  }
  settleOwnKeys(draft, entityId);
  return draft.finish();
}

function addKeys(
  draft: ModelDraft,
  tree: PropagationTreeNode[],
  source: AttrItem,
  ticked: ReadonlySet<string>,
): void {
  for (const { id, edgeId, entityId, children } of tree) {
    if (ticked.has(id)) carryIdentifiers(draft, edgeId, { identifierId: source.id });
    const line = draft.line(edgeId);
    const key = line && findKey(line, draft.items(entityId), source);
    // Without this key, those further down have nothing to come from.
    if (key) addKeys(draft, children, key, ticked);
  }
}

/** Cuts the keys of a lost identifier. One that goes on identifying its entity keeps those that it has passed on. */
function cutKeys(draft: ModelDraft, tree: PropagationTreeNode[], ticked: ReadonlySet<string>): void {
  for (const node of tree) {
    cutKey(draft, node, ticked.has(node.id));
    const isLeft = draft.identifiers(node.entityId).some(({ id }) => id === node.attrId);
    if (!isLeft) cutKeys(draft, node.children, ticked);
  }
}

/** Takes a line from a key. Once no line carries the key, it goes (`isGone`) or belongs to its entity alone. */
function cutKey(draft: ModelDraft, { entityId, attrId, edgeId }: PropagationTreeNode, isGone: boolean): void {
  const items = draft.items(entityId);
  const key = items.find((item) => item.id === attrId);
  if (!key) return;
  const rest = asBefore(draft, edgeId, withoutLine(key, edgeId));
  const isKept = isHeld(draft, entityId, rest);
  const left = isKept ? [rest] : isGone ? [] : [asOrdinary(rest)];
  draft.setItems(
    entityId,
    items.flatMap((item) => (item === key ? left : [item])),
  );
  for (const id of toEdgeIdList(key.edgeId)) draft.relabel(id);
}

/** Renames the ticked keys, all of an entity at once: they may take each other's names. */
function renameKeys(draft: ModelDraft, changes: IdentifierChange[], ticked: ReadonlySet<string>): void {
  const byEntity = new Map<string, Map<string, { node: PropagationTreeNode; oldName: string }>>();
  for (const { oldName, tree } of changes) {
    for (const node of nodesOf(tree)) {
      if (!ticked.has(node.id) || !node.attrId) continue;
      const keys = byEntity.get(node.entityId) ?? new Map();
      byEntity.set(node.entityId, keys.set(node.attrId, { node, oldName }));
    }
  }
  for (const [entityId, keys] of byEntity) {
    const items = draft.items(entityId);
    const next = items.filter((item) => !keys.has(item.id));
    const renamed = new Map<string, AttrItem>();
    for (const item of items) {
      const { node, oldName } = keys.get(item.id) ?? {};
      if (!node?.newAttrName) continue;
      const isTaken = next.some((other) => other.text === node.newAttrName);
      const text = isTaken ? duplicateName(node.newAttrName, next) : node.newAttrName;
      // A copy that was mapped by hand keeps the name of its source.
      const sourceText = item.sourceText === oldName ? node.newAttrName : item.sourceText;
      const key = { ...item, text, sourceText };
      renamed.set(item.id, key);
      next.push(key);
    }
    replaceItems(
      draft,
      entityId,
      items.map((item) => renamed.get(item.id) ?? item),
    );
  }
}
