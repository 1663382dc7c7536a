import { CsvParser } from './CsvParser';

/** Spreadsheet programs put a semicolon or a tab where a country writes its numbers with a comma. */
const SEPARATORS = [',', ';', '\t'];
/** No header is longer, so that long texts aren't looked through. */
const HEADER_LENGTH = 10_000;

function separatorOf(text: string): string {
  const [header] = text
    .trimStart()
    .slice(0, HEADER_LENGTH)
    .replace(/"[^"]*"/g, '')
    .split(/[\r\n]/, 1);
  const counts = SEPARATORS.map((separator) => header.split(separator).length);
  return SEPARATORS[counts.indexOf(Math.max(...counts))];
}

/**
 * The rows of a CSV text, whatever its header line separates cells with. Fails with a message for the user when a cell
 * in quotes has no end.
 */
export function readCsv(text: string): string[][] {
  const parser = new CsvParser(separatorOf(text));
  return parser.read(text).concat(parser.end());
}
