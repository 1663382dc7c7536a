import { diagramOf } from '@/core/history/historyManager';
import { isEqual } from '@/core/history/isSameWork';
import { withoutEdgeView, withoutNodeView } from '@/core/storage/lightenModel';
import { isRecord } from '@/core/support/nested';
import { doTouch } from '@/model/layout/area';
import { areaOf, sizeOfNode } from '@/model/layout/boxSize';
import { freePlaceBelow } from '@/model/layout/freePlaces';
import { moveNode } from '@/model/records/editNodes';
import { findAttrGroup, findLine, findNode } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { readModel } from '@/model/records/readModel';
import { withoutLines } from '@/model/relationships/relationshipGroups';
import { byId, joinKeys } from './joinKeys';

type Item = Record<string, unknown>;

/** Records have ids; what has none, such as a name in a list, is told from others by itself. */
const idOf = (item: unknown): unknown => (isRecord(item) ? (item.id ?? item.entityId) : String(item));

const isListOfItems = (value: unknown): value is unknown[] =>
  Array.isArray(value) && value.every((item) => idOf(item) !== undefined);

/** Fields that say one thing together. */
const INSEPARABLE = [
  ['symbol', 'isIdentifier', 'isNotNull', 'nullable'],
  ['isIdenRel', 'nullCheck', 'markerStart', 'markerEnd'],
];

/** `frame` with the others of `more`, each behind the one that it follows there. */
function insertOthers(frame: unknown[], more: unknown[]): unknown[] {
  const known = new Set(frame);
  const followers = new Map<unknown, unknown[]>();
  let last: unknown;
  for (const id of more) {
    if (known.has(id)) last = id;
    else followers.set(last, [...(followers.get(last) ?? []), id]);
  }
  return [undefined, ...frame].flatMap((id) => [id, ...(followers.get(id) ?? [])]).slice(1);
}

/** All that either side holds, in the order of the one that has arranged it anew. */
function mergeOrder(base: unknown[], own: unknown[], theirs: unknown[]): unknown[] {
  const [before, there] = [new Set(base), new Set(theirs)];
  const common = theirs.filter((id) => before.has(id));
  const isArranged = !isEqual(
    common,
    base.filter((id) => there.has(id)),
  );
  return isArranged ? insertOthers(theirs, own) : insertOthers(own, theirs);
}

function mergeLists(base: unknown[], own: unknown[], theirs: unknown[]): unknown[] {
  const [before, here, there] = [base, own, theirs].map(
    (list) => new Map(list.map((item) => [idOf(item), item])),
  );
  const isTouched = (id: unknown, item: unknown) => !before.has(id) || !isEqual(item, before.get(id));
  return mergeOrder([...before.keys()], [...here.keys()], [...there.keys()]).flatMap((id) => {
    if (here.has(id) && there.has(id)) return [merge(before.get(id), here.get(id), there.get(id))];
    const item = here.has(id) ? here.get(id) : there.get(id);
    // Whatever somebody has worked on outlives its removal by somebody else.
    return isTouched(id, item) ? [item] : [];
  });
}

/** What two people made of `base`. Where both changed the same, `own` stays. */
function merge(base: unknown, own: unknown, theirs: unknown): unknown {
  if (isEqual(own, base)) return theirs;
  if (isEqual(theirs, base)) return own;
  // Both may know something that had not yet reached one of them by `base`.
  if (isListOfItems(own) && isListOfItems(theirs))
    return mergeLists(isListOfItems(base) ? base : [], own, theirs);
  if (!isRecord(own) || !isRecord(theirs)) return own;
  const before = isRecord(base) ? base : {};
  const names = new Set([...Object.keys(own), ...Object.keys(theirs)]);
  const merged: Item = Object.fromEntries(
    [...names].map((name) => [name, merge(before[name], own[name], theirs[name])]),
  );
  for (const fields of INSEPARABLE) {
    if (!names.has(fields[0])) continue;
    const from = fields.every((name) => isEqual(own[name], before[name])) ? theirs : own;
    for (const name of fields) if (names.has(name)) merged[name] = from[name];
  }
  return merged;
}

/**
 * What people share of a model they work on together: nobody gets the others' view of it, or their settings. An
 * entity and its attributes are one thing, which is removed or stays as a whole.
 */
const sharedPart = (model: ModelRecord) => {
  const { modelName, modelDescription, projectNm, edges, exclusiveGroups, subtypeGroups } = model;
  return {
    modelName,
    modelDescription,
    projectNm,
    boxes: model.nodes.map((node) => ({
      id: node.id,
      node: withoutNodeView(node),
      group: findAttrGroup(model.attrs, node.id),
    })),
    edges: edges.map(withoutEdgeView),
    exclusiveGroups,
    subtypeGroups,
  };
};

type SharedPart = ReturnType<typeof sharedPart>;

/** A line that somebody has just drawn or changed brings back the entities that it joins. */
function withEnds({ boxes, edges }: SharedPart, sides: SharedPart[]): SharedPart['boxes'] {
  const present = new Set(boxes.map(({ id }) => id));
  const missing = new Set(edges.flatMap(({ source, target }) => [source, target]));
  return [
    ...boxes,
    ...[...missing].flatMap((id) => {
      if (present.has(id)) return [];
      return sides.flatMap((side) => side.boxes.find((box) => box.id === id) ?? []).slice(0, 1);
    }),
  ];
}

/** `own` with what people share of `other`. */
export function takeOver(own: ModelRecord, other: ModelRecord): ModelRecord {
  const { modelName, modelDescription, projectNm } = other;
  return { ...own, modelName, modelDescription, projectNm, ...diagramOf(other) };
}

/**
 * Who adds a box while somebody else does mostly finds the same place free. Of two that would lie on each other one
 * moves down: the same one for everybody.
 */
function separateNew(merged: ModelRecord, base: ModelRecord, own: ModelRecord, theirs: ModelRecord) {
  const { attrs } = merged;
  const addedTo = (model: ModelRecord, other: ModelRecord) =>
    merged.nodes.filter(
      ({ id }) => findNode(model.nodes, id) && ![base, other].some(({ nodes }) => findNode(nodes, id)),
    );
  const mine = addedTo(own, theirs);
  const inTheWay = addedTo(theirs, own).flatMap((node) =>
    mine
      .filter((other) => doTouch(areaOf(node, attrs), areaOf(other, attrs)))
      .map((other) => (node.id > other.id ? node : other)),
  );
  let { nodes } = merged;
  for (const node of new Set(inTheWay.sort((a, b) => (a.id < b.id ? -1 : 1)))) {
    const taken = nodes.filter(({ id }) => id !== node.id).map((other) => areaOf(other, attrs));
    const size = sizeOfNode(node, findAttrGroup(attrs, node.id)?.items);
    nodes = moveNode(nodes, node.id, freePlaceBelow(size, node.position, taken));
  }
  return { ...merged, nodes };
}

/** Groups without the lines that are gone or that somebody has put into another group. */
function soundGroups(model: ModelRecord): ModelRecord {
  const grouped = new Set<string>();
  const clean = <Group extends { id: string; edgeIds: string[] }>(groups: Group[]) => {
    const unfit = new Map(
      groups.toSorted(byId).map((group) => {
        const lost = group.edgeIds.filter((id) => grouped.has(id) || !findLine(model.edges, id));
        for (const id of group.edgeIds) grouped.add(id);
        return [group.id, new Set(lost)];
      }),
    );
    return groups.flatMap((group) => withoutLines([group], unfit.get(group.id) ?? new Set()));
  };
  const exclusiveGroups = clean(model.exclusiveGroups);
  return { ...model, exclusiveGroups, subtypeGroups: clean(model.subtypeGroups) };
}

/** `own` with what others have done to the model since `base`. */
export function mergeModels(base: ModelRecord, own: ModelRecord, theirs: ModelRecord): ModelRecord {
  const sides = [base, own, theirs].map(sharedPart);
  const shared = merge(...(sides as [SharedPart, SharedPart, SharedPart])) as SharedPart;
  const boxes = withEnds(shared, sides.slice(1));
  const groups = new Map(boxes.flatMap(({ id, group }) => (group ? [[id, group]] : [])));
  const order = insertOthers(
    theirs.attrs.map(({ entityId }) => entityId),
    [...groups.keys()],
  ) as string[];
  const merged = readModel({
    ...shared,
    nodes: boxes.map(({ node }) => node),
    attrs: order.flatMap((id) => groups.get(id) ?? []),
  });
  if (!merged) return own;
  const sound = soundGroups(joinKeys(merged, { base, own, theirs }));
  return takeOver(own, separateNew(sound, base, own, theirs));
}
