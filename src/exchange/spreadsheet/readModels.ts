import { UserError } from '@/core/support/UserError';
import type { DiagramEdge } from '@/model/records/edges';
import { groupBy } from '@/model/records/groupBy';
import { entityNameOf } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { isEntity } from '@/model/records/nodes';
import { findKey } from '@/model/relationships/carriedKeys';
import { isIds } from './columnIds';
import { LeftOutRows, ROW_NAMES, textIn } from './leftOutRows';
import { readStandardModel } from './readStandardModel';
import { readTableDefinition } from './readTableDefinition';
import { nameIn, recordsOf, type Workbook, withoutTitles } from './readWorkbook';
import { continuedBy, type ExcelFormat, SHEET_NAMES, type SheetRow } from './sheets';
import { splitByModel } from './splitByModel';
import { readTick } from './ticks';

/** What a workbook holds, or what it lacks to hold models. */
export interface WorkbookContent {
  /** Nothing when no layout was recognised. */
  format?: ExcelFormat;
  isValid: boolean;
  missingSheets: string[];
  missingColumns: { sheet: string; columns: string[] }[];
  warnings: string[];
  models: ModelRecord[];
}

/** Finds the models in a workbook of the given layout; without one the sheets tell it. */
export function readModels(given: Workbook, layout?: ExcelFormat): WorkbookContent {
  const format = layout ?? detectFormat(given);
  const content = { format, isValid: false, missingSheets: [], missingColumns: [], warnings: [], models: [] };
  if (!format) return { ...content, warnings: ['인식할 수 없는 엑셀 형식입니다.'] };
  const workbook =
    format === 'standard'
      ? given
      : withoutTitles(given, (name, sheet) => KNOWN_COLUMNS.get(sheet)?.has(name));
  const missingSheets = missingIn(workbook, format);
  const missingColumns = findMissingColumns(workbook, format);
  if (missingSheets.length > 0 || missingColumns.length > 0)
    return { ...content, missingSheets, missingColumns };

  const leftOut = new LeftOutRows();
  const models = (format === 'standard' ? readBackup : readDefinitions)(workbook, leftOut);
  const warnings = [
    ...leftOut.warnings(),
    ...(format === 'standard'
      ? []
      : [
          ...describeForeignColumns(workbook),
          ...describeUnknownMarks(workbook),
          ...describeLostKeys(models),
        ]),
  ];
  const tableNames = workbook.get('테이블 목록')?.[0];
  if (format === 'table-definition' && tableNames && !tableNames.includes('모델명')) {
    warnings.push('테이블 목록에 "모델명" 컬럼이 없습니다. 모델 개요의 모델명이 사용됩니다.');
  }
  if (!models.some((model) => model.nodes.some(isEntity))) warnings.push('테이블/엔터티 데이터가 없습니다.');
  return { ...content, isValid: true, warnings, models };
}

const FORMATS: ExcelFormat[] = ['standard', 'table-definition'];

const requiredSheets = (format: ExcelFormat): readonly string[] =>
  format === 'standard' ? SHEET_NAMES.standard.slice(1) : SHEET_NAMES[format];

const missingIn = (workbook: Workbook, format: ExcelFormat): string[] =>
  requiredSheets(format).filter((name) => !workbook.has(name));

/**
 * A workbook with the sheets of both layouts is a backup, which holds more. One that lacks a single sheet is known as
 * well, so that the user hears which.
 */
const detectFormat = (workbook: Workbook): ExcelFormat | undefined =>
  [0, 1].flatMap((count) => FORMATS.filter((format) => missingIn(workbook, format).length === count)).at(0);

/** The columns without which a sheet says nothing; of several in one entry, any will do. */
const REQUIRED_COLUMNS: Record<ExcelFormat, [sheet: string, columns: string[][]][]> = {
  'table-definition': [
    ['모델 개요', [['모델명']]],
    ['테이블 목록', [['논리명'], ['물리명']]],
    ['컬럼 목록', [['테이블 물리명', '테이블 논리명'], ['컬럼 논리명']]],
  ],
  standard: [['Nodes', [['entityId'], ['entityName']]]],
};

/** All columns that the sheets of a table definition may have. */
const KNOWN_COLUMNS = new Map(
  Object.entries({
    '모델 개요': '프로젝트명,모델명,모델 설명,총 테이블 수,총 컬럼 수,총 관계 수,메모 수,작성일',
    '테이블 목록': '번호,모델명,테이블 ID,논리명,물리명,설명,컬럼 수,PK 수,관계 수',
    '컬럼 목록':
      '번호,모델명,테이블 논리명,테이블 물리명,컬럼 순서,컬럼 논리명,컬럼 물리명,데이터 타입,길이,PK,Not Null,' +
      '기본값,설명,Description,비고,컬럼 ID',
    '관계 목록':
      '번호,모델명,관계 ID,부모 테이블 논리명,부모 테이블 물리명,자식 테이블 논리명,자식 테이블 물리명,관계 유형,' +
      'Null 허용,레이블,키 컬럼 ID',
  }).map(([sheet, columns]) => [sheet, new Set(columns.split(','))]),
);

/** Warnings about columns that have no place in a model: what stands in them is lost. */
function describeForeignColumns(workbook: Workbook): string[] {
  return Array.from(KNOWN_COLUMNS).flatMap(([sheet, known]) => {
    const [heading = [], ...rows] = workbook.get(sheet) ?? [];
    const foreign = heading.map(nameIn).filter((name, i) => {
      const isKnown = known.has(continuedBy(name) ?? name);
      return name && !isKnown && rows.some((row) => row[i] !== undefined && !isIds(row[i]));
    });
    return foreign.length > 0 ? `[${sheet}] 모델에 담을 곳이 없어 제외되는 컬럼: ${foreign.join(', ')}` : [];
  });
}

const TICKED_COLUMNS = [
  ['컬럼 목록', 'PK'],
  ['컬럼 목록', 'Not Null'],
  ['관계 목록', 'Null 허용'],
];

/** Warnings about marks that are neither a yes nor a no. */
function describeUnknownMarks(workbook: Workbook): string[] {
  return TICKED_COLUMNS.flatMap(([sheet, column]) => {
    const rows = recordsOf(workbook.get(sheet) ?? []).filter(ROW_NAMES[sheet]);
    const unknown = Array.from(groupBy(rows, (row) => textIn(row, column)))
      .filter(([mark]) => readTick(mark, column) === undefined)
      .map(([mark, { length }]) => `${mark} (${length}개)`);
    return unknown.length > 0
      ? `[${sheet}] 알 수 없어 "N"으로 읽는 "${column}" 표시: ${unknown.join(', ')}`
      : [];
  });
}

/** A warning about lines that lack a part of their key: somebody has renamed its column, or given the parent another one. */
function describeLostKeys(models: ModelRecord[]): string[] {
  const names = models.flatMap(({ nodes, edges, attrs }) => {
    const itemsOf = new Map(attrs.map(({ entityId, items }) => [entityId, items]));
    const isWhole = (line: DiagramEdge) => {
      const identifiers = itemsOf.get(line.source)?.filter((item) => item.isIdentifier && item.text) ?? [];
      return identifiers.every((identifier) => findKey(line, itemsOf.get(line.target) ?? [], identifier));
    };
    return edges
      .filter((line) => line.data?.isConfirmed && !isWhole(line))
      .map(({ source, target, data }) => {
        const label = data?.label ? ` (${data.label})` : '';
        return `${entityNameOf(nodes, source)} → ${entityNameOf(nodes, target)}${label}`;
      });
  });
  return names.length > 0
    ? [
        `[관계 목록] 키 컬럼을 찾지 못한 관계 ${names.length}개: ${names.join(', ')}. ` +
          '레이블에 키 컬럼의 논리명을 부모 식별자 순서대로 적으면 연결됩니다 (예: "회사코드, 거래처코드")',
      ]
    : [];
}

function findMissingColumns(workbook: Workbook, format: ExcelFormat): WorkbookContent['missingColumns'] {
  return REQUIRED_COLUMNS[format].flatMap(([sheet, columns]) => {
    const names = columnsIn(workbook, sheet);
    if (!names || (format === 'standard' && !recordsOf(workbook.get(sheet) ?? []).some(isEntityRow)))
      return [];
    const missing = columns.filter((choice) => !choice.some((name) => names.has(name)));
    return missing.length > 0 ? [{ sheet, columns: missing.map((choice) => choice.join(' 또는 ')) }] : [];
  });
}

/** What the heading of a sheet names. */
function columnsIn(workbook: Workbook, sheet: string): ReadonlySet<string> | undefined {
  const heading = workbook.get(sheet)?.[0];
  return heading && new Set(heading.map(nameIn));
}

/** Memos and pictures have none of an entity's columns. */
const isEntityRow = ({ type = 'entityNode' }: SheetRow): boolean => type === 'entityNode';

function readBackup(workbook: Workbook, leftOut: LeftOutRows): ModelRecord[] {
  const models = splitByModel(workbook, 'standard', leftOut);
  const boxes = models.flatMap((model) => model.boxes);
  if (boxes.length === 0 && models.length === 1) throw new UserError('노드 데이터가 없습니다.');
  if (boxes.some((row) => isEntityRow(row) && !row.entityId)) {
    throw new UserError('entityId 필드가 누락된 엔티티 노드가 있습니다.');
  }
  const columns = columnsIn(workbook, 'Nodes') ?? new Set();
  return models.flatMap((rows) => readStandardModel(rows, columns, leftOut) ?? []);
}

const readDefinitions = (workbook: Workbook, leftOut: LeftOutRows): ModelRecord[] =>
  splitByModel(workbook, 'table-definition', leftOut).flatMap(
    (rows) => readTableDefinition(rows, leftOut) ?? [],
  );
