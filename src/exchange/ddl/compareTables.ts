import { groupBy } from '@/model/records/groupBy';
import { isSameName, toSqlName } from '@/model/records/names';
import { isTime, readType } from '@/model/sql/dataTypes';
import type { DatabaseKind } from '@/model/sql/reservedWords';
import { writeDefault } from '@/model/sql/writeDefault';
import { writeType } from '@/model/sql/writeType';
import type { DetectedDialect } from './detectDialect';
import type { ParsedDDL } from './parseDDL';
import {
  type KnownTable,
  type ParsedColumn,
  type ParsedForeignKey,
  type ParsedTable,
  tableFinder,
} from './records';
import type { StrayChange } from './scriptTables';
import { ScriptTypes } from './scriptTypes';

/** What a script says otherwise of the tables that a model has already: these stay as they are. */
export function compareTables(
  { tables, foreignKeys, strayChanges }: ParsedDDL,
  known: KnownTable[],
  dialect: DetectedDialect,
): string[] {
  const findNewer = tableFinder(tables);
  const findKnown = tableFinder(known);
  const keysOf = groupBy(foreignKeys, ({ schema, table }) => findKnown({ schema, name: table }));
  const straysOf = groupBy(strayChanges, ({ to }) => findKnown(to));
  const differences: string[] = [];
  const gone: string[] = [];
  const changed: string[] = [];
  const picturesOf = groupBy(known, findKnown);
  for (const [first, pictures] of picturesOf) {
    const table = pictures.reduce(mergePictures);
    const newer = findNewer(table);
    const keys = keysOf.get(first) ?? [];
    const inner = keys.filter(({ refSchema, refTable }) => findKnown({ schema: refSchema, name: refTable }));
    if (newer) {
      differences.push(...describe(table, newer, inner, dialect));
      continue;
    }
    gone.push(table.name);
    // The line of a new foreign key brings along the columns that refer to the parent's identifiers.
    const brought = keys.flatMap(({ columns, refSchema, refTable, refColumns }) => {
      const identifiers = findNewer({ schema: refSchema, name: refTable })?.pkColumns ?? [];
      return columns.filter((_, i) => identifiers.some((name) => isSameName(name, refColumns[i] ?? name)));
    });
    const present = [...table.columns.map(({ name }) => name), ...brought];
    const isThere = ({ column }: StrayChange) =>
      !!column && present.some((name) => isSameName(name, column.name));
    const strays = straysOf.get(first) ?? [];
    if (findNewKeys(table, inner).length > 0 || !strays.every(isThere)) changed.push(table.name);
  }
  if (changed.length > 0) differences.push(`반영하지 않은 기존 테이블의 변경: ${changed.join(', ')}`);
  if (gone.length > 0 && gone.length < picturesOf.size)
    differences.push(`DDL에 없는 기존 테이블: ${gone.join(', ')}`);
  return differences;
}

/** What two entities show of one table. */
function mergePictures(one: KnownTable, other: KnownTable): KnownTable {
  const names = new Set(one.columns.map((column) => toSqlName(column.name)));
  return {
    ...one,
    columns: [...one.columns, ...other.columns.filter((column) => !names.has(toSqlName(column.name)))],
    uniqueKeys: [...one.uniqueKeys, ...other.uniqueKeys],
    references: [...one.references, ...other.references],
  };
}

const hasSameColumns = (a: string[], b: string[]): boolean =>
  a.map(toSqlName).sort().join() === b.map(toSqlName).sort().join();

/** Whether the line stands for the foreign key: it carries only the columns that refer to identifiers. */
const isLineOf = (line: KnownTable['references'][number], { columns, refTable }: ParsedForeignKey): boolean =>
  isSameName(line.refTable, refTable) &&
  line.columns.every((column) => columns.some((other) => isSameName(other, column)));

/** The foreign keys that no line of the table stands for. */
const findNewKeys = ({ references }: KnownTable, foreignKeys: ParsedForeignKey[]): ParsedForeignKey[] =>
  foreignKeys.filter((key) => !references.some((line) => isLineOf(line, key)));

/** The unique keys of a table that are no keys of `other`. Those on expressions count nowhere. */
const findOwnKeys = ({ uniqueKeys }: ParsedTable, other: ParsedTable): string[] => {
  const others = [other.pkColumns, ...other.uniqueKeys.map(({ columns }) => columns)];
  return uniqueKeys
    .filter(({ columns }) => !columns.includes('') && !others.some((key) => hasSameColumns(key, columns)))
    .map(({ columns }) => `(${columns.join(', ')})`);
};

function describe(
  table: KnownTable,
  newer: ParsedTable,
  foreignKeys: ParsedForeignKey[],
  dialect: DetectedDialect,
): string[] {
  const newColumns = new Map(newer.columns.map((column) => [toSqlName(column.name), column]));
  const ids = new Set(table.columns.map((column) => toSqlName(column.name)));
  const added = newer.columns.filter((column) => !ids.has(toSqlName(column.name)));
  const removed = table.columns.filter((column) => !newColumns.has(toSqlName(column.name)));
  const retyped = table.columns.flatMap((column) => {
    const next = newColumns.get(toSqlName(column.name));
    if (!next?.dataType || !column.dataType || hasSameType(column, next, dialect)) return [];
    const types = [column, next].map((each) => writeType(each, kindsOf(dialect)[0]));
    return `${column.name}(${types.join(' → ')})`;
  });
  const nullOf = (column: ParsedColumn) => (column.isNotNull ? 'NOT NULL' : 'NULL');
  const nullChanges = table.columns.flatMap((column) => {
    const next = newColumns.get(toSqlName(column.name));
    if (!next || next.isPK || column.isPK || next.isNotNull === column.isNotNull) return [];
    return `${column.name}(${nullOf(column)} → ${nullOf(next)})`;
  });
  const newDefaults = table.columns.flatMap((column) => {
    const next = newColumns.get(toSqlName(column.name));
    if (!next || hasSameDefault(column, next, dialect)) return [];
    return `${column.name}(${[column, next].map(({ defaultValue }) => defaultValue || '없음').join(' → ')})`;
  });
  const keys = [table, newer].map(({ pkColumns }) => pkColumns.map(toSqlName).sort().join(', '));
  const namesOf = (columns: ParsedColumn[]) => columns.map((column) => column.name).join(', ');
  const referencesOf = (references: KnownTable['references']) =>
    [...new Set(references.map(({ columns, refTable }) => `(${columns.join(', ')}) → ${refTable}`))].join(
      ', ',
    );
  const lostLines = table.references.filter(
    (line) => line.refTable && line.columns.length > 0 && !foreignKeys.some((key) => isLineOf(line, key)),
  );
  const differences = [
    ['모델에 없는 컬럼', namesOf(added)],
    ['DDL에 없는 컬럼', namesOf(removed)],
    ['타입이 다른 컬럼', retyped.join(', ')],
    ['NULL 허용이 다른 컬럼', nullChanges.join(', ')],
    ['기본값이 다른 컬럼', newDefaults.join(', ')],
    ['모델에 없는 FK', referencesOf(findNewKeys(table, foreignKeys))],
    ['DDL에 없는 FK', referencesOf(lostLines)],
    ['다른 PK', keys[0] === keys[1] ? '' : `(${keys.join(') → (')})`],
    ['모델에 없는 고유 키', findOwnKeys(newer, table).join(', ')],
    ['DDL에 없는 고유 키', findOwnKeys(table, newer).join(', ')],
  ];
  return differences.flatMap(([what, names]) =>
    names ? `기존 테이블 '${table.name}': ${what} ${names}` : [],
  );
}

const KINDS: DatabaseKind[] = ['postgresql', 'mysql', 'oracle', 'mssql'];

const kindsOf = (dialect: DetectedDialect): DatabaseKind[] => (dialect === 'generic' ? KINDS : [dialect]);

/** Whether the script that the model gives has the type of `next`: reading it makes some types more general. */
const hasSameType = (column: ParsedColumn, next: ParsedColumn, dialect: DetectedDialect): boolean =>
  kindsOf(dialect).some((kind) => {
    // Dumps write DECIMAL(10) as "decimal(10,0)", and Oracle's lengths with the unit that is meant without one.
    const typeOf = (each: ParsedColumn) =>
      writeType(each, kind)
        .replace(/(?:,0| BYTE)\)$/, ')')
        .replace(/^(TIME|TIMESTAMP)TZ(.*)/, '$1$2 WITH TIME ZONE');
    const expected = typeOf(next);
    return typeOf(column) === expected || typeOf(new ScriptTypes(kind).read(typeOf(column))) === expected;
  });

const NUMBER = /^[+-]?[\d.]+(?:e[+-]?\d+)?$/i;
/** What a moment can do without: the word for its type, midnight, and other zeros at its end. */
const FILLINGS = /^(?:DATE|TIMESTAMP) (?=')|(?: 00)?(?::00)*(?:\.0+)?(?='$)/g;

/** A default in one form for all that mean the same: databases write zeros of their own, and other capitals. */
function plainDefault(written: string, type: ParsedColumn): string {
  if (NUMBER.test(written)) {
    // The digits tell numbers apart that are too long to reckon with.
    return `${Number(written)} ${written.replace(/e.*|\D/gi, '').replace(/^0+|0+$/g, '')}`;
  }
  const value = isTime(readType(type).generic) ? written.replace(FILLINGS, '') : written;
  return value.replace(/'[^']*'|[^']+/g, (part) =>
    part.startsWith("'") ? part : part.toUpperCase().replace(/::TEXT\b|[\s()]/g, ''),
  );
}

/** The same for its default. What no database takes is none, and neither is a sequence. */
function hasSameDefault(column: ParsedColumn, next: ParsedColumn, dialect: DetectedDialect): boolean {
  if (column.defaultValue === next.defaultValue) return true;
  const values = kindsOf(dialect).flatMap((kind) => {
    const write = ({ defaultValue }: ParsedColumn, type: ParsedColumn) => {
      const written = defaultValue && writeDefault(defaultValue, type, kind);
      return written && written !== 'NULL' ? plainDefault(written, type) : '';
    };
    return [column, next].map((type) => [write(column, type), write(next, next)]);
  });
  return values.some(([was, is]) => was && was === is) || values.every(([was, is]) => was === is);
}
