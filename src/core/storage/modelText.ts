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

const listsText = ({ nodes, edges, attrs }: ModelRecord): string =>
  [
    `"nodes":${listText(nodes, withoutNodeView)}`,
    `"edges":${listText(edges, withoutEdgeView)}`,
    `"attrs":${listText(attrs, (group) => group)}`,
  ].join();

/** The stored form of a model as JSON. After an edit only the records it replaced cost time. */
export function modelText(model: ModelRecord): string {
  const { nodes, edges, attrs, ...rest } = model;
  // A model always has a key, so its other fields never make an empty record.
  return `${JSON.stringify(rest).slice(0, -1)},${listsText(model)}}`;
}

/** What a model consists of, without its names and ids, as JSON: the form in which the server keeps it. */
export function contentText(model: ModelRecord): string {
  const { exclusiveGroups = [], subtypeGroups = [], viewport = null, modelConfig = {} } = model;
  const rest = JSON.stringify({ exclusiveGroups, subtypeGroups, viewport, modelConfig });
  return `{${listsText(model)},${rest.slice(1)}`;
}
