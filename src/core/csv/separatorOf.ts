/** Spreadsheet programs put a semicolon or a tab where a country writes its numbers with a comma. */
const SEPARATORS = [',', ';', '\t', '|'];
/** No header is longer, so that long texts aren't looked through. */
const HEADER_LENGTH = 10_000;

/** What stands between the cells of a CSV text, by its first line. */
export function separatorOf(text: string): string {
  const start = text.slice(0, HEADER_LENGTH).replace(/"[^"]*"/g, '');
  const [header] = /[^\r\n]+/.exec(start) ?? [''];
  const counts = SEPARATORS.map((separator) => header.split(separator).length);
  return SEPARATORS[counts.indexOf(Math.max(...counts))];
}
