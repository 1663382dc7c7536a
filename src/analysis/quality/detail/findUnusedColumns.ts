/*
 * Gathers a few facts about each column in one pass over the rows, then turns them into lists of
 * column places. Null cells only raise the null count, so the other flags judge just the cells
 * that hold something. A column with nothing but nulls therefore stands in that list alone.
 */
import { isBlank, isNull, parseLeadingNumber } from '@/analysis/quality/profiling/cells';
import { breathe } from '@/core/support/breathe';

/** Columns that say little, by their places. */
export interface ColumnUsageStats {
  allNull: number[];
  mostlyNull: number[];
  allBlank: number[];
  allZero: number[];
  singleValue: number[];
}

/**
 * Handed out as it is for a table without rows, so its arrays are shared and must not be changed.
 */
export const NO_STATS: ColumnUsageStats = {
  allNull: [],
  mostlyNull: [],
  allBlank: [],
  allZero: [],
  singleValue: [],
};

const MOSTLY = 0.9;
const CELLS_BETWEEN_BREATHS = 10_000;

/** Looks through all rows once. */
export async function findUnusedColumns(rows: string[][], columnCount: number): Promise<ColumnUsageStats> {
  const columns = Array.from({ length: columnCount }, () => ({
    nullCount: 0,
    hasText: false,
    isZero: true,
    /** The only value there is, until a second one comes. */
    value: undefined as string | undefined,
    isSingle: true,
  }));
  // With 50 columns this is every 200 rows; the `|| 1` avoids dividing by zero.
  const rowsBetweenBreaths = Math.ceil(CELLS_BETWEEN_BREATHS / (columnCount || 1));
  for (const [i, row] of rows.entries()) {
    if (i % rowsBetweenBreaths === 0) await breathe();
    for (let place = 0; place < columnCount; place++) {
      const column = columns[place];
      const cell = row[place];
      if (isNull(cell)) {
        column.nullCount++;
        continue;
      }
      // Each flag changes only once, and its test is skipped from then on.
      if (!column.hasText) column.hasText = !isBlank(cell);
      if (column.isZero) column.isZero = parseLeadingNumber(cell) === 0;
      if (column.isSingle) {
        const text = cell.trim();
        column.value ??= text;
        column.isSingle = column.value === text;
      }
    }
  }
  const where = (isMeant: (column: (typeof columns)[number], isAllNull: boolean) => boolean) =>
    columns.flatMap((column, place) => (isMeant(column, column.nullCount === rows.length) ? place : []));
  // Without rows, a null count of 0 would equal the row count and make every column all null.
  if (rows.length === 0) return NO_STATS;
  return {
    allNull: where((_column, isAllNull) => isAllNull),
    mostlyNull: where(({ nullCount }, isAllNull) => !isAllNull && nullCount / rows.length >= MOSTLY),
    allBlank: where(({ hasText }, isAllNull) => !isAllNull && !hasText),
    allZero: where(({ isZero }, isAllNull) => !isAllNull && isZero),
    singleValue: where(({ isZero, isSingle }, isAllNull) => !isAllNull && !isZero && isSingle),
  };
}
