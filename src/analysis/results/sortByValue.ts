export interface Sorting {
  key: string;
  order: 'asc' | 'desc';
}

/** What a press on the header of a column makes of the sorting. */
export const turnedSorting = (sorting: Sorting | undefined, key: string): Sorting => ({
  key,
  order: sorting?.key === key && sorting.order === 'asc' ? 'desc' : 'asc',
});

/** The rows by a value of theirs, texts by their character codes; equal rows stay as they were. */
export function sortByValue<Row>(
  rows: Row[],
  value: ((row: Row) => string | number) | undefined,
  order: Sorting['order'] = 'asc',
): Row[] {
  if (!value) return rows;
  const sign = order === 'asc' ? 1 : -1;
  return rows
    .map((row) => ({ row, value: value(row) }))
    .sort((a, b) => (a.value < b.value ? -sign : a.value > b.value ? sign : 0))
    .map(({ row }) => row);
}
