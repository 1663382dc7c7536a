import type { AttrItem } from '@/model/records/attributes';

/** A length or precision as text, since files hold numbers or texts; empty means no limit. */
export const sizeText = (size: string | number | undefined): string => String(size ?? '').trim();

type Sizes = Pick<AttrItem, 'dataLength' | 'dataPrecision'>;

/** Splits what files write as one length: "7,4" or "7.4" is a length with a precision, and "20.0" a mere number. */
export function readSize(size: string | number): Sizes {
  const [, dataLength, dataPrecision] = /^\s*(\d+)\s*(?:,|\.(?!0+$))\s*(\d+)\s*$/.exec(String(size)) ?? [];
  return dataPrecision ? { dataLength, dataPrecision } : { dataLength: size };
}

/** "10,2", or "10"; empty without a length. */
export const writeSize = ({ dataLength, dataPrecision }: Sizes): string =>
  sizeText(dataLength) && [dataLength, dataPrecision].map(sizeText).filter(Boolean).join(',');

const LIMITS = /^(\d+|MAX)(?:\s*,\s*(\d+))?(?:\s+(?:BYTE|CHAR))?$/i;

/**
 * How much a column holds, as a domain says it: "20 BYTE" is 20. Lists of allowed values, which scripts write in the
 * same place, are no length.
 */
export function limitsOf({ dataLength, dataPrecision }: Sizes): { length: string; precision: string } {
  const [, length = '', precision = sizeText(dataPrecision)] = LIMITS.exec(sizeText(dataLength)) ?? [];
  if (!Number(length) && !/^max$/i.test(length)) return { length: '', precision: '' };
  return { length: length.toUpperCase(), precision: /^\d+$/.test(precision) ? precision : '' };
}

/** "NUMERIC(10,2)", or "-" without a type. */
export function typeText({ dataType, ...sizes }: Sizes & Pick<AttrItem, 'dataType'>): string {
  const size = dataType?.includes('(') ? '' : writeSize(sizes);
  return (dataType || '-') + (size && `(${size})`);
}
