import { type CsvEncoding, FileGoneError, readCsvFile } from '@/core/csv/readCsvFile';
import { UserError } from '@/core/support/UserError';
import type { ReadingOptions } from './records';

interface DataRows {
  rows: string[][];
  /** How many have come so far, these included. */
  rowCount: number;
  /** How many there will be, as far as can be told. */
  expected: number;
  /** Some letters don't fit the encoding. */
  isGarbled: boolean;
}

/** The rows of a table's file, without its heading and no more than wanted, a piece at a time. */
export async function* readDataRows(
  file: File,
  { encoding, hasHeaderLine, rowLimit }: ReadingOptions,
): AsyncGenerator<DataRows, void> {
  const limit = rowLimit ?? Number.POSITIVE_INFINITY;
  let isHeaderNext = hasHeaderLine;
  let rowCount = 0;
  for await (const { rows, bytesRead, isGarbled } of readCsvFile(file, encoding)) {
    const data = (isHeaderNext ? rows.slice(1) : rows).slice(0, limit - rowCount);
    if (rows.length > 0) isHeaderNext = false;
    rowCount += data.length;
    const inAll = Math.round((rowCount / bytesRead) * file.size);
    yield { rows: data, rowCount, expected: Math.min(limit, inAll), isGarbled };
    if (rowCount >= limit) return;
  }
}

const FIRST_ROWS = 10;
/** How many letters of a cell are kept: more aren't needed to see what it is. */
const MOST_LETTERS = 1000;
/** A first line with more of them is no heading. */
const MOST_COLUMNS = 10_000;

/** The first rows of a file, its heading included. Fails when it can't be read in this encoding. */
export async function readFirstRows(file: File, encoding: CsvEncoding): Promise<string[][]> {
  const first: string[][] = [];
  try {
    for await (const { rows } of readCsvFile(file, encoding, { isStrict: true })) {
      first.push(...rows.slice(0, FIRST_ROWS - first.length));
      if (first.length === FIRST_ROWS) break;
    }
  } catch (error) {
    if (error instanceof FileGoneError) throw error;
    throw new UserError('CSV 파일 파싱 중 오류가 발생했습니다. 인코딩을 확인해주세요.');
  }
  if (first.length === 0) throw new UserError('CSV 파일이 비어있습니다.');
  if (first[0].length > MOST_COLUMNS) {
    throw new UserError('첫 줄에 컬럼이 너무 많습니다. 줄바꿈과 구분자를 확인해주세요.');
  }
  return first.map((row) => row.map((cell) => cell.slice(0, MOST_LETTERS)));
}
