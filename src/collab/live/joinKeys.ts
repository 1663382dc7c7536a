import { type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import { buildEdgeLabels, type DiagramEdge, followKeys } from '@/model/records/edges';
import { attributesOf, findLine, getIncomingEdges } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import {
  carriesLine,
  createCarriedKey,
  duplicateName,
  findByName,
  findKey,
  isCarried,
  isConfirmed,
  isIdentifying,
  isKnownByName,
  mappedName,
  shareKey,
  withoutLine,
} from '@/model/relationships/carriedKeys';
import { placeKeys } from '@/model/relationships/carryIdentifiers';
import { setIdentifying } from '@/model/relationships/relationshipOptions';
import { validateIdentifyingRelationship } from '@/model/relationships/validateEdgeConnection';

/** The ids of an entity's identifiers, each with that of the key that a line made of it, or null without one. */
type Keys = Map<string, string | null>;

export const byId = (a: { id: string }, b: { id: string }) => (a.id < b.id ? -1 : 1);

const identifiersIn = (items: AttrItem[]): AttrItem[] =>
  items.filter((item) => item.isIdentifier && item.text);

function keysOf(model: ModelRecord, lineId: string): Keys {
  const line = findLine(model.edges, lineId);
  if (!line || !isConfirmed(line)) return new Map();
  const items = attributesOf(model, line.target);
  const identifiers = identifiersIn(attributesOf(model, line.source));
  return new Map(identifiers.map((each) => [each.id, findKey(line, items, each)?.id ?? null]));
}

/** Two people may each have drawn a part of a circle in which entities would identify each other. */
function openCircles(merged: ModelRecord, sides: ModelRecord[]): ModelRecord {
  const isIdentifyingIn = (id: string) => (side: ModelRecord) => {
    const line = findLine(side.edges, id);
    return !!line && isIdentifying(line);
  };
  const added = merged.edges.filter((line) => isIdentifying(line) && !sides.every(isIdentifyingIn(line.id)));
  return added.sort(byId).reduce((model, line) => {
    const others = model.edges.filter(({ id }) => id !== line.id);
    const isOpen = validateIdentifyingRelationship(line, others).valid;
    return isOpen ? model : setIdentifying(model, line.id, false).model;
  }, merged);
}

/** Lines know keys by their names: of those that people gave the same name, all but one get a number. */
function withDistinctNames(items: AttrItem[]): AttrItem[] {
  const known = items.filter(isKnownByName);
  if (new Set(known.map(({ text }) => text)).size === known.length) return items;
  const taken = new Set<string>();
  let next = items;
  for (const { id, text } of known.sort(byId)) {
    const name = taken.has(text) ? duplicateName(text, next) : text;
    taken.add(name);
    next = next.map((item) => (item.id === id && name !== text ? { ...item, text: name } : item));
  }
  return next;
}

/** All entities, each after those that identify it. */
function parentsFirst({ attrs, edges }: ModelRecord): string[] {
  const ordered = new Set<string>();
  const seen = new Set<string>();
  const visit = (entityId: string) => {
    if (seen.has(entityId)) return;
    seen.add(entityId);
    for (const line of getIncomingEdges(edges, entityId)) if (isIdentifying(line)) visit(line.source);
    ordered.add(entityId);
  };
  for (const { entityId } of attrs) visit(entityId);
  return [...ordered];
}

/**
 * Two people may change both ends of a line: one makes or renames an identifier while the other draws the line that
 * takes it on. Afterwards every key has its line and its identifier again, and every identifier its keys, except
 * where somebody had wanted none.
 */
export function joinKeys(
  merged: ModelRecord,
  { base, own, theirs }: { base: ModelRecord; own: ModelRecord; theirs: ModelRecord },
): ModelRecord {
  const model = openCircles(merged, [own, theirs]);
  const itemsNow = new Map(model.attrs.map(({ entityId, items }) => [entityId, items]));
  const itemsIn = (entityId: string) => itemsNow.get(entityId) ?? [];
  /** The side that has the line and all that it joins as they are now: there its keys are in order. */
  const soundSideOf = (line: DiagramEdge) =>
    [own, theirs].find(
      (side) =>
        findLine(side.edges, line.id) === line &&
        attributesOf(side, line.source) === itemsIn(line.source) &&
        attributesOf(side, line.target) === itemsIn(line.target),
    );

  /** The identifiers of the line's parent with the ids of their keys. */
  const joinLine = (line: DiagramEdge): Map<string, string> => {
    let items = itemsIn(line.target);
    const [before, here, there] = [base, own, theirs].map((side) => keysOf(side, line.id));
    const keys = new Map<string, string>();
    const taken = new Set<string>();
    const join = (identifier: AttrItem, key: AttrItem) => {
      keys.set(identifier.id, key.id);
      taken.add(key.id);
      // Somebody may have taken the key out of the primary key with another line that shared it.
      const isDemoted = isIdentifying(line) && !key.isIdentifier;
      if (!carriesLine(key, line.id) || isDemoted)
        items = items.map((item) => (item === key ? shareKey(withoutLine(key, line.id), line) : item));
    };

    const missing = identifiersIn(itemsIn(line.source)).filter((identifier) => {
      const [was, mine, other] = [before, here, there].map((known) => known.get(identifier.id));
      const wanted = mine === undefined || (mine === was && other !== undefined) ? other : mine;
      const key = items.find(({ id }) => id === wanted);
      if (key && !taken.has(key.id)) join(identifier, key);
      return !key && wanted !== null;
    });
    const isOwnParent = line.source === line.target;
    for (const identifier of missing) {
      // A key that has come round a circle of lines goes no further.
      if (identifier.id.includes(line.id) || (isOwnParent && carriesLine(identifier, line.id))) continue;
      const wanted = mappedName(line, identifier.text) ?? identifier.text;
      const namesake = findByName(items, wanted);
      if (namesake && isCarried(namesake) && !taken.has(namesake.id) && !isOwnParent) {
        join(identifier, namesake);
        continue;
      }
      // Everybody who merges this has to give the key the same id.
      const id = `${identifier.id}.${line.id}`;
      if (items.some((item) => item.id === id)) continue;
      const name = namesake ? duplicateName(wanted, items) : wanted;
      const key = { ...createCarriedKey(line, identifier, name), id };
      items = placeKeys(items, [key], line, 'besideIdentifiers');
      join(identifier, key);
    }
    items = items.map((item) =>
      carriesLine(item, line.id) && !taken.has(item.id) ? withoutLine(item, line.id) : item,
    );
    itemsNow.set(line.target, items);
    return keys;
  };

  const keysNow = new Map<string, Keys>();
  const inOrder = new Map<string, ModelRecord>();
  for (const entityId of parentsFirst(model)) {
    for (const line of getIncomingEdges(model.edges, entityId)) {
      if (!isConfirmed(line)) continue;
      const side = soundSideOf(line);
      if (side) inOrder.set(line.id, side);
      else keysNow.set(line.id, joinLine(line));
    }
  }
  for (const [entityId, items] of itemsNow) {
    // Lines that are gone, or have become suggestions, carry nothing.
    const isLoose = (lineId: string) => !!lineId && !keysNow.has(lineId) && !inOrder.has(lineId);
    const hasLoose = items.some(({ edgeId }) => toEdgeIdList(edgeId).some(isLoose));
    const joined = hasLoose
      ? items.map((item) => toEdgeIdList(item.edgeId).filter(isLoose).reduce(withoutLine, item))
      : items;
    itemsNow.set(entityId, withDistinctNames(joined));
  }

  const withNames = (line: DiagramEdge): DiagramEdge => {
    const side = inOrder.get(line.id);
    const keys = side ? soundSideOf(line) !== side && keysOf(side, line.id) : keysNow.get(line.id);
    if (!keys) return line;
    const items = itemsIn(line.target);
    const pairs = identifiersIn(itemsIn(line.source)).flatMap((identifier) => {
      const key = items.find(({ id }) => id === keys.get(identifier.id));
      return key ? [{ identifier, key }] : [];
    });
    const named = line.data?.nameMaps?.flatMap((map) => Object.values(map)) ?? [];
    const isSound =
      new Set(named).size === named.length &&
      pairs.every(({ identifier: { text }, key }) => mappedName(line, text) === key.text);
    if (isSound) return line;
    const nameMaps = pairs.map(({ identifier, key }) => ({ [identifier.text]: key.text }));
    const labels = buildEdgeLabels(pairs.map(({ key }) => key));
    return { ...line, data: { ...line.data, nameMaps, ...labels } };
  };
  return {
    ...model,
    edges: model.edges.map((line) => followKeys(withNames(line), itemsIn(line.target))),
    attrs: model.attrs.map((group) => {
      const items = itemsIn(group.entityId);
      return items === group.items ? group : { ...group, items };
    }),
  };
}
