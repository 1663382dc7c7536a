import { withoutEdgeView, withoutNodeView } from '@/core/storage/lightenModel';
import type { ModelRecord } from '@/model/records/model';
import { isEqual } from './isSameWork';

/**
 * Lets steps that come from the disk use the records of `model` where they are equal. Otherwise every restart
 * would add a whole copy of the model to what is saved after each edit.
 */
export function shareRecords(model: ModelRecord): (state: ModelRecord) => ModelRecord {
  // Steps share most records among themselves: each is compared once.
  const shared = new Map<unknown, unknown>();
  function share<Item>(
    list: Item[],
    own: Item[],
    idOf: (item: Item) => string,
    lighten = (item: Item) => item,
  ): Item[] {
    const known = new Map(own.map((item) => [idOf(item), item]));
    return list.map((item) => {
      if (!shared.has(item)) {
        const twin = known.get(idOf(item));
        const isTwin = twin && twin !== item && isEqual(lighten(item), lighten(twin));
        shared.set(item, isTwin ? twin : item);
      }
      return shared.get(item) as Item;
    });
  }
  return (state) => ({
    ...state,
    nodes: share(state.nodes, model.nodes, (node) => node.id, withoutNodeView),
    edges: share(state.edges, model.edges, (edge) => edge.id, withoutEdgeView),
    attrs: share(state.attrs, model.attrs, (group) => group.entityId),
  });
}
