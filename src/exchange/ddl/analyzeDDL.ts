import { isSameName, listFirst } from '@/model/records/names';
import type { DatabaseKind } from '@/model/sql/reservedWords';
import { isIdentifyingKey } from './buildModelFromDDL';
import { compareTables } from './compareTables';
import { renameFormer } from './formerNames';
import { type ParsedDDL, parseDDL } from './parseDDL';
import { type KnownTable, type ParsedForeignKey, tableFinder } from './records';

export interface AnalyzedForeignKey extends ParsedForeignKey {
  /** Its position among the foreign keys. */
  index: number;
  isIdenRel: boolean;
}

/** What an import of a script would bring, and what speaks against it. */
export interface DDLAnalysis {
  parsed: ParsedDDL;
  /** An error forbids the import, a warning does not. */
  errors: string[];
  warnings: string[];
  missingDataTypeCount: number;
  missingPKCount: number;
  schemas: string[];
  foreignKeys: AnalyzedForeignKey[];
  columnCount: number;
  hasComments: boolean;
}

/** As many as somebody looks through. */
const MOST_NAMED = 30;

/** Lines carry the whole primary key of the parent. Without columns, a foreign key means just that. */
const isWholeKey = (refColumns: string[], pkColumns: string[]): boolean =>
  refColumns.length === 0
    ? pkColumns.length > 0
    : refColumns.length === pkColumns.length && isIdentifyingKey(refColumns, pkColumns);

/** Looks at a script before its import. `known` are the tables that the model has: foreign keys can lead there, too. */
export function analyzeDDL(
  script: string,
  dialect: DatabaseKind | 'auto',
  known: KnownTable[] = [],
): DDLAnalysis {
  // Some systems write 한 in three parts, and names are compared.
  const parsed = parseDDL(script.normalize('NFC'), dialect);
  const renamed = renameFormer(parsed, known);
  const { tables } = parsed;
  const find = tableFinder([...known, ...tables]);
  // The import leaves these tables, and the lines between them, as they are.
  const findKnown = tableFinder(known);

  const errors: string[] = [];
  const warnings = parsed.ignoredChanges.map((change) => `반영하지 않은 변경: ${change}`);
  let missingDataTypeCount = 0;
  let missingPKCount = 0;
  if (tables.length === 0) errors.push('파싱된 테이블이 없습니다.');
  if (renamed.length > 0)
    warnings.unshift(`다른 이름으로 찾은 기존 테이블과 컬럼: ${listFirst(renamed, { most: MOST_NAMED })}`);

  const names = tables.map(({ name }) => name.toUpperCase());
  const seen = new Set<string>();
  const doubled = new Set(names.filter((name) => seen.has(name) || !seen.add(name)));
  if (doubled.size > 0) warnings.push(`중복 테이블명: ${[...doubled].join(', ')}`);
  warnings.push(...compareTables(parsed, known, parsed.detectedDialect));
  const counters = tables
    .filter((table) => !findKnown(table))
    .flatMap(({ name, columns }) =>
      columns.filter((column) => column.isCounter).map((column) => `${name}.${column.name}`),
    );
  if (counters.length > 0) {
    const list = listFirst(counters, { most: MOST_NAMED });
    warnings.push(`자동 증가 설정은 모델에 담기지 않아 내보낸 DDL에서 일반 숫자 컬럼이 됩니다: ${list}`);
  }
  for (const { schema, table, columns, refSchema, refTable, refColumns } of tables.length > 0
    ? parsed.foreignKeys
    : []) {
    const from = { schema, name: table };
    const to = { schema: refSchema, name: refTable };
    const parent = find(to);
    if (!parent) warnings.push(`FK 참조 테이블 '${refTable}'이(가) DDL에 없습니다.`);
    else if (!isWholeKey(refColumns, parent.pkColumns) && !(findKnown(from) && findKnown(to))) {
      warnings.push(
        `'${table}'의 FK(${columns.join(', ')})는 '${refTable}'의 PK를 참조하지 않아 관계선만 생성됩니다.`,
      );
    }
    if (!find(from)) warnings.push(`FK 소스 테이블 '${table}'이(가) DDL에 없습니다.`);
  }
  for (const { schema, name, columns, pkColumns } of tables) {
    if (columns.length === 0) {
      warnings.push(`테이블 '${name}'에 컬럼이 없습니다.`);
      continue;
    }
    const untyped = columns.filter((column) => !column.dataType).map((column) => column.name);
    if (untyped.length > 0) warnings.push(`'${name}': ${untyped.join(', ')} - 데이터타입 누락`);
    if (pkColumns.length === 0) warnings.push(`'${name}': PK가 정의되지 않았습니다.`);
    const inOrder = columns.filter((column) => column.isPK).map((column) => column.name);
    const isReordered =
      inOrder.length === pkColumns.length && !inOrder.every((key, i) => isSameName(key, pkColumns[i]));
    if (isReordered && !findKnown({ schema, name })) {
      warnings.push(
        `'${name}': PK 순서(${pkColumns.join(', ')})가 컬럼 순서(${inOrder.join(', ')})와 달라 컬럼 순서를 따릅니다.`,
      );
    }
    missingDataTypeCount += untyped.length;
    missingPKCount += pkColumns.length === 0 ? 1 : 0;
  }
  return {
    parsed,
    errors,
    warnings,
    missingDataTypeCount,
    missingPKCount,
    schemas: [...new Set(tables.map((table) => table.schema).filter(Boolean))],
    foreignKeys: parsed.foreignKeys.map((foreignKey, index) => ({
      ...foreignKey,
      index,
      isIdenRel: isIdentifyingKey(
        foreignKey.columns,
        find({ schema: foreignKey.schema, name: foreignKey.table })?.pkColumns ?? [],
      ),
    })),
    columnCount: tables.reduce((sum, table) => sum + table.columns.length, 0),
    hasComments: tables.some((table) => table.comment || table.columns.some((column) => column.comment)),
  };
}
