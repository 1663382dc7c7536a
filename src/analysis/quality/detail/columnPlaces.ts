import { nameKey } from '@/analysis/quality/survey/surveyColumns';

/** Where the columns of a file stand, by all names that a query may call them. */
export type ColumnPlaces = ReadonlyMap<string, number>;

/** A column goes by its heading, and by the name it has in its table unless that is the heading of another one. */
export function findPlaces(headerRow: string[], tableNames: (string | undefined)[] = []): ColumnPlaces {
  const places = new Map<string, number>();
  for (const names of [headerRow, tableNames]) {
    for (const [place, name] of names.entries()) {
      const key = nameKey(name);
      if (key && !places.has(key)) places.set(key, place);
    }
  }
  return places;
}

export const placeOf = (columns: ColumnPlaces, name: string): number | undefined =>
  columns.get(nameKey(name));
