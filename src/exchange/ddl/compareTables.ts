import { groupBy } from '@/model/records/groupBy';
import type { DatabaseKind } from '@/model/sql/reservedWords';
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
import { ScriptTypes } from './scriptTypes';

/** Models may have names with blanks, which scripts can't keep. */
const idOf = (name: string): string => name.trim().replace(/\s+/g, '_').toUpperCase();

/** What a script says otherwise of the tables that a model has already: these stay as they are. */
export function compareTables(
  { tables, foreignKeys }: Pick<ParsedDDL, 'tables' | 'foreignKeys'>,
  known: KnownTable[],
  dialect: DetectedDialect,
): string[] {
  const findNewer = tableFinder(tables);
  const pairs = known.map((table) => ({ table, newer: findNewer(table) }));
  if (!pairs.some(({ newer }) => newer)) return [];
  const gone = pairs.filter(({ newer }) => !newer).map(({ table }) => table.name);
  const findKnown = tableFinder(known);
  const keysOf = groupBy(
    foreignKeys.filter(({ refSchema, refTable }) => findKnown({ schema: refSchema, name: refTable })),
    ({ schema, table }) => findKnown({ schema, name: table }),
  );
  const changes = pairs.flatMap(({ table, newer }) =>
    newer ? describe(table, newer, keysOf.get(table) ?? [], dialect) : [],
  );
  return [...changes, ...(gone.length > 0 ? [`DDL에 없는 기존 테이블: ${gone.join(', ')}`] : [])];
}

/** Whether a line of the table stands for the foreign key. */
const isDrawn = ({ references }: KnownTable, { columns, refTable }: ParsedForeignKey): boolean =>
  references.some(
    (line) =>
      idOf(line.refTable) === idOf(refTable) &&
      (line.columns.length === 0 || line.columns.map(idOf).sort().join() === columns.map(idOf).sort().join()),
  );

function describe(
  table: KnownTable,
  newer: ParsedTable,
  foreignKeys: ParsedForeignKey[],
  dialect: DetectedDialect,
): string[] {
  const newColumns = new Map(newer.columns.map((column) => [idOf(column.name), column]));
  const ids = new Set(table.columns.map((column) => idOf(column.name)));
  const added = newer.columns.filter((column) => !ids.has(idOf(column.name)));
  const removed = table.columns.filter((column) => !newColumns.has(idOf(column.name)));
  const retyped = table.columns.flatMap((column) => {
    const next = newColumns.get(idOf(column.name));
    if (!next?.dataType || !column.dataType || hasSameType(column, next, dialect)) return [];
    const types = [column, next].map((each) => writeType(each, kindsOf(dialect)[0]));
    return `${column.name}(${types.join(' → ')})`;
  });
  const nullOf = (column: ParsedColumn) => (column.isNotNull ? 'NOT NULL' : 'NULL');
  const nullChanges = table.columns.flatMap((column) => {
    const next = newColumns.get(idOf(column.name));
    if (!next || next.isPK || column.isPK || next.isNotNull === column.isNotNull) return [];
    return `${column.name}(${nullOf(column)} → ${nullOf(next)})`;
  });
  const keys = [table, newer].map(({ pkColumns }) => pkColumns.map(idOf).sort().join(', '));
  const namesOf = (columns: ParsedColumn[]) => columns.map((column) => column.name).join(', ');
  const references = foreignKeys
    .filter((key) => !isDrawn(table, key))
    .map(({ columns, refTable }) => `(${columns.join(', ')}) → ${refTable}`);
  const differences = [
    ['모델에 없는 컬럼', namesOf(added)],
    ['DDL에 없는 컬럼', namesOf(removed)],
    ['타입이 다른 컬럼', retyped.join(', ')],
    ['NULL 허용이 다른 컬럼', nullChanges.join(', ')],
    ['모델에 없는 FK', [...new Set(references)].join(', ')],
    ['다른 PK', keys[0] === keys[1] ? '' : `(${keys.join(') → (')})`],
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
    // Dumps write DECIMAL(10) as "decimal(10,0)".
    const typeOf = (each: ParsedColumn) => writeType(each, kind).replace(/,0\)$/, ')');
    const expected = typeOf(next);
    return typeOf(column) === expected || typeOf(new ScriptTypes(kind).read(typeOf(column))) === expected;
  });
