/*
 * Runs tasks in a real browser worker to see how a failure and an abort reach the caller.
 */
import { expect, test, vi } from 'vitest';
import { UserError } from '@/core/support/UserError';
import { inWorker } from './inWorker';

test('a message for the user arrives as one, and the log tells its cause', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const reading = inWorker('readWorkbook', [new Blob(['PK no workbook'])]);
  await expect(reading).rejects.toEqual(new UserError('엑셀 파일이 아니거나 손상된 파일입니다.'));
  expect(warn).toHaveBeenCalledExactlyOnceWith('[Worker] readWorkbook:', expect.stringContaining('Error'));
});

test('what is called off ends at once', async () => {
  const end = vi.spyOn(Worker.prototype, 'terminate');
  const run = new AbortController();
  const reading = inWorker('analyzeDDL', ['CREATE TABLE a (id INT);', 'auto'], run.signal);
  // `inWorker` runs up to its first `await` at once, so the worker and the abort listener already
  // exist here.
  run.abort();
  await expect(reading).rejects.toBe(run.signal.reason);
  expect(end).toHaveBeenCalledOnce();
});
