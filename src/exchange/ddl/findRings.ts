import { groupBy } from '@/model/records/groupBy';
import type { Reference, Table } from './planTables';

/**
 * Rings of foreign keys that must all have a value: their tables take no first row, since each needs one of the next.
 * Every such key is in one of the rings.
 */
export function findRings(references: Reference[]): Reference[][] {
  const isNeeded = ({ columns, keys }: Reference) =>
    columns.every((column) => column.isRequired) && columns.some((column, i) => column !== keys[i]);
  const waiting = groupBy(references.filter(isNeeded), ({ child }) => child);
  let count: number;
  do {
    count = waiting.size;
    for (const [table, keys] of waiting) {
      if (!keys.some(({ parent }) => waiting.has(parent))) waiting.delete(table);
    }
  } while (waiting.size < count);
  const found = new Set<Reference>();
  return [...waiting.values()].flat().flatMap((key) => {
    const ring = found.has(key) ? undefined : findWayBack(key, waiting);
    for (const each of ring ?? []) found.add(each);
    return ring ? [ring] : [];
  });
}

/** The shortest way along the keys of `keysOf` that begins with `first` and ends at its child. */
function findWayBack(first: Reference, keysOf: ReadonlyMap<Table, Reference[]>): Reference[] | undefined {
  const before = new Map<Reference, Reference | undefined>([[first, undefined]]);
  const passed = new Set<Table>();
  for (const [key] of before) {
    const { parent } = key;
    if (parent === first.child) {
      const way: Reference[] = [];
      for (let each: Reference | undefined = key; each; each = before.get(each)) way.unshift(each);
      return way;
    }
    if (passed.has(parent)) continue;
    passed.add(parent);
    for (const next of keysOf.get(parent) ?? []) before.set(next, key);
  }
  return undefined;
}
