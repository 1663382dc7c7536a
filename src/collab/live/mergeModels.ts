import { diagramOf } from '@/core/history/historyManager';
import { isEqual } from '@/core/history/isSameWork';
import { withoutEdgeView, withoutNodeView } from '@/core/storage/lightenModel';
import { isRecord } from '@/core/support/nested';
import { doTouch } from '@/model/layout/area';
import { areaOf, sizeOfNode } from '@/model/layout/boxSize';
import { freePlaceBelow } from '@/model/layout/freePlaces';
import { moveNode } from '@/model/records/editNodes';
import { findAttrGroup, findNode } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { readModel } from '@/model/records/readModel';

type Item = Record<string, unknown>;

const idOf = (item: Item): unknown => item.id ?? item.entityId;

const isListOfItems = (value: unknown): value is Item[] =>
  Array.isArray(value) && value.every((item) => isRecord(item) && idOf(item) !== undefined);

/** `theirs` in their order, with what was added, changed and removed here since `base`. */
function mergeLists(base: Item[], own: Item[], theirs: Item[]): Item[] {
  const before = new Map(base.map((item) => [idOf(item), item]));
  const here = new Map(own.map((item) => [idOf(item), item]));
  const there = new Set(theirs.map(idOf));
  const isTouched = (item: Item) => !isEqual(item, before.get(idOf(item)));
  return [
    ...theirs.flatMap((item) => {
      const id = idOf(item);
      // Whatever somebody has worked on outlives its removal by somebody else.
      if (!here.has(id)) return isTouched(item) ? [item] : [];
      return [merge(before.get(id), here.get(id), item) as Item];
    }),
    ...own.filter((item) => !there.has(idOf(item)) && isTouched(item)),
  ];
}

/** What two people made of `base`. Where both changed the same, `own` stays. */
function merge(base: unknown, own: unknown, theirs: unknown): unknown {
  if (isEqual(own, base)) return theirs;
  if (isEqual(theirs, base)) return own;
  if (isListOfItems(base) && isListOfItems(own) && isListOfItems(theirs))
    return mergeLists(base, own, theirs);
  if (!isRecord(base) || !isRecord(own) || !isRecord(theirs)) return own;
  const names = new Set([...Object.keys(own), ...Object.keys(theirs)]);
  return Object.fromEntries([...names].map((name) => [name, merge(base[name], own[name], theirs[name])]));
}

/** What people share of a model they work on together: nobody gets the others' view of it, or their settings. */
const sharedPart = (model: ModelRecord) => {
  const { modelName, modelDescription, projectNm } = model;
  return {
    modelName,
    modelDescription,
    projectNm,
    ...diagramOf(model),
    nodes: model.nodes.map(withoutNodeView),
    edges: model.edges.map(withoutEdgeView),
  };
};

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

/** `own` with what others have done to the model since `base`. */
export function mergeModels(base: ModelRecord, own: ModelRecord, theirs: ModelRecord): ModelRecord {
  const merged = merge(sharedPart(base), sharedPart(own), sharedPart(theirs));
  // A line may have lost the entity that it led to.
  const sound = readModel(merged);
  return sound ? takeOver(own, separateNew(sound, base, own, theirs)) : own;
}
