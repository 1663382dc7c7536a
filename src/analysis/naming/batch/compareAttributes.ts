import { breathe, mapGently } from '@/core/support/breathe';
import { readTick } from '@/exchange/spreadsheet/ticks';
import { readSize } from '@/model/attributes/typeText';
import { groupBy } from '@/model/records/groupBy';
import { splitType } from '@/model/sql/dataTypes';
import {
  APART_BY,
  type AttributeBatchRow,
  type BatchField,
  type BatchValues,
  columnOf,
  textOfValue,
} from './batchColumns';
import type { BatchUpload } from './batchUpload';
import { correctedFields, type MappingConfig, type MappingMode, mappingOf } from './records';

type Value = BatchValues[BatchField];

export interface FieldChange {
  oldValue: Value;
  newValue: Value;
  mode: MappingMode;
}

/** What one row of the file does. */
export interface AttributeCompareRow {
  /** Its place in the file, from 0. */
  rowIndex: number;
  /** "skipped": a later row is about the same attribute. */
  changeType: 'modify' | 'unchanged' | 'skipped' | 'error';
  cells: string[];
  /** The attribute it is about. */
  original?: AttributeBatchRow;
  fieldChanges: Partial<Record<BatchField, FieldChange>>;
  errorMessage?: string;
}

/** The form in which values are compared and written; nothing for a flag that is neither yes nor no. */
export function normalizeCompareValue(value: Value, field: BatchField): Value | undefined {
  const { kind } = columnOf(field);
  if (kind === 'flag') return readTick(String(value));
  const text = String(value).replaceAll('\r\n', '\n').trim().normalize('NFC');
  return kind === 'number' && text && Number.isFinite(Number(text)) ? Number(text) : text;
}

/** What spreadsheet programs leave of a text that they took for a formula, or found no room for. */
const SPREADSHEET_ERROR = /^(?:(?:Err|오류):\d+|#N\/A|#[A-Z/0]+[!?]|##+)$/;

/**
 * Whether `given` is what such a program makes of `code`: "01" becomes 1, "1.50" 1.5, "true" TRUE, a time behind a date
 * loses its seconds and its first zero, and of a long number only the first digits are left, as in 9.99912E+13.
 */
function isRewritten(given: Value, code: Value): boolean {
  const text = String(code);
  if (/^(?:true|false)$/i.test(text)) return given === text.toUpperCase();
  if (/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/.test(text)) {
    const minutes = text.slice(0, -':59'.length);
    return given === minutes || given === minutes.replace(' 0', ' ');
  }
  if (!/^-?[\d.]+$/.test(text)) return false;
  const number = Number(text);
  const rounded = /^-?\d\.?(\d{0,15})E[+-]\d+$/i.exec(String(given));
  return rounded
    ? Number(given) === Number(number.toExponential(rounded[1].length))
    : given === String(number);
}

const SEPARATOR = '::';
const keyPart = (value: Value): string => String(value).trim().toLowerCase();

export const namesOfModels = (rows: AttributeBatchRow[]): string[] => [
  ...new Set(rows.map(({ modelName }) => modelName).filter(Boolean)),
];

/**
 * The models that the file names although the step doesn't look at them. Where it also names ours, or more models than
 * we have (`isMixed`), their rows are left out; else it comes from a copy or from before the model was renamed, and its
 * rows count.
 */
export function findOtherModels({ rows }: BatchUpload, config: MappingConfig, modelNames: string[]) {
  const ours = new Set(modelNames.map(keyPart));
  const { csvColumn = -1 } = mappingOf(config, 'modelName');
  const named = [...new Set(rows.map((row) => row[csvColumn]).filter(Boolean))];
  const others = named.filter((name) => !ours.has(keyPart(name)));
  return { others, isMixed: others.length < named.length || others.length > ours.size };
}

/** Tells for each row of the file which attribute it means, and what it would change there. */
export async function compareAttributes(
  modelRows: AttributeBatchRow[],
  upload: BatchUpload,
  config: MappingConfig,
  breatheNow: () => Promise<void> = breathe,
): Promise<AttributeCompareRow[]> {
  const { rows } = upload;
  const { keyFields } = config;
  const cellOf = (cells: string[], field: BatchField) => cells[mappingOf(config, field).csvColumn ?? -1];
  const names = new Set(rows.map((cells) => keyPart(cellOf(cells, 'attrPhysicalName') ?? '')));
  // Older files call columns alike that have numbers now: only the logical name tells them apart.
  const isNumbered = modelRows.some(
    ({ attrPhysicalName, storedName }) =>
      attrPhysicalName !== storedName && names.has(keyPart(attrPhysicalName)),
  );
  const partOf = (row: AttributeBatchRow, field: BatchField) =>
    keyPart(field === 'attrPhysicalName' && !isNumbered ? row.storedName : row[field]);
  const indexes = new Map<string, Map<string, AttributeBatchRow[]>>();
  function rowsBy(fields: BatchField[]) {
    const index =
      indexes.get(fields.join()) ??
      groupBy(modelRows, (row) => fields.map((field) => partOf(row, field)).join(SEPARATOR));
    indexes.set(fields.join(), index);
    return index;
  }
  const labelOf = (field: BatchField) => columnOf(field).label;
  const modelNames = namesOfModels(modelRows);
  const { others, isMixed } = findOtherModels(upload, config, modelNames);
  const elsewhere = new Set(isMixed ? others.map(keyPart) : []);
  const ours = new Set(modelNames.map(keyPart));

  function find(cells: string[]): AttributeBatchRow | string {
    const fields = keyFields.map((field) =>
      cellOf(cells, field) ? field : (columnOf(field).instead ?? field),
    );
    const parts = fields.map((field) => keyPart(cellOf(cells, field) ?? ''));
    const empty = keyFields.filter((_, i) => !parts[i]);
    if (empty.length > 0) return `비교키(${empty.map(labelOf).join(', ')})가 비어있음`;
    const modelName = keyPart(cellOf(cells, 'modelName') ?? '');
    if (elsewhere.has(modelName)) return `모델에 없는 속성 (모델명="${cellOf(cells, 'modelName')}")`;
    const all = rowsBy(fields).get(parts.join(SEPARATOR)) ?? [];
    // What a model has lost since must not be looked for in the others.
    const named = ours.has(modelName) ? all.filter((row) => keyPart(row.modelName) === modelName) : all;
    let meant = named;
    for (const field of APART_BY) {
      const told = keyPart(cellOf(cells, field) ?? '');
      const fitting = meant.filter((row) => keyPart(row[field]) === told);
      // The model may bear another name since, and the entity still be told apart by its own.
      if (fitting.length > 0) meant = fitting;
    }
    const isOneTable = new Set(meant.map((row) => `${row.modelKey} ${row.entityId}`)).size === 1;
    const logicalName = keyPart(cellOf(cells, 'attrLogicalName') ?? '');
    const called = isOneTable ? meant.filter((row) => keyPart(row.attrLogicalName) === logicalName) : [];
    if (called.length === 1) return called[0];
    if (meant.length === 1) return meant[0];
    const key = fields.map((field, i) => `${labelOf(field)}="${parts[i]}"`).join(', ');
    return named.length === 0
      ? `모델에 없는 속성 (${key})`
      : `비교키가 같은 속성이 ${named.length}개 있음 (${key})`;
  }

  const fields = correctedFields(config);
  const planned = new Set<AttributeBatchRow>();
  // Of several rows about one attribute the last counts.
  const lastFirst = rows.map((cells, rowIndex) => ({ cells, rowIndex })).reverse();
  const results = await mapGently(
    lastFirst,
    ({ cells, rowIndex }): AttributeCompareRow => {
      const row = { rowIndex, cells, fieldChanges: {} };
      const original = find(cells);
      if (typeof original === 'string') return { ...row, changeType: 'error', errorMessage: original };
      if (planned.has(original)) return { ...row, original, changeType: 'skipped' };
      planned.add(original);
      const compared = compareFields(original, fields, (field) => cellOf(cells, field), config);
      if (typeof compared === 'string') {
        return { ...row, original, changeType: 'error', errorMessage: compared };
      }
      const changeType = Object.keys(compared).length > 0 ? 'modify' : 'unchanged';
      return { ...row, original, changeType, fieldChanges: compared };
    },
    breatheNow,
  );
  return results.reverse();
}

/** What differs in the corrected fields, or why the row can't be used. */
function compareFields(
  original: AttributeBatchRow,
  fields: BatchField[],
  cellOf: (field: BatchField) => string | undefined,
  config: MappingConfig,
): AttributeCompareRow['fieldChanges'] | string {
  const changes: AttributeCompareRow['fieldChanges'] = {};
  const givenIn = (field: BatchField) => (fields.includes(field) && cellOf(field)) || '';
  const type = givenIn('dataType');
  // "VARCHAR2(20)" says its length, too, and that there is no precision.
  const { name, length } = type === original.dataType ? {} : splitType(type);
  const size = length ?? givenIn('dataLength');
  const { dataLength, dataPrecision } = readSize(size);
  const told: Partial<BatchValues> = {
    ...(length && { dataType: name, dataLength, dataPrecision: '' }),
    // A length such as "15,2" gives the precision as well.
    ...(dataPrecision && (length || size !== original.dataLength) && { dataLength, dataPrecision }),
  };
  for (const field of new Set([...fields, ...(Object.keys(told) as BatchField[])])) {
    const cell = field in told ? textOfValue(told[field]) : cellOf(field);
    if (cell === undefined || cell === textOfValue(original[field])) continue;
    const { label, canBeMerged } = columnOf(field);
    const oldValue = normalizeCompareValue(original[field], field) ?? '';
    const given = normalizeCompareValue(cell, field);
    if (given === undefined || SPREADSHEET_ERROR.test(cell)) return `${label} 값을 읽을 수 없음 (${cell})`;
    if (isRewritten(given, oldValue)) continue;
    const mode = canBeMerged ? mappingOf(config, field).mode : 'replace';
    const newValue = mode === 'add' ? merge(String(oldValue), String(given)) : given;
    if (newValue !== oldValue) changes[field] = { oldValue, newValue, mode };
  }
  // An identifier is never empty, whatever the file says beside it.
  if (changes.isPK ? changes.isPK.newValue : original.isPK) delete changes.isNotNull;
  const fixed = original.isFK && (changes.isPK ? 'isPK' : changes.isNotNull && 'isNotNull');
  return fixed ? `${columnOf(fixed).label}는 관계선이 정하므로 바꿀 수 없음` : changes;
}

/** `text` with the file's behind it in brackets, once. */
function merge(text: string, given: string): string {
  if (!given || given === text || text.endsWith(`[${given}]`)) return text;
  return text ? `${text}[${given}]` : given;
}
