import { diagramOf } from '@/core/history/historyManager';
import { isEqual } from '@/core/history/isSameWork';
import { withoutEdgeView, withoutNodeView } from '@/core/storage/lightenModel';
import { mergeOrder } from '@/core/support/mergeOrder';
import { isRecord } from '@/core/support/nested';
import { doTouch } from '@/model/layout/area';
import { areaOf, sizeOfNode } from '@/model/layout/boxSize';
import { freePlaceBelow } from '@/model/layout/freePlaces';
import { type AttrGroup, type AttrItem, createEmptyAttr } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import { moveNode } from '@/model/records/editNodes';
import { findAttrGroup, findLine, findNode } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import type { DiagramNode } from '@/model/records/nodes';
import { withoutLines } from '@/model/relationships/relationshipGroups';
import { byId, joinKeys } from './joinKeys';
import { withoutRemoved } from './withoutRemoved';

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

type Merge<Item> = (base: Item | undefined, own: Item, theirs: Item) => Item;

/** All records that either side holds. `withoutRemoved` has taken away what is to go. */
function mergeRecords<Item>(
  [base, own, theirs]: Item[][],
  idOf: (item: Item) => unknown,
  mergeTwo: Merge<Item>,
): Item[] {
  if (own === theirs || theirs === base) return own;
  const [before, here, there] = [base, own, theirs].map(
    (list) => new Map(list.map((item) => [idOf(item), item])),
  );
  return mergeOrder([...before.keys()], [...here.keys()], [...there.keys()]).flatMap((id) => {
    const [mine, other] = [here.get(id), there.get(id)];
    if (!mine || !other) return mine ?? other ?? [];
    return [mine === other ? mine : mergeTwo(before.get(id), mine, other)];
  });
}

/** Small lists within a record: who leaves out an entry has removed it, unless somebody else changed it. */
function mergeLists(base: unknown[], own: unknown[], theirs: unknown[]): unknown[] {
  const known = new Map(base.map((item) => [idOf(item), item]));
  const [mine, others] = [new Set(own.map(idOf)), new Set(theirs.map(idOf))];
  const isLeft = (there: Set<unknown>) => (item: unknown) =>
    there.has(idOf(item)) || !known.has(idOf(item)) || !isEqual(item, known.get(idOf(item)));
  return mergeRecords([base, own.filter(isLeft(others)), theirs.filter(isLeft(mine))], idOf, merge);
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

const mergeNode: Merge<DiagramNode> = (base, own, theirs) =>
  mergeWithoutView(withoutNodeView, base, own, theirs);
const mergeLine: Merge<DiagramEdge> = (base, own, theirs) =>
  mergeWithoutView(withoutEdgeView, base, own, theirs);

/** Nobody gets what only the canvas of somebody else knows. */
function mergeWithoutView<Item extends object>(
  lighten: (item: Item) => Item,
  base: Item | undefined,
  own: Item,
  theirs: Item,
): Item {
  if (theirs === base) return own;
  const light = lighten(own);
  const merged = merge(base && lighten(base), light, lighten(theirs)) as Item;
  return merged === light ? own : merged;
}

function mergeAttributes(base: AttrGroup | undefined, own: AttrGroup, theirs: AttrGroup): AttrGroup {
  if (theirs === base) return own;
  if (own === base) return theirs;
  const lists = [base?.items ?? [], own.items, theirs.items];
  const items = mergeRecords(lists, ({ id }) => id, merge as Merge<AttrItem>);
  const ids = new Set(items.map(({ id }) => id));
  const rest = merge({ ...base, items }, { ...own, items }, { ...theirs, items }) as AttrGroup;
  const uniqueKeys = rest.uniqueKeys?.filter((key) => key.every((id) => ids.has(id)));
  return {
    ...rest,
    ...(uniqueKeys && { uniqueKeys }),
    // Everybody who merges this has to make the same empty row.
    items: items.length > 0 ? items : [createEmptyAttr(`${own.entityId}.empty`)],
  };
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

/** Groups without the lines that are gone or that somebody has put into another group. One line alone is none. */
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
    return groups
      .flatMap((group) => withoutLines([group], unfit.get(group.id) ?? new Set()))
      .filter(({ edgeIds }) => edgeIds.length > 1);
  };
  const exclusiveGroups = clean(model.exclusiveGroups);
  return { ...model, exclusiveGroups, subtypeGroups: clean(model.subtypeGroups) };
}

/** `own` with what others have done to the model since `base`. In what is to go, neither side counts for more. */
export function mergeModels(base: ModelRecord, own: ModelRecord, theirs: ModelRecord): ModelRecord {
  const sides = [base, withoutRemoved(base, own, theirs), withoutRemoved(base, theirs, own)];
  const pick = <Part>(part: (model: ModelRecord) => Part) =>
    merge(...(sides.map(part) as [Part, Part, Part])) as Part;
  const merged = {
    ...own,
    modelName: pick((model) => model.modelName),
    modelDescription: pick((model) => model.modelDescription),
    projectNm: pick((model) => model.projectNm),
    exclusiveGroups: pick((model) => model.exclusiveGroups),
    subtypeGroups: pick((model) => model.subtypeGroups),
    nodes: mergeRecords(
      sides.map(({ nodes }) => nodes),
      ({ id }) => id,
      mergeNode,
    ),
    edges: mergeRecords(
      sides.map(({ edges }) => edges),
      ({ id }) => id,
      mergeLine,
    ),
    attrs: mergeRecords(
      sides.map(({ attrs }) => attrs),
      ({ entityId }) => entityId,
      mergeAttributes,
    ),
  };
  return separateNew(soundGroups(joinKeys(merged, { base, own, theirs })), base, own, theirs);
}
