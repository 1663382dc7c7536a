import { type Cell, isNull } from '@/analysis/quality/profiling/cells';
import { UserError } from '@/core/support/UserError';
import { type ColumnPlaces, placeOf } from './columnPlaces';
import { beginsWithDigit, orderOf, plainNumber } from './plainNumber';

export type RowTest = (row: string[]) => boolean;
type CellTest = (cell: Cell) => boolean;

const unquote = (text: string): string => /^(['"])(.*)\1$/s.exec(text)?.[2] ?? text;

/**
 * Whether a value is more than one text, or none: lists, quotes that aren't closed, a bare null and a further condition
 * would equal no cell. One quote inside a text in quotes belongs to it.
 */
const isUnclear = (value: string): boolean =>
  !/^(['"])(?:(?!\1).)*(?:\1(?:(?!\1).)+)?\1$/s.test(value) &&
  /^['"‘“]|(['"]).*\1|^null$|&&|\|\||\s(?:and|or)$/is.test(value);

/**
 * "%" stands for any text and "_" for one letter, line breaks among them. Each part between two "%" is taken where it
 * first stands: to try all its places as well would take minutes on a long cell.
 */
function fitsPattern(pattern: string): CellTest {
  const [first, ...others] = pattern
    .replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&')
    .replaceAll('_', '.')
    .split('%');
  const last = others.pop();
  const inner = others.map((part, i) => `(?=(.*?${part}))\\${i + 1}`).join('');
  const whole = new RegExp(`^${first}${inner}${last === undefined ? '' : `.*${last}`}$`, 'isu');
  return (cell) => whole.test(cell ?? '');
}

/** What the order of two values has to be. */
const COMPARISONS: Record<string, (order: number) => boolean> = {
  '=': (order) => order === 0,
  '!=': (order) => order !== 0,
  '<>': (order) => order !== 0,
  '<': (order) => order < 0,
  '>': (order) => order > 0,
  '<=': (order) => order <= 0,
  '>=': (order) => order >= 0,
};

function compares(operator: string, value: string): CellTest {
  const holds = COMPARISONS[operator];
  const isOrder = /^[<>]=?$/.test(operator);
  const number = plainNumber(value);
  const sought = value.toLowerCase();
  const hasOrder = beginsWithDigit(value);
  return (cell = '') => {
    const cellNumber = plainNumber(cell);
    if (!Number.isNaN(number) && !Number.isNaN(cellNumber)) return holds(orderOf(cellNumber, number));
    // Dates, times and codes have an order; other words have none.
    if (isOrder && !(hasOrder && beginsWithDigit(cell) && Number.isNaN(number))) return false;
    return holds(orderOf(cell.toLowerCase(), sought));
  };
}

/** The ways to put a condition; the first that fits counts. */
const FORMS: [form: RegExp, read: (parts: string[]) => CellTest][] = [
  [/^(.+?)\s+is\s+null$/is, () => isNull],
  [/^(.+?)\s+is\s+not\s+null$/is, () => (cell) => !isNull(cell)],
  [
    /^(.+?)\s+(not\s+)?like\s+(.+)$/is,
    ([isNot, pattern]) => {
      const fits = fitsPattern(unquote(pattern.trim()));
      return isNot ? (cell) => !fits(cell) : fits;
    },
  ],
  [
    /^(.+?)\s*(>=|<=|!=|<>|=|<|>)\s*(?![=<>!])(.+)$/s,
    ([operator, value]) => compares(operator, unquote(value.trim())),
  ],
];

/** Another column would be taken for a text. Numbers and dates are values, even where a column is called so. */
const isColumn = (value: string, columns: ColumnPlaces): boolean =>
  /\p{L}/u.test(value) && placeOf(columns, value) !== undefined;

function readTerm(term: string, columns: ColumnPlaces): RowTest {
  for (const [form, read] of FORMS) {
    const found = form.exec(term.trim());
    if (!found) continue;
    const [, column, ...parts] = found;
    const place = placeOf(columns, column);
    const value = parts.at(-1)?.trim() ?? '';
    if (place === undefined || isUnclear(value) || isColumn(value, columns)) break;
    const test = read(parts);
    return (row) => test(row[place]);
  }
  // To find no rows for a condition that isn't understood would mean "there are none".
  throw new UserError(`이해하지 못한 조건: ${term.trim()} (예: 코드 = '01' OR 코드 = '02')`);
}

/**
 * Makes a test of a condition such as "가격 >= 100 AND 이름 like '김%' OR 번호 is null". AND binds first. Fails when a
 * part of it can't be understood.
 */
export function readRowCondition(condition: string, columns: ColumnPlaces): RowTest {
  if (!condition.trim()) return () => true;
  const alternatives = condition
    .split(/\s+or\s+/i)
    .map((alternative) => alternative.split(/\s+and\s+/i).map((term) => readTerm(term, columns)));
  return (row) => alternatives.some((terms) => terms.every((isMet) => isMet(row)));
}
