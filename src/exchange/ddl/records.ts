import { groupBy } from '@/model/records/groupBy';
import { isSameName, toSqlName } from '@/model/records/names';

export interface ParsedColumn {
  name: string;
  /** The type as the script calls it, in capitals: the script may have made it itself. */
  typeName: string;
  /** A generic type, or a vendor's in capitals; empty when none is written. */
  dataType: string;
  /** As written, such as "10,2". */
  dataLength: string;
  isPK: boolean;
  isNotNull: boolean;
  /** The database counts up its numbers. */
  isCounter?: boolean;
  defaultValue: string;
  comment: string;
}

export interface NamedKey {
  /** By which later statements drop it; empty for none. */
  name: string;
  columns: string[];
}

/** The schemas are empty where the script names none. */
export interface ParsedForeignKey extends NamedKey {
  schema: string;
  table: string;
  refSchema: string;
  refTable: string;
  refColumns: string[];
}

export interface ParsedTable {
  name: string;
  schema: string;
  columns: ParsedColumn[];
  pkColumns: string[];
  uniqueKeys: NamedKey[];
  comment: string;
}

/** A table that a model has already, with the foreign keys that its lines stand for. */
export interface KnownTable extends ParsedTable {
  /** A line without keys has no columns. */
  references: Pick<ParsedForeignKey, 'columns' | 'refTable'>[];
}

export type Reference = Omit<ParsedForeignKey, 'schema' | 'table'>;

/** The same for two names of one script: many make a column "a_b" before they drop "a b". */
export const isSameInScript = (a: string, b: string): boolean => a.toUpperCase() === b.toUpperCase();

/** How a script refers to a table. */
export type TableName = Pick<ParsedTable, 'schema' | 'name'>;

export const tableNameOf = (path: string[]): TableName => ({
  schema: path.at(-2) ?? '',
  name: path.at(-1) ?? '',
});

/** Whether it is where tables stand that name none: databases call it differently. */
export const isUsualSchema = (schema: string): boolean => /^(public|dbo)?$/i.test(schema);

const schemaOf = ({ schema }: TableName): string => (isUsualSchema(schema) ? '' : schema.toUpperCase());

/** Whether this is the name of a table, and of none that another schema may have. */
export const isNameOf = (table: TableName, name: TableName): boolean =>
  schemaOf(table) === schemaOf(name) && isSameName(table.name, name.name);

/** The same for all names of a table. */
export const tableIdOf = (table: TableName): string =>
  JSON.stringify([schemaOf(table), toSqlName(table.name)]);

/** Whether two names can mean one table: who names no schema may mean any. */
export const canBeSame = (a: TableName, b: TableName): boolean =>
  isSameName(a.name, b.name) && (!a.schema || !b.schema || isSameName(schemaOf(a), schemaOf(b)));

/** Finds tables by name. Of several that can be meant it is that of the given schema, or else the first. */
export function tableFinder<Table extends TableName>(
  tables: Table[],
): (wanted: TableName) => Table | undefined {
  const byName = groupBy(tables, ({ name }) => toSqlName(name));
  return (wanted) => findAmong(byName.get(toSqlName(wanted.name)), wanted);
}

/** The same among tables that all have the name. */
export function findAmong<Table extends TableName>(
  namesakes: Table[] = [],
  wanted: TableName,
): Table | undefined {
  return (
    namesakes.find((table) => isNameOf(table, wanted)) ?? namesakes.find((table) => canBeSame(table, wanted))
  );
}

export function setPrimaryKey(table: ParsedTable, names: string[]): void {
  table.pkColumns = names;
  const keys = new Set(names.map((name) => name.toUpperCase()));
  for (const column of table.columns) {
    column.isPK = keys.has(column.name.toUpperCase());
    column.isNotNull ||= column.isPK;
  }
}
