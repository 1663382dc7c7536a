import type { CsvCell } from '@/core/csv/writeCsv';
import { extractEntitiesWithAttributes } from '@/model/attributes/extractEntitiesWithAttributes';
import { physicalNameIn } from '@/model/attributes/nameColumns';
import type { AttrItem } from '@/model/records/attributes';
import { labelModels } from '@/model/records/labelModels';
import type { ModelRecord } from '@/model/records/model';
import { isCarried } from '@/model/relationships/carriedKeys';
import { isLeftByChoice } from '@/model/relationships/exclusiveKeys';

/** What a batch file says of an attribute. */
export interface BatchValues {
  modelName: string;
  entityPhysicalName: string;
  entityLogicalName: string;
  attrPhysicalName: string;
  attrLogicalName: string;
  dataType: string;
  dataLength: string | number;
  dataPrecision: string | number;
  isPK: boolean;
  /** A line brought the attribute. The file can't change that: keys come and go with their lines. */
  isFK: boolean;
  isNotNull: boolean;
  defaultValue: string;
  description: string;
}

export type BatchField = keyof BatchValues;

export interface AttributeBatchRow extends BatchValues {
  modelKey: string;
  entityId: string;
  attrId: string;
  /** The physical name without the number that tells it from the same one beside it. */
  storedName: string;
}

export interface BatchColumn {
  key: BatchField;
  label: string;
  /** What else files call it. */
  names?: string[];
  kind: 'text' | 'number' | 'flag';
  /** Attributes can be found by it. */
  canBeKey?: boolean;
  /** By which an attribute is found where the file leaves this one empty. */
  instead?: BatchField;
  canBeModified?: boolean;
  /** A text to which the file's may be added. */
  canBeMerged?: boolean;
  /** Where the model has the value. */
  source: string;
}

/** In the order of files and screens. */
export const ATTRIBUTE_BATCH_COLUMNS: BatchColumn[] = [
  { key: 'modelName', label: '모델명', kind: 'text', canBeKey: true, source: 'modelName' },
  {
    key: 'entityPhysicalName',
    label: '엔터티물리명',
    names: ['엔티티물리명', '테이블물리명', 'tableName'],
    kind: 'text',
    canBeKey: true,
    instead: 'entityLogicalName',
    source: 'data.physicalName',
  },
  {
    key: 'entityLogicalName',
    label: '엔터티논리명',
    names: ['테이블논리명'],
    kind: 'text',
    canBeKey: true,
    source: 'data.entityName',
  },
  {
    key: 'attrPhysicalName',
    label: '속성물리명',
    names: ['컬럼물리명', 'columnName'],
    kind: 'text',
    canBeKey: true,
    instead: 'attrLogicalName',
    source: 'physicalName',
  },
  {
    key: 'attrLogicalName',
    label: '속성논리명',
    names: ['컬럼논리명'],
    kind: 'text',
    canBeKey: true,
    canBeModified: true,
    canBeMerged: true,
    source: 'text',
  },
  { key: 'dataType', label: '데이터타입', kind: 'text', canBeModified: true, source: 'dataType' },
  { key: 'dataLength', label: '길이', kind: 'number', canBeModified: true, source: 'dataLength' },
  { key: 'dataPrecision', label: '정밀도', kind: 'number', canBeModified: true, source: 'dataPrecision' },
  { key: 'isPK', label: 'PK여부', names: ['PK'], kind: 'flag', canBeModified: true, source: 'isIdentifier' },
  { key: 'isFK', label: 'FK여부', kind: 'flag', source: 'edgeId' },
  {
    key: 'isNotNull',
    label: 'NotNull여부',
    names: ['NotNull'],
    kind: 'flag',
    canBeModified: true,
    source: 'isNotNull',
  },
  {
    key: 'defaultValue',
    label: '기본값',
    kind: 'text',
    canBeModified: true,
    canBeMerged: true,
    source: 'defaultValue',
  },
  {
    key: 'description',
    label: '설명',
    kind: 'text',
    canBeModified: true,
    canBeMerged: true,
    source: 'description',
  },
];

const columns = new Map(ATTRIBUTE_BATCH_COLUMNS.map((column) => [column.key, column]));
export const columnOf = (field: BatchField): BatchColumn => columns.get(field) as BatchColumn;

export const normalizeAttributeFields = (item: AttrItem) => ({
  attrPhysicalName: item.physicalName ?? '',
  attrLogicalName: item.text,
  dataType: item.dataType ?? '',
  dataLength: item.dataLength ?? '',
  dataPrecision: item.dataPrecision ?? '',
  isPK: !!item.isIdentifier,
  isFK: isCarried(item),
  isNotNull: !!item.isNotNull,
  defaultValue: item.defaultValue ?? '',
  description: item.description ?? '',
});

/** What tells attributes apart that are found by the same key: of two models, or of two entities with one name. */
export const APART_BY = ['modelName', 'entityLogicalName'] as const satisfies BatchField[];

const rowsOfModel = new WeakMap<ModelRecord, AttributeBatchRow[]>();

/** The attributes of a model. */
export function batchRowsOf(model: ModelRecord): AttributeBatchRow[] {
  let rows = rowsOfModel.get(model);
  if (!rows) {
    rows = extractEntitiesWithAttributes(model).flatMap(({ entity: { id, data }, attributes }) =>
      attributes.map((item) => ({
        modelKey: model.key,
        modelName: model.modelName,
        entityId: id,
        entityPhysicalName: data.physicalName ?? '',
        entityLogicalName: data.entityName ?? '',
        attrId: item.id,
        ...normalizeAttributeFields(item),
        attrPhysicalName: physicalNameIn(attributes, item),
        storedName: item.physicalName?.trim() ?? '',
        isNotNull: !!item.isNotNull && !isLeftByChoice(item, model.exclusiveGroups),
      })),
    );
    rowsOfModel.set(model, rows);
  }
  return rows;
}

/** The attributes of several models, in which those of one name are told apart. */
export function batchRowsOfAll(models: ModelRecord[]): AttributeBatchRow[] {
  const labels = labelModels(models);
  return models.flatMap((model) => {
    const rows = batchRowsOf(model);
    const modelName = model.modelName && labels.get(model.key);
    return modelName && modelName !== model.modelName ? rows.map((row) => ({ ...row, modelName })) : rows;
  });
}

export const batchHeader = ATTRIBUTE_BATCH_COLUMNS.map(({ label }) => label);

/** A value as files and screens write it. */
export const textOfValue = (value: BatchValues[BatchField] | undefined): string =>
  typeof value === 'boolean' ? (value ? 'Y' : 'N') : String(value ?? '');

export const batchCells = (values: BatchValues): CsvCell[] =>
  ATTRIBUTE_BATCH_COLUMNS.map(({ key }) => textOfValue(values[key]));
