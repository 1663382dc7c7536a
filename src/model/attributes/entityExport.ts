import { type AttrItem, isNamed } from '@/model/records/attributes';
import { textOf } from '@/model/records/names';
import type { EntityNodeData } from '@/model/records/nodes';
import { cutToBytes, quoteText } from '@/model/sql/writeSql';
import { columnIn, physicalNameIn } from './nameColumns';
import { typeText } from './typeText';

/** PostgreSQL cuts longer names, and two of them may become one. */
export const MOST_NAME_BYTES = 63;

export interface EntityExportColumn {
  id: string;
  logicalName: string;
  /** Empty when nobody has given one. */
  physicalName: string;
  /** The name to write where there has to be one. */
  resolvedPhysicalName: string;
  /** From 1. */
  order: number;
  isIdentifier: boolean;
  dataType: string;
  comment: string;
  /** The column of the generic table that takes it in. */
  univtblColNm: string;
}

/** An entity as a table of the target system. */
export interface EntityExportTable {
  logicalName: string;
  physicalName: string;
  resolvedPhysicalName: string;
  systemName: string;
  dbName: string;
  viewName: string;
  columns: EntityExportColumn[];
}

/** Parts of the script. */
export type ExportPreviewOptions = Record<'drop' | 'create' | 'pk' | 'comment' | 'data', boolean>;

/** A name for the database: the physical one, else the logical one without blanks. */
export const resolvePhysicalName = (physical = '', logical = ''): string =>
  physical.trim() || logical.trim().replace(/\s+/g, '_');

/** Identifiers and other columns are counted apart. */
function assignGenericColumnNames(items: AttrItem[]): string[] {
  let identifiers = 0;
  let others = 0;
  return items.map((item) =>
    item.isIdentifier
      ? `idc${String(++identifiers).padStart(2, '0')}`
      : `gc${String(++others).padStart(3, '0')}`,
  );
}

export function buildEntityExportTable(
  { entityName = '', physicalName = '' }: Partial<EntityNodeData>,
  rows: AttrItem[],
): EntityExportTable {
  // A row that still waits for its name is no column.
  const items = rows.filter(isNamed);
  const genericNames = assignGenericColumnNames(items);
  return {
    logicalName: entityName,
    physicalName,
    resolvedPhysicalName: resolvePhysicalName(physicalName, entityName),
    systemName: 'ZENTIC',
    dbName: 'zentic',
    viewName: 'VW_NOTIFICATIONS',
    columns: items.map((item, i) => ({
      id: item.id,
      logicalName: item.text ?? '',
      physicalName: physicalNameIn(items, item),
      resolvedPhysicalName: resolvePhysicalName(physicalNameIn(items, item), columnIn(items, item)),
      order: i + 1,
      isIdentifier: !!item.isIdentifier,
      dataType: item.dataType ? typeText(item) : 'VARCHAR(100)',
      comment: textOf(item.description) || item.text,
      univtblColNm: genericNames[i],
    })),
  };
}

/** Copies the table before it is dropped. A name from an earlier run would make the copy fail, but not the drop. */
function backUp({ systemName, resolvedPhysicalName: name }: EntityExportTable, now: Date): string {
  // Swedish dates begin with the year, and the time follows.
  const ending = `_BAK_${now.toLocaleString('sv').replace(/\D/g, '')}`;
  const copy = cutToBytes(name, MOST_NAME_BYTES - ending.length) + ending;
  return `CREATE TABLE ${systemName}.${copy} AS SELECT * FROM ${systemName}.${name};\n\n`;
}

function writeComments({ logicalName, columns }: EntityExportTable, table: string): string {
  const comments = [
    { place: `TABLE ${table}`, comment: logicalName },
    ...columns.map((column) => ({
      place: `COLUMN ${table}.${column.resolvedPhysicalName}`,
      comment: column.comment,
    })),
  ];
  return comments
    .filter((each) => each.comment)
    .map((each) => `COMMENT ON ${each.place} IS ${quoteText(each.comment, 'postgresql')};`)
    .join('\n');
}

/** The script that makes the table, as PostgreSQL and Oracle understand it. `now` names the copy of its data. */
export function buildEntityDdlPreview(
  table: EntityExportTable,
  options: ExportPreviewOptions,
  now = new Date(),
): string {
  const name = `${table.systemName}.${table.resolvedPhysicalName}`;
  const columns = table.columns.map(
    (column) => `  ${column.resolvedPhysicalName.padEnd(12)} ${column.dataType}`,
  );
  const keys = table.columns
    .filter((column) => column.isIdentifier && column.resolvedPhysicalName)
    .map((column) => column.resolvedPhysicalName);
  const hasKey = options.pk && keys.length > 0;
  return [
    options.data && options.drop ? backUp(table, now) : '',
    options.drop ? `DROP TABLE ${name};\n\n` : '',
    options.create ? `CREATE TABLE ${name}\n(\n${columns.join(',\n')}\n);\n\n` : '',
    hasKey
      ? `ALTER TABLE ${name}\n  ADD CONSTRAINT PK_${table.resolvedPhysicalName} PRIMARY KEY (${keys.join(', ')});`
      : '',
    options.comment ? (hasKey ? '\n\n' : '') + writeComments(table, name) : '',
  ].join('');
}

/** The rows that register the table and its columns as base information. */
export function buildBaseInfoRows(table: EntityExportTable) {
  const tableRow = {
    SRVCR_ID: 'SVC0014',
    SYS_NM: '모델러모델',
    TBL_NM: table.physicalName,
    TBL_LNM: table.logicalName,
    UNIVTBL_NM: 'TB0080',
  };
  const columnRows = table.columns.map((column) => ({
    SRVCR_ID: 'SVC0013',
    SYS_NM: '모델러모델',
    TBL_NM: table.physicalName,
    COL_NM: column.physicalName,
    COL_LNM: column.logicalName,
    COL_ORD: column.order,
    IDNF_COL_YN: column.isIdentifier ? 'Y' : 'N',
    USE_YN: 'Y',
    UNIVTBL_COL_NM: column.univtblColNm,
  }));
  return { tableRow, columnRows };
}
