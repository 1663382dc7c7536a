import type { ColumnType } from '@/analysis/quality/profiling/qualityProfilingRules';

/** The first type that has a word in the data type: VARCHAR2 is a text, DATETIME2 a date. */
const KEYWORDS: [ColumnType, RegExp][] = [
  ['string', /CHAR|TEXT|CLOB|BLOB|INTERVAL/],
  ['number', /(?<!PO)INT(?!\dRANGE)|DECIMAL|NUMERIC|FLOAT|DOUBLE|REAL|NUMBER|MONEY/],
  ['date', /DATE|TIME|YEAR/],
];

export const mapDbTypeToColumnType = (dataType = ''): ColumnType =>
  KEYWORDS.find(([, words]) => words.test(dataType.toUpperCase()))?.[0] ?? 'string';

const FLAGS = new Set(['true', 'false', 'yes', 'no', 'y', 'n', 'on', 'off']);
const DATE = /^(\d{4}([-/.])\d\d\2\d\d|\d\d([-/])\d\d\3\d{4}|\d{4}-\d\d-\d\d[T ]\d\d:\d\d:\d\d.*|\d{8})$/s;

const kindOf = (text: string) => {
  if (FLAGS.has(text.toLowerCase())) return 'flag';
  if (text === '0' || text === '1') return 'bit';
  if (DATE.test(text)) return 'date';
  const number = text.replaceAll(',', '');
  if (!number || Number.isNaN(Number(number))) return 'text';
  return Number.isInteger(Number(number)) ? 'integer' : 'decimal';
};

/** The share of the values that has to look like a type to make it that of the column. */
const MOST = 0.7;

/** The type of a column that only its values tell. */
export function inferColumnTypeFromValues(values: (string | undefined)[]): {
  columnType: ColumnType;
  dataType: string;
} {
  const kinds = values.filter((value): value is string => !!value).map((value) => kindOf(value.trim()));
  const isMostly = (...wanted: string[]) =>
    kinds.length > 0 && kinds.filter((kind) => wanted.includes(kind)).length / kinds.length >= MOST;
  if (isMostly('date')) return { columnType: 'date', dataType: 'DATE' };
  if (isMostly('flag', 'bit')) return { columnType: 'string', dataType: 'BOOLEAN' };
  if (isMostly('integer', 'decimal', 'bit')) {
    return { columnType: 'number', dataType: kinds.includes('decimal') ? 'DECIMAL' : 'INTEGER' };
  }
  return { columnType: 'string', dataType: 'VARCHAR' };
}
