import type { AttrItem } from '@/model/records/attributes';

/**
 * The foreign key `item` after its parent's identifier was renamed. Its source name
 * follows only while it still is the old one: a copy mapped by hand keeps its own.
 */
export function renameCarriedKey(item: AttrItem, oldName: string, newName: string): AttrItem {
  const sourceText = item.sourceText === oldName ? newName : item.sourceText;
  return { ...item, text: newName, sourceText };
}
