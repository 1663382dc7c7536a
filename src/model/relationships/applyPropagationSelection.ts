import { type AttrItem, isNamed, toEdgeIdList } from '@/model/records/attributes';
import type { ModelRecord } from '@/model/records/model';
import {
  asOrdinary,
  carriesLine,
  createCarriedKey,
  duplicateName,
  isCarried,
  isIdentifying,
  shareKey,
  withoutLine,
} from './carriedKeys';
import { nodesOf } from './collectRecursively';
import type { PropagationTreeNode } from './identifierRecords';
import type { IdentifierChange, PropagationQuestion } from './keyChange';
import { ModelDraft } from './modelDraft';
import { isHeld } from './removeRelationship';
import { replaceItems } from './replaceItems';
import { asBefore, noteSymbol } from './symbolsBefore';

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
  return draft.finish();
}

function addKeys(
  draft: ModelDraft,
  tree: PropagationTreeNode[],
  source: AttrItem,
  ticked: ReadonlySet<string>,
): void {
  for (const node of tree) {
    if (ticked.has(node.id)) addKey(draft, node, source);
    const key = draft
      .items(node.entityId)
      .find((item) => carriesLine(item, node.edgeId) && item.text === node.attrName);
    // Without this key, those further down have nothing to come from.
    if (key) addKeys(draft, node.children, key, ticked);
  }
}

function addKey(draft: ModelDraft, node: PropagationTreeNode, source: AttrItem): void {
  const line = draft.line(node.edgeId);
  if (!line) return;
  const items = draft.items(node.entityId);
  const existing = items.find((item) =>
    node.attrId ? item.id === node.attrId : item.text === node.attrName,
  );
  if (existing && carriesLine(existing, line.id)) return;
  if (existing && node.attrId && !isIdentifying(line)) {
    const edgeId = [...toEdgeIdList(existing.edgeId).filter(Boolean), line.id];
    draft.changeItem(node.entityId, existing.id, { edgeId });
  } else if (existing && (node.attrId || isCarried(existing))) {
    if (!existing.isIdentifier) noteSymbol(draft, line.id, existing);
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
  draft.relabel(edgeId);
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
