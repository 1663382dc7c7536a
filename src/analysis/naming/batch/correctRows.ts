/*
 * Writes planned corrections into a model and gives back the new model with the corrections that
 * were refused. Ordinary fields go first, in one call to `correctAttributes`; then the rows that
 * change `isPK` and were not refused are worked off entity by entity, on the model that the first
 * step left. Each correction carries its planned row, so that a refusal can be traced back to it
 * and told by `describeFailure`.
 */
import { type AttrItem, marksOf } from '@/model/records/attributes';
import { groupBy } from '@/model/records/groupBy';
import { attributesOf } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { isCarried } from '@/model/relationships/carriedKeys';
import { changeAttributes } from '@/model/relationships/changeAttributes';
import { type AttributeCorrection, correctAttributes } from '@/model/relationships/correctAttributes';
import { settleChange } from '@/model/relationships/settleChange';
import { type AttributeBatchRow, type BatchField, columnOf } from './batchColumns';
import type { FieldChange } from './compareAttributes';

/** An attribute, and what of it is to change. */
export interface PlannedRow {
  original: AttributeBatchRow;
  fieldChanges: Partial<Record<BatchField, FieldChange>>;
}

interface Correction extends AttributeCorrection {
  row: PlannedRow;
}

export const describeFailure = ({ original }: PlannedRow, reason: string): string =>
  `${original.entityPhysicalName || original.entityLogicalName}.${original.attrPhysicalName || original.attrLogicalName}: ${reason}`;

/**
 * The key is the entity's id and the attribute's, with a blank between; whoever asks the map must
 * build it the same way.
 */
export const itemsIn = ({ attrs }: ModelRecord): ReadonlyMap<string, AttrItem> =>
  new Map(attrs.flatMap(({ entityId, items }) => items.map((item) => [`${entityId} ${item.id}`, item])));

/** Whether the attribute is an identifier or mandatory after the changes, with the symbol for that. */
function marksAfter(item: AttrItem, { isPK, isNotNull }: PlannedRow['fieldChanges']) {
  // A field without a change keeps the item's own mark. An identifier that becomes ordinary gets
  // "*" if `isNotNull` is set by the change or on the item, else "o".
  const isIdentifier = isPK ? !!isPK.newValue : !!item.isIdentifier;
  const isMandatory = isNotNull ? !!isNotNull.newValue : !!item.isNotNull;
  return marksOf(isIdentifier ? '#' : isMandatory ? '*' : 'o', item);
}

export function correctRows(model: ModelRecord, rows: PlannedRow[]) {
  const corrected = correctFields(model, rows);
  // Rows are told apart as objects, not by their ids. Without this set, a row refused for its
  // fields would still have its identifier changed.
  const left = new Set(corrected.refused.map(({ correction }) => correction.row));
  const turned = rows.filter((row) => row.fieldChanges.isPK && !left.has(row));
  return { ...corrected, model: turnIdentifiers(corrected.model, turned) };
}

/** Corrects everything but what makes an attribute an identifier. */
export function correctFields(model: ModelRecord, rows: PlannedRow[]) {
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
    // An attribute that the model no longer has gives no item: its correction goes on to
    // `correctAttributes` with the other fields only.
    const isMarked = item && (isPK || isNotNull);
    // Identifiers are left to `turnIdentifiers`, since foreign keys have to follow them.
    if (isMarked && !isPK) Object.assign(fields, marksAfter(item, fieldChanges));
    const correction = { entityId: original.entityId, attrId: original.attrId, fields, row };
    // The row is refused as a whole: a new data type beside the mark isn't written either.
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
    // Read from `next`, since keys that followed an entity turned before may have changed this
    // one.
    const wanted = attributesOf(next, entityId).map((item) => {
      const change = changes.get(item.id);
      return change ? { ...item, ...marksAfter(item, change) } : item;
    });
    next = settleChange(changeAttributes(next, entityId, wanted));
  }
  return next;
}
