import type { AttrGroup, AttrItem } from '@/model/records/attributes';

/** The attributes of one entity, as a new list. */
export function getEntityItems(attrs: AttrGroup[] | undefined, entityId: string): AttrItem[] {
  const group = Array.isArray(attrs) ? attrs.find((g) => g.entityId === entityId) : undefined;
  return [...(group?.items ?? [])];
}
