/*
 * Works out which part of its rows each result is about, sorts these ratios into bands and counts
 * the columns per rule and band. The same ratio and bands serve the filter, which finds the rows
 * of a pressed cell. The order of the rules and of the bands is shared with the code that draws
 * the heatmap, which looks up counts by position.
 */
import { parseLeadingNumber } from '@/analysis/quality/profiling/cells';
import type { QualityResultFilter, QualityResultRow } from '@/analysis/quality/survey/records';
import { groupBy } from '@/model/records/groupBy';

/** Rules that find a value and tell how many rows hold it; the result of every other rule is such a number itself. */
const VALUE_RULES = new Set(['cmm3', 'cmm4', 'char3', 'char4']);

/** How large a part of the rows a result is about, in percent. */
export function qualityResultRatio({ ruleCode, resultCount, resultValue, totalCount }: QualityResultRow) {
  // A missing count or a text without a number becomes 0, and a total of 0 is replaced by 1 to
  // avoid dividing by zero. 25 rows of 200 give 12.5.
  const count = VALUE_RULES.has(ruleCode) ? resultCount : parseLeadingNumber(resultValue);
  return ((count || 0) / (totalCount || 1)) * 100;
}

/**
 * The bands do not overlap, and each lower limit belongs to its band: 90 falls into '90-100',
 * 89.99 into '10-90'. The keys are stored in filters and appear in file names.
 */
export const QUALITY_RATIO_BANDS = [
  { key: '100', label: '100%', holds: (ratio: number) => ratio === 100 },
  { key: '90-100', label: '90%~100%미만', holds: (ratio: number) => ratio >= 90 && ratio < 100 },
  { key: '10-90', label: '10%~90%미만', holds: (ratio: number) => ratio >= 10 && ratio < 90 },
  { key: '0-10', label: '0%초과~10%미만', holds: (ratio: number) => ratio > 0 && ratio < 10 },
  { key: '0', label: '0%', holds: (ratio: number) => ratio === 0 },
];

export type RuleCategory = 'common' | 'string' | 'number';

/** The rules that the heatmap has a column for. */
export const QUALITY_HEATMAP_RULES: { code: string; label: string; category: RuleCategory }[] = [
  { code: 'cmm1', label: '유일값\n개수', category: 'common' },
  { code: 'cmm2', label: '널값', category: 'common' },
  { code: 'cmm3', label: '최소값', category: 'common' },
  { code: 'cmm4', label: '최대값', category: 'common' },
  { code: 'char1', label: '공백값', category: 'string' },
  { code: 'char2', label: '길이\n개수', category: 'string' },
  { code: 'char3', label: '최소\n길이', category: 'string' },
  { code: 'char4', label: '최대\n길이', category: 'string' },
  { code: 'numb1', label: '0값', category: 'number' },
  { code: 'numb2', label: '음수값', category: 'number' },
];

const columnKey = ({ tableName, columnName }: QualityResultRow) => `${tableName}.${columnName}`;

export interface Heatmap {
  /**
   * One entry per rule in the order of QUALITY_HEATMAP_RULES, with counts in the order of
   * QUALITY_RATIO_BANDS. The counts of a rule add up to its total.
   */
  rules: { total: number; counts: number[] }[];
  maxCount: number;
}

/** How many columns fall into each band, by rule. */
export function buildHeatmap(results: QualityResultRow[]): Heatmap {
  const byRule = groupBy(results, ({ ruleCode }) => ruleCode);
  const rules = QUALITY_HEATMAP_RULES.map(({ code }) => {
    // A column counts once per rule. If it occurs again, the later row replaces the earlier one.
    const columns = new Map((byRule.get(code) ?? []).map((row) => [columnKey(row), row]));
    const counts = QUALITY_RATIO_BANDS.map(() => 0);
    for (const row of columns.values()) {
      const ratio = qualityResultRatio(row);
      const band = QUALITY_RATIO_BANDS.findIndex(({ holds }) => holds(ratio));
      // A ratio below 0 or above 100 fits no band and is counted in the last one, so that no
      // column drops out of the total.
      counts[band < 0 ? counts.length - 1 : band]++;
    }
    return { total: columns.size, counts };
  });
  // The rules and bands are fixed lists, so there is a number to compare even without results; the
  // maximum is then 0.
  return { rules, maxCount: Math.max(...rules.flatMap(({ counts }) => counts)) };
}

export function passesFilter(filter: QualityResultFilter | undefined) {
  // Looked up once, outside the test for the rows. A key that matches no band lets no row pass,
  // whereas no filter at all lets each one pass.
  const band = QUALITY_RATIO_BANDS.find(({ key }) => key === filter?.rangeKey);
  return (row: QualityResultRow): boolean =>
    !filter ||
    ((!filter.tableName || row.tableName === filter.tableName) &&
      row.ruleCode === filter.ruleCode &&
      !!band?.holds(qualityResultRatio(row)));
}

export interface SurveyedTable {
  /**
   * Model and table as JSON text. Simply joined by a dot, 'a.b' with 'c' and 'a' with 'b.c' would
   * be the same key.
   */
  key: string;
  modelName: string;
  tableName: string;
  /**
   * Distinct column names, however many rules each was surveyed with.
   */
  columnCount: number;
}

/** The tables among the results, each once for its model. */
export const listTables = (results: QualityResultRow[]): SurveyedTable[] =>
  Array.from(
    groupBy(results, ({ modelName, tableName }) => JSON.stringify([modelName, tableName])),
    ([key, rows]) => ({
      key,
      modelName: rows[0].modelName || 'N/A',
      tableName: rows[0].tableName,
      columnCount: new Set(rows.map(({ columnName }) => columnName)).size,
    }),
  );

/** What all results come to, in a few figures. */
export const countResults = (results: QualityResultRow[]) => ({
  tables: new Set(results.map(({ tableName }) => tableName)).size,
  columns: new Set(results.map(columnKey)).size,
  rules: new Set(results.map(({ ruleCode }) => ruleCode)).size,
});
