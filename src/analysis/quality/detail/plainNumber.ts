import { type Cell, parseLeadingNumber } from '@/analysis/quality/profiling/cells';

/** A number and no further digit. */
const PLAIN = /^\s*[+-]?(?:Infinity|(?:\d{1,3}(?:,\d{3})+|\d+)?(?:\.\d*)?(?:e[+-]?\d+)?)\D*$/i;

/** A number, perhaps with a unit behind it. Dates, telephone numbers and codes begin with one, but are none: NaN. */
export const plainNumber = (text: Cell): number =>
  text && PLAIN.test(text) ? parseLeadingNumber(text) : Number.NaN;
