import { UserError } from '@/core/support/UserError';
import { readWorkbook, type Workbook } from '@/exchange/spreadsheet/readWorkbook';
import { MAX_WORKBOOK_BYTES } from '@/exchange/spreadsheet/sheets';

/** The sheets of a file of a size that can hold models. */
export async function openWorkbook(file: File): Promise<Workbook> {
  if (file.size > MAX_WORKBOOK_BYTES)
    throw new UserError('파일이 너무 큽니다. 10MB 이하의 파일만 가능합니다.');
  return readWorkbook(file);
}
