import { extractEntitiesWithAttributes } from '@/model/attributes/extractEntitiesWithAttributes';
import type { ModelRecord } from '@/model/records/model';
import { nameKey } from './surveyColumns';

/**
 * The tables that a file with these columns may come from: they have at least half of them, and no other table fits
 * better. Half alone says little where all tables note who changed a row, and when.
 */
export function findFittingTables(model: ModelRecord, columnNames: string[]) {
  const wanted = columnNames.map(nameKey);
  const tables = extractEntitiesWithAttributes(model).map((table) => {
    const names = new Set(table.attributes.flatMap((item) => [item.physicalName, item.text].map(nameKey)));
    return { table, count: wanted.filter((name) => names.has(name)).length };
  });
  const most = tables.reduce((highest, { count }) => Math.max(highest, count), wanted.length / 2);
  const fitting = tables.filter(({ count }) => count === most);
  // The history of a table has all its columns, and more.
  const whole = fitting.filter(({ table, count }) => table.attributes.length <= count);
  return (whole.length > 0 ? whole : fitting).map(({ table }) => table);
}
