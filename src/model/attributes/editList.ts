import { type AttrItem, createEmptyAttr, neverEmpty } from '@/model/records/attributes';

const indexOf = (items: AttrItem[], id: string): number => items.findIndex((item) => item.id === id);

/** `items` with `added` right before or after the attribute `id`. */
export function insertBeside(items: AttrItem[], id: string, side: 'before' | 'after', added: AttrItem) {
  const index = indexOf(items, id);
  return index < 0 ? [...items, added] : items.toSpliced(side === 'before' ? index : index + 1, 0, added);
}

/** Puts the attribute `id` beyond `neighbourId`: below one that follows it, above one that precedes it. */
export function moveBeyond(items: AttrItem[], id: string, neighbourId: string): AttrItem[] {
  const from = indexOf(items, id);
  const to = indexOf(items, neighbourId);
  if (from < 0 || to < 0 || from === to) return items;
  return items.toSpliced(from, 1).toSpliced(to, 0, items[from]);
}

export const removeItem = (items: AttrItem[], id: string): AttrItem[] =>
  neverEmpty(items.filter((item) => item.id !== id));

/** The names of a copied list. Blanks belong to a name: 고객 번호 is one. */
export const splitNames = (text: string): string[] =>
  text
    .split(/[\r\n\t,]+/)
    .map((name) => name.trim())
    .filter(Boolean);

/** Renames an attribute. One without a logical name gets both: the logical view would show a blank row. */
export const withName = (item: AttrItem, name: string, isPhysical = false): AttrItem =>
  isPhysical ? { ...item, text: item.text || name, physicalName: name } : { ...item, text: name };

/**
 * Gives the attributes `ids` these logical or physical names, one after the other; what is left over becomes new
 * attributes.
 */
export function overwriteNames(
  items: AttrItem[],
  ids: string[],
  names: string[],
  isPhysical = false,
): AttrItem[] {
  const wanted = new Map(ids.slice(0, names.length).map((id, i) => [id, names[i]]));
  return [
    ...items.map((item) => {
      const name = wanted.get(item.id);
      return name === undefined ? item : withName(item, name, isPhysical);
    }),
    ...names.slice(ids.length).map((name) => withName(createEmptyAttr(), name, isPhysical)),
  ];
}
