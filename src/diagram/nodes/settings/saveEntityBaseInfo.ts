/*
 * Sends a table and then its columns to the server in two separate calls, and reports the outcome
 * in an alert.
 */
import { callApi } from '@/account/client/apiRegistry';
import { logError } from '@/core/support/logging';
import { UserError } from '@/core/support/UserError';
import { buildBaseInfoRows, type EntityExportTable } from '@/model/attributes/entityExport';

async function saveRows(createdRows: object[], failure: string): Promise<void> {
  const reply = await callApi('saveSrvcrDtls', { createdRows, updatedRows: [], deletedRows: [] });
  // An absent reply counts as a failure too. The server's own message, if it sent one, wins over
  // `failure`.
  const { isSuccess, errorMessage } = (reply ?? {}) as { isSuccess?: unknown; errorMessage?: unknown };
  if (isSuccess !== 'Y')
    throw new UserError(typeof errorMessage === 'string' && errorMessage ? errorMessage : failure);
}

/** Registers the table, then its columns, and tells how it went. */
export async function saveEntityBaseInfo(table: EntityExportTable): Promise<void> {
  try {
    const { tableRow, columnRows } = buildBaseInfoRows(table);
    await saveRows([tableRow], '테이블 정보 저장 실패');
    // Reached only after the table was accepted, since `saveRows` throws otherwise.
    await saveRows(columnRows, '컬럼 정보 저장 실패');
    window.alert('기준정보가 저장되었습니다.');
  } catch (error) {
    // The error is not thrown on, so callers can't tell a failure from the promise.
    logError('기준정보 저장 중 오류 발생:', error);
    const message = error instanceof Error ? error.message : '';
    window.alert(message || '기준정보 저장 중 오류가 발생했습니다.');
  }
}
