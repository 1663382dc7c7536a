import type { AttrItem } from '@/model/records/attributes';

/** Files hold numbers or texts; an empty one is no limit. */
export const sizeText = (size: string | number | undefined): string => String(size ?? '').trim();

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
