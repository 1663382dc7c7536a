import { readCsv } from '@/core/csv/readCsv';
import { FileGoneError } from '@/core/csv/readCsvFile';
import { UserError } from '@/core/support/UserError';
import { readText } from '@/exchange/json/readText';
import { APART_BY, type BatchColumn, type BatchField, columnOf } from './batchColumns';

/** A file as one text: it is stored with each change of the setup, and thousands of cells would take longer. */
export interface BatchFile {
  text: string;
}

/** What stands in a file. */
export interface BatchUpload {
  columns: string[];
  /** A row may end before the last column: what it lacks stays as it is. */
  rows: string[][];
}

export interface UploadCheck {
  /** Why the file can't be used. */
  errors: string[];
  /** Rows that will not count. */
  warnings: string[];
  validRows: number;
}

/** Marks that editors leave in a file, and that nobody sees. */
const INVISIBLE = /[\uFEFF\u200B\u00A0]/g;

/** Reads a file in any encoding that Korean programs write. Fails with a message for the user. */
export async function readCsvFile(file: Blob): Promise<BatchFile> {
  const text = await readText(file).catch((error) => {
    if (!(error instanceof TypeError)) throw new FileGoneError();
    throw new UserError('글자를 읽을 수 없습니다. UTF-8이나 EUC-KR로 저장한 CSV 파일을 선택해주세요.');
  });
  const read = { text };
  uploadIn(read);
  return read;
}

const uploads = new WeakMap<BatchFile, BatchUpload>();

export function uploadIn(file: BatchFile): BatchUpload {
  let upload = uploads.get(file);
  if (!upload) {
    const [header = [], ...rows] = readCsv(file.text).filter((row) => row.some((cell) => cell.trim()));
    upload = {
      columns: header.map((name) => name.replace(INVISIBLE, '').trim()),
      rows: rows.map((row) => row.map((cell) => cell.trim())),
    };
    uploads.set(file, upload);
  }
  return upload;
}

/** Header names are the same whatever their blanks, "_" and capital letters. */
const normalizeHeaderKey = (name: string): string =>
  name.replace(INVISIBLE, '').replace(/[\s_]/g, '').toLowerCase();

/** The place of the column that a field is read from; of several with one name the last. */
export function findHeaderColumn(
  headers: string[],
  { key, label, names = [] }: BatchColumn,
): number | undefined {
  const present = headers.map(normalizeHeaderKey);
  const places = [label, key, ...names].map((name) => present.lastIndexOf(normalizeHeaderKey(name)));
  return places.find((place) => place >= 0);
}

const HEADERS_TOLD = 5;

/** Finds what makes a file useless where attributes are found by `keyFields`, and the rows that will not count. */
export function validateAttributeCsv({ columns, rows }: BatchUpload, keyFields: BatchField[]): UploadCheck {
  const required = keyFields.map(columnOf);
  const places = required.map((column) => findHeaderColumn(columns, column));
  const found = columns.slice(0, HEADERS_TOLD).join(', ') + (columns.length > HEADERS_TOLD ? '...' : '');
  const errors = required
    .filter((_, i) => places[i] === undefined)
    .map(({ label }) => `필수 컬럼 "${label}"이 없습니다. (발견된 컬럼: ${found})`);
  if (errors.length > 0) return { errors, warnings: [], validRows: 0 };

  const warnings: string[] = [];
  const instead = required.map((column) =>
    column.instead ? findHeaderColumn(columns, columnOf(column.instead)) : undefined,
  );
  const apart = APART_BY.map((field) => findHeaderColumn(columns, columnOf(field)) ?? -1);
  const seen = new Set<string>();
  let emptyRows = 0;
  for (const [i, row] of rows.entries()) {
    const names = places.map((place, n) => row[place ?? -1] || row[instead[n] ?? -1] || '');
    const empty = names.indexOf('');
    const name = names.join('.');
    const key = JSON.stringify([name, ...apart.map((place) => row[place])]);
    if (empty >= 0) {
      emptyRows++;
      warnings.push(`행 ${i + 1}: ${required[empty].label}이 비어있습니다 (무시됨)`);
    } else if (seen.has(key)) warnings.push(`행 ${i + 1}: 중복된 키 (${name}) (나중 값 사용)`);
    seen.add(key);
  }
  const validRows = rows.length - emptyRows;
  const labels = required.map(({ label }) => label).join(', ');
  const reason = rows.length > 0 ? `비교키(${labels})가 있는 행이 없습니다.` : '유효한 행이 없습니다.';
  return { errors: validRows > 0 ? [] : [reason], warnings, validRows };
}
