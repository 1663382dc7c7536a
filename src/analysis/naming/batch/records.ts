import { ATTRIBUTE_BATCH_COLUMNS, type AttributeBatchRow, type BatchField, columnOf } from './batchColumns';
import { type BatchFile, findHeaderColumn } from './batchUpload';

/** "add" puts the file's text in brackets behind the model's. */
export type MappingMode = 'replace' | 'add';

export interface FieldMapping {
  /** The place of the column in the file; none when the field isn't read. */
  csvColumn?: number;
  /** The field is to be corrected. */
  enabled: boolean;
  mode: MappingMode;
}

export interface MappingConfig {
  /** What an attribute is found by. */
  keyFields: BatchField[];
  fieldMappings: Partial<Record<BatchField, FieldMapping>>;
}

/** The file with the corrections, and how it is read. */
export interface BatchSetup extends MappingConfig {
  file?: BatchFile;
  /** The newest comparison that was made, and of which models. */
  planId?: string;
  targets?: string[];
}

/** By field, the rows of the file that change it, or would without their error. */
export type ChangedRows = Partial<Record<BatchField, number[]>>;

export interface BatchCounts {
  success: number;
  failed: number;
  skipped: number;
  changed?: ChangedRows;
}

export interface AttributeBatch {
  step1: BatchSetup;
  step2: BatchCounts;
}

export const NO_SETUP: BatchSetup = {
  keyFields: ['entityPhysicalName', 'attrPhysicalName'],
  fieldMappings: {},
};

/** The setup to begin with. Until half of them have physical names, attributes are found by their logical ones. */
export const firstSetupFor = (rows: AttributeBatchRow[]): BatchSetup =>
  rows.filter((row) => row.entityPhysicalName && row.attrPhysicalName).length * 2 < rows.length
    ? { ...NO_SETUP, keyFields: ['entityLogicalName', 'attrLogicalName'] }
    : NO_SETUP;

const UNMAPPED: FieldMapping = { enabled: false, mode: 'replace' };

export const mappingOf = ({ fieldMappings }: MappingConfig, field: BatchField): FieldMapping =>
  fieldMappings[field] ?? UNMAPPED;

/** The field with the column that bears its name. */
export function mapByName(config: MappingConfig, columns: string[], field: BatchField): FieldMapping {
  const column = columnOf(field);
  const csvColumn = findHeaderColumn(columns, column);
  const enabled = !!column.canBeModified && csvColumn !== undefined;
  return { ...mappingOf(config, field), csvColumn, enabled };
}

export const mapAllByName = (config: MappingConfig, columns: string[]): MappingConfig['fieldMappings'] =>
  Object.fromEntries(
    ATTRIBUTE_BATCH_COLUMNS.map(({ key }) => [key, { ...mapByName(config, columns, key), mode: 'replace' }]),
  );

/** The fields that the file corrects. What an attribute is found by stays as it is. */
export const correctedFields = (config: MappingConfig): BatchField[] =>
  ATTRIBUTE_BATCH_COLUMNS.map(({ key }) => key).filter((key) => {
    const { enabled, csvColumn } = mappingOf(config, key);
    return enabled && csvColumn !== undefined && !config.keyFields.includes(key);
  });

/** There is something to find attributes by, and something to correct. */
export const canCompare = (setup: BatchSetup): boolean =>
  !!setup.file && setup.keyFields.length > 0 && correctedFields(setup).length > 0;
