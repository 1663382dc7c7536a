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
  const items = draft.items(entityId);
  const item = items.find((other) => other.id === itemId);
  if (!item || item.text === newName) return;
  const sources = draft.linesInto(entityId).flatMap((line) => {
    if (!carriesLine(item, line.id)) return [];
    const source = draft.identifiers(line.source).find((other) => findKey(line, items, other) === item);
    return source ? [{ line, name: source === item ? newName : source.text }] : [];
  });
  draft.setItems(
    entityId,
    items.map((other) =>
      other === item ? renameCarriedKey(item, oldSourceName ?? item.text, newName) : other,
    ),
  );
  for (const { line, name } of sources) {
    draft.mapName(line.id, name, newName);
    draft.relabel(line.id);
  }
  followNewName(draft, entityId, item, newName);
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
