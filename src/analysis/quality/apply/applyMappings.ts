/*
 * Joins the decided mappings with the surveyed columns by key, has applyToModels write the joined
 * results, and turns the outcome into a message for the user and two counts for the caller.
 */
import { tellUser } from '@/core/bus/tellUser';
import { UserError } from '@/core/support/UserError';
import { applyToModels } from './applyToModels';
import type { QualityApplyResult, QualityColumnMapping } from './records';
import { type SourceColumn, sourceKey } from './sourceColumns';

/** Writes the figures of the columns to where they go, and counts what really got there. */
export function applyMappings(columns: SourceColumn[], mappings: QualityColumnMapping[]): QualityApplyResult {
  const byKey = new Map(columns.map((column) => [column.key, column]));
  const findings = mappings.flatMap(({ sourceTable, sourceColumn, target, reason }) => {
    const column = byKey.get(sourceKey(sourceTable, sourceColumn));
    // A mapping with a reason is left out even if it has a full target, since it is waiting for a
    // model that isn't open.
    if (!column || reason || !target?.attrId) return [];
    const { columnType, results } = column;
    return { place: { ...target, attrId: target.attrId }, columnType, results };
  });
  const { count: success, remarks } = applyToModels(findings);
  if (success === 0) throw new UserError(remarks.join(' ') || '반영할 유효한 매핑이 없습니다.');
  tellUser([`${success}개 속성에 품질결과가 반영되었습니다.`, ...remarks].join(' '));
  // Mappings dropped above don't count here. Five findings that fill four attributes give success
  // 4 and skipped 1.
  return { success, skipped: findings.length - success };
}
