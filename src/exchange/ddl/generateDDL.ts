/*
 * Writes the SQL script that creates the tables of one or more models for a chosen database. The
 * models are planned together, so shared names and tables are settled before any text is written;
 * then each plan becomes one script that knows the plans before it. What a script can't make, or
 * makes otherwise than the model shows, becomes a remark, which goes both into the result's list
 * and, as a comment, into the text. Syntax and limits come from the database's entry in DATABASES,
 * so helpers that depend on them take the kind of database along.
 */
import { inOneLine, isRepeatedName, textOf } from '@/model/records/names';
import { NEW_ENTITY_DESCRIPTION } from '@/model/records/nodes';
import { findOwnFunctions } from '@/model/sql/expressions';
import type { DatabaseKind } from '@/model/sql/reservedWords';
import { cutToBytes, quoteName, quoteText } from '@/model/sql/writeSql';
import { findForeignType } from '@/model/sql/writeType';
import { defaultOf, findMismatch, hasDefault, typeFieldsOf, typeOf } from './columnTypes';
import { constraintNamer } from './constraintNames';
import { DATABASES } from './databases';
import { findRings } from './findRings';
import {
  type Column,
  childrenFirst,
  isNumbered,
  isWritable,
  planTables,
  type Reference,
  type Table,
  type TablePlan,
  type TablesOf,
} from './planTables';
import { shareNames } from './shareNames';

export interface DDLGenerateOptions {
  dbType: DatabaseKind;
  includeComments: boolean;
  /**
   * Also switches the remarks on foreign keys: without it the script says nothing of lost keys and
   * rings.
   */
  includeFK: boolean;
  dropIfExists: boolean;
  /** Written before every table; empty for none. */
  schemaName: string;
}

/**
 * The counts tell what the script makes. A table that can't be written isn't counted, and neither
 * is a foreign key that is left out.
 */
export interface GeneratedDDL {
  ddl: string;
  tableCount: number;
  fkCount: number;
  /** Statements that only comment. */
  commentCount: number;
  /** What the model shows and the script can't make. These remarks also stand in the script. */
  remarks: string[];
}

/** The script that makes the tables of a model. */
export const generateDDL = (model: TablesOf, options: DDLGenerateOptions): GeneratedDDL =>
  generateScripts([model], options)[0];

/** The scripts of several models, to be run one after the other. The user looks at the one `onShow`. */
export function generateScripts(
  models: TablesOf[],
  options: DDLGenerateOptions,
  onShow?: TablesOf,
): GeneratedDDL[] {
  const { dbType: kind, schemaName: schema } = options;
  const nameConstraint = constraintNamer(DATABASES[kind].nameLength);
  const shared = shareNames(models, onShow);
  const plans = planTables(shared.models, { kind, schema, nameConstraint }, shared.makers);
  // A plan gets the ones before it: of three models the third sees the first two, and the first
  // sees an empty list. The scripts must therefore be run in this order.
  return plans.map((plan, i) => writeScript(plan, plans.slice(0, i), options));
}

/**
 * Remarks are gathered while the parts are built, so their list runs in order of evaluation:
 * schemas, foreign keys, then tables, although the script itself puts the foreign keys last.
 */
function writeScript(plan: TablePlan, earlier: TablePlan[], options: DDLGenerateOptions): GeneratedDDL {
  const { tables: planned, known, doubled, differences } = plan;
  const { dbType: kind } = options;
  const remarks: string[] = [];
  const remark = (text: string) => {
    remarks.push(text);
    return commentLine(text);
  };
  const tables = planned.filter((table) => isWritable(table, kind));
  const schemas = options.schemaName ? [] : createSchemas(tables, kind, remark);
  // describeLostKeys makes the same two tests, so a key that is dropped here is explained there.
  // Change them together.
  const isMade = (reference: Reference) => !isTooLong(reference) && !findMismatch(reference, kind);
  const foreignKeys = options.includeFK ? plan.references.filter(isMade) : [];
  // Keys of earlier scripts are needed because a ring may close across models: one script may hold
  // a → b and the next b → a.
  const earlierKeys = earlier.flatMap(({ references }) => references.filter(isMade));
  const keyRemarks = options.includeFK
    ? [...describeLostKeys(plan, kind), ...describeRings(foreignKeys, earlierKeys)].map(remark)
    : [];
  // The remarks on a table stand right before its CREATE TABLE. Tables known from an earlier model
  // get a plain comment line and don't enter `remarks`; a table that can't be written gets a
  // remark in place of its statement.
  const creates = [
    ...known.map((table) => commentLine(`${table.quoted}: 앞의 모델에서 만든 테이블`)),
    ...doubled.map((table) => remark(`${table.quoted}: 물리명이 같은 엔터티 중 첫 번째만 만든 테이블`)),
    ...differences.map(remark),
    ...planned.flatMap((table) =>
      isWritable(table, kind)
        ? [
            ...[
              ...describeUntyped(table),
              ...describeForeignTypes(table, kind),
              ...describeDefaults(table, kind),
              ...describeLongNames(table, kind),
              ...describeLongNumbers(table, kind),
              ...describeNumbered(table),
              ...describeLongKeys(table),
              ...describeForced(table),
              ...describeHidden(table),
              ...(options.includeComments ? describeLongComments(table, kind) : []),
            ].map(remark),
            createTable(table, options),
          ]
        : remark(`${table.quoted}: 컬럼이 없는 테이블`),
    ),
  ];
  const comments = options.includeComments ? tables.flatMap((table) => commentOn(table, kind)) : [];
  // The order matters when the script is run: schemas must exist before their tables, old tables
  // must go before new ones come, and foreign keys wait until the tables stand, so that these may
  // refer to each other in any order.
  const sections: [title: string, statements: string[]][] = [
    ['Create Schemas', schemas],
    ['Drop Tables', options.dropIfExists ? dropTables(tables, kind) : []],
    ['Create Tables', creates],
    // Oracle's clients ask for a value at a "&", also in a title.
    [`Table ${kind === 'oracle' ? 'and' : '&'} Column Comments`, comments],
    ['Foreign Key Constraints', [...keyRemarks, ...foreignKeys.map(addForeignKey)]],
  ];
  // Sections without statements vanish with their titles, so a plan with nothing to write gives an
  // empty `ddl`. generateProjectDDL relies on that to leave such models out of its script.
  return {
    ddl: sections
      .filter(([, statements]) => statements.length > 0)
      .map(([title, statements]) => [`-- ${title}`, ...statements].join('\n\n'))
      .join('\n\n\n\n'),
    tableCount: tables.length,
    fkCount: foreignKeys.length,
    commentCount: comments.length,
    remarks,
  };
}

/** Names and values may hold line breaks, behind which a comment would end. */
const commentLine = (text: string): string => `-- ${inOneLine(text)}`;

/** Makes the schemas that only the entities name. */
function createSchemas(tables: Table[], kind: DatabaseKind, remark: (text: string) => string): string[] {
  const { createSchema, usualSchema = '' } = DATABASES[kind];
  // Schemas that differ only in case count as one: `Sales` and `SALES` share a key, and the
  // spelling met last is written.
  const schemas = new Map(tables.map(({ schema }) => [schema.toUpperCase(), schema]));
  schemas.delete('');
  schemas.delete(usualSchema.toUpperCase());
  return [...schemas.values()].map(
    (schema) =>
      createSchema?.(schema) ?? remark(`${quoteName(schema, kind)}: 미리 만들어 두어야 하는 스키마`),
  );
}

const listOf = (columns: Column[]): string => columns.map((column) => column.quoted).join(', ');

/**
 * A table can't be dropped while a foreign key still refers to it, so children go first. Where
 * childrenFirst reports holders for a table, their constraints are handed to `drop` as well.
 */
function dropTables(tables: Table[], kind: DatabaseKind): string[] {
  const { drop, aroundDrops = [] } = DATABASES[kind];
  const ordered = childrenFirst(tables);
  const drops = ordered.map(({ table, holders }) =>
    drop(
      table.quoted,
      holders.map(({ child, constraint }) => ({ table: child.quoted, constraint })),
    ),
  );
  // The statements around the drops are left out when no table has a holder, as the order is then
  // enough.
  if (ordered.every(({ holders }) => holders.length === 0)) return drops;
  const [before = [], after = []] = aroundDrops;
  return [before, drops, after].flat();
}

/**
 * Two cases: another type was written in place of the named one, or the named type is written and
 * has to exist in the database before the script runs.
 */
const describeForeignTypes = (table: Table, kind: DatabaseKind): string[] =>
  table.columns.flatMap((column) => {
    const type = findForeignType(typeFieldsOf(column), kind);
    if (!type) return [];
    const place = `${table.quoted}.${column.quoted}`;
    return type.isReplaced
      ? `${place}: ${type.name} 대신 쓴 타입 ${typeOf(column, kind)}`
      : `${place}: 데이터베이스에 있어야 하는 타입 ${type.name}`;
  });

function describeUntyped(table: Table): string[] {
  const untyped = table.columns.filter((column) => !typeFieldsOf(column).dataType?.trim());
  return untyped.length > 0 ? [`${table.quoted}: 타입이 없어 문자열로 만든 컬럼 ${listOf(untyped)}`] : [];
}

/**
 * Where defaultOf gives nothing, the default is missing from the script and the remark quotes it
 * as the model has it. A default that can be written may still call functions that the database
 * must have.
 */
const describeDefaults = (table: Table, kind: DatabaseKind): string[] =>
  table.columns.filter(hasDefault).flatMap((column) => {
    const place = `${table.quoted}.${column.quoted}`;
    const value = defaultOf(column, kind);
    return value
      ? findOwnFunctions(value).map((name) => `${place}: 데이터베이스에 있어야 하는 함수 ${name}`)
      : `${place}: 쓸 수 없는 기본값 ${column.item.defaultValue}`;
  });

function describeLongNames(table: Table, kind: DatabaseKind): string[] {
  const { nameLength, cutsNames } = DATABASES[kind];
  // The limit counts bytes, so a Korean name reaches it with fewer letters than a Latin one.
  const isCut = ({ name }: Table | Column) => cutsNames && cutToBytes(name, nameLength) !== name;
  const places = table.columns.filter(isCut).map((column) => `${table.quoted}.${column.quoted}`);
  return [...(isCut(table) ? [table.quoted] : []), ...places].map(
    (place) => `${place}: ${nameLength}바이트 뒤가 잘리는 이름`,
  );
}

function describeLongNumbers(table: Table, kind: DatabaseKind): string[] {
  const { numberLength } = DATABASES[kind];
  return table.columns.flatMap((column) => {
    const type = typeOf(column, kind);
    // For DECIMAL(70,2) `digits` is 70. A type of another form leaves it undefined; Number then
    // gives NaN, the comparison is false, and there is no remark.
    const [, digits] = /^(?:DECIMAL|NUMERIC|NUMBER)\((\d+)/i.exec(type) ?? [];
    return Number(digits) > numberLength
      ? `${table.quoted}.${column.quoted}: ${numberLength}자리를 넘어 만들 수 없는 타입 ${type}`
      : [];
  });
}

const describeNumbered = (table: Table): string[] =>
  table.columns
    .filter(isNumbered)
    .map((column) => `${table.quoted}.${column.quoted}: 이름이 같은 컬럼이 있어 번호를 붙인 이름`);

/**
 * The primary key is told from the unique ones by identity, here and in createTable, so `key` must
 * stay the same object.
 */
const describeLongKeys = ({ quoted, key, uniqueKeys }: Table): string[] =>
  [key, ...uniqueKeys]
    .filter((index) => index.isTooLong)
    .map(
      (index) =>
        `${quoted}(${listOf(index.columns)}): 너무 길어 만들 수 없는 ${index === key ? '기본' : '고유'} 키`,
    );

/** A primary key has no room for an exclusive choice: each of its rows needs all the parents. */
function describeForced({ quoted, key }: Table): string[] {
  const forced = key.columns.filter((column) => column.isOfOneChoice);
  return forced.length > 0
    ? [`${quoted}: 배타적 관계이지만 기본 키라서 비워 둘 수 없는 컬럼 ${listOf(forced)}`]
    : [];
}

/** Who looks at the physical diagram doesn't expect these tables. */
const describeHidden = ({ quoted, data }: Table): string[] =>
  data.logicalOnly === true ? [`${quoted}: 물리 ERD에 보이지 않는 엔터티의 테이블`] : [];

function describeLongComments(table: Table, kind: DatabaseKind): string[] {
  const lengths = DATABASES[kind].commentLengths;
  if (!lengths) return [];
  const comments: [place: string, comment: string, most: number][] = [
    [table.quoted, tableCommentOf(table), lengths.table],
    ...table.columns.map((column): [string, string, number] => [
      `${table.quoted}.${column.quoted}`,
      commentOf(column),
      lengths.column,
    ]),
  ];
  return comments
    .filter(([, comment, most]) => cutText(comment, most) !== comment)
    .map(([place, , most]) => `${place}: ${most.toLocaleString()}자 뒤가 잘리는 주석`);
}

/**
 * A parent whose primary key is too long gets no such constraint from createTable, so a key that
 * refers to it falls away too.
 */
const isTooLong = ({ isTooLong, parent }: Reference): boolean => !!(isTooLong || parent.key.isTooLong);

/** The lines of a model that become no foreign key. */
function describeLostKeys({ lost, references }: TablePlan, kind: DatabaseKind): string[] {
  const write = (table: Table, column: Column) => `${table.quoted}(${column.quoted} ${typeOf(column, kind)})`;
  return [
    ...lost
      .filter(({ child }) => isWritable(child, kind))
      .map(({ child, parent, reason }) => `${child.quoted} → ${parent.quoted}: ${reason}`),
    ...references.flatMap((reference) => {
      const { child, parent } = reference;
      if (isTooLong(reference)) return `${child.quoted} → ${parent.quoted}: 너무 길어 만들 수 없는 외래 키`;
      // Without a mismatch both names are undefined, and a reference that does become a foreign
      // key yields no remark.
      const [column, key] = findMismatch(reference, kind) ?? [];
      return column && key
        ? `${write(child, column)} → ${write(parent, key)}: 타입이 달라 만들 수 없는 외래 키`
        : [];
    }),
  ];
}

/** The rings that `keys` close. */
const describeRings = (keys: Reference[], earlier: Reference[]): string[] =>
  findRings([...earlier, ...keys])
    .filter((ring) => ring.some((key) => keys.includes(key)))
    .map((ring) => {
      // The first table is named again to close the ring: keys from a to b and from b to a read a
      // → b → a.
      const tables = [...ring, ring[0]].map(({ child }) => child.quoted);
      return `${tables.join(' → ')}: 하나는 널허용이어야 첫 행을 넣을 수 있는 외래 키`;
    });

/**
 * SQL pairs the two lists by position, so `columns` and `keys` must run in the same order.
 */
const addForeignKey = ({ child, parent, columns, keys, constraint }: Reference): string =>
  `ALTER TABLE ${child.quoted} ADD CONSTRAINT ${constraint} FOREIGN KEY (${listOf(columns)}) ` +
  `REFERENCES ${parent.quoted} (${listOf(keys)});`;

function createTable(table: Table, { dbType, includeComments }: DDLGenerateOptions): string {
  const lines = table.columns.map((column) => `  ${writeColumn(column, dbType, includeComments)}`);
  for (const index of [table.key, ...table.uniqueKeys]) {
    const { columns, constraint, isTooLong } = index;
    const kind = index === table.key ? 'PRIMARY KEY' : 'UNIQUE';
    // An entity without identifiers has an empty key and gets no PRIMARY KEY. A key that is too
    // long is left out as well, and describeLongKeys tells of it.
    if (columns.length > 0 && !isTooLong)
      lines.push(`  CONSTRAINT ${constraint} ${kind} (${listOf(columns)})`);
  }
  return `CREATE TABLE ${table.quoted} (\n${lines.join(',\n')}\n);`;
}

/**
 * The test counts UTF-16 units, the cut whole characters, so no surrogate pair is split. With a
 * limit of 3, two letters and an emoji have length 4 but come back unchanged. Without a limit the
 * text stays whole.
 */
const cutText = (text: string, length = text.length): string =>
  text.length > length ? [...text].slice(0, length).join('') : text;

function writeColumn(column: Column, kind: DatabaseKind, isCommented: boolean): string {
  const { hasDefaultFirst, commentColumn, commentLengths } = DATABASES[kind];
  const value = defaultOf(column, kind);
  const clauses = [column.isRequired ? 'NOT NULL' : 'NULL', value && `DEFAULT ${value}`];
  // Has to happen before COMMENT is pushed, which must stay last. Oracle gets `DEFAULT
  // CURRENT_DATE NULL`, PostgreSQL `NULL DEFAULT CURRENT_TIMESTAMP`.
  if (hasDefaultFirst) clauses.reverse();
  const comment = commentOf(column);
  // Databases that have `commentColumn` get their column comments as statements from commentOn
  // instead, so a comment isn't written twice.
  if (isCommented && !commentColumn && comment) {
    clauses.push(`COMMENT ${quoteText(cutText(comment, commentLengths?.column), kind)}`);
  }
  return [column.quoted, typeOf(column, kind), ...clauses].filter(Boolean).join(' ');
}

const commentOf = ({ item }: Column): string => textOf(item.description) || item.text;

/** The logical name, or what is written about the table where that says nothing new. */
function tableCommentOf({ data, givenName }: Table): string {
  const name = textOf(data.entityName) || textOf(data.label) || textOf(data.physicalName);
  const description = textOf(data.entityDescription).trim();
  // A description equal to NEW_ENTITY_DESCRIPTION counts as unwritten, so that text doesn't become
  // a comment in the database.
  const isWritten = !!description && description !== NEW_ENTITY_DESCRIPTION;
  return isWritten && isRepeatedName(name, givenName) ? description : name;
}

function commentOn(table: Table, kind: DatabaseKind): string[] {
  const { commentTable, commentColumn, commentLengths } = DATABASES[kind];
  const text = cutText(tableCommentOf(table), commentLengths?.table);
  return [
    ...(text ? [commentTable(table, text)] : []),
    ...table.columns.flatMap((column) => {
      const comment = commentOf(column);
      return comment && commentColumn ? [commentColumn(table, column, comment)] : [];
    }),
  ];
}
