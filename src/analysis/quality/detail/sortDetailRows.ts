import { orderOf, plainNumber } from './plainNumber';
import type { DetailRow } from './runDetailQuery';

export interface DetailSorting {
  column: number;
  order: 'asc' | 'desc';
}

type Order = (a: number, b: number) => number;

/** Sorting places is several times faster than sorting records. */
const sortPlaces = (rows: DetailRow[], order: Order): DetailRow[] =>
  rows
    .map((_, place) => place)
    .sort(order)
    .map((place) => rows[place]);

/** The rows by one column: numbers before texts, and empty cells last whichever way it goes. */
export function sortDetailRows(rows: DetailRow[], sorting: DetailSorting | undefined): DetailRow[] {
  if (!sorting) return rows;
  const sign = sorting.order === 'asc' ? 1 : -1;
  const numbers: DetailRow[] = [];
  const values: (number | bigint)[] = [];
  const words: DetailRow[] = [];
  const texts: string[] = [];
  const empty: DetailRow[] = [];
  // Each cell is read once, not at each comparison.
  for (const entry of rows) {
    const cell = entry.row[sorting.column];
    const number = plainNumber(cell);
    if (!cell) empty.push(entry);
    else if (Number.isNaN(number)) {
      words.push(entry);
      texts.push(cell.toLowerCase());
    } else {
      numbers.push(entry);
      values.push(number);
    }
  }
  const isLong = values.some((value) => typeof value === 'bigint');
  const keys = Float64Array.from(isLong ? [] : values, Number);
  const sorted = [
    sortPlaces(
      numbers,
      isLong ? (a, b) => sign * orderOf(values[a], values[b]) : (a, b) => sign * (keys[a] - keys[b]),
    ),
    sortPlaces(words, (a, b) => sign * orderOf(texts[a], texts[b])),
  ];
  return [...(sign > 0 ? sorted : sorted.reverse()), empty].flat();
}
