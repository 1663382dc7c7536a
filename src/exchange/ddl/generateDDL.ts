import { textOf } from '@/model/records/names';
import { writeType } from '@/model/sql/dataTypes';
import type { DatabaseKind } from '@/model/sql/reservedWords';
import { quoteText, writeDefault } from '@/model/sql/writeSql';
import { constraintNamer } from './constraintNames';
import { DATABASES } from './databases';
import {
  type Column,
  childrenFirst,
  isWritable,
  keysOf,
  planTables,
  type Table,
  type TablePlan,
  type TablesOf,
} from './planTables';

export interface DDLGenerateOptions {
  dbType: DatabaseKind;
  includeComments: boolean;
  includeFK: boolean;
  dropIfExists: boolean;
  /** Written before every table; empty for none. */
  schemaName: string;
}

export interface GeneratedDDL {
  ddl: string;
  tableCount: number;
  fkCount: number;
  /** Statements that only comment. */
  commentCount: number;
}

/** The script that makes the tables of a model. */
export const generateDDL = (model: TablesOf, options: DDLGenerateOptions): GeneratedDDL =>
  generateScripts([model], options)[0];

/** The scripts of several models, to be run one after the other. */
export function generateScripts(models: TablesOf[], options: DDLGenerateOptions): GeneratedDDL[] {
  const { dbType: kind, schemaName: schema } = options;
  const nameConstraint = constraintNamer(DATABASES[kind].nameLength);
  return planTables(models, { kind, schema, nameConstraint }).map((plan) => writeScript(plan, options));
}

function writeScript(
  { tables: planned, known, doubled }: TablePlan,
  options: DDLGenerateOptions,
): GeneratedDDL {
  const { dbType: kind } = options;
  const tables = planned.filter((table) => isWritable(table, kind));
  const creates = [
    ...known.map((table) => `-- ${table.quoted}: 앞의 모델에서 만든 테이블`),
    ...doubled.map((table) => `-- ${table.quoted}: 물리명이 같은 엔터티 중 첫 번째만 만든 테이블`),
    ...planned.map((table) =>
      isWritable(table, kind) ? createTable(table, options) : `-- ${table.quoted}: 컬럼이 없는 테이블`,
    ),
  ];
  const comments = options.includeComments ? tables.flatMap((table) => commentOn(table, kind)) : [];
  const references = options.includeFK ? tables.flatMap((table) => table.references) : [];
  const foreignKeys = references.map(
    ({ child, parent, columns, keys, constraint }) =>
      `ALTER TABLE ${child.quoted} ADD CONSTRAINT ${constraint} FOREIGN KEY (${listOf(columns)}) ` +
      `REFERENCES ${parent.quoted} (${listOf(keys)});`,
  );
  const sections: [title: string, statements: string[]][] = [
    ['Drop Tables', options.dropIfExists ? dropTables(tables, kind) : []],
    ['Create Tables', creates],
    ['Table & Column Comments', comments],
    ['Foreign Key Constraints', foreignKeys],
  ];
  return {
    ddl: sections
      .filter(([, statements]) => statements.length > 0)
      .map(([title, statements]) => [`-- ${title}`, ...statements].join('\n\n'))
      .join('\n\n\n\n'),
    tableCount: tables.length,
    fkCount: foreignKeys.length,
    commentCount: comments.length,
  };
}

const listOf = (columns: Column[]): string => columns.map((column) => column.quoted).join(', ');

function dropTables(tables: Table[], kind: DatabaseKind): string[] {
  const { drop, aroundDrops = [] } = DATABASES[kind];
  const ordered = childrenFirst(tables);
  const drops = ordered.map(({ table, holders }) =>
    drop(
      table.quoted,
      holders.map(({ child, constraint }) => ({ table: child.quoted, constraint })),
    ),
  );
  if (ordered.every(({ holders }) => holders.length === 0)) return drops;
  const [before = [], after = []] = aroundDrops;
  return [before, drops, after].flat();
}

function createTable(table: Table, { dbType, includeComments }: DDLGenerateOptions): string {
  const lines = table.columns.map((column) => `  ${writeColumn(column, dbType, includeComments)}`);
  const keys = keysOf(table);
  if (keys.length > 0) lines.push(`  CONSTRAINT ${table.keyConstraint} PRIMARY KEY (${listOf(keys)})`);
  for (const { columns, constraint } of table.uniqueKeys) {
    lines.push(`  CONSTRAINT ${constraint} UNIQUE (${listOf(columns)})`);
  }
  return `CREATE TABLE ${table.quoted} (\n${lines.join(',\n')}\n);`;
}

/** The longest comment that MySQL takes for a column. */
const INLINE_COMMENT_LENGTH = 1024;

function writeColumn(column: Column, kind: DatabaseKind, isCommented: boolean): string {
  const { item, isRequired, keyLength } = column;
  const { hasDefaultFirst, commentColumn } = DATABASES[kind];
  const value = textOf(item.defaultValue);
  const clauses = [
    isRequired ? 'NOT NULL' : 'NULL',
    value.trim() && `DEFAULT ${writeDefault(value, item, kind)}`,
  ];
  if (hasDefaultFirst) clauses.reverse();
  const comment = commentOf(column);
  if (isCommented && !commentColumn && comment) {
    clauses.push(`COMMENT ${quoteText([...comment].slice(0, INLINE_COMMENT_LENGTH).join(''), kind)}`);
  }
  return [column.quoted, writeType(item, kind, keyLength), ...clauses].filter(Boolean).join(' ');
}

const commentOf = ({ item }: Column): string => textOf(item.description) || item.text;

function commentOn(table: Table, kind: DatabaseKind): string[] {
  const { commentTable, commentColumn } = DATABASES[kind];
  const { entityName, label, physicalName } = table.data;
  const name = textOf(entityName) || textOf(label) || textOf(physicalName);
  return [
    ...(name ? [commentTable(table, name)] : []),
    ...table.columns.flatMap((column) => {
      const comment = commentOf(column);
      return comment && commentColumn ? [commentColumn(table, column, comment)] : [];
    }),
  ];
}
