import { readType, type TypeFields } from './dataTypes';
import { type DatabaseKind, RESERVED_WORDS } from './reservedWords';

const QUOTES: Record<DatabaseKind, [open: string, close: string]> = {
  mysql: ['`', '`'],
  oracle: ['"', '"'],
  postgresql: ['"', '"'],
  mssql: ['[', ']'],
};

const PLAIN_NAME = /^[\p{L}_][\p{L}\d_]*$/u;

/** A name of a table, a column or a schema as it can stand in SQL, whatever it is made of. */
export function quoteName(name: string, kind: DatabaseKind): string {
  const isPlain = PLAIN_NAME.test(name) && !(kind === 'oracle' && name.startsWith('_'));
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
  // Without the mark, the database keeps only the letters of its own language.
  return kind === 'mssql' && /[^\0-\x7f]/.test(text) ? `N${quoted}` : quoted;
}

const NUMBER = /^[+-]?(\d+(\.\d*)?|\.\d+)(e[+-]?\d+)?$/i;
const CLOCK =
  /^(CURRENT_(TIMESTAMP|DATE|TIME)|LOCALTIME(STAMP)?|SYSDATE|SYSTIMESTAMP|(NOW|GETDATE|SYSDATETIME)(?=\())(\(\d?\))?$/i;
const FALSE_WORDS = ['0', 'false', 'f', 'n', 'no'];

/** The value after DEFAULT. Numbers, the database's own words and one call stay; all else becomes a text. */
export function writeDefault(value: string, fields: TypeFields, kind: DatabaseKind): string {
  const text = value.trim();
  const generic = fields.dataType ? readType(fields).generic : undefined;
  if (/^null$/i.test(text)) return 'NULL';
  if (generic === 'BOOLEAN') {
    const isTrue = !FALSE_WORDS.includes(text.toLowerCase());
    if (kind === 'postgresql') return isTrue ? 'TRUE' : 'FALSE';
    return isTrue ? '1' : '0';
  }
  if (generic === 'VARCHAR') return quoteText(value, kind);
  // MySQL takes anything but plain values only as an expression.
  const asExpression = (expression: string) => (kind === 'mysql' ? `(${expression})` : expression);
  if (generic === 'TEXT') return asExpression(quoteText(value, kind));
  if (NUMBER.test(text) || /^(true|false)$/i.test(text)) return text;
  if (CLOCK.test(text)) {
    const isDay = /^current_date$/i.test(text) || (kind === 'mysql' && generic === 'DATE');
    if (!isDay) return 'CURRENT_TIMESTAMP';
    return kind === 'mssql' ? 'CAST(CURRENT_TIMESTAMP AS DATE)' : asExpression('CURRENT_DATE');
  }
  return isCall(text) ? asExpression(text) : quoteText(text, kind);
}

/** One function with plain values in its brackets, and nothing behind them. */
function isCall(text: string): boolean {
  const bare = text.replace(/'[^'\\]*'/g, '0');
  if (!/^[a-z_][\w.]*\([\w\s.,:()+-]*\)$/i.test(bare) || bare.includes('--')) return false;
  let depth = 0;
  for (const [index, letter] of [...bare].entries()) {
    if (letter === '(') depth += 1;
    if (letter === ')') depth -= 1;
    if (depth === 0 && letter === ')') return index === bare.length - 1;
  }
  return false;
}
