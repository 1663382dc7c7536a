import { type AttrGroup, type AttrItem, toEdgeIdList } from '@/model/records/attributes';

/** The attributes of one entity, as a new list. */
export function getEntityItems(attrs: AttrGroup[] | undefined, entityId: string): AttrItem[] {
  const group = Array.isArray(attrs) ? attrs.find((g) => g.entityId === entityId) : undefined;
  return [...(group?.items ?? [])];
}

export interface MergeOptions {
  edgeIdToAdd?: string;
  additionalUpdates?: Partial<AttrItem>;
}

/** Folds items with an equal `key` field into the first of them, which then bears all their lines. */
export function mergeItemsByKey(items: AttrItem[], key: string, options: MergeOptions = {}): AttrItem[] {
  const { edgeIdToAdd, additionalUpdates = {} } = options;
  const merged = new Map<unknown, AttrItem>();
  for (const item of items) {
    const first = merged.get(item[key]);
    const lines = toEdgeIdList((first ?? item).edgeId);
    const union = new Set(lines);
    if (first) for (const id of toEdgeIdList(item.edgeId)) union.add(id);
    if (edgeIdToAdd) union.add(edgeIdToAdd);
    merged.set(item[key], {
      ...(first ?? item),
      ...(union.size > lines.length ? { edgeId: [...union] } : {}),
      ...additionalUpdates,
    });
  }
  return [...merged.values()];
}
