/*
 * Stores one state of a model as its difference from a state `beside` it, and rebuilds it from the
 * two. Records that are equal on both sides shrink to their ids, so unpacking needs the very
 * neighbour that was used for packing. Several states form a chain that starts at the model
 * itself, and must be unpacked in the order in which they were packed.
 */
import { isEqual } from '@/core/history/isSameWork';
import { isRecord } from '@/core/support/nested';
import type { ModelRecord, SharedState } from '@/model/records/model';
import { readModel } from '@/model/records/readModel';
import { EDGE_VIEW_FIELDS, NODE_VIEW_FIELDS, withoutEdgeView, withoutNodeView } from './lightenModel';

const idOf = (record: object) =>
  'id' in record ? record.id : 'entityId' in record ? record.entityId : undefined;

const recordsById = <Item extends object>(list: Item[]) =>
  new Map(list.map((record) => [idOf(record), record]));

/** `list` with the ids alone of those records that `present` holds too. */
function packList<Item extends object>(
  list: Item[],
  present: Item[],
  viewFields: string[] = [],
  lighten = (item: Item) => item,
): unknown[] {
  const known = recordsById(present);
  return list.map((record) => {
    const id = idOf(record);
    // An unknown id yields undefined here. A record that differs is written whole, after
    // `lighten`.
    return isEqual(record, known.get(id), viewFields) ? id : lighten(record);
  });
}

function unpackList(list: unknown, present: object[]): unknown[] {
  const known = recordsById(present);
  // A record stands for itself, and anything else is looked up as an id.
  return Array.isArray(list) ? list.map((each) => (isRecord(each) ? each : known.get(each))) : [];
}

/** Another state of a model, small enough to be kept or sent `beside` it. */
export function packModel(model: ModelRecord, beside: ModelRecord): Record<string, unknown> {
  const { dgrmVerNo, modelName, modelDescription, projectNm, exclusiveGroups, subtypeGroups } = model;
  return {
    ...{ dgrmVerNo, modelName, modelDescription, projectNm, exclusiveGroups, subtypeGroups },
    nodes: packList(model.nodes, beside.nodes, NODE_VIEW_FIELDS, withoutNodeView),
    edges: packList(model.edges, beside.edges, EDGE_VIEW_FIELDS, withoutEdgeView),
    attrs: packList(model.attrs, beside.attrs),
  };
}

/** The state that `packModel` has packed. It shares records with the model `beside` it, which makes comparing quick. */
export function unpackModel(packed: unknown, beside: ModelRecord): ModelRecord | undefined {
  if (!isRecord(packed)) return;
  const nodes = unpackList(packed.nodes, beside.nodes);
  const edges = unpackList(packed.edges, beside.edges);
  const attrs = unpackList(packed.attrs, beside.attrs);
  const model = readModel({ ...packed, nodes, edges, attrs });
  // Puts the neighbour's own objects back in place of what `readModel` returned. Only those in
  // `given` qualify: a record that was packed whole has changed, though its id is known.
  const share = <Item extends object>(list: Item[], given: unknown[], present: Item[]) => {
    const [taken, known] = [new Set(given), recordsById(present)];
    return list.map((record) => {
      const twin = known.get(idOf(record));
      return twin && taken.has(twin) ? twin : record;
    });
  };
  return (
    model && {
      ...model,
      nodes: share(model.nodes, nodes, beside.nodes),
      edges: share(model.edges, edges, beside.edges),
      attrs: share(model.attrs, attrs, beside.attrs),
    }
  );
}

/** The states that `model` shares with others, each beside the one before it. */
export function packStates({ sharedStates = [], ...model }: ModelRecord) {
  let beside = model as ModelRecord;
  return sharedStates.map(({ names, state }) => {
    const packed = { names, state: packModel(state, beside) };
    // The next state is compared with this one: of A, B and C, C is packed beside B.
    beside = state;
    return packed;
  });
}

/** `model` with the states that `packStates` has written for it. */
export function withStates(model: ModelRecord, packed: unknown): ModelRecord {
  if (packed === undefined) return model;
  const sharedStates: SharedState[] = [];
  for (const each of Array.isArray(packed) ? packed : []) {
    const state = isRecord(each) && unpackModel(each.state, sharedStates.at(-1)?.state ?? model);
    // Later states were packed beside this one, so none of them can be rebuilt once it fails.
    if (!state || !Array.isArray(each.names)) break;
    sharedStates.push({ names: each.names.map(String), state });
  }
  return { ...model, sharedStates: sharedStates.length > 0 ? sharedStates : undefined };
}
