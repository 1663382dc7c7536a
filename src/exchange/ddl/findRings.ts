import { groupBy } from '@/model/records/groupBy';
import type { Reference, Table } from './planTables';

/**
 * Rings of foreign keys that must all have a value: their tables take no first row, since each needs one of the next.
 * Every such key is in one of the rings.
 */
export function findRings(references: Reference[]): Reference[][] {
  const isNeeded = ({ columns, keys }: Reference) =>
    columns.every((column) => column.isRequired) && columns.some((column, i) => column !== keys[i]);
  const leadingUp = withoutLoose(references.filter(isNeeded), 'parent', 'child');
  const waiting = groupBy(withoutLoose(leadingUp, 'child', 'parent'), ({ child }) => child);
  const found = new Set<Reference>();
  return [...waiting.values()].flat().flatMap((key) => {
    const ring = found.has(key) ? undefined : findWayBack(key, waiting);
    for (const each of ring ?? []) found.add(each);
    return ring ? [ring] : [];
  });
}

/** What is left of `keys` once those have gone whose table at the end `from` is at no end `to` of others, again and again. */
function withoutLoose(keys: Reference[], from: 'child' | 'parent', to: 'child' | 'parent'): Reference[] {
  const keysFrom = groupBy(keys, (key) => key[from]);
  const open = new Map([...groupBy(keys, (key) => key[to])].map(([table, held]) => [table, held.length]));
  const loose = new Set([...keysFrom.keys()].filter((table) => !open.has(table)));
  for (const table of loose) {
    for (const key of keysFrom.get(table) ?? []) {
      const left = (open.get(key[to]) ?? 0) - 1;
      open.set(key[to], left);
      if (left === 0) loose.add(key[to]);
    }
  }
  return keys.filter((key) => !loose.has(key[from]));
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
