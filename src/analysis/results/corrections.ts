/** What the user changed in a row: for each field what it held, what it holds now, and when he said so. */
export type Corrections = Record<string, [given: unknown, now: unknown, at?: string]>;

/** A row whose corrections outlive the next run. */
export interface Correctable {
  /** Tells what the row is about. A correction counts as long as that is the same. */
  origin: string;
  corrections?: Corrections;
}

const fieldsOf = (row: object) => Object.entries(row).filter(([field]) => field !== 'corrections');

/** `next`, which the user made of `rows`, with a note of what he changed. The rows keep their order. */
export function noteCorrections<Row extends Correctable>(
  rows: Row[],
  next: Row[],
  at = new Date().toISOString(),
): Row[] {
  return next.map((row, index) => {
    const before = rows[index];
    if (row === before) return row;
    const corrections: Corrections = { ...row.corrections };
    for (const [field, now] of fieldsOf(row)) {
      const old = before[field as keyof Row];
      if (Object.is(old, now)) continue;
      const [given] = corrections[field] ?? [old];
      if (Object.is(given, now)) delete corrections[field];
      else corrections[field] = [given, now, at];
    }
    return { ...row, corrections };
  });
}

/** The key of the model that a row is about, as its `origin` begins with it. */
const modelIn = ({ origin }: Correctable): string => origin.slice(0, origin.indexOf(','));

interface RowOfModel extends Correctable {
  modelName: string;
}

/** The `old` rows, about the models of a new run: one that was closed and opened again from its file has another key. */
export function followModels<Row extends RowOfModel>(fresh: RowOfModel[], old: Row[] = []): Row[] {
  const before = new Set(old.map(modelIn));
  const opened = new Map(
    fresh.filter((row) => !before.has(modelIn(row))).map((row) => [row.modelName, modelIn(row)]),
  );
  if (opened.size === 0) return old;
  const here = new Set(fresh.map(modelIn));
  return old.map((row) => {
    const model = modelIn(row);
    const next = here.has(model) ? undefined : opened.get(row.modelName);
    return next ? { ...row, origin: next + row.origin.slice(model.length) } : row;
  });
}

/** The rows of a new run, with what the user had changed in the `old` ones, or in one field of theirs. */
export function layCorrections<Row extends Correctable>(
  fresh: Row[],
  old: Row[] = [],
  only?: keyof Row & string,
): Row[] {
  const known = new Map(
    old.flatMap(({ origin, corrections = {} }) => {
      const corrected = Object.entries(corrections).filter(([field]) => !only || field === only);
      return corrected.length > 0 ? [[origin, corrected] as const] : [];
    }),
  );
  if (known.size === 0) return fresh;
  return fresh.map((row) => {
    const corrected = known.get(row.origin);
    if (!corrected) return row;
    const values = corrected.map(([field, [, now]]) => [field, now]);
    const laid = corrected.map(([field, [, now, at]]) => [field, [row[field as keyof Row], now, at]]);
    return {
      ...row,
      ...Object.fromEntries(values),
      corrections: { ...row.corrections, ...Object.fromEntries(laid) },
    };
  });
}
