import type { AttrItem, AttrSymbol } from '@/model/records/attributes';

/** The three states of an attribute, in the order in which they are offered. */
export const SYMBOL_ENTRIES = [
  { symbol: '#', name: '식별' },
  { symbol: '*', name: '필수' },
  { symbol: 'o', name: '선택' },
] as const satisfies { symbol: AttrSymbol; name: string }[];

/** An attribute that loses its role as identifier becomes optional, not mandatory. */
export const toggledIdentifier = (item: AttrItem): AttrSymbol => (item.isIdentifier ? 'o' : '#');

/** An identifier stays one: it can't be left empty. */
export function toggledMandatory(item: AttrItem): AttrSymbol {
  if (item.isIdentifier) return '#';
  return item.isNotNull ? 'o' : '*';
}
