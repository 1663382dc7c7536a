import type { ModelRecord } from '@/model/records/model';
import { withoutEdgeView, withoutNodeView } from './lightenModel';

/** The text of each record written before. Records never change, so most of a model is already there. */
const texts = new WeakMap<object, string>();

function listText<Item extends object>(items: Item[] | undefined, prepare: (item: Item) => Item): string {
  const parts = (items ?? []).map((item) => {
    const known = texts.get(item);
    if (known !== undefined) return known;
    const text = JSON.stringify(prepare(item));
    texts.set(item, text);
    return text;
  });
  return `[${parts.join(',')}]`;
}

/** The stored form of a model as JSON. After an edit only the records it replaced cost time. */
export function modelText(model: ModelRecord): string {
  const { nodes, edges, attrs, ...rest } = model;
  const lists = [
    `"nodes":${listText(nodes, withoutNodeView)}`,
    `"edges":${listText(edges, withoutEdgeView)}`,
    `"attrs":${listText(attrs, (group) => group)}`,
  ];
  // A model always has a key, so its other fields never make an empty record.
  return `${JSON.stringify(rest).slice(0, -1)},${lists.join(',')}}`;
}
