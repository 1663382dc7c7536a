import { listModels } from '@/core/state/store';
import { editOpenModel, inStepNamed } from '@/editing/editModel';
import type { AttrItem } from '@/model/records/attributes';
import { attributesOf } from '@/model/records/lookups';
import { isSameModel, type ModelRecord } from '@/model/records/model';
import { isCarried } from '@/model/relationships/carriedKeys';
import { changeAttributes } from '@/model/relationships/changeAttributes';
import { settleChange } from '@/model/relationships/settleChange';
import type { AttributeApplyResult, WrittenModel } from './applyAttributeChanges';
import {
  type AttributeBatchRow,
  type BatchField,
  normalizeAttributeFields,
  textOfValue,
} from './batchColumns';
import { correctRows, describeFailure, itemsIn, type PlannedRow } from './correctRows';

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

/** The fields of an attribute that still have the value that was written into them. */
function writtenFields(model: ModelRecord, { before, after }: WrittenModel, row: PlannedRow): BatchField[] {
  const items = [before, after, model].map((state) => findItem(state, row));
  if (items[0] === items[2]) return [];
  const [old, written, present] = items.map((item) => item && normalizeAttributeFields(item));
  if (!old || !written || !present) return [];
  const textIn = (values: typeof old, field: string) => textOfValue(values[field as keyof typeof old]);
  return (Object.keys(row.fieldChanges) as BatchField[]).filter(
    (field) =>
      // An identifier is mandatory by itself.
      !(field === 'isNotNull' && present.isPK) &&
      textIn(present, field) === textIn(written, field) &&
      textIn(written, field) !== textIn(old, field),
  );
}

interface Reverted {
  hasReverted: boolean;
  /** Why some values could not be taken back. */
  failures: string[];
  /** The names of the models that could not be reached. */
  closed: string[];
}

/**
 * Takes the changes back, in one undo step for each model: as a whole while nothing else has changed, else every value
 * that is still the one that was written.
 */
export function revertChanges(backup: WrittenModel[]): Reverted {
  const result: Reverted = { hasReverted: false, failures: [], closed: [] };
  const openModels = listModels();
  for (const written of backup) {
    const model = findWritten(written, openModels);
    if (!model) {
      result.closed.push(written.after.modelName);
      continue;
    }
    const { change, refused } = revertedParts(model, written);
    if (inStepNamed('속성 일괄 작업 원복', () => editOpenModel(model.key, () => change)))
      result.hasReverted = true;
    result.failures.push(...refused.map(({ correction, reason }) => describeFailure(correction.row, reason)));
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

/** The changes that take back each written value that still stands. */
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
