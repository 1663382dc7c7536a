import { tellUser } from '@/core/bus/tellUser';
import { type CsvCell, writeLongCsv, writeQuotedCsv } from '@/core/csv/writeCsv';
import { type SaveResult, saveExcelFile, saveFile, saveJsonFile } from '@/core/host/saveFile';
import { logError } from '@/core/support/logging';
import { messageFor } from '@/core/support/UserError';
import type { Sheet } from '@/exchange/spreadsheet/sheets';
import { writeWorkbook } from '@/exchange/spreadsheet/writeWorkbook';

/** What a result is and whose, with the day: "용어후보_초안" and "판매" → "용어후보_초안_판매_2026-01-31". */
export const datedName = (...parts: string[]): string =>
  [...parts.map((part) => part || 'model'), new Date().toISOString().slice(0, 10)].join('_');

/** Tells the user whether the file was saved; who closes the save dialog knows it himself. */
async function tellOf(format: string, saving: Promise<SaveResult>, message: string): Promise<void> {
  try {
    const { saved } = await saving;
    if (saved && message) tellUser(message);
  } catch (error) {
    logError(`${format} 다운로드 오류:`, error);
    tellUser(messageFor(error, `${format} 다운로드 중 오류가 발생했습니다.`), 'warning');
  }
}

/** Offers a result as a CSV file. `message` tells that it is saved; from the column `bareFrom` on there are numbers. */
export function saveCsv(
  fileName: string,
  headerLine: string,
  rows: CsvCell[][],
  message = 'CSV 파일이 다운로드되었습니다.',
  bareFrom?: number,
): Promise<void> {
  const content = new Blob([writeQuotedCsv(headerLine, rows, bareFrom)], { type: 'text/csv;charset=utf-8;' });
  return tellOf('CSV', saveFile(content, fileName, '.csv'), message);
}

/** Like `saveCsv`, for a file that the user edits and gives back: quotes stand only where they are needed. */
export function savePlainCsv(
  fileName: string,
  header: string[],
  rows: CsvCell[][],
  message: string,
): Promise<void> {
  const writing = writeLongCsv(header, rows);
  return tellOf(
    'CSV',
    writing.then((content) => saveFile(content, fileName, '.csv')),
    message,
  );
}

/** Offers what this program can read again. */
export const saveJson = (fileName: string, content: string, message: string): Promise<void> =>
  tellOf('JSON', saveJsonFile(content, fileName), message);

/** Offers a result as a workbook. */
export const saveWorkbook = (
  fileName: string,
  sheets: Sheet[],
  message = 'Excel 파일이 다운로드되었습니다.',
): Promise<void> =>
  tellOf(
    'Excel',
    writeWorkbook(sheets).then((bytes) => saveExcelFile(bytes, fileName)),
    message,
  );
