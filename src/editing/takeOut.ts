import { isEqual } from '@/core/history/isSameWork';
import { EDGE_VIEW_FIELDS, NODE_VIEW_FIELDS } from '@/core/storage/lightenModel';
import { mergeOrder } from '@/core/support/mergeOrder';
import type { AttrGroup } from '@/model/records/attributes';
import type { ModelRecord } from '@/model/records/model';
import { isCarried } from '@/model/relationships/carriedKeys';

const idOf = (record: { id: string } | { entityId: string }): string =>
  'id' in record ? record.id : record.entityId;

interface Options<Item> {
  /** Fields in which nobody's work lies. */
  ignored?: string[];
  /** Takes the edit out of a record that has been changed once more. */
  takeOutOfOne?: (now: Item, before: Item, after: Item) => Item | undefined;
}

/** `now` with the records that `before` had and `after` changed; nothing where they have been changed once more. */
function takeOutOfList<Item extends { id: string } | { entityId: string }>(
  now: Item[],
  before: Item[],
  after: Item[],
  { ignored, takeOutOfOne }: Options<Item> = {},
): Item[] | undefined {
  if (before === after) return now;
  const [is, was, left] = [now, before, after].map((list) => new Map(list.map((item) => [idOf(item), item])));
  const result = new Map<string, Item>();
  for (const id of new Set([...was.keys(), ...left.keys(), ...is.keys()])) {
    const [mine, old, edited] = [is.get(id), was.get(id), left.get(id)];
    let item = isEqual(old, edited, ignored) ? mine : old;
    if (item !== mine && !isEqual(edited, mine, ignored)) {
      item = mine && old && edited && takeOutOfOne?.(mine, old, edited);
      if (!item) return undefined;
    }
    if (item) result.set(id, item);
  }
  const order = mergeOrder([...left.keys()], [...is.keys()], [...was.keys()]) as string[];
  return order.flatMap((id) => result.get(id) ?? []);
}

const takeOutOfGroup = (now: AttrGroup, before: AttrGroup, after: AttrGroup): AttrGroup | undefined => {
  const items = isEqual(now, after, ['items']) && takeOutOfList(now.items, before.items, after.items);
  return items ? { ...before, items } : undefined;
};

/** The lines, and the entities whose identifiers or keys, differ between two states. */
function linksChanged(a: ModelRecord, b: ModelRecord): Set<string> {
  const [here, there] = [a, b].map(({ edges, attrs }) => {
    const keys = attrs.map(({ entityId, items }): [string, unknown] => [
      entityId,
      items.filter((item) => item.isIdentifier || isCarried(item)),
    ]);
    return new Map<string, unknown>([...keys, ...edges.map((line): [string, unknown] => [line.id, line])]);
  });
  const ids = [...here.keys(), ...there.keys()];
  return new Set(ids.filter((id) => !isEqual(here.get(id), there.get(id), EDGE_VIEW_FIELDS)));
}

/**
 * `now` without the edit that made `after` of `before`, but with all that was done since. Nothing where the two can't be
 * told apart: both have changed the same, or keys at the same line.
 */
export function takeOut(now: ModelRecord, before: ModelRecord, after: ModelRecord): ModelRecord | undefined {
  const [edited, since] = [linksChanged(before, after), linksChanged(after, now)];
  const isEntangled = [...before.edges, ...now.edges].some((line) => {
    const places = [line.id, line.source, line.target];
    return places.some((id) => edited.has(id)) && places.some((id) => since.has(id));
  });
  if (isEntangled) return undefined;
  const nodes = takeOutOfList(now.nodes, before.nodes, after.nodes, { ignored: NODE_VIEW_FIELDS });
  const edges = takeOutOfList(now.edges, before.edges, after.edges, { ignored: EDGE_VIEW_FIELDS });
  const attrs = takeOutOfList(now.attrs, before.attrs, after.attrs, { takeOutOfOne: takeOutOfGroup });
  const exclusiveGroups = takeOutOfList(now.exclusiveGroups, before.exclusiveGroups, after.exclusiveGroups);
  const subtypeGroups = takeOutOfList(now.subtypeGroups, before.subtypeGroups, after.subtypeGroups);
  if (!nodes || !edges || !attrs || !exclusiveGroups || !subtypeGroups) return undefined;
  return { ...now, nodes, edges, attrs, exclusiveGroups, subtypeGroups };
}
