import { xmlText } from '@/core/support/xmlText';

/** One row by column name. A field that is absent leaves its cell empty. */
export type SheetRow = Record<string, unknown>;

export interface Column {
  name: string;
  /** In characters; without it wide enough for the first rows. */
  width?: number;
}

/** How a cell is drawn. Colours are written "FF1D4ED8". */
export interface CellLook {
  isBold?: boolean;
  /** The size of the letters, in points. */
  size?: number;
  color?: string;
  fill?: string;
  /** A thin line on every side. */
  border?: string;
}

export interface Sheet {
  name: string;
  rows: SheetRow[];
  /** The first columns, which stand there also when no row has such a field. */
  columns?: Column[];
  /** The column in which a typed "01" stays as it is. */
  textColumn?: string;
  /** Columns that say nothing to people, but tell the program something when it reads the sheet. */
  hiddenColumns?: string[];
  /** False for a sheet of notes: then the column names only keep the cells apart. */
  hasHeading?: boolean;
  /** By row and column, for a sheet that is a picture as well. Such cells stand in the middle. */
  looks?: (CellLook | undefined)[][];
  /** In points, by row. */
  rowHeights?: number[];
}

export type ExcelFormat = 'standard' | 'table-definition';

/** A bigger workbook is not read. */
export const MAX_WORKBOOK_BYTES = 10_000_000;

/** The sheets of each layout: the models, their boxes, the attributes and the lines. */
export const SHEET_NAMES = {
  standard: ['Model', 'Nodes', 'Attrs', 'Edges'],
  'table-definition': ['모델 개요', '테이블 목록', '컬럼 목록', '관계 목록'],
} as const satisfies Record<ExcelFormat, readonly string[]>;

/** The column that tells in a workbook of several models whose row it is. */
export const MODEL_COLUMN = '모델명';

/** What the table definition adds to the kind of a line that is only a suggestion. */
export const UNCONFIRMED = '미확정';

export type CellValue = string | number | boolean | null;

/** A nested value as text for one cell. */
export function toJsonCell(value: unknown): string {
  if (value === undefined || value === null) return '';
  if (typeof value !== 'object') return String(value);
  try {
    return JSON.stringify(value);
  } catch {
    return '';
  }
}

/** A cell holds no more characters than this; a longer text goes on in further columns. */
export const CELL_TEXT_LIMIT = 32_767;

/** The column that continues `column`: "dataJson", "dataJson (2)", "dataJson (3)" … */
export const continuedColumn = (column: string, part: number): string =>
  part === 1 ? column : `${column} (${part})`;

/** The column that `name` may continue: "dataJson (2)" → "dataJson". */
export const continuedBy = (name: string): string | undefined => /^(.+) \(\d+\)$/.exec(name)?.[1];

/** The rows as a table: first the column names, `first` and then those of the fields as they first occur. */
export function toTable(rows: SheetRow[], first: Column[] = []): CellValue[][] {
  const columns = new Map(first.map(({ name }, i) => [name, i]));
  const cells = rows.map((row) => {
    const line: CellValue[] = [];
    for (const [name, value] of Object.entries(row)) {
      if (value === undefined || value === null) continue;
      for (const [part, content] of toCells(value).entries()) {
        const column = continuedColumn(name, part + 1);
        let index = columns.get(column);
        if (index === undefined) {
          index = columns.size;
          columns.set(column, index);
        }
        line[index] = content;
      }
    }
    return line;
  });
  if (columns.size === 0) return [];
  return [[...columns.keys()], ...cells.map((line) => Array.from(columns.values(), (i) => line[i] ?? null))];
}

function toCells(value: unknown): CellValue[] {
  if (typeof value === 'boolean') return [value];
  if (typeof value === 'number') return [Number.isFinite(value) ? value : null];
  const text = xmlText(toJsonCell(value));
  const parts = [];
  let start = 0;
  do {
    let end = Math.min(start + CELL_TEXT_LIMIT, text.length);
    // Never cut a character that takes two places.
    if (end < text.length && /[\uD800-\uDBFF]/.test(text[end - 1])) end--;
    parts.push(text.slice(start, end));
    start = end;
  } while (start < text.length);
  return parts;
}
