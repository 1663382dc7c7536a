import { listModels } from '@/core/state/store';
import { editOpenModel } from '@/editing/editModel';
import { type AttrItem, marksOf } from '@/model/records/attributes';
import { groupBy } from '@/model/records/groupBy';
import { attributesOf, countAttributes } from '@/model/records/lookups';
import { isSameModel, type ModelRecord } from '@/model/records/model';
import { isCarried } from '@/model/relationships/carriedKeys';
import { changeAttributes } from '@/model/relationships/changeAttributes';
import { type AttributeCorrection, correctAttributes } from '@/model/relationships/correctAttributes';
import { settleChange } from '@/model/relationships/settleChange';
import {
  type AttributeBatchRow,
  type BatchField,
  batchRowsOf,
  columnOf,
  normalizeAttributeFields,
  textOfValue,
} from './batchColumns';
import { type FieldChange, normalizeCompareValue } from './compareAttributes';

/** An attribute, and what of it is to change. */
export interface PlannedRow {
  original: AttributeBatchRow;
  fieldChanges: Partial<Record<BatchField, FieldChange>>;
}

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
  backup: WrittenModel[];
}

interface Correction extends AttributeCorrection {
  row: PlannedRow;
}

const describeFailure = ({ original }: PlannedRow, reason: string): string =>
  `${original.entityPhysicalName || original.entityLogicalName}.${original.attrPhysicalName || original.attrLogicalName}: ${reason}`;

const FAILURES_TOLD = 3;

/** "실패 4건 (..., ..., ... 외 1건)" */
export function summarizeFailures(failures: string[]): string {
  const more = failures.length - FAILURES_TOLD;
  const reasons = failures.slice(0, FAILURES_TOLD).join(', ') + (more > 0 ? ` 외 ${more}건` : '');
  return `실패 ${failures.length}건 (${reasons})`;
}

const openModel = (key: string) => listModels().find((model) => model.key === key);

/** Writes the changes into their models: one undo step in each. What can't be done is left out, with the reason. */
export function applyAttributeChanges(planned: PlannedRow[]): AttributeApplyResult {
  const result: AttributeApplyResult = { success: 0, failures: [], followers: 0, newKeys: 0, backup: [] };
  const fail = (row: PlannedRow, reason: string) => result.failures.push(describeFailure(row, reason));
  for (const [modelKey, rows] of groupBy(planned, ({ original }) => original.modelKey)) {
    const before = openModel(modelKey);
    if (!before) {
      for (const row of rows) fail(row, `'${row.original.modelName}' 모델이 닫혀 있습니다.`);
      continue;
    }
    const changed = findChanged(before, rows);
    for (const [row, reason] of changed) fail(row, reason);
    const current = rows.filter((row) => !changed.has(row));
    const { model, refused, followers } = correctRows(before, current);
    editOpenModel(modelKey, () => model, { description: '속성 일괄 작업' });
    const reasons = new Map(refused.map(({ correction, reason }) => [correction.row, reason]));
    for (const [row, reason] of reasons) fail(row, reason);
    const done = current.filter((row) => !reasons.has(row));
    result.success += done.length;
    result.followers += followers;
    const after = openModel(modelKey);
    result.newKeys += Math.max(0, countAttributes(model.attrs) - countAttributes(before.attrs));
    if (after && done.length > 0) result.backup.push({ before, after, rows: done });
  }
  return result;
}

/** The rows whose attributes have got other values since they were compared: whoever gave them meant it. */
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

/**
 * Whether none of the written values is there any more, as after an undo. Those of a closed model come back with it.
 */
export const isUndone = ({ backup }: AttributeApplyResult, openModels: ModelRecord[]): boolean =>
  backup.every((written) => {
    const model = findWritten(written, openModels);
    return !!model && !written.rows.some((row) => writtenFields(model, written, row).length > 0);
  });

const findWritten = ({ after }: WrittenModel, openModels: ModelRecord[]): ModelRecord | undefined =>
  openModels.find((model) => isSameModel(model, after));

const findItem = (model: ModelRecord, { original }: PlannedRow): AttrItem | undefined =>
  attributesOf(model, original.entityId).find(({ id }) => id === original.attrId);

const itemsIn = ({ attrs }: ModelRecord): ReadonlyMap<string, AttrItem> =>
  new Map(attrs.flatMap(({ entityId, items }) => items.map((item) => [`${entityId} ${item.id}`, item])));

/** The fields of an attribute that still have the value that was written into them. */
function writtenFields(model: ModelRecord, { before, after }: WrittenModel, row: PlannedRow): BatchField[] {
  const items = [before, after, model].map((state) => findItem(state, row));
  if (items[0] === items[2]) return [];
  const [old, written, present] = items.map((item) => item && normalizeAttributeFields(item));
  if (!old || !written || !present) return [];
  const textIn = (values: typeof old, field: string) => textOfValue(values[field as keyof typeof old]);
  return (Object.keys(row.fieldChanges) as BatchField[]).filter(
    (field) =>
      textIn(present, field) === textIn(written, field) && textIn(written, field) !== textIn(old, field),
  );
}

/** Which symbol the changes lead to. */
function marksAfter(item: AttrItem, { isPK, isNotNull }: PlannedRow['fieldChanges']) {
  const isIdentifier = isPK ? !!isPK.newValue : !!item.isIdentifier;
  const isMandatory = isNotNull ? !!isNotNull.newValue : !!item.isNotNull;
  return marksOf(isIdentifier ? '#' : isMandatory ? '*' : 'o');
}

/** Which of the changes the models will not take, and why. */
export function findRefused(planned: PlannedRow[]): Map<AttributeBatchRow, string> {
  const refused = [...groupBy(planned, ({ original }) => original.modelKey)].flatMap(([modelKey, rows]) => {
    const model = openModel(modelKey);
    return model ? correctFields(model, rows).refused : [];
  });
  return new Map(refused.map(({ correction, reason }) => [correction.row.original, reason]));
}

function correctRows(model: ModelRecord, rows: PlannedRow[]) {
  const corrected = correctFields(model, rows);
  const left = new Set(corrected.refused.map(({ correction }) => correction.row));
  const turned = rows.filter((row) => row.fieldChanges.isPK && !left.has(row));
  return { ...corrected, model: turnIdentifiers(corrected.model, turned) };
}

/** Corrects everything but what makes an attribute an identifier. */
function correctFields(model: ModelRecord, rows: PlannedRow[]) {
  const items = itemsIn(model);
  const itemOf = ({ original }: PlannedRow) => items.get(`${original.entityId} ${original.attrId}`);
  const fixed: { correction: Correction; reason: string }[] = [];
  const corrections: Correction[] = [];
  for (const row of rows) {
    const { original, fieldChanges } = row;
    const item = itemOf(row);
    const { isPK, isNotNull, ...others } = fieldChanges;
    const fields: Partial<AttrItem> = Object.fromEntries(
      Object.entries(others).map(([field, { newValue }]) => [columnOf(field as BatchField).source, newValue]),
    );
    const isMarked = item && (isPK || isNotNull);
    // A new identifier, or one that ceases to be, has keys to follow it.
    if (isMarked && !isPK) Object.assign(fields, marksAfter(item, fieldChanges));
    const correction = { entityId: original.entityId, attrId: original.attrId, fields, row };
    if (isMarked && isCarried(item)) {
      fixed.push({ correction, reason: '관계선에 연결된 속성의 PK와 NotNull은 바꿀 수 없습니다.' });
    } else corrections.push(correction);
  }
  const corrected = correctAttributes(model, corrections);
  return { ...corrected, refused: [...fixed, ...corrected.refused] };
}

/** Makes attributes identifiers, or ordinary ones. All their keys follow. */
function turnIdentifiers(model: ModelRecord, rows: PlannedRow[]): ModelRecord {
  let next = model;
  for (const [entityId, own] of groupBy(rows, ({ original }) => original.entityId)) {
    const changes = new Map(own.map((row) => [row.original.attrId, row.fieldChanges]));
    const wanted = attributesOf(next, entityId).map((item) => {
      const change = changes.get(item.id);
      return change ? { ...item, ...marksAfter(item, change) } : item;
    });
    next = settleChange(changeAttributes(next, entityId, wanted));
  }
  return next;
}

interface Reverted {
  hasReverted: boolean;
  /** Why some values could not be taken back. */
  failures: string[];
  /** What is left to do because its model is closed. */
  closed: WrittenModel[];
  /** The same, and the models with failures. */
  left: WrittenModel[];
}

/**
 * Takes the changes back, in one undo step for each model: as a whole while nothing else has changed, else every value
 * that is still the one that was written.
 */
export function revertChanges(backup: WrittenModel[]): Reverted {
  const result: Reverted = { hasReverted: false, failures: [], closed: [], left: [] };
  const openModels = listModels();
  for (const written of backup) {
    const model = findWritten(written, openModels);
    if (!model) {
      result.closed.push(written);
      result.left.push(written);
      continue;
    }
    const { change, refused } = revertedParts(model, written);
    if (editOpenModel(model.key, () => change, { description: '속성 일괄 작업 원복' }))
      result.hasReverted = true;
    result.failures.push(...refused.map(({ correction, reason }) => describeFailure(correction.row, reason)));
    if (refused.length > 0) result.left.push(written);
  }
  return result;
}

const WRITTEN_PARTS = ['attrs', 'edges', 'exclusiveGroups', 'subtypeGroups'] as const;

function revertedParts(model: ModelRecord, written: WrittenModel) {
  const { before, after } = written;
  if (WRITTEN_PARTS.every((part) => model[part] === after[part])) {
    return { change: Object.fromEntries(WRITTEN_PARTS.map((part) => [part, before[part]])), refused: [] };
  }
  const { model: reverted, refused } = correctRows(model, rowsBack(model, written));
  return { change: withoutNewKeys(reverted, model, written), refused };
}

/** What takes every value back that still stands. */
const rowsBack = (model: ModelRecord, written: WrittenModel): PlannedRow[] =>
  written.rows.flatMap((row): PlannedRow[] => {
    const fields = new Set(writtenFields(model, written, row));
    const [old, present] = [written.before, model].map((state) => findItem(state, row));
    if (fields.size === 0 || !old || !present) return [];
    // A new identifier became mandatory as well.
    if (fields.has('isPK')) fields.add('isNotNull');
    const [oldValues, values] = [old, present].map(
      (item): Partial<AttributeBatchRow> => normalizeAttributeFields(item),
    );
    const changes = [...fields].map((field) => [
      field,
      { oldValue: values[field], newValue: oldValues[field], mode: 'replace' },
    ]);
    return [{ original: row.original, fieldChanges: Object.fromEntries(changes) }];
  });

/** Removes the keys that came with a new identifier and have lost it again, but for those somebody worked on since. */
function withoutNewKeys(
  reverted: ModelRecord,
  model: ModelRecord,
  { before, after }: WrittenModel,
): ModelRecord {
  const [old, written, present] = [before, after, model].map(itemsIn);
  const textOf = (item: AttrItem | undefined) => item && JSON.stringify(normalizeAttributeFields(item));
  const isUnused = (id: string) =>
    !old.has(id) && written.has(id) && textOf(written.get(id)) === textOf(present.get(id));
  let next = reverted;
  for (const { entityId, items } of reverted.attrs) {
    const unused = new Set(items.filter(({ id }) => isUnused(`${entityId} ${id}`)).map(({ id }) => id));
    const now = attributesOf(next, entityId);
    const kept = now.filter((item) => !unused.has(item.id) || isCarried(item));
    if (kept.length < now.length) next = settleChange(changeAttributes(next, entityId, kept));
  }
  return next;
}
