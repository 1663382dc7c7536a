import { type DatabaseKind, RESERVED_WORDS } from './reservedWords';

const QUOTES: Record<DatabaseKind, [open: string, close: string]> = {
  mysql: ['`', '`'],
  oracle: ['"', '"'],
  postgresql: ['"', '"'],
  mssql: ['[', ']'],
};

const PLAIN_NAME = /^[\p{L}_][\p{L}\d_]*$/u;

/** Whether nothing in the name needs quotes. It may still be a reserved word. */
export const isPlainName = (name: string): boolean => PLAIN_NAME.test(name);

/** As much of `text` as a database that counts bytes has room for. */
export function cutToBytes(text: string, maxBytes: number): string {
  const { read } = new TextEncoder().encodeInto(text, new Uint8Array(maxBytes));
  return text.slice(0, read);
}

/** A name of a table, a column or a schema as it can stand in SQL, whatever it is made of. */
export function quoteName(name: string, kind: DatabaseKind): string {
  const isPlain = isPlainName(name) && !(kind === 'oracle' && name.startsWith('_'));
  if (isPlain && !RESERVED_WORDS[kind].has(name.toUpperCase())) return name;
  const [open, close] = QUOTES[kind];
  return open + name.replaceAll(close, close + close) + close;
}

/**
 * A column's name as no other in `taken` is called, capitals or not: from the second on, equal ones are counted.
 * `taken` holds the last number of each name.
 */
export function distinctName(given: string, taken: Map<string, number>): string {
  let name = given;
  let number = taken.get(given.toUpperCase());
  if (number) {
    while (taken.has(name.toUpperCase())) name = `${given}_${++number}`;
    taken.set(given.toUpperCase(), number);
  }
  taken.set(name.toUpperCase(), 1);
  return name;
}

/** `text` as a value in SQL. */
export function quoteText(text: string, kind: DatabaseKind): string {
  const quoted = `'${text.replaceAll("'", "''")}'`;
  if (kind === 'mysql') return quoted.replaceAll('\\', '\\\\');
  // Without the N, SQL Server keeps only the letters of its own language.
  return kind === 'mssql' && /[^\0-\x7f]/.test(text) ? `N${quoted}` : quoted;
}
