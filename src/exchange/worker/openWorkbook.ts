import type { Workbook } from '@/exchange/spreadsheet/readWorkbook';
import { inWorker } from './inWorker';

/** The sheets of an .xlsx or .xls workbook. Fails with a message for the user when it is none. */
export async function openWorkbook(file: Blob, signal?: AbortSignal): Promise<Workbook> {
  // What the browser says of a file that it can't read reaches the caller as it is.
  const content = new Blob([await file.arrayBuffer()]);
  return inWorker('readWorkbook', [content], signal);
}
