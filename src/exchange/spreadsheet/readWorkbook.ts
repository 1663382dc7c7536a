import { type Range, read, SSF } from '@e965/xlsx';
import { Unzip, UnzipInflate, type Zippable, zipSync } from 'fflate';
import { UserError } from '@/core/support/UserError';
import { CELL_TEXT_LIMIT, type CellValue, continuedBy, type SheetRow } from './sheets';

/** The rows of one sheet from the first on. A cell without content is missing in its row. */
export type SheetCells = (CellValue | undefined)[][];

/** The sheets by name, in the order in which they stand. */
export type Workbook = ReadonlyMap<string, SheetCells>;

/** A small file can unpack to many gigabytes; no honest one of the size we take comes near this. */
const MAX_UNPACKED_BYTES = 200_000_000;
const PIECE_BYTES = 65_536;

const NOT_READABLE = '엑셀 파일이 아니거나 손상된 파일입니다.';

/** Reads an .xlsx or .xls workbook. Fails with a message for the user when it is none. */
export async function readWorkbook(file: Blob): Promise<Workbook> {
  const bytes = new Uint8Array(await file.arrayBuffer());
  if (bytes.length === 0) throw new UserError('빈 파일입니다.');
  // The library would take any text for a sheet.
  const isPacked = bytes[0] === 0x50 && bytes[1] === 0x4b;
  const isOldFormat = bytes[0] === 0xd0 && bytes[1] === 0xcf;
  if (!isPacked && !isOldFormat) throw new UserError(NOT_READABLE);

  const toCell = ({ t, v, z }: { t: string; v?: unknown; z?: string | number }): CellValue | undefined => {
    if (t === 'e' || v === '') return undefined;
    if (typeof v === 'number' && z !== undefined && SSF.is_date(String(z))) {
      const day = v % 1 === 0 ? 'yyyy-mm-dd' : 'yyyy-mm-dd hh:mm:ss';
      return SSF.format(v < 1 ? 'hh:mm:ss' : day, v);
    }
    if (typeof v === 'number' || typeof v === 'boolean') return v;
    return typeof v === 'string' ? v.normalize('NFC') : undefined;
  };

  try {
    const book = read(isPacked ? repack(bytes) : bytes, {
      dense: true,
      cellFormula: false,
      cellHTML: false,
      cellText: false,
      cellNF: true,
    });
    return new Map(
      book.SheetNames.map((name): [string, SheetCells] => [
        name.normalize('NFC'),
        fillMerged(
          // Rows and cells that hold nothing are holes, and `map` keeps them.
          Array.from(book.Sheets[name]['!data'] ?? [], (row) =>
            (row ?? []).map((cell) => (cell ? toCell(cell) : undefined)),
          ),
          book.Sheets[name]['!merges'],
        ),
      ]),
    );
  } catch (error) {
    if (error instanceof UserError) throw error;
    throw new UserError(NOT_READABLE, { cause: error });
  }
}

/** People join equal cells below each other into one, and only its first row holds what all of them say. */
function fillMerged(rows: SheetCells, merged: Range[] = []): SheetCells {
  for (const { s: first, e: last } of merged) {
    const value = rows[first.r]?.[first.c];
    for (const row of rows.slice(first.r + 1, last.r + 1)) {
      if (value !== undefined && row.some((cell) => cell !== undefined)) row[first.c] = value;
    }
  }
  return rows;
}

/** The files in a workbook without compression. They are counted while they unpack: the sizes written there can lie. */
function repack(bytes: Uint8Array): Uint8Array {
  const pieces = new Map<string, Uint8Array[]>();
  let total = 0;
  const unzip = new Unzip((file) => {
    const content: Uint8Array[] = [];
    pieces.set(file.name, content);
    file.ondata = (error, piece) => {
      if (error) throw error;
      total += piece.length;
      if (total > MAX_UNPACKED_BYTES) throw new UserError('압축을 풀면 너무 큰 파일입니다.');
      content.push(piece);
    };
    file.start();
  });
  unzip.register(UnzipInflate);
  for (let start = 0; start < bytes.length; start += PIECE_BYTES) {
    const end = start + PIECE_BYTES;
    unzip.push(bytes.subarray(start, end), end >= bytes.length);
  }
  const files: Zippable = {};
  for (const [name, content] of pieces) files[name] = join(content);
  return zipSync(files, { level: 0 });
}

function join(pieces: Uint8Array[]): Uint8Array {
  const joined = new Uint8Array(pieces.reduce((sum, piece) => sum + piece.length, 0));
  let at = 0;
  for (const piece of pieces) {
    joined.set(piece, at);
    at += piece.length;
  }
  return joined;
}

/** What a cell of the heading calls its column. */
export const nameIn = (cell: unknown): string => String(cell ?? '').trim();

/**
 * Removes the titles that people write above the heading, which is the row that names most of the columns. A word in a
 * dictionary may be called as one of them, in several of its cells.
 */
export function withoutTitles(
  workbook: Workbook,
  isColumn: (name: string, sheet: string) => boolean | undefined,
): Workbook {
  return new Map(
    Array.from(workbook, ([sheet, rows]) => {
      const counts = rows.map((row) => new Set(row.map(nameIn).filter((name) => isColumn(name, sheet))).size);
      const most = counts.reduce((highest, count) => Math.max(highest, count), 0);
      return [sheet, rows.slice(counts.indexOf(most))];
    }),
  );
}

/** The rows below the heading, each by column name and without its empty cells; empty rows are left out. */
export function recordsOf([heading = [], ...rows]: SheetCells): SheetRow[] {
  const names = heading.map(nameIn);
  const records = rows.map((row) => {
    const record: SheetRow = {};
    row.forEach((cell, i) => {
      const name = names[i];
      if (!name || cell === undefined) return;
      const begun = continuedBy(name);
      const start = begun === undefined ? undefined : record[begun];
      // Only a full cell goes on in the next column.
      if (begun && typeof start === 'string' && start.length >= CELL_TEXT_LIMIT - 1)
        record[begun] = start + cell;
      else record[name] ??= cell;
    });
    return record;
  });
  return records.filter((record) => Object.keys(record).length > 0);
}
