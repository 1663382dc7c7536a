export interface Sorting {
  key: string;
  order: 'asc' | 'desc';
}

/** A column's next state when its header is pressed: ascending, descending, then as given. */
export function nextSorting(current: Sorting | undefined, key: string): Sorting | undefined {
  if (current?.key !== key) return { key, order: 'asc' };
  return current.order === 'asc' ? { key, order: 'desc' } : undefined;
}

const byText = new Intl.Collator('ko', { numeric: true });

function compare(one: unknown, other: unknown): number {
  if (typeof one === 'number' && typeof other === 'number') return one - other;
  return byText.compare(String(one ?? ''), String(other ?? ''));
}

/** The rows in the wanted order; equal rows stay as they were. */
export function sortRows<Row extends object>(rows: Row[], sorting: Sorting | undefined): Row[] {
  if (!sorting) return rows;
  const read = (row: Row) => (row as Record<string, unknown>)[sorting.key];
  const sign = sorting.order === 'asc' ? 1 : -1;
  return [...rows].sort((one, other) => sign * compare(read(one), read(other)));
}
