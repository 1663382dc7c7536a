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

/** Writes `names` over the attributes from `id` on; what is left over becomes new attributes. */
export function overwriteNames(items: AttrItem[], id: string, names: string[]): AttrItem[] {
  const start = indexOf(items, id);
  if (start < 0) return items;
  const next = [...items];
  for (const [i, text] of names.entries()) {
    next[start + i] = { ...(items[start + i] ?? createEmptyAttr()), text };
  }
  return next;
}
