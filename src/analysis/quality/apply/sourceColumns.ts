import { parseLeadingNumber } from '@/analysis/quality/profiling/cells';
import type { QualityResultRow } from '@/analysis/quality/survey/records';
import type { InspectedColumn } from '@/model/attributes/quality';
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

/** The rules that say something about a column in a model. */
const COUNTS = { cmm2: 'nullCount', char1: 'blankCount', numb1: 'zeroCount' } as const;

/** What the model keeps of a column. Of several results of a rule the last counts. */
export function inspectedColumnOf(columnType: string, results: QualityResultRow[]): InspectedColumn {
  const counts = { totalCount: 0, nullCount: 0, blankCount: 0, zeroCount: 0 };
  for (const { ruleCode, resultValue, totalCount } of results) {
    counts.totalCount = totalCount || counts.totalCount;
    if (ruleCode in COUNTS) {
      const field = COUNTS[ruleCode as keyof typeof COUNTS];
      counts[field] = Math.trunc(parseLeadingNumber(resultValue)) || 0;
    }
  }
  const { totalCount, nullCount, blankCount, zeroCount } = counts;
  const empty =
    nullCount + (columnType === 'string' ? blankCount : 0) + (columnType === 'number' ? zeroCount : 0);
  return {
    columnType,
    ...counts,
    emptyRatio: totalCount > 0 ? empty / totalCount : 0,
    inspectedAt: new Date().toISOString(),
  };
}
