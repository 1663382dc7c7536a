import type { AttrItem } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import { findLine } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { isRepeatedName } from '@/model/records/names';
import {
  createCarriedKey,
  duplicateName,
  findByColumn,
  findByName,
  findKey,
  isCarried,
  isIdentifying,
  isMade,
  isOwnIdentifier,
  shareKey,
  withoutLine,
} from './carriedKeys';
import { changeColumns } from './changeColumns';
import { isSameInBoth } from './findKeyColumns';
import { changedTo, type FollowUp, type KeyChange } from './keyChange';
import { ModelDraft } from './modelDraft';
import { isBareName } from './oneColumn';
import { settleOwnKeys } from './ownKeys';
import { replaceItem } from './replaceItems';
import { asBefore, noteSymbol } from './symbolsBefore';
import { isHeld } from './takeKeysBack';

/**
 * Whether a key stays under its name when its line gets another one, or the attribute `present`: other lines bring it, it
 * identifies the child, which a dashed line doesn't, or it was there before the line.
 */
export const staysBehind = (
  model: ModelRecord,
  line: DiagramEdge,
  key: AttrItem,
  present?: AttrItem,
): boolean => {
  const draft = new ModelDraft(model);
  // In a tree, a row whose own number were the key would refer to itself. Its company may be the key.
  const isOwnNumber =
    line.source === line.target && !!present?.isIdentifier && !isSameInBoth(draft, line, present);
  return (
    isHeld(draft, line.target, withoutLine(key, line.id)) ||
    (!!key.isIdentifier && !isIdentifying(line)) ||
    (!!present && !isMade(key) && !isOwnNumber)
  );
};

/**
 * Gives the key `itemId` of a line another name. One that stays behind leaves this line a new key, or the attribute that
 * bears the new name already. `isPhysical`: the name is that of its column.
 */
export function renameKey(
  model: ModelRecord,
  lineId: string,
  itemId: string,
  newName: string,
  isPhysical = false,
): KeyChange {
  const line = findLine(model.edges, lineId);
  const draft = new ModelDraft(model);
  const items = line ? draft.items(line.target) : [];
  const key = items.find((item) => item.id === itemId);
  if (!line || !key || (isPhysical ? key.physicalName : key.text) === newName) return changedTo(model);
  const bearer = (isPhysical ? findByColumn : findByName)(items, newName);
  const namesake = bearer === key ? undefined : bearer;
  if (!staysBehind(model, line, key, namesake)) {
    if (isPhysical) {
      const named = items.map((item) => (item === key ? { ...key, physicalName: newName } : item));
      return changeColumns(model, line.target, named);
    }
    replaceItem(draft, line.target, { ...key, text: newName });
    return changedTo(draft.finish());
  }
  const source = draft
    .identifiers(line.source)
    .find((identifier) => findKey(line, items, identifier) === key);
  // Under a name that any table may use, the child's own identifier isn't meant.
  const isAnother =
    !!namesake && isOwnIdentifier(line, namesake) && !isCarried(namesake) && isBareName(newName);
  const present = isAnother ? undefined : namesake;
  const former = (isAnother && source) || key;
  const text = isPhysical && !isRepeatedName(former.text, former.physicalName) ? former.text : newName;
  const names = {
    text: items.some((item) => item.text === text) ? duplicateName(text, items) : text,
    physicalName: isPhysical ? newName : former.physicalName,
  };
  if (present) noteSymbol(draft, lineId, present, false);
  const own = present
    ? shareKey(present, line)
    : { ...createCarriedKey(line, source ?? key, names.text), ...names };
  const rest = asBefore(draft, lineId, withoutLine(key, lineId));
  const left = items.map((item) => (item === key ? rest : item));
  draft.setItems(line.target, present ? left.map((item) => (item === present ? own : item)) : [...left, own]);
  draft.mapName(lineId, source?.text ?? key.text, own.text);
  draft.relabel(lineId);
  const changed = [rest, own].filter(
    ({ id, isIdentifier }) => !!isIdentifier !== !!items.find((item) => item.id === id)?.isIdentifier,
  );
  if (changed.length === 2) {
    // One identifier takes the place of the other: what that one has passed on stays, and leads to this one.
    for (const below of draft.linesFrom(line.target)) {
      const copy = findKey(below, draft.items(below.target), key);
      if (copy && copy.id !== itemId) draft.mapName(below.id, own.text, copy.text);
    }
    settleOwnKeys(draft, line.target);
    return changedTo(draft.finish());
  }
  const followUps = changed.map(({ id, isIdentifier = false }): FollowUp => {
    return { kind: 'follow-up', entityId: line.target, itemIds: [id], isIdentifier };
  });
  return changedTo(draft.finish(), followUps);
}

/** The parent attribute from which a key of `lineId` came; all identifiers of the parent when that is unknown. */
export function resolveParentAttributes(model: ModelRecord, lineId: string, keyName: string): string[] {
  const line = findLine(model.edges, lineId);
  if (!line) return [];
  const entry = line.data?.nameMaps?.find((map) => Object.values(map).includes(keyName));
  if (entry) return Object.keys(entry).slice(0, 1);
  const names = new ModelDraft(model).identifiers(line.source).map((item) => item.text);
  const base = /^(.+?)_dup\d+$/.exec(keyName)?.[1];
  const source = names.find((name) => name === keyName) ?? names.find((name) => name === base);
  return source === undefined ? names : [source];
}
