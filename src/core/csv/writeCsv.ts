export type CsvCell = string | number | undefined;

/** Tells spreadsheet programs that the file is UTF-8; without it they show Korean as garbage. */
const BYTE_ORDER_MARK = '\uFEFF';

/** Quoted only where a comma, a quote or a line break would tear the row apart. */
function escapeCsvField(value: CsvCell): string {
  const text = String(value ?? '');
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}

/** A CSV file with one header line. */
export const writeCsv = (header: string[], rows: CsvCell[][]): string =>
  BYTE_ORDER_MARK + [header, ...rows].map((row) => `${row.map(escapeCsvField).join(',')}\n`).join('');
