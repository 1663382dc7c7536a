/** @typedef {Record<string, any>} Row */

/** SHRGRP_NM → shrgrpNm @param {string} column */
const fieldOf = (column) => column.toLowerCase().replace(/_(\w)/g, (_, letter) => letter.toUpperCase());

/** @param {Row} row @returns {Row} */
const readRow = (row) =>
  Object.fromEntries(Object.entries(row).map(([column, value]) => [fieldOf(column), value]));

/**
 * Takes the changes of a save into `rows`, of which no two agree in all of `keys`. All or nothing.
 * @param {Row[]} rows
 * @param {string[]} keys
 * @param {{ createdRows: Row[], updatedRows: Row[], deletedRows: Row[] }} changes
 * @param {(row: Row) => boolean} mayChange
 */
export function saveRows(rows, keys, changes, mayChange) {
  const created = changes.createdRows.map(readRow);
  const updated = changes.updatedRows.map(readRow);
  const deleted = changes.deletedRows.map(readRow);
  /** @param {Row} row */
  const find = (row) => rows.findIndex((each) => keys.every((key) => each[key] === row[key]));

  if (![...created, ...updated, ...deleted].every(mayChange)) {
    return { isSuccess: 'N', resultMessage: '권한이 없습니다.' };
  }
  if (created.some((row) => find(row) >= 0))
    return { isSuccess: 'N', resultMessage: '이미 있는 항목입니다.' };
  if ([...updated, ...deleted].some((row) => find(row) < 0)) {
    return { isSuccess: 'N', resultMessage: '없는 항목입니다.' };
  }
  rows.push(...created);
  for (const row of updated) Object.assign(rows[find(row)], row);
  for (const row of deleted) rows.splice(find(row), 1);
  return { isSuccess: 'Y' };
}
