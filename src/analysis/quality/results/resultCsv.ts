/*
 * Ties quality results to the columns of a CSV file, in both directions. One list of header and
 * field pairs sets the order of the cells on writing and finds the cells by name on reading, so
 * the columns of a file may stand in any order. Reading checks the headers and then the rows, and
 * joins the findings of both as errors and warnings. The rows are converted apart from these
 * checks, so a file with errors in some rows still yields the complete ones.
 */
import { parseLeadingNumber } from '@/analysis/quality/profiling/cells';
import type { QualityResultRow } from '@/analysis/quality/survey/records';
import type { CsvCell } from '@/core/csv/writeCsv';

/** The columns of a file of results. The numbers come last, and stand there without quotes. */
const COLUMNS = [
  ['모델명', 'modelName'],
  ['테이블명', 'tableName'],
  ['엔터티명', 'entityName'],
  ['컬럼명', 'columnName'],
  ['속성명', 'attributeName'],
  ['컬럼유형', 'columnType'],
  ['조사규칙코드', 'ruleCode'],
  ['조사명', 'ruleName'],
  ['조사결과값', 'resultValue'],
  ['결과개수', 'resultCount'],
  ['조사대상건수', 'totalCount'],
] as const satisfies [header: string, field: keyof QualityResultRow][];

export const QUALITY_RESULT_CSV_HEADERS: string[] = COLUMNS.map(([header]) => header);
/**
 * Index of '결과개수' in COLUMNS, with the nine text columns at 0 to 8 before it. It has to move along
 * when that list changes.
 */
export const BARE_FROM = 9;

export const toCsvCells = (row: QualityResultRow): CsvCell[] =>
  COLUMNS.map(([, field]) => row[field] ?? undefined);

/** What is to be said about a file of results. */
export interface ResultCsvCheck {
  isValid: boolean;
  errors: string[];
  warnings: string[];
  /** Missing where the file could not be read at all. */
  headers?: { missing: string[]; extra: string[] };
  /**
   * Counts the rows below the headers, blank ones included, so it can be larger than the number of
   * results.
   */
  rowCount: number;
}

interface ResultCsv extends ResultCsvCheck {
  /** Empty when a column is missing. */
  results: QualityResultRow[];
}

function checkHeaders(headers: string[]) {
  const missing = QUALITY_RESULT_CSV_HEADERS.filter((name) => !headers.includes(name));
  // Names are compared exactly: with a space in front, 컬럼명 is both an unknown header and a missing
  // one. Blank headers are passed over.
  const extra = headers.filter((name) => name.trim() && !QUALITY_RESULT_CSV_HEADERS.includes(name));
  const errors = missing.map((name) => `필수 헤더 '${name}'이(가) 누락되었습니다.`);
  if (missing.includes('컬럼명') || missing.includes('조사규칙코드')) {
    errors.push('필수 헤더(컬럼명, 조사규칙코드)가 없어 데이터를 처리할 수 없습니다.');
  }
  const warnings = extra.map((name) => `알 수 없는 헤더 '${name}'이(가) 포함되어 있습니다. (무시됨)`);
  return { missing, extra, errors, warnings };
}

/**
 * Asks for a digit, after blanks and a sign at most, before it parses. Texts such as '' and '.5'
 * give null, which lets callers tell "no number" from 0.
 */
const wholeNumber = (text: string): number | null =>
  /^\s*[+-]?\d/.test(text) ? Math.trunc(parseLeadingNumber(text)) : null;

const MOST_ERRORS = 5;

function checkRows(rows: { columnName: string; ruleCode: string; total: string }[]) {
  const errors: string[] = [];
  let emptyRows = 0;
  let oddTotals = 0;
  for (const [i, { columnName, ruleCode, total }] of rows.entries()) {
    if (!columnName && !ruleCode) {
      emptyRows++;
      continue;
    }
    // The first data row has index 0 and stands below the headers, in row 2.
    if (!columnName) errors.push(`${i + 2}행: 컬럼명이 비어있습니다.`);
    if (!ruleCode) errors.push(`${i + 2}행: 조사규칙코드가 비어있습니다.`);
    if (total && wholeNumber(total) === null) oddTotals++;
  }
  // With 8 errors, 3 are too many: one line with their number takes their place, and 6 entries
  // remain.
  const more = errors.length - MOST_ERRORS;
  if (more > 0) errors.splice(MOST_ERRORS, more, `... 외 ${more}개의 오류가 더 있습니다.`);
  const warnings = [];
  if (emptyRows > 0) warnings.push(`${emptyRows}개의 빈 행이 제외되었습니다.`);
  if (oddTotals > 0) warnings.push(`${oddTotals}개 행의 조사대상건수가 숫자가 아닙니다. (0으로 처리됨)`);
  return { errors, warnings };
}

/** The results in a table whose first row names the columns, and what is wrong with it. */
export function parseQualityResults([headers = [], ...rows]: string[][]): ResultCsv {
  const { missing, extra, ...ofHeaders } = checkHeaders(headers);
  // A missing header gives -1, where no row has a cell. The reader below then answers '', as it
  // does for a row that is too short.
  const place = Object.fromEntries(COLUMNS.map(([header, field]) => [field, headers.indexOf(header)]));
  const read = (row: string[]) => (field: keyof QualityResultRow) => row[place[field]] ?? '';
  const ofRows = checkRows(
    rows.map(read).map((cell) => ({
      columnName: cell('columnName'),
      ruleCode: cell('ruleCode'),
      total: cell('totalCount'),
    })),
  );
  // The id is the position before incomplete rows are dropped, so ids stay unique but may have
  // gaps.
  const results = rows.map(read).map(
    (cell, id): QualityResultRow => ({
      id,
      modelName: cell('modelName'),
      tableName: cell('tableName'),
      entityName: cell('entityName'),
      columnName: cell('columnName'),
      attributeName: cell('attributeName'),
      columnType: cell('columnType') || 'string',
      ruleCode: cell('ruleCode'),
      ruleName: cell('ruleName'),
      resultValue: cell('resultValue'),
      resultCount: wholeNumber(cell('resultCount')),
      totalCount: wholeNumber(cell('totalCount')) ?? 0,
    }),
  );
  const errors = [...ofHeaders.errors, ...ofRows.errors];
  return {
    isValid: errors.length === 0,
    errors,
    warnings: [...ofHeaders.warnings, ...ofRows.warnings],
    headers: { missing, extra },
    rowCount: rows.length,
    results: missing.length > 0 ? [] : results.filter(({ columnName, ruleCode }) => columnName && ruleCode),
  };
}
