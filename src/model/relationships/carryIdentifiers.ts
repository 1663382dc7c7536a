import { type AttrItem, isNamed } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import {
  carriesLine,
  createCarriedKey,
  duplicateName,
  findByName,
  findKey,
  isCarried,
  isConfirmed,
  isIdentifying,
  mappedName,
  shareKey,
} from './carriedKeys';
import type { ModelDraft } from './modelDraft';
import { canShareKey } from './oneColumn';
import { noteSymbol } from './symbolsBefore';

/** Where new keys go among the child's attributes. */
export type KeyPlace = 'outermost' | 'besideIdentifiers';

/** Puts new keys of an identifying line before the other attributes, those of a non-identifying line after them. */
export function placeKeys(
  items: AttrItem[],
  keys: AttrItem[],
  line: DiagramEdge,
  place: KeyPlace,
): AttrItem[] {
  if (keys.length === 0) return items;
  const named = items.filter(isNamed);
  if (!isIdentifying(line)) return [...named, ...keys];
  if (place === 'outermost') return [...keys, ...named];
  const at = named.findLastIndex((item) => item.isIdentifier) + 1;
  return named.toSpliced(at, 0, ...keys);
}

/**
 * Gives the child of `lineId` a key for each identifier of its parent that it lacks. A key that another line
 * brought is shared where it is the same thing; the user's own attribute of that name is left alone.
 */
export function carryIdentifiers(draft: ModelDraft, lineId: string, place: KeyPlace = 'outermost'): void {
  let line = draft.line(lineId);
  if (!line || !isConfirmed(line)) return;
  const isOwnParent = line.source === line.target;
  let items = draft.items(line.target);
  const added: AttrItem[] = [];
  for (const identifier of draft.identifiers(line.source)) {
    const isOwnKey = isOwnParent && carriesLine(identifier, lineId);
    if (isOwnKey || findKey(line, items, identifier)) continue;
    const wanted = mappedName(line, identifier.text) ?? identifier.text;
    const all = [...items, ...added];
    const namesake = findByName(all, wanted);
    let name = wanted;
    const isBrought = namesake && !isOwnParent && isCarried(namesake) && !carriesLine(namesake, lineId);
    const wantedKey = { ...identifier, text: wanted };
    // An imported foreign key that a line has let go was that of this one before.
    const wasKey = namesake && !isCarried(namesake) && namesake.fkRefEntityId === line.source;
    if (wasKey || (isBrought && canShareKey(draft, line, wantedKey, namesake))) {
      const shared = shareKey(namesake, line);
      if (!namesake.isIdentifier) noteSymbol(draft, lineId, namesake);
      items = items.map((item) => (item === namesake ? shared : item));
    } else {
      if (namesake) name = duplicateName(wanted, all);
      added.push(createCarriedKey(line, identifier, name));
    }
    draft.mapName(lineId, identifier.text, name);
    line = draft.line(lineId) ?? line;
  }
  if (items === draft.items(line.target) && added.length === 0) return;
  draft.setItems(line.target, placeKeys(items, added, line, place));
  draft.relabel(lineId);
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
