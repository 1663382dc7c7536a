import { extractEntitiesWithAttributes } from '@/model/attributes/extractEntitiesWithAttributes';
import { physicalNameIn } from '@/model/attributes/nameColumns';
import type { ModelRecord } from '@/model/records/model';
import { nameKey } from './surveyColumns';

/** Files are called "예약 보관" or "예약-보관" for the table 예약_보관. */
const bareName = (name?: string): string => nameKey(name).replace(/[\s_-]+/g, '');

function best<Item>(items: Item[], scoreOf: (item: Item) => number): Item[] {
  const highest = Math.max(...items.map(scoreOf));
  return items.filter((item) => scoreOf(item) === highest);
}

/**
 * The tables that a file with these columns may come from: they have at least half of them, and no other table has
 * more. Half alone says little where all tables note who changed a row, and when. A table and its history or archive
 * have the same columns: there the file's name tells, and then whether the table has others, too.
 */
export function findFittingTables(model: ModelRecord, columnNames: string[], fileName: string) {
  const wanted = columnNames.map(nameKey);
  const file = bareName(fileName);
  const tables = extractEntitiesWithAttributes(model).map((table) => {
    const { entity, attributes } = table;
    const names = new Set(
      attributes.flatMap((item) => [physicalNameIn(attributes, item), item.text].map(nameKey)),
    );
    const count = wanted.filter((name) => names.has(name)).length;
    const called = [entity.data.physicalName, entity.data.entityName].map(bareName);
    const namedBy = Math.max(...called.map((name) => (file.includes(name) ? name.length : 0)));
    return { table, count, namedBy, isWhole: attributes.length <= count };
  });
  const fitting = best(
    tables.filter(({ count }) => count * 2 >= wanted.length),
    ({ count }) => count,
  );
  const named = best(fitting, ({ namedBy }) => namedBy);
  return best(named, ({ isWhole }) => Number(isWhole)).map(({ table }) => table);
}
