import { readScriptType } from '@/model/sql/dataTypes';
import { writeDefault } from '@/model/sql/writeDefault';
import { quoteText } from '@/model/sql/writeSql';
import type { SqlReader } from './SqlReader';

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
  defaultValue: string;
  comment: string;
}

/** The schemas are empty where the script names none. */
export interface ParsedForeignKey {
  schema: string;
  table: string;
  columns: string[];
  refSchema: string;
  refTable: string;
  refColumns: string[];
}

export interface ParsedTable {
  name: string;
  schema: string;
  columns: ParsedColumn[];
  pkColumns: string[];
  uniqueKeys: string[][];
  comment: string;
}

export type Reference = Omit<ParsedForeignKey, 'schema' | 'table'>;

/** A table gets the columns of its parents, and of some that it copies also the keys or the comments. */
export interface ParentTable {
  of: TableName;
  withKeys?: boolean;
  withComments?: boolean;
}

export interface TableParts {
  table: ParsedTable;
  references: Reference[];
  /** The tables whose columns stand before its own. */
  parents: ParentTable[];
}

export const isSameName = (a: string, b: string): boolean => a.toUpperCase() === b.toUpperCase();

/** How a script refers to a table. */
export type TableName = Pick<ParsedTable, 'schema' | 'name'>;

export const tableNameOf = (path: string[]): TableName => ({
  schema: path.at(-2) ?? '',
  name: path.at(-1) ?? '',
});

/** Whether two names can mean one table: who names no schema may mean any. */
export const canBeSame = (a: TableName, b: TableName): boolean =>
  isSameName(a.name, b.name) && (!a.schema || !b.schema || isSameName(a.schema, b.schema));

/** Finds tables by name. Of several that can be meant it is that of the given schema, or else the first. */
export function tableFinder(tables: ParsedTable[]): (wanted: TableName) => ParsedTable | undefined {
  const pathOf = ({ schema, name }: TableName) => JSON.stringify([schema, name]).toUpperCase();
  const reversed = tables.toReversed();
  const byPath = new Map(reversed.map((table) => [pathOf(table), table]));
  const byName = new Map(reversed.map((table) => [table.name.toUpperCase(), table]));
  return (wanted) => {
    const namesake = byName.get(wanted.name.toUpperCase());
    return byPath.get(pathOf(wanted)) ?? (namesake && canBeSame(namesake, wanted) ? namesake : undefined);
  };
}

/** Reads from the name of the table on. Nothing, when no complete list of columns follows. */
export function parseCreateTable(reader: SqlReader): TableParts | undefined {
  const name = tableNameOf(reader.path());
  // MySQL writes "LIKE other" without brackets.
  const body = reader.sees('LIKE') ? reader : reader.group();
  if (!name.name || !body) return undefined;
  const table: ParsedTable = { ...name, columns: [], pkColumns: [], uniqueKeys: [], comment: '' };
  const references: Reference[] = [];
  const parents: ParentTable[] = [];
  for (const element of body.elements()) {
    if (element.takes('LIKE')) {
      parents.push(readCopied(element, body === reader));
      continue;
    }
    const constraint = readConstraint(element);
    if (constraint?.keys) table.pkColumns.push(...constraint.keys);
    if (constraint?.uniqueKey) table.uniqueKeys.push(constraint.uniqueKey);
    if (constraint?.reference) references.push(constraint.reference);
    if (constraint) continue;
    const column = parseColumn(element);
    if (!column) continue;
    table.columns.push(column.column);
    if (column.isUnique) table.uniqueKeys.push([column.column.name]);
    if (column.reference) references.push(column.reference);
  }
  if (table.pkColumns.length > 0) setPrimaryKey(table, table.pkColumns);
  else table.pkColumns = table.columns.filter((column) => column.isPK).map((column) => column.name);
  while (!reader.isAtEnd) {
    const comment = readComment(reader);
    if (comment !== undefined) table.comment = comment;
    else if (reader.takes('INHERITS')) {
      parents.push(
        ...(reader.group()?.elements() ?? []).map((element) => ({ of: tableNameOf(element.path()) })),
      );
    }
    // Partitions in brackets have comments of their own.
    else if (!reader.group()) reader.skip();
  }
  return { table, references, parents };
}

/** Reads "LIKE other INCLUDING …": without such words PostgreSQL copies the columns alone. */
function readCopied(reader: SqlReader, isWhole: boolean): ParentTable {
  const of = tableNameOf(reader.path());
  const options = reader.source().toUpperCase();
  const includes = (part: string) =>
    isWhole ||
    (new RegExp(`INCLUDING\\s+(ALL|${part})`).test(options) && !options.includes(`EXCLUDING ${part}`));
  return { of, withKeys: includes('INDEXES'), withComments: includes('COMMENTS') };
}

export function setPrimaryKey(table: ParsedTable, names: string[]): void {
  table.pkColumns = names;
  const keys = new Set(names.map((name) => name.toUpperCase()));
  for (const column of table.columns) {
    if (keys.has(column.name.toUpperCase())) column.isPK = column.isNotNull = true;
  }
}

export interface Constraint {
  /** The primary key. */
  keys?: string[];
  uniqueKey?: string[];
  /** A foreign key; null for one that makes no sense. */
  reference?: Reference | null;
}

/** A rule for the whole table, whether it means something for the model or not; nothing for a column. */
export function readConstraint(reader: SqlReader): Constraint | undefined {
  const isNamed = reader.takes('CONSTRAINT');
  if (isNamed && !startsConstraint(reader)) reader.name();
  const isPrimary = reader.takes('PRIMARY KEY');
  if (isPrimary || reader.takes('UNIQUE')) {
    while (!reader.isAtEnd && reader.next?.value !== '(') reader.skip();
    return { [isPrimary ? 'keys' : 'uniqueKey']: reader.names() };
  }
  if (reader.takes('FOREIGN KEY')) {
    if (reader.next?.value !== '(') reader.name();
    return { reference: readReference(reader, reader.names()) ?? null };
  }
  return isNamed || startsConstraint(reader) ? {} : undefined;
}

const CONSTRAINTS = ['PRIMARY KEY', 'FOREIGN KEY', 'UNIQUE', 'CHECK', 'PERIOD FOR'];
const INDEXES = ['KEY', 'INDEX', 'FULLTEXT', 'SPATIAL', 'EXCLUDE'];

const startsConstraint = (reader: SqlReader): boolean =>
  CONSTRAINTS.some((words) => reader.sees(words)) || startsIndex(reader);

/** Their words may name columns, too. Then a type follows, and at most a length in brackets. */
function startsIndex(reader: SqlReader): boolean {
  if (!INDEXES.some((word) => reader.sees(word))) return false;
  const [first, second, third] = [1, 2, 3].map((by) => reader.lookAhead(by)?.value.toUpperCase());
  return (
    /^(\(|KEY|INDEX|USING)$/.test(first ?? '') ||
    /^(USING|(NON)?CLUSTERED)$/.test(second ?? '') ||
    (second === '(' && !/^(\d+|MAX)$/.test(third ?? ''))
  );
}

/** Reads "REFERENCES parent (columns)". */
function readReference(reader: SqlReader, columns: string[]): Reference | undefined {
  if (!reader.takes('REFERENCES') || columns.length === 0) return undefined;
  const { schema: refSchema, name: refTable } = tableNameOf(reader.path());
  return refTable ? { columns, refSchema, refTable, refColumns: reader.names() } : undefined;
}

/** Reads "COMMENT 'text'", in the options of a table also with "=". */
export function readComment(reader: SqlReader): string | undefined {
  if (!reader.takes('COMMENT')) return undefined;
  reader.takesSign('=');
  return reader.text();
}

interface Definition {
  column: ParsedColumn;
  isUnique: boolean;
  reference?: Reference;
}

export function parseColumn(reader: SqlReader): Definition | undefined {
  const name = reader.name();
  return name ? parseDefinition(reader, name) : undefined;
}

/** Reads what is said of a column, or of a type that the script makes. */
export function parseDefinition(reader: SqlReader, name: string): Definition {
  const column = {
    name,
    ...readColumnType(reader),
    isPK: false,
    isNotNull: false,
    defaultValue: '',
    comment: '',
  };
  let isUnique = false;
  let reference: Reference | undefined;
  while (!reader.isAtEnd) {
    if (reader.takes('PRIMARY KEY')) column.isPK = column.isNotNull = true;
    else if (reader.takes('NOT NULL')) column.isNotNull = true;
    else if (reader.takes('UNIQUE')) isUnique = true;
    else if (reader.sees('REFERENCES')) reference = readReference(reader, [name]);
    else if (reader.takes('DEFAULT')) {
      const isBits = column.dataType === 'BIT' && reader.next?.type === 'text';
      const value = readDefault(reader);
      column.defaultValue = isBits ? `b'${value}'` : value;
    } else if (reader.sees('COMMENT')) column.comment = readComment(reader) ?? column.comment;
    // "ON DELETE SET DEFAULT" and "GENERATED BY DEFAULT" give no value.
    else if (!reader.takes('SET DEFAULT') && !reader.takes('BY DEFAULT') && !reader.group()) {
      // A bracket that nobody closes holds all the rest.
      if (reader.takesSign('(')) break;
      reader.skip();
    }
  }
  return { column, isUnique, reference };
}

/** Words that follow a column without a type. */
const CLAUSES =
  /^(NOT|NULL|DEFAULT|PRIMARY|UNIQUE|REFERENCES|CHECK|CONSTRAINT|COMMENT|COLLATE|GENERATED|AS)$/i;
/** Types of several words, with all that begin them. */
const LONG_TYPES =
  /^(DOUBLE PRECISION|LONG (RAW|TEXT)|(NATIONAL )?(CHARACTER|CHAR)( VARYING)?|NATIONAL VARCHAR|BIT VARYING)$/;

function readColumnType(reader: SqlReader): Pick<ParsedColumn, 'typeName' | 'dataType' | 'dataLength'> {
  if (!reader.next || (reader.next.type === 'word' && CLAUSES.test(reader.next.value))) {
    return { typeName: '', dataType: '', dataLength: '' };
  }
  let type = reader.path().at(-1)?.toUpperCase() ?? '';
  while (reader.next?.type === 'word' && LONG_TYPES.test(`${type} ${reader.next.value.toUpperCase()}`)) {
    type += ` ${reader.name()?.toUpperCase()}`;
  }
  const length = reader.group()?.source() ?? '';
  type = readTypeEnding(reader, type);
  // Other databases have no lists.
  if (reader.takesSign('[')) return { typeName: '', dataType: 'TEXT', dataLength: '' };
  return { typeName: type, ...readScriptType(type, length) };
}

const ZONES = ['WITH TIME ZONE', 'WITH LOCAL TIME ZONE'];

/** `type` with what stands behind its length and makes it another one. */
function readTypeEnding(reader: SqlReader, type: string): string {
  const zone = ZONES.find((words) => reader.takes(words));
  if (zone) return `${type} ${zone}`;
  let isUnsigned = false;
  while (reader.takes('UNSIGNED') || reader.takes('ZEROFILL')) isUnsigned = true;
  const [, whole] = /^((?:TINY|SMALL|MEDIUM|BIG)?INT)(?:EGER)?$/.exec(type) ?? [];
  return isUnsigned && whole ? `${whole} UNSIGNED` : type;
}

/** Reads the value behind DEFAULT: texts without their quotes, values without brackets around them. */
export function readDefault(reader: SqlReader, depth = 0): string {
  const start = reader.next?.start;
  const inside = depth < 3 ? reader.group() : undefined;
  const whole = inside?.source();
  // "DATE '2024-01-05'" is a text, too.
  if (
    !inside &&
    /^(DATE|TIMESTAMP|TIME)$/i.test(reader.next?.value ?? '') &&
    reader.lookAhead(1)?.type === 'text'
  ) {
    reader.skip();
  }
  const text = inside ? undefined : reader.text();
  let value = inside ? readDefault(inside, depth + 1) : text === undefined ? reader.value() : bareText(text);
  if (inside && whole && !inside.isAtEnd) value = whole;
  takeCasts(reader);
  while (reader.seesOperator) {
    value = reader.value(start);
    takeCasts(reader);
  }
  return value;
}

function takeCasts(reader: SqlReader): void {
  while (reader.takesSign(':')) if (reader.path().length > 0) reader.group();
}

/** A text without its quotes, unless it would be nothing then, or a word or call of the database. */
function bareText(text: string): string {
  const quoted = quoteText(text, 'postgresql');
  return text.trim() && writeDefault(text, { dataType: 'TEXT' }, 'postgresql') === quoted ? text : quoted;
}
