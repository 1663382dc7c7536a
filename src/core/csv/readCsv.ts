import { CsvParser } from './CsvParser';
import { separatorOf } from './separatorOf';

/**
 * The rows of a CSV text, whatever its header line separates cells with. Fails with a message for the user when a cell
 * in quotes has no end.
 */
export function readCsv(text: string): string[][] {
  const parser = new CsvParser(separatorOf(text));
  return parser.read(text).concat(parser.end());
}
