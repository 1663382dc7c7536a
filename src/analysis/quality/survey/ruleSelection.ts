/*
 * Works out which rules each target column goes through, counts them, and confirms them for
 * saving. The step's view and `saveRuleSelection` both build on `targetColumnsOf`, so what is
 * saved follows the same logic as what is shown.
 */
import {
  columnTypeRuleApplicability,
  qualityProfilingRules,
  RULE_GROUPS,
} from '@/analysis/quality/profiling/qualityProfilingRules';
import type { StepJob } from '@/analysis/workflow/defineWorkflow';
import { UserError } from '@/core/support/UserError';
import type { QualitySurvey, RuleFlags, RuleSelection, SurveyTargetColumn, TargetSelection } from './records';
import { isSameColumn } from './surveyColumns';

export const subjectOf = ({ hasTableInfo, selectedEntity, csvFile }: TargetSelection): string | undefined =>
  hasTableInfo && selectedEntity
    ? JSON.stringify([selectedEntity.modelKey, selectedEntity.entityId])
    : csvFile?.name;

/** The columns to survey as they were last chosen, with the rules decided on for those that are still the same. */
export function targetColumnsOf(
  selection: TargetSelection | undefined,
  decided: RuleSelection | undefined,
): SurveyTargetColumn[] {
  // Decisions made for another table or file are ignored as a whole, even where the column ids
  // agree.
  const known = selection && decided?.subject === subjectOf(selection) ? decided?.targetColumns : undefined;
  const byId = new Map(known?.map((column) => [column.id, column]));
  return (selection?.columns ?? [])
    .filter(({ isTarget }) => isTarget)
    .map((column) => {
      const old = byId.get(column.id);
      // A changed type also discards the old rules: a column turned from string to number starts
      // again with the defaults for numbers.
      const isSame = old && isSameColumn(column, old) && column.columnType === old.columnType;
      return { ...column, rules: isSame ? old.rules : columnTypeRuleApplicability(column.columnType) };
    });
}

/**
 * Counts rules, not groups: if two ticked groups held 4 and 3 rules, one column would add 7.
 */
export const countRules = (columns: { rules: RuleFlags }[]): number =>
  columns
    .flatMap(({ rules }) => RULE_GROUPS.filter((group) => rules[group]))
    .reduce((sum, group) => sum + qualityProfilingRules[group].length, 0);

/** Confirms which rules are applied. */
export function saveRuleSelection({ results, say }: StepJob<QualitySurvey>): RuleSelection {
  const targetColumns = targetColumnsOf(results.step1, results.step2);
  if (targetColumns.length === 0) {
    throw new UserError('조사대상 컬럼이 없습니다. Step 1을 먼저 완료하세요.');
  }
  const ruleCount = countRules(targetColumns);
  if (ruleCount === 0) throw new UserError('최소 1개 이상의 조사규칙을 선택해주세요.');
  say(`규칙설정 완료: ${targetColumns.length}개 컬럼, ${ruleCount}개 규칙 적용 예정`);
  return { subject: results.step1 && subjectOf(results.step1), targetColumns, completed: true };
}
