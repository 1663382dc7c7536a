import type { AttrItem } from '@/model/records/attributes';

/** Files hold numbers or texts; an empty one is no limit. */
export const sizeText = (size: string | number | undefined): string => String(size ?? '').trim();

type Sizes = Pick<AttrItem, 'dataLength' | 'dataPrecision'>;

/** What a file writes as one: "7,4" is a length with a precision. */
export function readSize(size: string | number): Sizes {
  const [, dataLength, dataPrecision] = /^\s*(\d+)\s*,\s*(\d+)\s*$/.exec(String(size)) ?? [];
  return dataPrecision ? { dataLength, dataPrecision } : { dataLength: size };
}

/** "10,2", or "10"; empty without a length. */
export const writeSize = ({ dataLength, dataPrecision }: Sizes): string =>
  sizeText(dataLength) && [dataLength, dataPrecision].map(sizeText).filter(Boolean).join(',');

/** "NUMERIC(10,2)", or "-" without a type. */
export function typeText({ dataType, ...sizes }: Sizes & Pick<AttrItem, 'dataType'>): string {
  const size = dataType?.includes('(') ? '' : writeSize(sizes);
  return (dataType || '-') + (size && `(${size})`);
}
