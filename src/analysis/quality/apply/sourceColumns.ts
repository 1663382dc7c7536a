import { parseLeadingNumber } from '@/analysis/quality/profiling/cells';
import type { QualityResultRow } from '@/analysis/quality/survey/records';
import type { InspectedColumn } from '@/model/attributes/quality';
import type { QualityResult } from '@/model/records/attributes';
import { groupBy } from '@/model/records/groupBy';

/** A surveyed column with everything that was found out about it. */
export interface SourceColumn
  extends Pick<QualityResultRow, 'tableName' | 'columnName' | 'entityName' | 'attributeName' | 'columnType'> {
  /** Stays the same when the column is surveyed again. */
  key: string;
  results: QualityResultRow[];
}

export const sourceKey = (tableName: string, columnName: string): string =>
  JSON.stringify([tableName, columnName]);

/** The surveyed columns in the order of their first result. */
export function groupByColumn(rows: QualityResultRow[]): SourceColumn[] {
  const groups = groupBy(rows, ({ tableName, columnName }) => sourceKey(tableName, columnName));
  return Array.from(groups, ([key, results]) => {
    const { tableName, columnName, entityName, attributeName, columnType } = results[0];
    return { key, tableName, columnName, entityName, attributeName, columnType, results };
  });
}

/** The rules that say how empty a column is; without a type those of any column. */
const COUNTS: {
  code: string;
  field: 'nullCount' | 'blankCount' | 'zeroCount';
  label: string;
  columnType?: string;
}[] = [
  { code: 'cmm2', field: 'nullCount', label: '널값' },
  { code: 'char1', field: 'blankCount', label: '공백값', columnType: 'string' },
  { code: 'numb1', field: 'zeroCount', label: '0값', columnType: 'number' },
];

/**
 * What the model keeps of a column, and the names of what wasn't counted, which stays as it was `before`. Of several
 * results of a rule the last counts. There is no column when nothing was counted, or when its counts would be about
 * different rows (`isApart`): these are more or fewer, or give another count of the same.
 */
export function inspectedColumnOf(
  columnType: string,
  results: QualityResultRow[],
  before?: QualityResult,
): { column?: InspectedColumn; missing: string[]; isApart?: boolean } {
  const totalCount = results.findLast((row) => row.totalCount)?.totalCount ?? 0;
  let isSameData = before?.columnType === columnType && before.totalCount === totalCount;
  const counted: Partial<QualityResult> = {};
  const kept: Partial<QualityResult> = {};
  const missing: string[] = [];
  for (const { code, field, label, columnType: only = columnType } of COUNTS) {
    if (only !== columnType) continue;
    const found = results.findLast(({ ruleCode }) => ruleCode === code);
    if (found) {
      const count = Math.trunc(parseLeadingNumber(found.resultValue)) || 0;
      counted[field] = count;
      isSameData &&= (before?.[field] ?? count) === count;
    } else {
      missing.push(label);
      if (before?.[field] !== undefined) kept[field] = before[field];
    }
  }
  if (Object.keys(counted).length === 0) return { missing };
  if (Object.keys(kept).length > 0 && !isSameData) return { missing, isApart: true };
  const counts = { ...counted, ...kept };
  const empty = (Object.values(counts) as number[]).reduce((sum, count) => sum + count, 0);
  const emptyRatio = totalCount > 0 ? empty / totalCount : 0;
  return {
    column: { columnType, totalCount, ...counts, emptyRatio, inspectedAt: new Date().toISOString() },
    missing,
  };
}
