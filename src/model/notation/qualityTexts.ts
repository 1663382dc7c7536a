/**
 * Puts quality figures into Korean display texts. Each function accepts what has no proper text:
 * unknown types and unreadable times come back unchanged, missing numbers become zero.
 */
const TYPE_LABELS = new Map([
  ['string', '문자'],
  ['number', '숫자'],
  ['date', '날짜'],
]);

export const qualityTypeLabel = (type: string): string => TYPE_LABELS.get(type) ?? type;

export const formatQualityCount = (count: number | undefined): string => (count ?? 0).toLocaleString('ko-KR');

/**
 * A missing ratio gives '0%' without decimals, while a measured 0 gives '0.0%'.
 */
export const formatQualityPercent = (ratio: number | undefined, digits = 1): string =>
  ratio === undefined ? '0%' : `${(ratio * 100).toFixed(digits)}%`;

/** Year-month-day; a time that can't be read stays as it is. */
export function formatInspectionDate(time: string | undefined): string {
  const date = new Date(time ?? '');
  // A missing time gives ''.
  if (!time || Number.isNaN(date.getTime())) return time ?? '';
  const twoDigits = (value: number) => String(value).padStart(2, '0');
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
}
