import { groupBy } from '@/model/records/groupBy';
import { toSqlName } from '@/model/records/names';
import type { ParsedDDL } from './parseDDL';
import { canBeSame, type KnownTable, type ParsedTable, tableFinder } from './records';

/** What a table of a script is called in the model now, with those of its columns that have other names there. */
interface PresentNames {
  name: string;
  columns: Map<string, string>;
}

/**
 * A database can be older than the physical names of its model: tables and columns bear the logical ones there, as the
 * model's scripts called them before. Gives them the names of today and answers which these are, tables first.
 */
export function renameFormer({ tables, foreignKeys }: ParsedDDL, known: KnownTable[]): string[] {
  const find = tableFinder(tables);
  const findKnown = tableFinder(known);
  const findFormer = formerFinder(known.filter((table) => !find(table)));
  const presentNames = new Map<ParsedTable, PresentNames>();
  for (const table of tables) {
    const namesake = findKnown(table);
    const own = namesake ?? findFormer(table);
    const columns = own && matchColumns(table, own);
    if (columns) presentNames.set(table, { name: namesake ? table.name : own.name, columns });
  }
  const namesAt = (schema: string, name: string): PresentNames => {
    const table = find({ schema, name });
    return (table && presentNames.get(table)) ?? { name, columns: new Map() };
  };
  const rename = (names: string[], { columns }: PresentNames) =>
    names.map((name) => columns.get(toSqlName(name)) ?? name);
  for (const key of foreignKeys) {
    const child = namesAt(key.schema, key.table);
    const parent = namesAt(key.refSchema, key.refTable);
    key.columns = rename(key.columns, child);
    key.refColumns = rename(key.refColumns, parent);
    key.table = child.name;
    key.refTable = parent.name;
  }
  const renamed: string[] = [];
  const renamedColumns: string[] = [];
  for (const [table, names] of presentNames) {
    if (names.name !== table.name) renamed.push(`${table.name} → ${names.name}`);
    table.name = names.name;
    table.pkColumns = rename(table.pkColumns, names);
    for (const key of table.uniqueKeys) key.columns = rename(key.columns, names);
    for (const column of table.columns) {
      const [present] = rename([column.name], names);
      if (present !== column.name) renamedColumns.push(`${column.name} → ${table.name}.${present}`);
      column.name = present;
    }
  }
  return [...renamed, ...renamedColumns];
}

/** Finds the table that alone has the name of `wanted` as its logical one. */
function formerFinder(known: KnownTable[]): (wanted: ParsedTable) => KnownTable | undefined {
  const byFormer = groupBy(known, ({ comment }) => toSqlName(comment));
  return ({ schema, name }) => {
    const [own, ...others] = (byFormer.get(toSqlName(name)) ?? []).filter((table) =>
      canBeSame(table, { schema, name: table.name }),
    );
    return others.every((other) => canBeSame(other, own)) ? own : undefined;
  };
}

/**
 * The columns of `table` that `own` calls otherwise now. Nothing when these are two tables: other systems have an 이력
 * and "users", too.
 */
function matchColumns(table: ParsedTable, own: KnownTable): PresentNames['columns'] | undefined {
  const names = new Set(own.columns.map(({ name }) => toSqlName(name)));
  const there = new Set(table.columns.map(({ name }) => toSqlName(name)));
  const missing = own.columns.filter(({ name }) => !there.has(toSqlName(name)));
  const byFormer = groupBy(missing, ({ comment }) => toSqlName(comment));
  const columns: PresentNames['columns'] = new Map();
  for (const name of there) {
    const [column, ...others] = byFormer.get(name) ?? [];
    if (!names.has(name) && column && others.length === 0) columns.set(name, column.name);
  }
  const known = new Set([...names, ...own.columns.map(({ comment }) => toSqlName(comment))]);
  const isKnown = (name: string) => known.has(toSqlName(name));
  const count = table.columns.filter(({ name }) => isKnown(name)).length;
  return table.pkColumns.every(isKnown) && count > table.columns.length / 2 ? columns : undefined;
}
