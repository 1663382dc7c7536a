import type { AttrItem } from '@/model/records/attributes';

/** Files hold numbers or texts; an empty one is no limit. */
export const sizeText = (size: string | number | undefined): string => String(size ?? '').trim();

/** What a file writes as one: "7,4" is a length with a precision. */
export function readSize(text: string): Pick<AttrItem, 'dataLength' | 'dataPrecision'> {
  const [, dataLength, dataPrecision] = /^\s*(\d+)\s*,\s*(\d+)\s*$/.exec(text) ?? [];
  return dataPrecision ? { dataLength, dataPrecision } : { dataLength: text };
}

/** "NUMERIC(10,2)", or "-" without a type. */
export function typeText({
  dataType,
  dataLength,
  dataPrecision,
}: Pick<AttrItem, 'dataType' | 'dataLength' | 'dataPrecision'>): string {
  const sizes = [dataLength, dataPrecision].map(sizeText);
  const size = sizes[0] && !dataType?.includes('(') && `(${sizes.filter(Boolean).join(',')})`;
  return (dataType || '-') + (size || '');
}
