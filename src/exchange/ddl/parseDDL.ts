import type { DatabaseKind } from '@/model/sql/reservedWords';
import { type DetectedDialect, detectDialect, hasBackslashes } from './detectDialect';
import { type Outcome, parseAlterTable } from './parseAlterTable';
import { parseDefinition } from './parseColumn';
import { parseCreateTable } from './parseTable';
import { tableNameOf } from './records';
import { SqlReader } from './SqlReader';
import { scanSql } from './scanSql';
import { type ScriptOutcome, ScriptTables } from './scriptTables';
import { ScriptTypes } from './scriptTypes';

export interface ParsedDDL extends ScriptOutcome {
  detectedDialect: DetectedDialect;
  errors: string[];
  /** The beginnings of the statements that say nothing about tables. */
  skippedStatements: string[];
}

interface Reading {
  tables: ScriptTables;
  types: ScriptTypes;
  dialect: DetectedDialect;
  /** The texts that the variables of SQL Server hold. */
  variables: Map<string, string>;
}

/** Reads the tables of a script and how they refer to each other; whatever it can't read is listed. */
export function parseDDL(script: string, chosen: DatabaseKind | 'auto' = 'auto'): ParsedDDL {
  const dialect = chosen === 'auto' ? detectDialect(script) : chosen;
  const reading: Reading = {
    tables: new ScriptTables(),
    types: new ScriptTypes(dialect),
    dialect,
    variables: new Map(),
  };
  const errors = script.trim() ? [] : ['DDL 텍스트가 비어 있습니다.'];
  const skippedStatements: string[] = [];
  for (const statement of scanSql(script, hasBackslashes(script, dialect))) {
    const outcome = readStatement(new SqlReader(statement.tokens, script), reading);
    if (outcome === 'skipped') skippedStatements.push(statement.source.slice(0, 100));
    else if (outcome !== 'used') {
      errors.push(`${outcome.error} 파싱 실패: ${statement.source.slice(0, 80)}...`);
    }
  }
  const parsed = reading.tables.finish();
  const added = parsed.strayChanges.flatMap(({ column }) => column ?? []);
  for (const column of [...parsed.tables.flatMap((table) => table.columns), ...added]) {
    reading.types.resolve(column);
  }
  return { ...parsed, detectedDialect: dialect, errors, skippedStatements };
}

/** As many words and signs as may stand between CREATE and VIEW. */
const VIEW_OPTIONS = 16;
/** As many as may stand between CREATE UNIQUE and ON, and between the columns and WHERE. */
const INDEX_OPTIONS = 32;

const FILE_STARTS = ['SET NAMES', 'SET CLIENT_ENCODING', 'SET DEFINE'];
const TABLE_STARTS = ['CREATE TABLE', 'CREATE UNLOGGED TABLE', 'CREATE OR REPLACE TABLE'];

function readStatement(reader: SqlReader, reading: Reading): Outcome {
  const { tables } = reading;
  // SQL Server's tools ask first: "IF NOT EXISTS (SELECT …) CREATE …"
  const isAsked = reader.takes('IF NOT EXISTS') && !!reader.group();
  if (isAsked) reader.takes('BEGIN');
  if (TABLE_STARTS.some((words) => reader.takes(words))) {
    const isOnlyIfMissing = reader.takes('IF NOT EXISTS') || isAsked;
    // SQL Server marks its temporary tables so.
    if (reader.next?.value.startsWith('#')) return 'skipped';
    const parts = parseCreateTable(reader);
    if (!parts && reader.sees('PARTITION OF')) {
      tables.leftOut.add(reader.lookAhead(-1)?.value.toUpperCase() ?? '');
      return 'skipped';
    }
    if (!parts) return { error: 'CREATE TABLE' };
    const { table, references, parents } = parts;
    if (isOnlyIfMissing && tables.has(table)) return 'skipped';
    const { schema, name } = table;
    tables.add(table, parents);
    for (const reference of references) tables.addForeignKey({ schema, table: name, ...reference });
    return 'used';
  }
  if (reader.takes('CREATE DOMAIN')) return readType(reader, reading, true);
  if (reader.takes('CREATE TYPE')) return readType(reader, reading, false);
  if (reader.takes('ALTER TABLE') || reader.takes('ALTER IGNORE TABLE'))
    return parseAlterTable(reader, tables, reading.dialect);
  if (reader.takes('DROP TABLE')) {
    reader.takes('IF EXISTS');
    for (const element of reader.elements()) tables.drop(tableNameOf(element.path()));
    return 'skipped';
  }
  if (reader.takes('DO')) return readBlock(reader, reading);
  if (reader.takes('USE')) tables.changeDatabase(reader.name() ?? '');
  if (reader.takes('RENAME')) return readRename(reader, reading);
  if (reader.takes('CREATE UNIQUE')) return readUniqueIndex(reader, reading);
  if (reader.takes('DROP INDEX')) return dropIndexes(reader, reading);
  if (reader.takes('COMMENT ON')) return readCommentOn(reader, reading);
  if (reader.takes('EXEC') || reader.takes('EXECUTE')) {
    const procedure = reader.path().at(-1)?.toLowerCase().replace('sp_update', 'sp_add') ?? '';
    return PROCEDURES[procedure]?.(readArguments(reader, reading), reading) ?? 'skipped';
  }
  if (reader.takes('CREATE') && reader.skipsBehind('VIEW', VIEW_OPTIONS)) {
    tables.makeView(tableNameOf(reader.path()));
  }
  // Our own files begin with such lines: nothing of them is left out.
  if (FILE_STARTS.some((words) => reader.sees(words))) return 'used';
  if (reader.sees('DECLARE') || reader.sees('SET')) readVariables(reader, reading);
  return 'skipped';
}

/** PostgreSQL runs what stands in a block at once: "DO $$ BEGIN IF … THEN ALTER TABLE … END $$". */
function readBlock(reader: SqlReader, reading: Reading): Outcome {
  if (reader.takes('LANGUAGE')) reader.name();
  const body = reader.text() ?? '';
  let outcome: Outcome = 'skipped';
  for (const { tokens } of scanSql(body, false)) {
    const start = tokens.findIndex(
      ({ value }, i) =>
        /^(BEGIN|THEN|ELSE)$/i.test(value) && /^(CREATE|ALTER|COMMENT)$/i.test(tokens[i + 1]?.value ?? ''),
    );
    const read = readStatement(new SqlReader(tokens.slice(start + 1), body), reading);
    if (read !== 'skipped') outcome = read;
  }
  return outcome;
}

/** An index on expressions or on some of the rows is no key of the table. */
function readUniqueIndex(reader: SqlReader, reading: Reading): Outcome {
  if (!reader.skipsBehind('ON', INDEX_OPTIONS)) return 'skipped';
  const name = reader.lookAhead(-2)?.value ?? '';
  reader.takes('ONLY');
  const to = tableNameOf(reader.path());
  if (reader.takes('USING')) reader.name();
  const columns = reader.names();
  const isKey = columns.length > 0 && !columns.includes('');
  if (!isKey || reader.skipsBehind('WHERE', INDEX_OPTIONS)) return 'skipped';
  reading.tables.change(to, (table) => table.uniqueKeys.push({ name, columns }));
  return 'used';
}

function dropIndexes(reader: SqlReader, { tables }: Reading): Outcome {
  reader.takes('CONCURRENTLY');
  reader.takes('IF EXISTS');
  for (const element of reader.elements()) {
    const name = element.path().at(-1) ?? '';
    // Where they belong to their tables, several may have one name.
    tables.dropUniqueKey(name, element.takes('ON') ? tableNameOf(element.path()) : undefined);
  }
  return 'skipped';
}

/** Remembers what a domain, an enumeration or an alias stands for. */
function readType(reader: SqlReader, reading: Reading, isDomain: boolean): Outcome {
  const name = reader.path().at(-1);
  if (!name) return 'skipped';
  const isEnum = reader.takes('AS ENUM');
  if (isDomain) reader.takes('AS');
  // A type that consists of several values has no counterpart in a model.
  else if (!isEnum && !reader.takes('FROM')) return 'skipped';
  const { column } = parseDefinition(reader, name);
  if (isEnum) column.dataType = 'VARCHAR';
  reading.types.define(column, isDomain);
  return 'used';
}

/** "RENAME TABLE a TO b, c TO d", and in Oracle "RENAME a TO b" */
function readRename(reader: SqlReader, { tables }: Reading): Outcome {
  reader.takes('TABLE');
  for (const element of reader.elements()) {
    const from = tableNameOf(element.path());
    if (element.takes('TO')) tables.rename(from, tableNameOf(element.path()));
  }
  return 'used';
}

function readCommentOn(reader: SqlReader, { tables }: Reading): Outcome {
  const isColumn = reader.takes('COLUMN');
  if (!isColumn && !reader.takes('TABLE')) return 'skipped';
  const path = reader.path();
  const column = isColumn ? path.pop() : undefined;
  const comment = reader.takes('IS') ? reader.text() : undefined;
  if (comment !== undefined) tables.describe(tableNameOf(path), comment, column);
  return 'used';
}

/** "DECLARE @text sql_variant SET @text = N'고객'" */
function readVariables(reader: SqlReader, { variables }: Reading): void {
  for (; reader.next; reader.skip()) {
    const [sign, text] = [1, 2].map((by) => reader.lookAhead(by));
    if (sign?.value === '=' && text?.type === 'text') variables.set(reader.next.value, text.value);
  }
}

/** The values that a procedure of SQL Server gets, with or without the parameters that they are for. */
function readArguments(reader: SqlReader, { variables }: Reading): string[] {
  const values: string[] = [];
  for (; reader.next; reader.skip()) {
    const { type, value } = reader.next;
    const isVariable = type === 'word' && value.startsWith('@');
    if (isVariable && reader.lookAhead(1)?.value === '=') continue;
    if (type !== 'sign') values.push(isVariable ? (variables.get(value) ?? '') : value);
  }
  return values;
}

/** With these, SQL Server does what others have statements for. */
const PROCEDURES: Partial<Record<string, (values: string[], reading: Reading) => Outcome>> = {
  /** Describes a table or column. `levels` names the kind and the name of each level in turn. */
  sp_addextendedproperty([property, comment, ...levels], { tables }) {
    const nameOf = (level: string) => {
      const at = levels.findIndex((value, i) => i % 2 === 0 && value.toUpperCase() === level);
      return at < 0 ? undefined : levels[at + 1];
    };
    if (property !== 'MS_Description' || !nameOf('TABLE')) return 'skipped';
    tables.describe(
      { schema: nameOf('SCHEMA') ?? '', name: nameOf('TABLE') ?? '' },
      comment,
      nameOf('COLUMN'),
    );
    return 'used';
  },
  /** Older scripts name an alias and what it stands for as texts. */
  sp_addtype([name, meaning], { types }) {
    if (!name || !meaning) return 'skipped';
    types.defineAlias(name, meaning);
    return 'used';
  },
  /** "sp_rename 'dbo.a.b', 'c', 'COLUMN'" */
  sp_rename([from = '', name = '', kind = 'OBJECT'], { tables }) {
    const path = from.split('.').map((part) => part.replace(/^[["]|[\]"]$/g, ''));
    if (kind.toUpperCase() === 'OBJECT') tables.rename(tableNameOf(path), { schema: '', name });
    else if (kind.toUpperCase() === 'COLUMN') {
      tables.renameColumn(tableNameOf(path.slice(0, -1)), path.at(-1) ?? '', name);
    } else return 'skipped';
    return 'used';
  },
};
