import { breathe } from '@/core/support/breathe';

export type CsvCell = string | number | undefined;

/** Tells spreadsheet programs that the file is UTF-8; without it they show Korean as garbage. */
const BYTE_ORDER_MARK = '\uFEFF';

const quote = (value: CsvCell): string => `"${String(value ?? '').replaceAll('"', '""')}"`;

/** Quoted only where a comma, a quote or a line break would tear the row apart. */
const escapeCsvField = (value: CsvCell): string =>
  /[",\r\n]/.test(String(value)) ? quote(value) : String(value ?? '');

const writeLines = (rows: CsvCell[][]): string =>
  rows.map((row) => `${row.map(escapeCsvField).join(',')}\n`).join('');

/** A CSV file with one header line. */
export const writeCsv = (header: string[], rows: CsvCell[][]): string =>
  BYTE_ORDER_MARK + writeLines([header, ...rows]);

const ROWS_PER_PIECE = 2000;

/** Does what `writeCsv` does for any number of rows: the page stays alive while they are written. */
export async function writeLongCsv(header: string[], rows: CsvCell[][]): Promise<Blob> {
  const pieces = [writeCsv(header, [])];
  for (let start = 0; start < rows.length; start += ROWS_PER_PIECE) {
    await breathe();
    pieces.push(writeLines(rows.slice(start, start + ROWS_PER_PIECE)));
  }
  return new Blob(pieces, { type: 'text/csv;charset=utf-8;' });
}

/**
 * A CSV file as analyses write it: the header line as given, every value in quotes, no line end after the last row.
 * From the column `bareFrom` on the values are numbers and stand there without quotes.
 */
export const writeQuotedCsv = (
  headerLine: string,
  rows: CsvCell[][],
  bareFrom = Number.POSITIVE_INFINITY,
): string => {
  const write = (value: CsvCell, column: number) => (column < bareFrom ? quote(value) : String(value ?? ''));
  return `${BYTE_ORDER_MARK}${headerLine}\n${rows.map((row) => row.map(write).join(',')).join('\n')}`;
};
