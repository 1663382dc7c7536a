import { findModel } from '@/core/state/store';
import { editOpenModel, inStepNamed } from '@/editing/editModel';
import { groupBy } from '@/model/records/groupBy';
import { countAttributes } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { listFirst } from '@/model/records/names';
import { isCarried } from '@/model/relationships/carriedKeys';
import { type AttributeBatchRow, type BatchField, batchRowsOf, columnOf } from './batchColumns';
import { normalizeCompareValue } from './compareAttributes';
import { correctFields, correctRows, describeFailure, itemsIn, type PlannedRow } from './correctRows';

/** A model before and after the changes were written, and what they were. */
export interface WrittenModel {
  before: ModelRecord;
  after: ModelRecord;
  rows: PlannedRow[];
}

export interface AttributeApplyResult {
  success: number;
  /** Why each of the others could not be done. */
  failures: string[];
  /** Foreign keys that took the new type of their identifier. */
  followers: number;
  /** Foreign keys that came with a new identifier. */
  newKeys: number;
  /** Foreign keys that are ordinary attributes since their identifier is one. */
  formerKeys: number;
  backup: WrittenModel[];
}

/** "실패 4건 (..., ..., ... 외 1건)" */
export const summarizeFailures = (failures: string[]): string =>
  `실패 ${failures.length}건 (${listFirst(failures, { counter: '건' })})`;

/** Writes the changes into their models: one undo step in each. What can't be done is left out, with the reason. */
export function applyAttributeChanges(planned: PlannedRow[]): AttributeApplyResult {
  const result: AttributeApplyResult = {
    success: 0,
    failures: [],
    followers: 0,
    newKeys: 0,
    formerKeys: 0,
    backup: [],
  };
  const fail = (row: PlannedRow, reason: string) => result.failures.push(describeFailure(row, reason));
  for (const [modelKey, rows] of groupBy(planned, ({ original }) => original.modelKey)) {
    const before = findModel(modelKey);
    if (!before) {
      for (const row of rows) fail(row, `'${row.original.modelName}' 모델이 닫혀 있습니다.`);
      continue;
    }
    const changed = findChanged(before, rows);
    for (const [row, reason] of changed) fail(row, reason);
    const current = rows.filter((row) => !changed.has(row));
    const { model, refused, followers } = correctRows(before, current);
    inStepNamed('속성 일괄 작업', () => editOpenModel(modelKey, () => model));
    const reasons = new Map(refused.map(({ correction, reason }) => [correction.row, reason]));
    for (const [row, reason] of reasons) fail(row, reason);
    const done = current.filter((row) => !reasons.has(row));
    result.success += done.length;
    result.followers += followers;
    const after = findModel(modelKey);
    result.newKeys += Math.max(0, countAttributes(model.attrs) - countAttributes(before.attrs));
    const items = itemsIn(model);
    result.formerKeys += [...itemsIn(before)].filter(
      ([id, item]) => isCarried(item) && !isCarried(items.get(id) ?? item),
    ).length;
    if (after && done.length > 0) result.backup.push({ before, after, rows: done });
  }
  return result;
}

/** The rows whose attributes have got other values since they were compared: these are not to be overwritten. */
function findChanged(model: ModelRecord, rows: PlannedRow[]): Map<PlannedRow, string> {
  const present = new Map(batchRowsOf(model).map((row) => [`${row.entityId} ${row.attrId}`, row]));
  return new Map(
    rows.flatMap((row): [PlannedRow, string][] => {
      const now = present.get(`${row.original.entityId} ${row.original.attrId}`);
      const changed = Object.entries(row.fieldChanges).find(([name, { oldValue, newValue }]) => {
        const field = name as BatchField;
        const value = now && (normalizeCompareValue(now[field], field) ?? '');
        return value !== undefined && value !== oldValue && value !== newValue;
      });
      return changed
        ? [[row, `비교한 뒤에 ${columnOf(changed[0] as BatchField).label} 값이 바뀌었습니다.`]]
        : [];
    }),
  );
}

const ENTITIES_AT_ONCE = 500;

/** Which of the changes the models will not take, and why. What one entity refuses doesn't depend on the others. */
export async function findRefused(
  planned: PlannedRow[],
  breathe: () => Promise<void>,
): Promise<Map<AttributeBatchRow, string>> {
  const reasons = new Map<AttributeBatchRow, string>();
  for (const [modelKey, rows] of groupBy(planned, ({ original }) => original.modelKey)) {
    const entities = [...groupBy(rows, ({ original }) => original.entityId).values()];
    for (let first = 0; first < entities.length; first += ENTITIES_AT_ONCE) {
      await breathe();
      const model = findModel(modelKey);
      if (!model) break;
      const { refused } = correctFields(model, entities.slice(first, first + ENTITIES_AT_ONCE).flat());
      for (const { correction, reason } of refused) reasons.set(correction.row.original, reason);
    }
  }
  return reasons;
}
