import { useMemo } from 'react';
import { type ResultColumn, sortValueOf } from './columns';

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
function sortByValue<Row>(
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

/** The rows in the order that the user has chosen. */
export const useSorted = <Row>(rows: Row[], columns: ResultColumn<Row>[], sorting: Sorting | undefined) =>
  // biome-ignore lint/correctness/useExhaustiveDependencies: what a column says depends on the row alone
  useMemo(() => {
    const column = columns.find(({ key }) => key === sorting?.key);
    return sortByValue(rows, column && sortValueOf(column), sorting?.order);
  }, [rows, sorting]);
