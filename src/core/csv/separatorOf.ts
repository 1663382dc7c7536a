/** Spreadsheet programs put a semicolon or a tab where a country writes its numbers with a comma. */
const SEPARATORS = [',', ';', '\t', '|'];
/** Cells in quotes: they may hold any of the separators. */
const QUOTED = /(^|[,;\t|\r\n])"(?:[^"]|"")*(?:"|$)/g;
/** So much of a text tells its separator; a long one isn't looked through. */
const MOST_LETTERS = 10_000;
const MOST_LINES = 10;

/**
 * What stands between the cells of a CSV text: what cuts all of its first lines into equally many cells, else what cuts
 * the first one into the most. `isWhole`: nothing follows that belongs to the last line.
 */
export function separatorOf(text: string, isWhole = true): string {
  const start = text.slice(0, MOST_LETTERS);
  const lines = start.replace(QUOTED, '$1').split(/[\r\n]+/);
  const complete = isWhole && start === text ? lines : lines.slice(0, -1);
  const compared = complete.filter(Boolean).slice(0, MOST_LINES);
  const header = lines.find(Boolean) ?? '';

  const cellsIn = (line: string, separator: string) => line.split(separator).length;
  const counts = SEPARATORS.map((separator) => cellsIn(header, separator));
  const agreed = SEPARATORS.map((separator, i) =>
    compared.every((line) => cellsIn(line, separator) === counts[i]) ? counts[i] : 1,
  );
  const best = compared.length > 1 && Math.max(...agreed) > 1 ? agreed : counts;
  return SEPARATORS[best.indexOf(Math.max(...best))];
}
