import { CsvParser } from './CsvParser';

/** The rows of a CSV text. Fails with a message for the user when a cell in quotes has no end. */
export function readCsv(text: string): string[][] {
  const parser = new CsvParser();
  return parser.read(text).concat(parser.end());
}
