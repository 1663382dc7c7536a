export type CsvCell = string | number | undefined;

/** Tells spreadsheet programs that the file is UTF-8; without it they show Korean as garbage. */
const BYTE_ORDER_MARK = '\uFEFF';

const quote = (value: CsvCell): string => `"${String(value ?? '').replaceAll('"', '""')}"`;

/** Quoted only where a comma, a quote or a line break would tear the row apart. */
const escapeCsvField = (value: CsvCell): string =>
  /[",\r\n]/.test(String(value)) ? quote(value) : String(value ?? '');

/** A CSV file with one header line. */
export const writeCsv = (header: string[], rows: CsvCell[][]): string =>
  BYTE_ORDER_MARK + [header, ...rows].map((row) => `${row.map(escapeCsvField).join(',')}\n`).join('');

/** The same as analyses write it: the header line as given, every value in quotes, no line end after the last. */
export const writeQuotedCsv = (headerLine: string, rows: CsvCell[][]): string =>
  `${BYTE_ORDER_MARK}${headerLine}\n${rows.map((row) => row.map(quote).join(',')).join('\n')}`;
