import { deleteAttribute } from '@/editing/attributes';

/** False, with a notice, while a line carries the attribute. */
export function removeRow(entityId: string, itemId: string): boolean {
  const { isDone } = deleteAttribute(entityId, itemId);
  if (!isDone) window.alert('This item cannot be deleted as it is associated with a relationship.');
  return isDone;
}
