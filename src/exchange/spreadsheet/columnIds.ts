import { fingerprint } from '@/core/support/fingerprint';
import type { AttrItem } from '@/model/records/attributes';
import { groupBy } from '@/model/records/groupBy';
import type { SheetRow } from './sheets';

/** In digits alone: whoever replaces "ID" in a whole sheet replaces it in what is hidden, too. */
const digitsOf = (text: string): string =>
  fingerprint(text.trim()).replace(/[a-z]/g, (letter) => String(letter.charCodeAt(0)));

/** What an id ends with: it tells which name it was written beside. */
export const signOf = (name: string): string => `.${digitsOf(name)}`;
export const signIn = (id: string): string => id.slice(id.lastIndexOf('.'));

/** By this a table definition knows a column whose names somebody changes there. */
export const columnIdOf = ({ id, text }: AttrItem): string => digitsOf(id) + signOf(text);

/** One id, or the pairs of a line. */
export const isIds = (cell: unknown): boolean => /^\d{10,}\.\d{10,}(?:=|$)/.test(String(cell));

/** The ids in a row, also where their heading has been replaced. */
export const idsIn = (row: SheetRow): string => String(Object.values(row).findLast(isIds) ?? '');

/**
 * The columns of a table by the ids in the sheet. These are hidden, so they stay behind when somebody sorts or moves only
 * what he sees: then one stands beside another column than the one that still bears its name, and none tells anything.
 */
export function findByIds(items: AttrItem[], idOf: (item: AttrItem) => string): Map<string, AttrItem> {
  const isRenamed = (item: AttrItem) => signIn(idOf(item)) !== signOf(item.text);
  const renamed = items.filter(isRenamed);
  const names = new Set(renamed.map(({ text }) => signOf(text)));
  const byId = new Map<string, AttrItem>();
  if (renamed.some((item) => names.has(signIn(idOf(item))))) return byId;
  for (const [id, bearers] of groupBy(items, idOf)) {
    // Whoever copies a row copies its id.
    const column = bearers.length === 1 ? bearers[0] : bearers.find((item) => !isRenamed(item));
    if (id && column) byId.set(id, column);
  }
  return byId;
}
