/*
 * Checks the names of the models against the dictionary's active rules and counts for each kind
 * how many follow one. The rules come from steps 1 and 3 as buildNamingRuleEntries merges them,
 * are compiled kind by kind, and each name is noted with the first rule that fits. The result
 * carries a mark of the rules used, which isCheckOutdated compares with the present rules to tell
 * whether the check still holds.
 */
import { progressOf } from '@/analysis/asking/progress';
import type { StepJob } from '@/analysis/workflow/defineWorkflow';
import { UserError } from '@/core/support/UserError';
import { collectNames } from './collectNames';
import { compileRule } from './compileRule';
import {
  byCategory,
  categories,
  countRules,
  type MatchCount,
  type NameValidationRow,
  type NamingRule,
  type NamingRuleEntry,
  type NamingRuleSurvey,
} from './records';
import { buildNamingRuleEntries } from './ruleEntries';

/** As the user has them in the dictionary: what he has corrected there counts, not what was found. */
const rulesIn = ({ step1, step3 }: Partial<NamingRuleSurvey>) =>
  buildNamingRuleEntries({ step1, step3 }, undefined).filter(({ isActive }) => isActive);

/**
 * Examples and confidence stay out of the mark, so editing them doesn't outdate a check. The order
 * of the rules counts, as the first fitting one wins, and a rule switched off changes the mark
 * because rulesIn drops it.
 */
const markOf = (rules: NamingRuleEntry[]): string =>
  JSON.stringify(rules.map(({ category, pattern, regex }) => [category, pattern, regex]));

/** Whether rules have changed since the check, in the dictionary behind it. Earlier versions checked those found. */
export const isCheckOutdated = ({ step1, step2, step3 }: Partial<NamingRuleSurvey>): boolean =>
  (step2?.rulesMark ?? markOf(rulesIn({ step1 }))) !== markOf(rulesIn({ step1, step3 }));

/** Gives the first rule that a name follows. */
function ruleFinder(rules: NamingRule[]) {
  // A rule without an expression, or with one that compileRule gives nothing for, takes no part.
  // The others keep their order, which decides between two that fit the same name.
  const tests = rules.flatMap(({ pattern, regex }) => {
    const compiled = regex && compileRule(regex);
    return compiled ? [{ rule: { pattern, regex }, compiled }] : [];
  });
  return (name: string) => tests.find(({ compiled }) => compiled.test(name))?.rule;
}

function count(rows: NameValidationRow[]): MatchCount {
  const total = rows.length;
  const matched = rows.filter((row) => row.matched).length;
  // 2 of 3 names give 67. Without names the rate is 0, where the division would give NaN.
  const matchRate = total > 0 ? Math.round((matched / total) * 100) : 0;
  return { total, matched, unmatched: total - matched, matchRate };
}

const ROWS_A_BREATH = 200;

/** Checks every name of the models against the rules for its kind. */
export async function validateNames(
  job: StepJob<NamingRuleSurvey, NamingRuleSurvey['step2']>,
): Promise<NamingRuleSurvey['step2']> {
  const { model, targetModels, results } = job;
  if (countRules(results.step1?.namingRules) === 0) {
    throw new UserError('먼저 명명규칙 후보 도출을 실행해주세요.');
  }
  const rules = rulesIn(results);

  const names = collectNames(targetModels.length > 0 ? targetModels : [model]);
  const totalItems = categories.reduce((sum, category) => sum + names[category].length, 0);
  const verificationResult = byCategory((): NameValidationRow[] => []);
  // Runs on through all kinds, so that it is unique in the whole result and also tells how many
  // names are done.
  let id = 0;
  for (const category of categories) {
    const findRule = ruleFinder(rules.filter((rule) => rule.category === category));
    for (const name of names[category]) {
      const matchedRule = findRule(name.name);
      verificationResult[category].push({ ...name, id: id++, matched: !!matchedRule, matchedRule });
      // The id has been raised already, so 450 names give reports at 200 and 400. The pause lets
      // other work in between.
      if (id % ROWS_A_BREATH === 0) {
        job.report(progressOf(id, totalItems, '명명규칙 검증 중...'));
        await job.breathe();
      }
    }
  }
  const statistics = byCategory((category) => count(verificationResult[category]));
  const matchedItems = categories.reduce((sum, category) => sum + statistics[category].matched, 0);
  const summary = { totalItems, matchedItems, unmatchedItems: totalItems - matchedItems };
  job.say(`검증 완료: ${matchedItems}개 매칭, ${summary.unmatchedItems}개 미매칭`);
  return { verificationResult, statistics, summary, rulesMark: markOf(rules) };
}
