import type { Definition } from './parseColumn';
import type { ParentTable } from './parseTable';
import {
  isSameInScript,
  type ParsedColumn,
  type ParsedTable,
  setPrimaryKey,
  type TableName,
} from './records';

/** Puts the columns of the parents before those of the child, which may describe some of them again. */
export function inherit(
  child: ParsedTable,
  parents: ParentTable[],
  find: (name: TableName) => ParsedTable | undefined,
): void {
  const columns = new Map<string, ParsedColumn>();
  const keys: string[] = [];
  for (const { of, isWhole, withoutDefaults, withKeys, withComments } of parents) {
    const parent = find(of);
    if (isWhole && parent) child.comment ||= parent.comment;
    for (const column of parent?.columns ?? []) {
      columns.set(column.name.toUpperCase(), {
        ...column,
        isPK: false,
        defaultValue: withoutDefaults ? '' : column.defaultValue,
        comment: withComments ? column.comment : '',
      });
    }
    if (!parent || !withKeys) continue;
    keys.push(...parent.pkColumns);
    child.uniqueKeys.push(...parent.uniqueKeys.map((key) => ({ ...key })));
  }
  for (const column of child.columns) {
    const inherited = columns.get(column.name.toUpperCase());
    columns.set(column.name.toUpperCase(), {
      ...column,
      isNotNull: column.isNotNull || !!inherited?.isNotNull,
      defaultValue: column.defaultValue || (inherited?.defaultValue ?? ''),
    });
  }
  child.columns = [...columns.values()];
  // Its own key may consist of columns that only the parents describe.
  setPrimaryKey(child, keys.length > 0 ? keys : child.pkColumns);
}

/** The columns of each table by name, for as long as these are the same: dumps name thousands of them. */
const indexes = new WeakMap<ParsedTable, { count: number; byName: Map<string, ParsedColumn> }>();

export function findColumn(table: ParsedTable, name: string): ParsedColumn | undefined {
  const { columns } = table;
  let index = indexes.get(table);
  if (index?.count !== columns.length) {
    const entries = columns.toReversed().map((column) => [column.name.toUpperCase(), column] as const);
    index = { count: columns.length, byName: new Map(entries) };
    indexes.set(table, index);
  }
  return index.byName.get(name.toUpperCase());
}

export function addColumn(table: ParsedTable, column: ParsedColumn, after?: string): void {
  // "ADD COLUMN IF NOT EXISTS"
  if (findColumn(table, column.name)) return;
  table.columns.push(column);
  placeColumn(table, column.name, after);
  if (column.isPK) setPrimaryKey(table, [column.name]);
}

/** Gives a column what a statement says of it: all that it has (`isWhole`), or only what changes. */
export function changeColumn(
  table: ParsedTable,
  { column: changes, isNullable, uniqueKey }: Definition,
  isWhole: boolean,
): void {
  const { name, dataLength, isPK, ...others } = changes;
  const column = findColumn(table, name);
  if (!column) return;
  if (others.dataType) column.dataLength = dataLength;
  const said = Object.entries(others).filter(([, value]) => isWhole || value);
  if (isNullable) column.isNotNull = false;
  Object.assign(column, Object.fromEntries(said));
  column.isNotNull ||= column.isPK;
  if (isPK) setPrimaryKey(table, [name]);
  if (uniqueKey) table.uniqueKeys.push(uniqueKey);
}

/** Moves a column behind the one called `after`, with an empty text to the first place. */
export function placeColumn(table: ParsedTable, name: string, after?: string): void {
  const column = findColumn(table, name);
  if (!column || after === undefined) return;
  const others = table.columns.filter((other) => other !== column);
  const place = others.findIndex((other) => isSameInScript(other.name, after)) + 1;
  if (place > 0 || !after) table.columns = others.toSpliced(place, 0, column);
}

export function renameColumn(table: ParsedTable, from: string, to: string): void {
  const column = findColumn(table, from);
  if (!column || column.name === to) return;
  const rename = renamer(from, to);
  column.name = to;
  table.pkColumns = table.pkColumns.map(rename);
  for (const key of table.uniqueKeys) key.columns = key.columns.map(rename);
  indexes.delete(table);
}

export function dropColumn(table: ParsedTable, name: string): void {
  const isOther = (column: string) => !isSameInScript(column, name);
  table.columns = table.columns.filter((column) => isOther(column.name));
  table.pkColumns = table.pkColumns.filter(isOther);
  table.uniqueKeys = table.uniqueKeys.filter((key) => key.columns.every(isOther));
  indexes.delete(table);
}

const renamer = (from: string, to: string) => (name: string) => (isSameInScript(name, from) ? to : name);
