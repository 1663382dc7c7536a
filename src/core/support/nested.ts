/** Reading and changing records inside records by a path such as "result.minScore". */

type Nested = Record<string, unknown>;

export const isRecord = (value: unknown): value is Nested =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export const getAt = (record: unknown, path: string): unknown =>
  path.split('.').reduce((value, key) => (isRecord(value) ? value[key] : undefined), record);

/** `record` with `value` at `path`; only the records on the way there are new. */
export function setAt<Whole extends object>(record: Whole, path: string, value: unknown): Whole {
  const [key, ...rest] = path.split('.');
  const inner = (record as Nested)[key];
  const next = rest.length > 0 ? setAt(isRecord(inner) ? inner : {}, rest.join('.'), value) : value;
  return { ...record, [key]: next };
}

/**
 * A stored record with what it lacks, or holds in another kind, taken from `defaults`. Lists, and the records
 * under the keys `whole`, are never mixed: there the user may have left something out on purpose. Of a list stays
 * what is of the same kind as in `defaults`, and records in it have all fields, if only empty ones.
 */
export function completeFrom<Whole extends object>(
  defaults: Whole,
  stored: unknown,
  whole: readonly string[] = [],
): Whole {
  if (!isRecord(stored)) return defaults;
  const completed: Nested = { ...defaults, ...stored };
  for (const [key, value] of Object.entries(defaults)) {
    if (isRecord(value) && isRecord(stored[key])) {
      if (!whole.includes(key)) completed[key] = completeFrom(value, stored[key], whole);
    } else if (value !== undefined && kindOf(stored[key]) !== kindOf(value)) {
      completed[key] = value;
    } else if (Array.isArray(value)) {
      completed[key] = fitList(value[0], stored[key] as unknown[]);
    }
  }
  return completed as Whole;
}

function fitList(sample: unknown, stored: unknown[]): unknown[] {
  if (sample === undefined) return stored;
  const fitting = stored.filter((element) => kindOf(element) === kindOf(sample));
  if (!isRecord(sample)) return fitting;
  const fields = Object.entries(sample).map(([key, value]) => [key, emptyOf(value)]);
  return fitting.map((element) => completeFrom(Object.fromEntries(fields), element));
}

const emptyOf = (value: unknown): unknown =>
  Array.isArray(value) ? [] : typeof value === 'string' ? '' : value;

const kindOf = (value: unknown): string =>
  Array.isArray(value) ? 'list' : value === null ? '' : typeof value;
