import { inferColumnTypeFromValues, mapDbTypeToColumnType } from '@/analysis/quality/files/columnTypes';
import type { SurveyColumn } from '@/analysis/quality/files/records';
import { physicalNameIn } from '@/model/attributes/nameColumns';
import type { AttrItem } from '@/model/records/attributes';
import { toSqlName } from '@/model/records/names';
import type { SurveyCsvFile, TargetSelection } from './records';

/** Names are the same as in our scripts, from which many files come, and however a system writes Korean. */
export const nameKey = (name = ''): string => toSqlName(name.normalize('NFC'));

/**
 * The names of a file's columns; numbers where it has none. Of columns with one name each gets its own, to tell their
 * figures apart.
 */
export function headerRowOf({ firstRows: [first = []] }: SurveyCsvFile, hasHeaderLine: boolean): string[] {
  const headers = first.map((cell) => (hasHeaderLine ? cell.normalize('NFC').trim() : ''));
  const taken = new Set(headers.map(nameKey));
  const seen = new Set<string>();
  return headers.map((header, i) => {
    const name = header || `COL_${i + 1}`;
    let own = name;
    for (let n = 2; seen.has(nameKey(own)) || (own !== header && taken.has(nameKey(own))); n++) {
      own = `${name}_${n}`;
    }
    seen.add(nameKey(own));
    return own;
  });
}

function columnOfFile(csvFile: SurveyCsvFile, hasHeaderLine: boolean) {
  const rows = hasHeaderLine ? csvFile.firstRows.slice(1) : csvFile.firstRows;
  return (header: string, i: number): SurveyColumn => ({
    id: `csv_${i}`,
    attributeName: hasHeaderLine ? header : `Column_${i + 1}`,
    columnName: header,
    length: '',
    ...inferColumnTypeFromValues(rows.map((row) => row[i])),
    sampleValue: rows[0]?.[i] ?? null,
    csvHeader: hasHeaderLine ? header : null,
    csvIndex: i,
    isTarget: true,
    isMapped: true,
  });
}

/** The columns of a table; the first heading that bears one of an attribute's names is its own. */
function columnsOfTable(attributes: AttrItem[], csvFile: SurveyCsvFile | undefined, headers: string[]) {
  const keys = headers.map(nameKey);
  return attributes.map((item): SurveyColumn => {
    const columnName = physicalNameIn(attributes, item);
    const names = [columnName, item.text].map(nameKey).filter(Boolean);
    const csvIndex = keys.findIndex((key) => names.includes(key));
    const isMapped = csvIndex >= 0;
    const dataType = item.dataType || item.dataTypeCn || item.domainName || '';
    return {
      id: item.id,
      attributeName: item.text,
      columnName,
      dataType: dataType || 'VARCHAR',
      length: String(item.dataLength || item.dataPrecision || ''),
      columnType: mapDbTypeToColumnType(dataType),
      sampleValue: csvFile?.firstRows[1]?.[csvIndex] ?? null,
      csvHeader: headers[csvIndex] ?? null,
      csvIndex,
      isTarget: isMapped,
      isMapped,
    };
  });
}

/** The columns there are to survey, by the table chosen or by the file itself. */
export function findColumns(selection: TargetSelection, attributes: AttrItem[]): SurveyColumn[] {
  const { csvFile, hasHeaderLine, hasTableInfo } = selection;
  const headers = csvFile ? headerRowOf(csvFile, hasHeaderLine) : [];
  if (hasTableInfo) return columnsOfTable(attributes, csvFile, headers);
  return csvFile ? headers.map(columnOfFile(csvFile, hasHeaderLine)) : [];
}

/** Whether two selections speak of the same column, so that what was decided for it still holds. */
export const isSameColumn = (column: SurveyColumn, other: SurveyColumn): boolean =>
  column.id === other.id && column.columnName === other.columnName && column.csvIndex === other.csvIndex;

/** `columns` with what the user has decided for those that were there before. */
export const keepDecisions = (columns: SurveyColumn[], before: SurveyColumn[]): SurveyColumn[] => {
  const byId = new Map(before.map((column) => [column.id, column]));
  return columns.map((column) => {
    const old = byId.get(column.id);
    if (!old) return column;
    const { columnType, dataType, hasOwnType, isTarget } = old;
    const type = { columnType, dataType, hasOwnType };
    if (isSameColumn(column, old)) return { ...column, ...type, isTarget };
    // In the next file of a table its column may stand elsewhere.
    return hasOwnType ? { ...column, ...type } : column;
  });
};

/** The columns of the file that no attribute of the table answers to. */
export function unmappedHeadersOf(selection: TargetSelection): string[] {
  const { csvFile, hasTableInfo, selectedEntity, hasHeaderLine, columns } = selection;
  if (!csvFile || !hasTableInfo || !selectedEntity) return [];
  const mapped = new Set(columns.map(({ csvIndex }) => csvIndex));
  return headerRowOf(csvFile, hasHeaderLine).filter((_, i) => !mapped.has(i));
}

const TYPE_ORDER = { string: 'number', number: 'date', date: 'string' } as const;
const USUAL_DATA_TYPES = { string: 'VARCHAR', number: 'DECIMAL', date: 'DATE' };

export function turnColumnType(column: SurveyColumn): SurveyColumn {
  const columnType = TYPE_ORDER[column.columnType];
  return { ...column, columnType, dataType: USUAL_DATA_TYPES[columnType], hasOwnType: true };
}
