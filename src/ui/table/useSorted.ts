import { useMemo, useRef } from 'react';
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

/**
 * The places of the rows by a value of theirs, texts by their character codes; equal rows stay as they were. An order
 * that is nearly right is put right in one pass.
 */
function sortPlaces(values: (string | number)[], order: Sorting['order'], latest: number[]): number[] {
  const sign = order === 'asc' ? 1 : -1;
  const places = latest.length === values.length ? latest : values.map((_, place) => place);
  return places.toSorted((a, b) => (values[a] < values[b] ? -sign : values[a] > values[b] ? sign : a - b));
}

/** The rows in the order that the user has chosen. */
export function useSorted<Row>(rows: Row[], columns: ResultColumn<Row>[], sorting: Sorting | undefined) {
  /** An edit changes few rows: the next order begins with the last one. */
  const latest = useRef<number[]>([]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what a column says depends on the row alone
  return useMemo(() => {
    const column = columns.find(({ key }) => key === sorting?.key);
    const value = column && sortValueOf(column);
    if (!sorting || !value) return rows;
    latest.current = sortPlaces(rows.map(value), sorting.order, latest.current);
    return latest.current.map((place) => rows[place]);
  }, [rows, sorting]);
}
