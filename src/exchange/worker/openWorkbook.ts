import type { Workbook } from '@/exchange/spreadsheet/readWorkbook';
import { inWorker } from './inWorker';

/** The sheets of an .xlsx or .xls workbook. Fails with a message for the user when it is none. */
export async function openWorkbook(file: Blob, signal?: AbortSignal): Promise<Workbook> {
  // The file is read here and not in the worker, so that the browser's own error reaches the caller as it is.
  const content = new Blob([await file.arrayBuffer()]);
  return inWorker('readWorkbook', [content], signal);
}
