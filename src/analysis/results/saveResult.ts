import { tellUser } from '@/core/bus/tellUser';
import { type CsvCell, writeQuotedCsv } from '@/core/csv/writeCsv';
import { type SaveResult, saveExcelFile, saveFile } from '@/core/host/saveFile';
import { logError } from '@/core/support/logging';
import { messageFor } from '@/core/support/UserError';
import type { Sheet } from '@/exchange/spreadsheet/sheets';
import { writeWorkbook } from '@/exchange/spreadsheet/writeWorkbook';

/** "용어후보_초안" and "판매" → "용어후보_초안_판매_2026-01-31". */
const datedName = (kind: string, subject: string) =>
  `${kind}_${subject || 'model'}_${new Date().toISOString().slice(0, 10)}`;

/** Tells the user what came of it; who closes the save dialog knows it himself. */
async function tellOf(format: string, saving: Promise<SaveResult>): Promise<void> {
  try {
    const { saved } = await saving;
    if (saved) tellUser(`${format} 파일이 다운로드되었습니다.`);
  } catch (error) {
    logError(`${format} 다운로드 오류:`, error);
    tellUser(messageFor(error, `${format} 다운로드 중 오류가 발생했습니다.`), 'warning');
  }
}

/** Offers a result as a CSV file, named after what it is and whose. */
export function saveCsv(kind: string, subject: string, headerLine: string, rows: CsvCell[][]): Promise<void> {
  const content = new Blob([writeQuotedCsv(headerLine, rows)], { type: 'text/csv;charset=utf-8;' });
  return tellOf('CSV', saveFile(content, datedName(kind, subject), '.csv'));
}

/** The same as a workbook. */
export const saveWorkbook = (kind: string, subject: string, sheets: Sheet[]): Promise<void> =>
  tellOf(
    'Excel',
    writeWorkbook(sheets).then((bytes) => saveExcelFile(bytes, datedName(kind, subject))),
  );
