/*
 * Turns data types into short domain names such as VC100, and into a readable form such as
 * NUMBER(10,2). Both take limits as texts, so an empty text is the sign that a limit is missing,
 * and both drop the precision when there is no length.
 */
import { PRECISE_TYPES } from '@/model/sql/dataTypes';

/**
 * Looked up by the type in capitals. The entries below the spread win where PRECISE_TYPES has the
 * same key.
 */
const DATA_TYPE_ABBREVIATIONS: Partial<Record<string, string>> = {
  ...PRECISE_TYPES,
  VARCHAR: 'VC',
  VARCHAR2: 'VC',
  CHAR: 'CH',
  NVARCHAR: 'NV',
  NCHAR: 'NC',
  TEXT: 'TX',
  NUMBER: 'NM',
  NUMERIC: 'NM',
  DECIMAL: 'DC',
  INT: 'IN',
  INTEGER: 'IN',
  BIGINT: 'BI',
  SMALLINT: 'SI',
  TINYINT: 'TI',
  FLOAT: 'FL',
  DOUBLE: 'DB',
  REAL: 'RL',
  DATE: 'DT',
  DATETIME: 'DTM',
  TIMESTAMP: 'TS',
  BOOLEAN: 'BL',
  BOOL: 'BL',
  BLOB: 'BLB',
  CLOB: 'CLB',
  BINARY: 'BN',
  VARBINARY: 'VB',
  LONG: 'LG',
  RAW: 'RW',
};

/** A data type with its limits, each empty when there is none. */
export interface SizedType {
  dataType: string;
  length: string;
  precision: string;
}

/** NUMBER with 10 and 2 → "NM10_2"; without a length nothing follows the type. */
export function buildDomainName({ dataType, length, precision }: SizedType): string {
  const type = dataType.trim().toUpperCase();
  // A type that the table lacks is called by its first two letters: GEOMETRY with 5 becomes GE5.
  const abbreviation = DATA_TYPE_ABBREVIATIONS[type] ?? type.slice(0, 2);
  if (!length) return abbreviation;
  return abbreviation + length + (precision && `_${precision}`);
}

/** "NUMBER(10,2)" */
export const describeType = ({ dataType, length, precision }: SizedType): string =>
  length ? `${dataType}(${[length, precision].filter(Boolean).join(',')})` : dataType;
