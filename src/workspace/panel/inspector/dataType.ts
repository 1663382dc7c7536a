import { sizeText } from '@/model/attributes/typeText';
import type { AttrItem } from '@/model/records/attributes';
import { genericTypeOf } from '@/model/sql/dataTypes';

export const DATA_TYPES = ['VARCHAR', 'NUMERIC', 'DATE', 'CLOB'];

/** Models come from many databases: what VARCHAR has, VARCHAR2 has too. */
export const hasLength = (type = ''): boolean => genericTypeOf(type) === 'VARCHAR' || hasPrecision(type);
export const hasPrecision = (type = ''): boolean => genericTypeOf(type) === 'DECIMAL';

export const TOO_PRECISE = 'Data Precision은 Data Length보다 작거나 같아야 합니다.';

type TypeFields = Pick<AttrItem, 'dataType' | 'dataLength' | 'dataPrecision'>;

const isMore = (precision: unknown, length: unknown): boolean =>
  !!precision && !!length && Number(precision) > Number(length);

/** Another type keeps of length and precision what it has a use for. */
export const withType = ({ dataLength, dataPrecision }: TypeFields, dataType: string): TypeFields => ({
  dataType,
  dataLength: hasLength(dataType) ? sizeText(dataLength) : '',
  dataPrecision: hasPrecision(dataType) ? sizeText(dataPrecision) : '',
});

export interface SizeChange {
  /** Nothing is written when it is missing. */
  fields?: TypeFields;
  message: string;
}

/**
 * A typed length wins over the precision. `precision` is what the field was entered with: on the way to 15
 * stands a 1, which must not cost it.
 */
export function typeLength(text: string, precision: string): SizeChange | undefined {
  if (!/^\d*$/.test(text)) return undefined;
  const isTooPrecise = isMore(precision, text);
  return {
    fields: { dataLength: text, dataPrecision: isTooPrecise ? '' : precision },
    message: isTooPrecise ? TOO_PRECISE : '',
  };
}

/** A precision above the length is refused. */
export function typePrecision(text: string, length: string): SizeChange | undefined {
  if (!/^\d*$/.test(text)) return undefined;
  return isMore(text, length) ? { message: TOO_PRECISE } : { fields: { dataPrecision: text }, message: '' };
}
