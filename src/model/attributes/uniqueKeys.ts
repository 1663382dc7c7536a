import type { AttrGroup, AttrItem } from '@/model/records/attributes';

const isSameKey = (one: string[], other: string[]): boolean =>
  one.length === other.length && one.every((id) => other.includes(id));

/** The unique keys of an entity, without those that lost an attribute: the rest of one would forbid too much. */
export function uniqueKeysOf({ items, uniqueKeys = [] }: AttrGroup): AttrItem[][] {
  return uniqueKeys
    .map((ids) => ids.map((id) => items.find((item) => item.id === id)))
    .filter((key): key is AttrItem[] => key.length > 0 && !key.includes(undefined));
}

/** Adds unique keys to the entities of a model. Those that are there, or are the identifier, add nothing. */
export const addUniqueKeys = (attrs: AttrGroup[], keys: ReadonlyMap<string, string[][]>): AttrGroup[] =>
  attrs.map((group) => {
    const { uniqueKeys = [], items } = group;
    const known = [...uniqueKeys, items.filter((item) => item.isIdentifier).map((item) => item.id)];
    for (const key of keys.get(group.entityId) ?? []) {
      if (key.length > 0 && !known.some((other) => isSameKey(key, other))) known.push(key);
    }
    const added = known.slice(uniqueKeys.length + 1);
    return added.length > 0 ? { ...group, uniqueKeys: [...uniqueKeys, ...added] } : group;
  });

export const removeUniqueKey = (attrs: AttrGroup[], entityId: string, key: string[]): AttrGroup[] =>
  attrs.map((group) =>
    group.entityId === entityId && group.uniqueKeys
      ? { ...group, uniqueKeys: group.uniqueKeys.filter((other) => !isSameKey(other, key)) }
      : group,
  );
