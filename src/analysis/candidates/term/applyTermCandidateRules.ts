/*
 * Runs the configured rules over the draft rows that miss the criteria and returns all rows,
 * refined or not. `beforeRules` makes a copy of each draft row with its own names to refine and
 * its own history, so the rules can write to the copies in place and leave the draft as it was.
 * They do so through `change`, which logs a reason with each new name. Because a rule works on
 * what the last one left, the order of `rules` affects the outcome.
 */
import { mapGently } from '@/core/support/breathe';
import { UserError } from '@/core/support/UserError';
import type { RuledRow, TermCandidateRow } from './records';
import { checkTermNames, hasHangul, isEmptyOrDash, removePrefix } from './termNames';

type Name = 'refinedLogicalName' | 'refinedPhysicalName';

const NAMES = [
  ['refinedLogicalName', '논리명'],
  ['refinedPhysicalName', '물리명'],
] as const;

/**
 * The one place where a rule writes a name, so that name, flag and history stay in step. Callers
 * come here only with a name that differs from the present one; otherwise `wasRefined` would be
 * set for nothing.
 */
function change(row: RuledRow, name: Name, after: string, ruleId: string, reason: string): void {
  row[name] = after;
  row.wasRefined = true;
  row.refinementHistory.push({ ruleId, reason });
}

/** What each rule does to the rows that need refining; `all` are there to learn from. */
const RULES: Record<string, (targets: RuledRow[], all: RuledRow[]) => void> = {
  trim_whitespace(targets) {
    for (const row of targets) {
      for (const [name, label] of NAMES) {
        const before = row[name];
        const after = before.trim();
        if (after === before) continue;
        change(row, name, after, 'trim_whitespace', `${label} 좌우 공백 제거 ("${before}" → "${after}")`);
      }
    }
  },

  remove_prefix(targets) {
    for (const row of targets) {
      // The prefix was found for the entity as a whole when the draft was made, and is null where
      // its columns share none.
      const prefix = row.removedPrefix;
      if (!prefix) continue;
      for (const [name] of NAMES) {
        const before = row[name];
        const after = removePrefix(before, prefix);
        if (after === before) continue;
        change(row, name, after, 'remove_prefix', `PREFIX "${prefix}" 제거 ("${before}" → "${after}")`);
      }
    }
  },

  // Compares without regard to case or outer spaces: "cust_nm" beside "CUST_NM" is emptied, while
  // a name with Hangul stays even if both are equal. A later `unify_logical_by_physical` can then
  // fill the gap.
  detect_missing_logical(targets) {
    for (const row of targets) {
      const logical = row.refinedLogicalName.trim();
      const isCopy = logical.toLowerCase() === row.refinedPhysicalName.trim().toLowerCase();
      if (!logical || !isCopy || hasHangul(logical)) continue;
      const reason = `논리명이 물리명과 동일하여 누락된 것으로 처리 (원본: "${logical}")`;
      change(row, 'refinedLogicalName', '', 'detect_missing_logical', reason);
    }
  },

  unify_logical_by_physical(targets, all) {
    // Counted once before any row is changed, so the outcome doesn't depend on the order of the
    // targets.
    const usual = mostUsedNames(all);
    const targetCounts = new Map<string, number>();
    for (const { refinedPhysicalName: name } of targets) {
      targetCounts.set(name, (targetCounts.get(name) ?? 0) + 1);
    }
    for (const row of targets) {
      const physical = row.refinedPhysicalName;
      const name = usual.get(physical);
      if (name === undefined) continue;
      const isEmpty = isEmptyOrDash(row.refinedLogicalName);
      // Say CUST_NM stands three times beside 고객명 and once beside 고객이름. The odd row is renamed to
      // 고객명 only if at least two targets have CUST_NM; as the only target it keeps its name.
      const isOneOfMany = name !== row.refinedLogicalName && (targetCounts.get(physical) ?? 0) > 1;
      if (!isEmpty && !isOneOfMany) continue;
      const reason = isEmpty
        ? `빈 논리명을 동일 물리명 "${physical}"의 논리명으로 복구`
        : `동일 물리명 "${physical}"에서 가장 많이 사용된 논리명으로 통일`;
      change(row, 'refinedLogicalName', name, 'unify_logical_by_physical', reason);
    }
  },
};

/** The logical name that stands most often beside each physical one; of equally frequent ones the first. */
function mostUsedNames(rows: RuledRow[]): Map<string, string> {
  const counts = new Map<string, Map<string, number>>();
  for (const { refinedLogicalName: logical, refinedPhysicalName: physical } of rows) {
    // Empty names and dashes aren't counted, so they can't win and be handed to other rows.
    if (isEmptyOrDash(logical) || isEmptyOrDash(physical)) continue;
    const names = counts.get(physical) ?? new Map<string, number>();
    counts.set(physical, names.set(logical, (names.get(logical) ?? 0) + 1));
  }
  // Only a strictly higher count replaces the best so far, so at 2 to 2 the name met first wins.
  // No inner map is empty, so `reduce` needs no start value.
  const most = (names: Map<string, number>) =>
    [...names].reduce((best, next) => (next[1] > best[1] ? next : best))[0];
  return new Map([...counts].map(([physical, names]) => [physical, most(names)]));
}

/** A row of the draft as it enters the rules, with its draft names still. */
export const beforeRules = (row: TermCandidateRow): RuledRow => ({
  ...row,
  refinedLogicalName: row.termLogicalName,
  refinedPhysicalName: row.termPhysicalName,
  refinementHistory: [],
  wasRefined: false,
  isRefinementTarget: !row.meetsTermCriteria,
  meetsRefinedCriteria: checkTermNames(row.termLogicalName, row.termPhysicalName),
});

/** Refines the names that miss the criteria, rule after rule: each sees what the ones before it left. */
export async function applyTermCandidateRules(
  rows: TermCandidateRow[],
  rules: { id: string }[],
  breathe: () => Promise<void>,
): Promise<RuledRow[]> {
  if (rows.length === 0) throw new UserError('정제할 속성이 없습니다.');
  const refined = await mapGently(rows, beforeRules, breathe);
  // These are the same objects as in `refined`, so what the rules do to them shows in the returned
  // list.
  const targets = refined.filter((row) => row.isRefinementTarget);
  for (const { id } of rules) {
    await breathe();
    // An id without a rule here is skipped. `Object.hasOwn` also keeps inherited keys such as
    // "toString" from being called as rules.
    if (Object.hasOwn(RULES, id)) RULES[id](targets, refined);
  }
  // `beforeRules` judged the draft names, so the targets are judged again by their final ones. The
  // other rows haven't changed.
  for (const row of targets) {
    row.meetsRefinedCriteria = checkTermNames(row.refinedLogicalName, row.refinedPhysicalName);
  }
  return refined;
}
