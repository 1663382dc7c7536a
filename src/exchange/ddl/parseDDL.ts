import type { DatabaseKind } from '@/model/sql/reservedWords';
import { type DetectedDialect, detectDialect, hasBackslashes } from './detectDialect';
import { parseColumn, parseDefinition, readComment, readDefault } from './parseColumn';
import { type ParentTable, parseCreateTable, readConstraint } from './parseTable';
import {
  isSameName,
  type ParsedColumn,
  type ParsedForeignKey,
  type ParsedTable,
  setPrimaryKey,
  type TableName,
  tableFinder,
  tableNameOf,
} from './records';
import { SqlReader } from './SqlReader';
import { scanSql } from './scanSql';
import { ScriptTypes } from './scriptTypes';

export interface ParsedDDL {
  tables: ParsedTable[];
  foreignKeys: ParsedForeignKey[];
  detectedDialect: DetectedDialect;
  errors: string[];
  /** The beginnings of the statements that say nothing about tables. */
  skippedStatements: string[];
}

type Add = (table: ParsedTable, find: ReturnType<typeof tableFinder>) => void;

interface Reading extends ParsedDDL {
  /** What statements add to a table, which may only come later in the script. */
  additions: { to: TableName; add: Add }[];
  types: ScriptTypes;
  /** The names of partitions and the like in capitals: their tables are none of the design. */
  leftOut: Set<string>;
}

type AddLater = (add: Add) => void;

type Outcome = 'used' | 'skipped' | { error: string };

/** Reads the tables of a script and how they refer to each other; whatever it can't read is listed. */
export function parseDDL(script: string, dialect: DatabaseKind | 'auto' = 'auto'): ParsedDDL {
  const detectedDialect = dialect === 'auto' ? detectDialect(script) : dialect;
  const reading: Reading = {
    tables: [],
    foreignKeys: [],
    detectedDialect,
    errors: [],
    skippedStatements: [],
    additions: [],
    types: new ScriptTypes(detectedDialect),
    leftOut: new Set(),
  };
  if (!script.trim()) {
    return { ...reading, detectedDialect: 'generic', errors: ['DDL 텍스트가 비어 있습니다.'] };
  }
  for (const statement of scanSql(script, hasBackslashes(script, detectedDialect))) {
    const outcome = readStatement(new SqlReader(statement.tokens, script), reading);
    if (outcome === 'skipped') reading.skippedStatements.push(statement.source.slice(0, 100));
    else if (outcome !== 'used') {
      reading.errors.push(`${outcome.error} 파싱 실패: ${statement.source.slice(0, 80)}...`);
    }
  }
  const find = tableFinder(reading.tables);
  for (const { to, add } of reading.additions) {
    const table = find(to);
    if (table) add(table, find);
  }
  const { additions: _, types, leftOut, ...parsed } = reading;
  for (const column of parsed.tables.flatMap((table) => table.columns)) types.resolve(column);
  const isThere = tableFinder(parsed.tables);
  parsed.foreignKeys = parsed.foreignKeys.filter(
    ({ schema, table }) => !leftOut.has(table.toUpperCase()) || isThere({ schema, name: table }),
  );
  return parsed;
}

/** As many words and signs as may stand between CREATE and VIEW. */
const VIEW_OPTIONS = 16;
/** The same for CREATE UNIQUE and ON, and for the columns and WHERE. */
const INDEX_OPTIONS = 32;

const TABLE_STARTS = ['CREATE TABLE', 'CREATE UNLOGGED TABLE', 'CREATE OR REPLACE TABLE'];

function readStatement(reader: SqlReader, reading: Reading): Outcome {
  if (TABLE_STARTS.some((words) => reader.takes(words))) {
    reader.takes('IF NOT EXISTS');
    // SQL Server marks its temporary tables so.
    if (reader.next?.value.startsWith('#')) return 'skipped';
    const parts = parseCreateTable(reader);
    if (!parts && reader.sees('PARTITION OF')) {
      reading.leftOut.add(reader.lookAhead(-1)?.value.toUpperCase() ?? '');
      return 'skipped';
    }
    if (!parts) return { error: 'CREATE TABLE' };
    const { table, references, parents } = parts;
    const { schema, name } = table;
    if (parents.length > 0) {
      reading.additions.push({ to: table, add: (child, find) => inherit(child, parents, find) });
    }
    reading.tables.push(table);
    reading.foreignKeys.push(...references.map((reference) => ({ schema, table: name, ...reference })));
    return 'used';
  }
  if (reader.takes('CREATE DOMAIN')) return readType(reader, reading, true);
  if (reader.takes('CREATE TYPE')) return readType(reader, reading, false);
  if (reader.takes('ALTER TABLE')) return readAlterTable(reader, reading);
  if (reader.takes('CREATE UNIQUE')) return readUniqueIndex(reader, reading);
  if (reader.takes('COMMENT ON')) return readCommentOn(reader, reading);
  if (reader.takes('EXEC') || reader.takes('EXECUTE')) {
    const procedure = reader.path().at(-1)?.toLowerCase();
    if (procedure === 'sp_addextendedproperty') return readDescription(reader, reading);
    if (procedure === 'sp_addtype') return readAlias(reader, reading);
    return 'skipped';
  }
  // Some dumps first make a table in the place of a view, for other views that need it.
  if (reader.takes('CREATE') && reader.skipsBehind('VIEW', VIEW_OPTIONS)) {
    removeLater(tableNameOf(reader.path()), reading);
  }
  return 'skipped';
}

/** An index on expressions or on some of the rows is no key of the table. */
function readUniqueIndex(reader: SqlReader, reading: Reading): Outcome {
  if (!reader.skipsBehind('ON', INDEX_OPTIONS)) return 'skipped';
  reader.takes('ONLY');
  const to = tableNameOf(reader.path());
  if (reader.takes('USING')) reader.name();
  const uniqueKey = reader.names();
  const isKey = uniqueKey.length > 0 && !uniqueKey.includes('');
  if (!isKey || reader.skipsBehind('WHERE', INDEX_OPTIONS)) return 'skipped';
  reading.additions.push({ to, add: (table) => table.uniqueKeys.push(uniqueKey) });
  return 'used';
}

/** Remembers what a domain, an enumeration or an alias stands for. */
function readType(reader: SqlReader, reading: Reading, isDomain: boolean): Outcome {
  const name = reader.path().at(-1);
  if (!name) return 'skipped';
  const isEnum = reader.takes('AS ENUM');
  // What is made of several values has no counterpart.
  if (!isEnum && !(isDomain ? reader.takes('AS') : reader.takes('FROM'))) return 'skipped';
  const { column } = parseDefinition(reader, name);
  if (isEnum) column.dataType = 'VARCHAR';
  reading.types.define(column, isDomain);
  return 'used';
}

/** Older scripts for SQL Server name an alias and what it stands for as texts. */
function readAlias(reader: SqlReader, reading: Reading): Outcome {
  const [name, meaning] = readArguments(reader);
  if (!name || !meaning) return 'skipped';
  reading.types.defineAlias(name, meaning);
  return 'used';
}

/** Puts the columns of the parents before those of the child, which may describe some of them again. */
function inherit(
  child: ParsedTable,
  parents: ParentTable[],
  find: (name: TableName) => ParsedTable | undefined,
): void {
  const columns = new Map<string, ParsedColumn>();
  const keys: string[] = [];
  for (const { of, withKeys, withComments } of parents) {
    const parent = find(of);
    for (const column of parent?.columns ?? []) {
      columns.set(column.name.toUpperCase(), {
        ...column,
        isPK: false,
        comment: withComments ? column.comment : '',
      });
    }
    if (!parent || !withKeys) continue;
    keys.push(...parent.pkColumns);
    child.uniqueKeys.push(...parent.uniqueKeys);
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
  if (keys.length > 0) setPrimaryKey(child, keys);
}

/** Takes out a table that is none of the design. */
function removeLater(to: TableName, reading: Reading): void {
  reading.leftOut.add(to.name.toUpperCase());
  const add = (found: ParsedTable) => {
    if (to.schema && found.schema && !isSameName(to.schema, found.schema)) return;
    reading.tables = reading.tables.filter((table) => table !== found);
  };
  reading.additions.push({ to, add });
}

function readAlterTable(reader: SqlReader, reading: Reading): Outcome {
  reader.takes('IF EXISTS');
  reader.takes('ONLY');
  const to = tableNameOf(reader.path());
  const { schema, name: table } = to;
  const addLater: AddLater = (add) => reading.additions.push({ to, add });
  let outcome: Outcome = 'skipped';
  let isAdding = false;
  for (const action of reader.elements()) {
    // SQL Server says ADD only once for all that follows.
    const isMore: boolean = isAdding && (reading.detectedDialect === 'mssql' || startsKey(action));
    const comment = isMore ? undefined : readComment(action);
    if (comment !== undefined) {
      describe(reading, { to, comment });
      outcome = 'used';
    }
    if (action.takes('ATTACH PARTITION')) removeLater(tableNameOf(action.path()), reading);
    if (!isMore && action.takes('MODIFY')) {
      readChanges(action, addLater);
      outcome = 'used';
    }
    if (action.takes('WITH')) action.skip();
    isAdding = action.takes('ADD') || isMore;
    if (!isAdding) continue;
    for (const element of action.group()?.elements() ?? [action]) {
      const constraint = readConstraint(element);
      const { keys, uniqueKey, reference } = constraint ?? {};
      if (keys) addLater((found) => setPrimaryKey(found, keys));
      if (uniqueKey) addLater((found) => found.uniqueKeys.push(uniqueKey));
      if (reference) reading.foreignKeys.push({ schema, table, ...reference });
      if (reference === null) return { error: 'ALTER TABLE FK' };
      const added = constraint ? undefined : readColumn(element);
      if (added) addLater((found) => found.columns.push(added.column));
      if (added?.isUnique) addLater((found) => found.uniqueKeys.push([added.column.name]));
      if (added?.reference) reading.foreignKeys.push({ schema, table, ...added.reference });
      const isUsed = keys || uniqueKey || reference || added || readAddedDefault(element, addLater);
      if (isUsed) outcome = 'used';
    }
  }
  return outcome;
}

const startsKey = (action: SqlReader): boolean =>
  ['CONSTRAINT', 'PRIMARY KEY', 'UNIQUE', 'FOREIGN KEY'].some((words) => action.sees(words));

function readColumn(element: SqlReader): ReturnType<typeof parseColumn> {
  if (element.sees('DEFAULT')) return undefined;
  element.takes('COLUMN');
  element.takes('IF NOT EXISTS');
  return parseColumn(element);
}

function readChanges(action: SqlReader, addLater: AddLater): void {
  for (const element of action.group()?.elements() ?? [action]) {
    const changes = readColumn(element)?.column;
    if (changes) addLater((table) => changeColumn(table, changes));
  }
}

/** Oracle says only what changes of a column, and MySQL all of it. */
function changeColumn(table: ParsedTable, changes: ParsedColumn): void {
  const { name, dataLength, ...others } = changes;
  const column = findColumn(table, name);
  if (!column) return;
  if (others.dataType) column.dataLength = dataLength;
  Object.assign(column, Object.fromEntries(Object.entries(others).filter(([, value]) => value)));
}

/** SQL Server gives columns their defaults afterwards: "DEFAULT 0 FOR amount". */
function readAddedDefault(element: SqlReader, addLater: AddLater): boolean {
  if (!element.takes('DEFAULT')) return false;
  const defaultValue = readDefault(element);
  const name = element.takes('FOR') ? element.name() : undefined;
  if (!name) return false;
  addLater((table) => Object.assign(findColumn(table, name) ?? {}, { defaultValue }));
  return true;
}

/** The columns of each table by name, for as long as none is added: dumps name thousands of them. */
const indexes = new WeakMap<ParsedTable, { count: number; byName: Map<string, ParsedColumn> }>();

function findColumn(table: ParsedTable, name: string): ParsedColumn | undefined {
  const { columns } = table;
  let index = indexes.get(table);
  if (index?.count !== columns.length) {
    const entries = columns.toReversed().map((column) => [column.name.toUpperCase(), column] as const);
    index = { count: columns.length, byName: new Map(entries) };
    indexes.set(table, index);
  }
  return index.byName.get(name.toUpperCase());
}

function readCommentOn(reader: SqlReader, reading: Reading): Outcome {
  const isColumn = reader.takes('COLUMN');
  if (!isColumn && !reader.takes('TABLE')) return 'skipped';
  const path = reader.path();
  const column = isColumn ? path.pop() : undefined;
  const comment = reader.takes('IS') ? reader.text() : undefined;
  if (comment !== undefined) describe(reading, { to: tableNameOf(path), column, comment });
  return 'used';
}

/** The values that a procedure of SQL Server gets, with or without the parameters that they are for. */
function readArguments(reader: SqlReader): string[] {
  const values: string[] = [];
  for (; reader.next; reader.skip()) {
    const { type, value } = reader.next;
    if (type !== 'sign' && !(type === 'word' && value.startsWith('@'))) values.push(value);
  }
  return values;
}

/** SQL Server names kind and name of every level in turn. */
function readDescription(reader: SqlReader, reading: Reading): Outcome {
  const [property, comment, ...levels] = readArguments(reader);
  const nameOf = (level: string) => {
    const at = levels.findIndex((value, i) => i % 2 === 0 && value.toUpperCase() === level);
    return at < 0 ? undefined : levels[at + 1];
  };
  if (property !== 'MS_Description' || !nameOf('TABLE')) return 'skipped';
  const to = { schema: nameOf('SCHEMA') ?? '', name: nameOf('TABLE') ?? '' };
  describe(reading, { to, column: nameOf('COLUMN'), comment });
  return 'used';
}

function describe(
  reading: Reading,
  { to, column, comment }: { to: TableName; column?: string; comment: string },
): void {
  const add = (found: ParsedTable) =>
    Object.assign((column === undefined ? found : findColumn(found, column)) ?? {}, { comment });
  reading.additions.push({ to, add });
}
