import { EventBus } from '@/core/bus/EventBus';
import { editModel } from '@/core/history/editModel';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { logWarn } from '@/core/support/logging';
import { insertBeside, moveBeyond, overwriteNames, removeItem } from '@/model/attributes/editList';
import { marksOf } from '@/model/attributes/symbols';
import {
  type AttrGroup,
  type AttrItem,
  type AttrSymbol,
  type AttrTextStyle,
  createEmptyAttr,
  toEdgeIdList,
} from '@/model/records/attributes';
import { entityNameOf, findAttrGroup, findLine } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { isCarried } from '@/model/relationships/carriedKeys';
import { ModelDraft } from '@/model/relationships/modelDraft';
import { replaceItem, replaceItems } from '@/model/relationships/replaceItems';

const placeholders = new Map<string, AttrItem[]>();

/** The attributes of an entity, or a row to type in: it becomes part of the model with its first change. */
export function itemsOfGroup(group: AttrGroup | undefined, entityId: string): AttrItem[] {
  if (group?.items?.length) return group.items;
  let rows = placeholders.get(entityId);
  if (!rows) {
    rows = [createEmptyAttr(`${entityId}.first`)];
    placeholders.set(entityId, rows);
  }
  return rows;
}

/** The attributes as they stand in the active model now. */
export const currentItems = (entityId: string): AttrItem[] =>
  itemsOfGroup(findAttrGroup(activeModel().attrs, entityId), entityId);

const findItem = (entityId: string, itemId: string): AttrItem | undefined =>
  currentItems(entityId).find((item) => item.id === itemId);

/** Changes the active model by way of a draft: one write, one undo step. */
function edit(entityId: string, change: (draft: ModelDraft) => void): void {
  const name = entityNameOf(activeModel().nodes, entityId);
  editModel((model: ModelRecord) => {
    const draft = new ModelDraft(model);
    if (draft.items(entityId).length === 0) draft.setItems(entityId, currentItems(entityId));
    change(draft);
    return draft.finish();
  }, `속성 변경: ${name}`);
}

export const writeEntityItems = (entityId: string, change: (items: AttrItem[]) => AttrItem[]): void =>
  edit(entityId, (draft) => draft.setItems(entityId, change(draft.items(entityId))));

export const updateItem = (entityId: string, itemId: string, changes: Partial<AttrItem>): void =>
  edit(entityId, (draft) => draft.changeItem(entityId, itemId, changes));

/** Tells that the keys made of an identifier may have to follow it. Without a name there are none. */
function announceIdentifier(
  entityId: string,
  itemId: string,
  type: 'add' | 'remove',
  text: string,
  createdBy?: string,
): void {
  if (!text) return;
  const notice = { entityId, itemId, text, type, ...(createdBy ? { createdBy } : {}) };
  store.dispatch(commonActions.setIdentifierChanged(notice));
}

function announceRename(entityId: string, sourceItem: AttrItem, newName: string): void {
  const { id: itemId, text: oldName, isIdentifier } = sourceItem;
  if (!isIdentifier || oldName === newName) return;
  if (!oldName || !newName) {
    announceIdentifier(entityId, itemId, newName ? 'add' : 'remove', newName || oldName);
    return;
  }
  const notice = { entityId, itemId, type: 'rename' as const, oldName, newName, sourceItem };
  store.dispatch(commonActions.setIdentifierChanged(notice));
}

/** Makes an attribute an identifier, mandatory or optional. Its lines and the keys made of it follow. */
export function setSymbol(entityId: string, itemId: string, symbol: AttrSymbol, createdBy?: string): void {
  const item = findItem(entityId, itemId);
  if (!item || item.symbol === symbol) return;
  const marks = marksOf(symbol);
  const { isIdentifier } = marks;
  const lines = toEdgeIdList(item.edgeId).filter(Boolean);
  const becomesOther = isIdentifier !== !!item.isIdentifier;
  updateItem(entityId, itemId, marks);
  for (const edgeId of lines)
    EventBus.emit('ATTR_SYMBOL_CHANGE', { edgeId, nullable: symbol === 'o', symbol });
  if (!becomesOther) return;
  announceIdentifier(
    entityId,
    itemId,
    isIdentifier ? 'add' : 'remove',
    item.text,
    isIdentifier ? createdBy : '',
  );
  for (const edgeId of lines)
    EventBus.emit('FK-IDENTIFIER-CHANGED', { edgeId, entityId, itemId, isIdentifier });
}

/** Whether giving the attribute this logical name needs no question. */
export function isPlainRename(entityId: string, itemId: string, name: string): boolean {
  const items = currentItems(entityId);
  const isTaken = name !== '' && items.some((other) => other.id !== itemId && other.text === name);
  return !isTaken && !items.find((item) => item.id === itemId)?.isIdentifier;
}

/**
 * Writes a typed name. False when another attribute bears it already: then a question is asked, and until it
 * is answered the old name stays.
 */
export function commitName(entityId: string, itemId: string, name: string, isPhysical: boolean): boolean {
  const items = currentItems(entityId);
  const item = items.find((other) => other.id === itemId);
  if (!item) return true;
  if (isPhysical) {
    if (name !== (item.physicalName ?? '')) updateItem(entityId, itemId, { physicalName: name });
    return true;
  }
  if (name === item.text) return true;
  const targetItem = name ? items.find((other) => other !== item && other.text === name) : undefined;
  if (targetItem) {
    const clash = { entityId, sourceItem: item, targetItem, oldValue: item.text, newValue: name };
    if (isCarried(item) && isCarried(targetItem)) {
      EventBus.emit('EXCLUSIVE_REL_FROM_ATTR_MERGE', {
        ...clash,
        sourceEdgeIds: toEdgeIdList(item.edgeId),
        targetEdgeIds: toEdgeIdList(targetItem.edgeId),
      });
    } else {
      EventBus.emit('ATTR_MERGE_CONFIRM', clash);
    }
    return false;
  }
  for (const id of toEdgeIdList(item.edgeId)) {
    const line = findLine(activeModel().edges, id);
    if (line && line.target !== entityId) logWarn('현재 엔터티가 엣지의 타겟과 일치하지 않습니다:', id);
  }
  edit(entityId, (draft) => replaceItem(draft, entityId, { ...item, text: name }));
  announceRename(entityId, item, name);
  return true;
}

export function insertRow(entityId: string, itemId: string, side: 'before' | 'after'): AttrItem {
  const added = createEmptyAttr();
  writeEntityItems(entityId, (items) => insertBeside(items, itemId, side, added));
  return added;
}

/** Pastes a list of names over the attributes from `itemId` on. Lines and keys follow as after typing. */
export function pasteNames(entityId: string, itemId: string, names: string[]): void {
  if (names.length === 0) return;
  const before = currentItems(entityId);
  edit(entityId, (draft) => replaceItems(draft, entityId, overwriteNames(before, itemId, names)));
  const after = new Map(currentItems(entityId).map((item) => [item.id, item.text]));
  for (const item of before) announceRename(entityId, item, after.get(item.id) ?? item.text);
}

/** False, with a notice, while a line carries the attribute. */
export function deleteItem(entityId: string, itemId: string): boolean {
  const item = findItem(entityId, itemId);
  if (!item) return false;
  const { edges } = activeModel();
  if (toEdgeIdList(item.edgeId).some((id) => findLine(edges, id))) {
    window.alert('This item cannot be deleted as it is associated with a relationship.');
    return false;
  }
  writeEntityItems(entityId, (items) => removeItem(items, itemId));
  if (item.isIdentifier) announceIdentifier(entityId, itemId, 'remove', item.text);
  return true;
}

export const moveAttribute = (entityId: string, itemId: string, neighbourId: string): void =>
  writeEntityItems(entityId, (items) => moveBeyond(items, itemId, neighbourId));

/** Text style is free only where the look doesn't tell of keys. */
export const canBeStyled = (item: AttrItem): boolean => !item.isIdentifier && !isCarried(item);

export function changeStyle(entityId: string, itemId: string, style: AttrTextStyle): void {
  const item = findItem(entityId, itemId);
  if (item) updateItem(entityId, itemId, { style: { ...item.style, ...style } });
}
