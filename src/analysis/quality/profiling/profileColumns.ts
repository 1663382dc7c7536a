import { isNull } from './cells';
import {
  type ColumnType,
  type ProfilingRule,
  qualityProfilingRules,
  RULE_GROUPS,
  type RuleGroup,
  type RuleResult,
} from './qualityProfilingRules';

interface Column {
  /** Where the column's cells stand in a row; below 0 when the file doesn't have it. */
  csvIndex: number;
  columnType: ColumnType;
  rules: Record<RuleGroup, boolean>;
}

interface RuleFinding {
  rule: ProfilingRule;
  result: RuleResult;
}

/** Profiles columns by their rules while the rows come by. */
export function profileColumns(columns: Column[]) {
  const profiles = columns.map(({ csvIndex, columnType, rules }) => ({
    csvIndex,
    hasCommonRules: rules.common,
    nullCount: 0,
    rules: RULE_GROUPS.filter((group) => rules[group])
      .flatMap((group): ProfilingRule[] => qualityProfilingRules[group])
      .map((rule) => ({ rule, state: rule.init(columnType) })),
  }));
  const read = profiles.filter(({ csvIndex }) => csvIndex >= 0);
  let rowCount = 0;

  return {
    accumulate(row: string[]): void {
      rowCount++;
      for (const profile of read) {
        const cell = row[profile.csvIndex];
        if (isNull(cell)) profile.nullCount++;
        for (const { rule, state } of profile.rules) rule.accumulate(state, cell);
      }
    },
    /** What was found out, column by column. Of a column without any value only that is told. */
    finalize: (): RuleFinding[][] =>
      profiles.map(({ rules, hasCommonRules, nullCount }) => {
        const isAllNull = hasCommonRules && nullCount === rowCount;
        return rules.map(({ rule, state }) => ({
          rule,
          result: isAllNull && rule.code !== 'cmm2' ? null : rule.finalize(state),
        }));
      }),
  };
}
