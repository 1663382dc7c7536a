/*
 * Waits in the worker for the name and arguments of a task, runs it, and posts back either a
 * `result` or a `failure`, which `inWorker` tells apart by the key. A function added to the table
 * of tasks can be called from the page with its own types.
 */
import { messageOf, UserError } from '@/core/support/UserError';
import { analyzeDDL } from '@/exchange/ddl/analyzeDDL';
import { writePdf } from '@/exchange/picture/writePdf';
import { readModels } from '@/exchange/spreadsheet/readModels';
import { readWorkbook } from '@/exchange/spreadsheet/readWorkbook';
import type { ExcelFormat } from '@/exchange/spreadsheet/sheets';

/** Work that would hold the page up. */
const tasks = {
  analyzeDDL,
  readWorkbook,
  async readModels(file: Blob, layout?: ExcelFormat) {
    const workbook = await readWorkbook(file);
    return { ...readModels(workbook, layout), sheetCount: workbook.size };
  },
  writePdf,
};

export type Tasks = typeof tasks;

/** An error arrives as text: on the way it would lose its kind. */
export interface Failure {
  message: string;
  isForUser: boolean;
  /** What the log should tell. */
  cause?: string;
}

function describe(error: unknown): Failure {
  const isForUser = error instanceof UserError;
  // A `UserError` is logged only through the cause it wraps; any other error is its own cause.
  const cause = isForUser ? error.cause : error;
  return {
    message: messageOf(error),
    isForUser,
    cause: cause instanceof Error ? cause.stack : undefined,
  };
}

addEventListener('message', async ({ data }: MessageEvent<{ name: keyof Tasks; args: unknown[] }>) => {
  const run = tasks[data.name] as (...args: unknown[]) => unknown;
  try {
    // Awaited and posted within the `try`, so a result that can't be copied also becomes a
    // failure.
    postMessage({ result: await run(...data.args) });
  } catch (error) {
    postMessage({ failure: describe(error) });
  }
});
