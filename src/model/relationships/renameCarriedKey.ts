import type { AttrItem } from '@/model/records/attributes';
import { carriesLine, findKey, isConfirmed } from './carriedKeys';
import type { ModelDraft } from './modelDraft';

/**
 * The foreign key `item` after its parent's identifier was renamed. Its source name
 * follows only while it still is the old one: a copy mapped by hand keeps its own.
 */
export function renameCarriedKey(item: AttrItem, oldName: string, newName: string): AttrItem {
  const sourceText = item.sourceText === oldName ? newName : item.sourceText;
  return { ...item, text: newName, sourceText };
}

/** Renames an attribute; the name maps of the lines that bring it and of those that pass it on follow. */
export function renameAttribute(
  draft: ModelDraft,
  entityId: string,
  itemId: string,
  newName: string,
  oldSourceName?: string,
): void {
  const item = draft.items(entityId).find((other) => other.id === itemId);
  if (!item || item.text === newName) return;
  renameInEntity(draft, entityId, item, renameCarriedKey(item, oldSourceName ?? item.text, newName));
  followNewName(draft, entityId, item, newName);
}

/** Puts `renamed` in the place of `item`. The lines that bring it know it by its new name. */
export function renameInEntity(draft: ModelDraft, entityId: string, item: AttrItem, renamed: AttrItem): void {
  const items = draft.items(entityId);
  const sources = draft.linesInto(entityId).flatMap((line) => {
    if (!carriesLine(item, line.id)) return [];
    const source = draft.identifiers(line.source).find((other) => findKey(line, items, other) === item);
    return source ? [{ line, name: source === item ? renamed.text : source.text }] : [];
  });
  draft.setItems(
    entityId,
    items.map((other) => (other === item ? renamed : other)),
  );
  for (const { line, name } of sources) {
    draft.mapName(line.id, name, renamed.text);
    draft.relabel(line.id);
  }
}

/** Lines that pass `item` on under its old name know it by `newName` from now on. */
export function followNewName(
  draft: ModelDraft,
  entityId: string,
  item: Pick<AttrItem, 'text' | 'physicalName'>,
  newName: string,
): void {
  for (const line of draft.linesFrom(entityId)) {
    const key = isConfirmed(line) && findKey(line, draft.items(line.target), item);
    if (key) draft.mapName(line.id, newName, key.text);
  }
}
