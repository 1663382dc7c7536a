import { ATTR_TEXTS, type AttrItem, isNamed, toEdgeIdList } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import {
  carriesLine,
  createCarriedKey,
  duplicateName,
  findKey,
  isConfirmed,
  isIdentifying,
  isMade,
  mappedName,
  shareKey,
} from './carriedKeys';
import {
  findKeyColumns,
  identifiersToBring,
  isCalledAs,
  isSameInBoth,
  type KeyColumn,
} from './findKeyColumns';
import type { ModelDraft } from './modelDraft';
import { hasSameColumn } from './oneColumn';
import { completeKey } from './passFieldsDown';
import { noteSymbol } from './symbolsBefore';
import { takeKeysBack } from './takeKeysBack';

/** Where new keys go among the child's attributes. */
export type KeyPlace = 'outermost' | 'besideIdentifiers';

/**
 * Puts new keys of an identifying line before the other attributes, though behind those at the top that hold an `earlier`
 * part of the parent's key, and those of a non-identifying line after them.
 */
export function placeKeys(
  items: AttrItem[],
  keys: AttrItem[],
  line: DiagramEdge,
  place: KeyPlace,
  earlier: (AttrItem | undefined)[] = [],
): AttrItem[] {
  if (keys.length === 0) return items;
  const named = items.filter(isNamed);
  if (!isIdentifying(line)) return [...named, ...keys];
  if (place === 'besideIdentifiers')
    return named.toSpliced(named.findLastIndex((item) => item.isIdentifier) + 1, 0, ...keys);
  const end = named.findIndex((item) => !item.isIdentifier);
  const top = end < 0 ? named : named.slice(0, end);
  return named.toSpliced(top.findLastIndex((item) => earlier.includes(item)) + 1, 0, ...keys);
}

/** Who draws a line may have all that is called the same made its keys ("replace"), or be given new ones ("duplicate"). */
export type ConflictResolution = 'replace' | 'duplicate';

interface Carrying {
  place?: KeyPlace;
  /** Left out, the line brings all identifiers of its parent. */
  identifierId?: string;
  /** Left out, what is known to be a key becomes one, and nothing else. */
  resolution?: ConflictResolution;
}

/**
 * Gives the child of `lineId` a key for each identifier of its parent that it lacks: what the child has for it already,
 * or else a new one.
 */
export function carryIdentifiers(
  draft: ModelDraft,
  lineId: string,
  { place = 'outermost', identifierId, resolution }: Carrying = {},
): void {
  const given = draft.line(lineId);
  if (!given || !isConfirmed(given)) return;
  const undecided = undecide(draft, given);
  const line = draft.line(lineId) ?? given;
  const columns = findKeyColumns(draft, line);
  const isMixed = [...columns.values()].some(({ isKey }) => !isKey);
  const becomesKey = ({ item, isKey }: KeyColumn, identifier: AttrItem) =>
    resolution === 'replace' || (isKey && (!resolution || isMixed || item === identifier));
  let items = draft.items(line.target);
  const isNew = !identifierId && !items.some((item) => carriesLine(item, lineId));
  const added: AttrItem[] = [];
  const found: AttrItem[] = [];
  for (const identifier of identifiersToBring(draft, line)) {
    if (identifierId && identifier.id !== identifierId && !undecided.includes(identifier)) continue;
    const column = columns.get(identifier);
    let name = mappedName(line, identifier.text) ?? identifier.text;
    if (column && becomesKey(column, identifier)) {
      const { item } = column;
      name = item.text;
      noteSymbol(draft, lineId, item, isNew);
      items = items.map((other) => (other === item ? shareKey(item, line) : other));
      found.push(identifier);
    } else {
      const all = [...items, ...added];
      const isNameTaken = all.some(({ text }) => text === name);
      if (isNameTaken || (column && hasSameColumn(column.item, identifier))) name = duplicateName(name, all);
      added.push(createCarriedKey(line, identifier, name));
    }
    draft.mapName(lineId, identifier.text, name);
  }
  if (items === draft.items(line.target) && added.length === 0) return;
  const identifiers = draft.identifiers(line.source);
  const first = identifiers.findIndex(({ text }) => text === added[0]?.sourceText);
  const earlier = identifiers.slice(0, Math.max(first, 0)).map((item) => findKey(line, items, item));
  draft.setItems(line.target, placeKeys(items, added, line, place, earlier));
  for (const identifier of found) completeKey(draft, lineId, identifier);
  draft.relabel(lineId);
}

/**
 * As long as the parent has nothing of its own that identifies, a line in a tree or ring needs new keys, or each row would
 * refer to itself. Once it has, these are to be decided anew. Those that the user has named or described stay.
 */
function undecide(draft: ModelDraft, line: DiagramEdge): AttrItem[] {
  const missing = identifiersToBring(draft, line);
  const brought = draft.identifiers(line.source).filter((item) => !missing.includes(item));
  const isBack = (item: AttrItem) => isSameInBoth(draft, line, item);
  if (missing.every(isBack) || !brought.every(isBack)) return [];
  const undecided = brought.filter((identifier) => {
    const key = findKey(line, draft.items(line.target), identifier);
    if (!key || !isMade(key) || toEdgeIdList(key.edgeId).length > 1) return false;
    const isAsMade = ATTR_TEXTS.every((field) => !key[field] || key[field] === identifier[field]);
    return isAsMade && isCalledAs(identifier, key.text);
  });
  if (undecided.length === 0) return undecided;
  const keys = undecided.map((identifier) => findKey(line, draft.items(line.target), identifier)?.id);
  takeKeysBack(draft, line, ({ id }) => keys.includes(id));
  return undecided;
}

/** Takes the identifiers of `entityId` down all lines below it; each line is handled once. */
export function passIdentifiersDown(draft: ModelDraft, entityId: string, done: Set<string>): void {
  for (const entity of parentsFirst(draft, entityId)) {
    for (const line of draft.linesFrom(entity)) {
      if (done.has(line.id)) continue;
      done.add(line.id);
      carryIdentifiers(draft, line.id);
    }
  }
}

/** `start` and all entities that inherit identifiers from it, each after those it inherits from. */
function parentsFirst(draft: ModelDraft, start: string): string[] {
  const heirsOf = (entity: string) =>
    draft
      .linesFrom(entity)
      .flatMap((line) => (isIdentifying(line) && isConfirmed(line) ? [line.target] : []));
  const seen = new Set([start]);
  const finished: string[] = [];
  const path = [{ entity: start, heirs: heirsOf(start) }];
  for (let step = path.at(-1); step; step = path.at(-1)) {
    const heir = step.heirs.pop();
    if (heir === undefined) {
      finished.push(step.entity);
      path.pop();
    } else if (!seen.has(heir)) {
      seen.add(heir);
      path.push({ entity: heir, heirs: heirsOf(heir) });
    }
  }
  return finished.reverse();
}
