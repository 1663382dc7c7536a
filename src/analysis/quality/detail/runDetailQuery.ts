/*
 * Runs a query over rows in memory in up to three steps: a random draw, a filter and a grouping.
 * The quick checks and the written condition are first made into tests, and a row is kept when it
 * passes both. The kept rows are the result unless at least one known column is named to group by;
 * then each group becomes one row with its aggregates behind it. Long loops await breathe() at
 * intervals.
 */
import { type Cell, isBlank, isNull, parseLeadingNumber } from '@/analysis/quality/profiling/cells';
import { breathe } from '@/core/support/breathe';
import { type ColumnPlaces, placeOf } from './columnPlaces';
import { beginsWithDigit, orderOf, plainNumber } from './plainNumber';
import { type RowTest, readRowCondition } from './readRowCondition';

export type QuickCheck = 'null' | 'blank' | 'zero' | 'negative';

export interface DetailQuery {
  /** The column that the quick checks look at. */
  selectedColumn: number | null;
  checks: readonly QuickCheck[];
  customCondition: string;
  groupByClause: string;
  aggregateClause: string;
  /**
   * Null means no limit. With sampling it bounds the rows drawn, so fewer may pass the filter;
   * without sampling it bounds the rows that pass.
   */
  additionalRowLimit: number | null;
  /** Draws the rows at random, before they are filtered. */
  isSampling: boolean;
}

export interface DetailRow {
  /** The place of the row in the file, or of the group among the others; from 0. */
  originalIndex: number;
  /**
   * For a row of the file this is the very array from the data, not a copy, so changing it changes
   * the file's rows.
   */
  row: string[];
}

export interface DetailResult {
  rows: DetailRow[];
  /** The columns of groups; without them the rows have those of the file. */
  groupedHeaderRow?: string[];
  /** How many rows passed, before they were grouped. */
  keptCount: number;
}

const CHECKS: Record<QuickCheck, (cell: Cell) => boolean> = {
  null: isNull,
  blank: isBlank,
  zero: (cell) => parseLeadingNumber(cell) === 0,
  negative: (cell) => parseLeadingNumber(cell) < 0,
};

const ROWS_BETWEEN_BREATHS = 1000;

const listOf = (clause: string): string[] =>
  clause
    .split(',')
    .map((part) => part.trim())
    .filter(Boolean);

/** Draws `count` of all positions at random. */
function drawPositions(total: number, count: number): Uint32Array {
  const positions = Uint32Array.from({ length: total }, (_, i) => i);
  for (let i = 0; i < count; i++) {
    // Picks only from positions not yet drawn, so no row comes twice: with 5 rows and i = 2 it
    // picks 2, 3 or 4. `count` must not exceed `total`, which the caller checks.
    const drawn = i + Math.floor(Math.random() * (total - i));
    [positions[i], positions[drawn]] = [positions[drawn], positions[i]];
  }
  return positions.subarray(0, count);
}

function readChecks({ selectedColumn, checks }: DetailQuery): RowTest {
  if (selectedColumn === null || checks.length === 0) return () => true;
  const tests = checks.map((check) => CHECKS[check]);
  // One passed check is enough: "null" and "zero" together keep rows that have either.
  return (row) => tests.some((test) => test(row[selectedColumn]));
}

const AGGREGATE = /^(count|sum|avg|min|max)\s*\(\s*(distinct\s+)?([^)]+)\)$/i;

type Numbers = (number | bigint)[];

/** Adds up decimals as people do: 0.1 and 0.2 are 0.3, however many there are. */
function total(numbers: Numbers): number {
  let sum = 0;
  /** What rounding has cut off the sum so far. */
  let lost = 0;
  for (const value of numbers) {
    const number = Number(value);
    const next = sum + number;
    // Takes the difference from the larger of the two, whose digits survive the addition. Adding 1
    // to 1e16 leaves 1e16, and the 1 goes to `lost`.
    lost += Math.abs(sum) >= Math.abs(number) ? sum - next + number : number - next + sum;
    sum = next;
  }
  // Once the sum is infinite, `lost` is NaN and would spoil the result.
  if (!Number.isFinite(sum)) return sum;
  const whole = sum + lost;
  // Fifteen digits turn 0.30000000000000004 into 0.3. Whole numbers skip this, as it would round
  // those with more digits.
  return Number.isInteger(whole) ? whole : Number(whole.toPrecision(15));
}

type Values = (number | bigint | string)[];

const EXTREMES: Record<string, (values: Values) => Values[number]> = {
  // Reducing an empty list without a start value throws, so callers must pass at least one value.
  min: (values) => values.reduce((least, value) => (orderOf(value, least) < 0 ? value : least)),
  max: (values) => values.reduce((most, value) => (orderOf(value, most) > 0 ? value : most)),
};

/** A function that sums up a group, as "count(distinct 고객번호)" says; an empty text where there is no value. */
function readAggregate(text: string, columns: ColumnPlaces): (rows: DetailRow[]) => string {
  const [, name = '', isDistinct, column = ''] = AGGREGATE.exec(text) ?? [];
  const isEveryRow = column.trim() === '*';
  const place = placeOf(columns, column) ?? -1;
  // A text that is no aggregate, or names an unknown column, still gets its column, filled with
  // empty texts.
  if (!name || (!isEveryRow && place < 0)) return () => '';
  return (rows) => {
    // For "*" each row counts as a "1", so count(*) gives the number of rows whatever their cells
    // hold.
    const all: Cell[] = rows.map(({ row }) => (isEveryRow ? '1' : row[place]));
    const values = isDistinct ? [...new Set(all)] : all;
    const kind = name.toLowerCase();
    if (kind === 'count') return `${values.length}`;
    const numbers = values.map(plainNumber).filter((number) => !Number.isNaN(number));
    if (kind === 'sum') return `${total(numbers)}`;
    // Divides by the cells that are numbers, not by the rows: "10", "x" and "20" give 15.
    if (kind === 'avg') return numbers.length > 0 ? `${total(numbers) / numbers.length}` : '';
    const texts = values.filter(
      (cell) => beginsWithDigit(cell) && Number.isNaN(plainNumber(cell)),
    ) as string[];
    // Numbers and dates are never compared with each other; the more frequent kind wins, and
    // numbers win a tie. Two dates and one number give the least or greatest date.
    const compared = texts.length > numbers.length ? texts : numbers;
    return compared.length > 0 ? `${EXTREMES[kind](compared)}` : '';
  };
}

async function groupRows(
  kept: DetailRow[],
  { groupByClause, aggregateClause }: DetailQuery,
  columns: ColumnPlaces,
) {
  // Unknown names are dropped. When none is left the caller gets undefined and shows the rows
  // ungrouped.
  const names = listOf(groupByClause).filter((name) => placeOf(columns, name) !== undefined);
  if (names.length === 0) return undefined;
  const places = names.map((name) => placeOf(columns, name) ?? -1);
  const groups = new Map<string, { cells: string[]; rows: DetailRow[] }>();
  for (const [i, kept_] of kept.entries()) {
    if (i % ROWS_BETWEEN_BREATHS === 0) await breathe();
    const cells = places.map((place) => kept_.row[place] ?? '');
    // JSON keeps the borders between cells: "a,b" with "c" and "a" with "b,c" stay two groups.
    const key = cells.length === 1 ? cells[0] : JSON.stringify(cells);
    const group = groups.get(key);
    if (group) group.rows.push(kept_);
    else groups.set(key, { cells, rows: [kept_] });
  }
  const texts = listOf(aggregateClause);
  const aggregates = texts.map((text) => readAggregate(text, columns));
  const rows: DetailRow[] = [];
  let sinceBreath = 0;
  for (const { cells, rows: ofGroup } of groups.values()) {
    const row = [...cells];
    for (const aggregate of aggregates) {
      row.push(aggregate(ofGroup));
      // An aggregate goes through its whole group, so the work is measured in rows: one aggregate
      // over groups of 5 pauses after 200 groups.
      sinceBreath += ofGroup.length;
      if (sinceBreath < ROWS_BETWEEN_BREATHS) continue;
      await breathe();
      sinceBreath = 0;
    }
    rows.push({ originalIndex: rows.length, row });
  }
  return { rows, groupedHeaderRow: [...names, ...texts] };
}

/** Looks up rows of a file, or what groups of them come to. Fails when its condition can't be understood. */
export async function runDetailQuery(
  allData: string[][],
  columns: ColumnPlaces,
  query: DetailQuery,
): Promise<DetailResult> {
  const { additionalRowLimit, isSampling, customCondition } = query;
  const limit = additionalRowLimit ?? Number.POSITIVE_INFINITY;
  // A limit that covers all rows needs no draw; they are then read in file order.
  const drawn = isSampling && allData.length > limit ? drawPositions(allData.length, limit) : undefined;
  const passesChecks = readChecks(query);
  const meetsCondition = readRowCondition(customCondition, columns);
  // A draw has already applied the limit, so every drawn row is tested.
  const most = isSampling ? Number.POSITIVE_INFINITY : limit;

  const kept: DetailRow[] = [];
  const candidates = drawn?.length ?? allData.length;
  for (let i = 0; i < candidates && kept.length < most; i++) {
    if (i % ROWS_BETWEEN_BREATHS === 0) await breathe();
    const originalIndex = drawn ? drawn[i] : i;
    const row = allData[originalIndex];
    if (passesChecks(row) && meetsCondition(row)) kept.push({ originalIndex, row });
  }
  const grouped = await groupRows(kept, query, columns);
  return { ...(grouped ?? { rows: kept }), keptCount: kept.length };
}
