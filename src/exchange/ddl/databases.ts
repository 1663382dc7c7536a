import type { DatabaseKind } from '@/model/sql/reservedWords';
import { quoteName, quoteText } from '@/model/sql/writeSql';

/** A table in a script: with its schema and quotes as SQL has it, and as the database keeps it. */
interface NamedTable {
  quoted: string;
  schema: string;
  name: string;
}

/** In what the scripts for the databases differ, beside names, types and values. */
interface Database {
  label: string;
  /**
   * Begins a file with the script. Some clients take it for one in the system's own encoding; those of Oracle ask for a
   * value at each "&", and others refuse the line that forbids it.
   */
  beginFile?: (script: string) => string;
  /** Bytes that the name of a constraint may have. */
  nameLength: number;
  /** Whether it cuts longer names of tables and columns, too, instead of refusing them. */
  cutsNames?: boolean;
  /** Whether `customer` and `CUSTOMER` can be two tables, as on most servers. */
  keepsTableNames?: boolean;
  /** How many digits a number may have. */
  numberLength: number;
  /** How many letters the columns of a key may hold together. */
  keyLength: number;
  /** How many letters a text may have before it needs a type without a limit. */
  textLength: number;
  /** How many letters the texts of a row may have together, beside those without a limit. */
  rowLength?: number;
  /** How many letters it takes of a comment, where the script can't hold them all. */
  commentLengths?: { table: number; column: number };
  hasDefaultFirst?: boolean;
  /** Where tables stand that name no schema. */
  usualSchema?: string;
  /** What that is called where tables name it: MySQL looks for a parent without a schema beside the child. */
  namedSchema?: string;
  /** Makes a schema that is not there yet. Without it, only the keeper of the database can. */
  createSchema?: (name: string) => string;
  takesEmptyTables?: boolean;
  /** `holders`: foreign keys to the table, from tables that are dropped after it. */
  drop: (table: string, holders: { table: string; constraint: string }[]) => string;
  /** Stand around the DROP statements when tables refer to each other in a circle. */
  aroundDrops?: [before: string, after: string];
  commentTable: (table: NamedTable, text: string) => string;
  /** Without it, comments stand in the lines of their columns. */
  commentColumn?: (table: NamedTable, column: { quoted: string; name: string }, text: string) => string;
}

/** For Oracle's clients, an empty line ends the statement. */
const quoteComment = (text: string, kind: DatabaseKind): string =>
  quoteText(kind === 'oracle' ? text.replace(/\n\s*\n/g, '\n') : text, kind);

const commentOnTable =
  (kind: DatabaseKind): Database['commentTable'] =>
  ({ quoted }, text) =>
    `COMMENT ON TABLE ${quoted} IS ${quoteComment(text, kind)};`;

const commentOnColumn =
  (kind: DatabaseKind): Database['commentColumn'] =>
  (table, column, text) =>
    `COMMENT ON COLUMN ${table.quoted}.${column.quoted} IS ${quoteComment(text, kind)};`;

const ifExists = (table: string): string => `IF OBJECT_ID(${quoteText(table, 'mssql')}, 'U') IS NOT NULL`;

function describeInMssql({ schema, name }: NamedTable, text: string, column?: string): string {
  const place = [
    'SCHEMA',
    schema || 'dbo',
    'TABLE',
    name,
    ...(column === undefined ? [] : ['COLUMN', column]),
  ];
  const values = ['MS_Description', text, ...place].map((value) => quoteText(value, 'mssql'));
  return `EXEC sp_addextendedproperty ${values.join(', ')};`;
}

export const DATABASES: Record<DatabaseKind, Database> = {
  postgresql: {
    label: 'PostgreSQL',
    beginFile: () => "SET client_encoding = 'UTF8';",
    nameLength: 63,
    cutsNames: true,
    numberLength: 1000,
    keyLength: Number.POSITIVE_INFINITY,
    textLength: Number.POSITIVE_INFINITY,
    usualSchema: 'public',
    createSchema: (name) => `CREATE SCHEMA IF NOT EXISTS ${quoteName(name, 'postgresql')};`,
    takesEmptyTables: true,
    drop: (table, holders) => `DROP TABLE IF EXISTS ${table}${holders.length > 0 ? ' CASCADE' : ''};`,
    commentTable: commentOnTable('postgresql'),
    commentColumn: commentOnColumn('postgresql'),
  },
  mysql: {
    label: 'MySQL',
    beginFile: () => 'SET NAMES utf8mb4;',
    nameLength: 64,
    keepsTableNames: true,
    numberLength: 65,
    keyLength: 768,
    textLength: 16_000,
    rowLength: 16_000,
    commentLengths: { table: 2048, column: 1024 },
    namedSchema: 'public',
    createSchema: (name) => `CREATE SCHEMA IF NOT EXISTS ${quoteName(name, 'mysql')};`,
    drop: (table) => `DROP TABLE IF EXISTS ${table};`,
    aroundDrops: ['SET FOREIGN_KEY_CHECKS = 0;', 'SET FOREIGN_KEY_CHECKS = 1;'],
    commentTable: ({ quoted }, text) => `ALTER TABLE ${quoted} COMMENT = ${quoteText(text, 'mysql')};`,
  },
  oracle: {
    label: 'Oracle',
    beginFile: (script) => (script.includes('&') ? 'SET DEFINE OFF;' : ''),
    nameLength: 128,
    numberLength: 38,
    keyLength: Number.POSITIVE_INFINITY,
    textLength: 4000,
    hasDefaultFirst: true,
    drop: (table) => `DROP TABLE ${table} CASCADE CONSTRAINTS;`,
    commentTable: commentOnTable('oracle'),
    commentColumn: commentOnColumn('oracle'),
  },
  mssql: {
    label: 'SQL Server',
    nameLength: 128,
    numberLength: 38,
    keyLength: Number.POSITIVE_INFINITY,
    textLength: 4000,
    usualSchema: 'dbo',
    // SQL Server makes a schema only by a statement that stands alone.
    createSchema: (name) =>
      `IF SCHEMA_ID(${quoteText(name, 'mssql')}) IS NULL ` +
      `EXEC(${quoteText(`CREATE SCHEMA ${quoteName(name, 'mssql')}`, 'mssql')});`,
    drop: (table, holders) =>
      [
        ...holders.map(
          (holder) =>
            `${ifExists(holder.table)} ALTER TABLE ${holder.table} DROP CONSTRAINT IF EXISTS ${holder.constraint};`,
        ),
        `${ifExists(table)} DROP TABLE ${table};`,
      ].join('\n'),
    commentTable: describeInMssql,
    commentColumn: (table, column, text) => describeInMssql(table, text, column.name),
  },
};
