import { type Cell, parseExactNumber } from '@/analysis/quality/profiling/cells';

/** A number and no further digit. */
const PLAIN = /^\s*[+-]?(?:Infinity|(?:\d{1,3}(?:,\d{3})+|\d+)?(?:\.\d*)?(?:e[+-]?\d+)?)\D*$/i;

/** A number, perhaps with a unit behind it. Dates, telephone numbers and codes begin with one, but are none: NaN. */
export const plainNumber = (text: Cell): number | bigint =>
  text && PLAIN.test(text) ? parseExactNumber(text) : Number.NaN;

/** Dates, times and codes do, and so stand in the order of their letters. */
export const beginsWithDigit = (text: Cell): text is string => !!text && /^\s*\d/.test(text);

/** How two values of a kind stand to each other: below 0, 0 or above. */
export const orderOf = <Value extends string | number | bigint>(value: Value, other: Value): number =>
  value < other ? -1 : value > other ? 1 : 0;
