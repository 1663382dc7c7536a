/*
 * Turns a summary into the record from which the editor makes a new entity. Core attributes and
 * groups are first mapped to the same attribute shape, then filtered together for repeated names,
 * and finally joined with the marked name and the prefixed physical name. The settings decide on
 * the prefix, the type codes and the spelling of group names. Nothing is added to the model here;
 * the caller does that with the returned entity.
 */
import type { NewEntity } from '@/editing/entities';
import { PRECISE_TYPES } from '@/model/sql/dataTypes';
import type { EntitySummaryItem } from './summarizeEntities';

export const SUMMARY_MARK = '[요약]';

/** How a summary becomes an entity. */
export interface SummarySettings {
  summaryType: string;
  maxAttributeCount: number;
  entityPrefix: string;
  appendDataType: boolean;
  /**
   * When set, a group's physical name keeps its letter case; otherwise it is put in upper case.
   */
  groupedUseLogicalName: boolean;
}

/**
 * The spread comes first, so an entry written out below wins over one of the same name in
 * `PRECISE_TYPES`.
 */
const TYPE_CODES: Record<string, string | undefined> = {
  ...PRECISE_TYPES,
  VARCHAR2: 'VC',
  VARCHAR: 'VC',
  CHAR: 'C',
  NUMBER: 'N',
  NUMERIC: 'N',
  INTEGER: 'I',
  INT: 'I',
  BIGINT: 'BI',
  SMALLINT: 'SI',
  DECIMAL: 'D',
  FLOAT: 'F',
  DOUBLE: 'DB',
  DATE: 'DT',
  DATETIME: 'DTM',
  TIMESTAMP: 'TS',
  CLOB: 'CL',
  BLOB: 'BL',
  TEXT: 'TX',
  BOOLEAN: 'BL',
  BOOL: 'BL',
};

/**
 * Captures the words of the type, its length and its scale. "VARCHAR(100 CHAR)" doesn't match, as
 * only digits may stand in the brackets.
 */
const TYPE = /^(\w+(?: \w+)*)(?:\((\d+)(?:,\s*(\d+))?\))?$/;

/** A type in a few letters: "N10_2" for "NUMBER(10, 2)". What is written otherwise stays as it is. */
export function summaryTypeCode(dataType: string): string {
  const upper = dataType.toUpperCase();
  const [, word, length, scale] = TYPE.exec(upper) ?? [];
  if (!word) return upper;
  // A word without a code gives its first two letters: "NVARCHAR(50)" becomes "NV50". The scale is
  // text, so even a "0" is kept: "NUMBER(10,0)" becomes "N10_0".
  return (TYPE_CODES[word] ?? word.slice(0, 2)) + (length ?? '') + (scale ? `_${scale}` : '');
}

/**
 * Each character other than Latin letters, digits, underscores and Hangul syllables becomes an
 * underscore: "cust-no" gives "CUST_NO".
 */
const toPhysical = (name: string): string => name.replace(/[^\w가-힣]/g, '_').toUpperCase();

const typeFields = (dataType: string) => {
  // "NUMBER(10, 2)" gives the type "NUMBER" with "10" and "2"; a type that doesn't match stays
  // whole in `dataType`, with both numbers empty.
  const [, type = dataType, dataLength = '', dataPrecision = ''] = TYPE.exec(dataType) ?? [];
  return { dataType: type, dataLength, dataPrecision };
};

/** A new entity with the core attributes of a summary and one attribute for each group. `physicalName`: the entity's. */
export function buildSummaryEntity(
  summary: EntitySummaryItem,
  physicalName: string | undefined,
  { entityPrefix, appendDataType, groupedUseLogicalName }: SummarySettings,
) {
  const core = summary.coreAttributes.map((attribute) => {
    const dataType = attribute.dataType || 'VARCHAR(100)';
    const code = appendDataType ? `[${summaryTypeCode(dataType)}]` : '';
    return {
      text: attribute.logicalName,
      physicalName: (attribute.physicalName || toPhysical(attribute.logicalName)) + code,
      ...typeFields(dataType),
      isIdentifier: attribute.isPrimaryKey,
      isNotNull: attribute.isPrimaryKey,
      description: attribute.reason,
    };
  });
  const groups = summary.groupedAttributes.map(({ groupName, originalAttributes, description }) => ({
    text: groupName,
    physicalName: groupedUseLogicalName ? groupName.replace(/[^\w가-힣]/g, '_') : toPhysical(groupName),
    ...typeFields('VARCHAR(4000)'),
    isIdentifier: false,
    isNotNull: false,
    description: description || `원본 속성: ${originalAttributes.join(', ')}`,
  }));
  // A language model may give two attributes the same name; an entity holds each name only once.
  const taken = new Set<string>();
  // `add` returns the set, which is truthy, so one expression both tests and records a name. Core
  // attributes must be filtered before groups: a group named like a core attribute is the one to
  // go.
  const isNew = ({ text }: { text: string }) => !taken.has(text) && taken.add(text);
  const [coreAttributes, groupAttributes] = [core.filter(isNew), groups.filter(isNew)];

  const purpose = summary.businessSummary && `비즈니스 목적: ${summary.businessSummary}`;
  const entity: NewEntity = {
    entityName: `${SUMMARY_MARK} ${summary.entityName}`,
    physicalName: entityPrefix + (physicalName || toPhysical(summary.entityName)),
    entityDescription: [summary.summaryDescription, purpose].filter(Boolean).join('\n'),
    attributes: [...coreAttributes, ...groupAttributes],
  };
  // Counted after the repeated names were dropped, so the numbers told to the user match what the
  // entity holds.
  return { entity, coreCount: coreAttributes.length, groupCount: groupAttributes.length };
}
