import type { AttrGroup } from '@/model/records/attributes';
import type { ModelRecord } from '@/model/records/model';
import { withoutEdgeView, withoutNodeView } from './lightenModel';

/** The long lists of a model, with what is stored of their records. */
const STORED = {
  nodes: withoutNodeView,
  edges: withoutEdgeView,
  attrs: (group: AttrGroup) => group,
};
export type ListName = keyof typeof STORED;
export const LISTS = Object.keys(STORED) as ListName[];

/** The text of each record written before. Records never change, so most of a model is already there. */
const texts = new WeakMap<object, string>();

export function recordText(list: ListName, record: object): string {
  const known = texts.get(record);
  if (known !== undefined) return known;
  const lighten = STORED[list] as (record: object) => object;
  const text = JSON.stringify(lighten(record));
  texts.set(record, text);
  return text;
}

/** The long lists as fields of a JSON record. */
export const listsText = (model: ModelRecord): string =>
  LISTS.map((list) => {
    const records = (model[list] ?? []).map((record) => recordText(list, record));
    return `"${list}":[${records.join(',')}]`;
  }).join();

/** The fields of a model beside its long lists, as JSON that still lacks its end. A model always has a key. */
export function headText({ nodes, edges, attrs, sharedStates, ...rest }: ModelRecord): string {
  return JSON.stringify(rest).slice(0, -1);
}

/** The stored form of a model as JSON. After an edit only the records it replaced cost time. */
export const modelText = (model: ModelRecord): string => `${headText(model)},${listsText(model)}}`;
