/*
 * Looks for doubtful attributes of one entity: names used twice, missing physical names in the
 * physical view, and names taken over along a line whose source is gone from the parent.
 * Attributes without a finding are absent from the result.
 */
import { type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import { findAttrGroup, findLine } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';

/** What is doubtful about an entity's attributes, by attribute id. */
export function computeAttributeWarnings(
  items: AttrItem[],
  { attrs, edges }: Pick<ModelRecord, 'attrs' | 'edges'>,
  isPhysical: boolean,
): Map<string, string[]> {
  const counts = new Map<string, number>();
  for (const { text } of items) counts.set(text, (counts.get(text) ?? 0) + 1);

  // A name map leads from the parent's name to the one used here: with { 고객번호: '주문고객번호' }, the
  // item 주문고객번호 goes back to 고객번호. That name is returned only when the parent no longer has it.
  const lostSource = (item: AttrItem): string | undefined => {
    // Ids without a line are passed over; the first line found decides.
    const line = toEdgeIdList(item.edgeId)
      .map((id) => findLine(edges, id))
      .find((found) => found !== undefined);
    const map = line?.data?.nameMaps?.find((entry) => Object.values(entry).includes(item.text));
    const parent = line && findAttrGroup(attrs, line.source);
    if (!map || !parent) return undefined;
    const [source] = Object.entries(map).find(([, key]) => key === item.text) ?? [];
    return parent.items.some((other) => other.text === source) ? undefined : source;
  };

  const warnings = new Map<string, string[]>();
  for (const item of items) {
    const source = lostSource(item);
    const texts = [
      item.text && (counts.get(item.text) ?? 0) > 1 ? `중복 논리 명칭: "${item.text}"` : '',
      isPhysical && item.text && !item.physicalName ? '물리명이 지정되지 않았습니다' : '',
      source === undefined ? '' : `원천속성명 "${source}"이 원천 엔터티에 존재하지 않습니다`,
    ].filter(Boolean);
    if (texts.length > 0) warnings.set(item.id, texts);
  }
  return warnings;
}
