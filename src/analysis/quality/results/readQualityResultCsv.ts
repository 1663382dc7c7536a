import { readCsv } from '@/core/csv/readCsv';
import { logError } from '@/core/support/logging';
import { messageFor } from '@/core/support/UserError';
import { readText } from '@/exchange/json/readText';
import { parseQualityResults } from './resultCsv';

/** Reads a file of results, also one that a spreadsheet program has saved again. Never fails. */
export async function readQualityResultCsv(file: File): Promise<ReturnType<typeof parseQualityResults>> {
  try {
    return parseQualityResults(readCsv(await readText(file)));
  } catch (error) {
    logError('CSV 파싱 오류:', error);
    const reason = messageFor(error, '파일 읽기 오류가 발생했습니다.');
    return { isValid: false, errors: [`파일 파싱 오류: ${reason}`], warnings: [], rowCount: 0, results: [] };
  }
}
