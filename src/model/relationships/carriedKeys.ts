import { type AttrItem, marksOf, toEdgeIdList } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import { randomId } from '@/model/records/ids';
import { isSameName, withoutNumber } from '@/model/records/names';

type NameMaps = Record<string, string>[];

export const carriesLine = (item: AttrItem, lineId: string): boolean =>
  toEdgeIdList(item.edgeId).includes(lineId);

/** True while at least one line carries the attribute. */
export const isCarried = (item: AttrItem): boolean => toEdgeIdList(item.edgeId).some(Boolean);

/** Whether lines have made a key. What was there before them, such as a column of an imported table, they have found. */
export const isMade = (item: AttrItem): boolean => !!item.sourceText;

/** Identifiers and keys are what lines know by name: within an entity no two of them share one. */
export const isKnownByName = (item: AttrItem): boolean =>
  !!item.text && (!!item.isIdentifier || isCarried(item));

/** The attribute called `name`: the one that lines know by it, where ordinary ones are called the same. */
export const findByName = (items: AttrItem[], name: string): AttrItem | undefined =>
  items.find((item) => item.text === name && isKnownByName(item)) ?? items.find((item) => item.text === name);

/**
 * The attribute whose column is called `name`, an ordinary one before keys. One that shares its logical name with another is
 * none that a line could know.
 */
export function findByColumn(items: AttrItem[], name: string): AttrItem | undefined {
  const bearers = items.filter(
    (item) => isSameName(item.physicalName || item.text, name) && findByName(items, item.text) === item,
  );
  return bearers.find((item) => !isCarried(item)) ?? bearers[0];
}

/**
 * The attribute that may be meant when `item` is to be called `name`. In the physical view this is an ordinary column for
 * the key of a line, which may have come beside it.
 */
export function findNamesakeOf(
  items: AttrItem[],
  item: AttrItem,
  name: string,
  isPhysical = false,
): AttrItem | undefined {
  if (!name) return undefined;
  const others = items.filter((other) => other !== item);
  if (!isPhysical) return findByName(others, name);
  const namesake = isCarried(item) ? findByColumn(others, name) : undefined;
  return namesake && !isCarried(namesake) ? namesake : undefined;
}

/** A suggestion carries no keys until it is confirmed. */
export const isConfirmed = (line: DiagramEdge): boolean => line.data?.isConfirmed !== false;

export const isIdentifying = (line: DiagramEdge): boolean => line.data?.isIdenRel === true;

/** A dashed line makes no identifiers. One that isn't copied from a parent, such as a company's number, was there before. */
export const isOwnIdentifier = (line: DiagramEdge, key: AttrItem): boolean =>
  !isIdentifying(line) && !!key.isIdentifier && !isMade(key);

/** What the line's `nameMaps` calls the key of the parent's identifier `name`. */
export const mappedName = (line: DiagramEdge, name: string): string | undefined =>
  line.data?.nameMaps?.findLast((map) => Object.hasOwn(map, name))?.[name];

/** `line` with `keyName` as the key of the parent's identifier `name`, and of no other. */
export function withMappedName(line: DiagramEdge, name: string, keyName: string): DiagramEdge {
  const { nameMaps = [] } = line.data ?? {};
  const isOther = (map: NameMaps[number]) =>
    !Object.hasOwn(map, name) && !Object.values(map).includes(keyName);
  const at = nameMaps.findIndex((map) => Object.hasOwn(map, name));
  const entry = { [name]: keyName };
  const others = nameMaps.filter(isOther);
  const place = at < 0 ? others.length : nameMaps.slice(0, at).filter(isOther).length;
  return { ...line, data: { ...line.data, nameMaps: others.toSpliced(place, 0, entry) } };
}

/**
 * The key that `line` made of the parent's `identifier`: the one `nameMaps` names, else a carried
 * attribute of the same name or physical name that is not the key of another identifier.
 */
export function findKey(
  line: DiagramEdge,
  childItems: AttrItem[],
  identifier: Pick<AttrItem, 'text' | 'physicalName'>,
): AttrItem | undefined {
  const carried = childItems.filter((item) => carriesLine(item, line.id));
  if (carried.length === 0) return undefined;
  const keyName = mappedName(line, identifier.text);
  const mapped = keyName === undefined ? undefined : carried.find((item) => item.text === keyName);
  if (mapped) return mapped;
  const taken = new Set(
    line.data?.nameMaps?.flatMap((map) => (Object.hasOwn(map, identifier.text) ? [] : Object.values(map))),
  );
  const free = carried.filter((item) => !taken.has(item.text));
  return (
    free.find((item) => item.text === identifier.text) ??
    free.find((item) => !!item.physicalName && item.physicalName === identifier.physicalName)
  );
}

/** Symbol and flags of a key that comes with `line`. */
export function keyMarks(line: DiagramEdge) {
  const nullable = line.data?.nullCheck === true && !isIdentifying(line);
  return { ...marksOf(isIdentifying(line) ? '#' : nullable ? 'o' : '*'), nullable };
}

/**
 * The foreign key that `line` makes of the parent's `identifier`, whose figures are about the parent's column, and whose
 * default, such as a new UUID, would be no row of the parent. Its colour would stay for good: keys can't be styled.
 */
export const createCarriedKey = (
  line: DiagramEdge,
  { qualityResult: _figures, defaultValue: _value, style: _look, ...identifier }: AttrItem,
  name: string,
): AttrItem => ({
  ...identifier,
  ...keyMarks(line),
  id: randomId(10),
  text: name,
  sourceText: identifier.text,
  edgeId: [line.id],
  isWithEdge: true,
  reasonCreated: '엣지 생성',
});

/** `item`, carried by `line` as well. It keeps whether it may be empty, except in the key of its entity. */
export const shareKey = (item: AttrItem, line: DiagramEdge): AttrItem => ({
  ...item,
  ...(isIdentifying(line) && keyMarks(line)),
  edgeId: [...toEdgeIdList(item.edgeId).filter(Boolean), line.id],
  isWithEdge: true,
});

/** `item` without the line `lineId`, in the short form: '', one id, or a list. */
export function withoutLine(item: AttrItem, lineId: string): AttrItem {
  const left = toEdgeIdList(item.edgeId).filter((id) => id && id !== lineId);
  return { ...item, edgeId: left.length > 1 ? left : (left[0] ?? '') };
}

/** A former key that belongs to its entity alone from now on. What was there before its lines is what it was. */
export const asOrdinary = (item: AttrItem): AttrItem =>
  isMade(item)
    ? {
        ...item,
        edgeId: '',
        isWithEdge: false,
        isIdentifier: false,
        symbol: item.symbol === '#' ? '*' : item.symbol,
      }
    : item;

/** `name` followed by "_dup" and the lowest number that no item uses, in the place of one that it has. */
export function duplicateName(name: string, items: AttrItem[]): string {
  const taken = new Set(items.map((item) => item.text));
  const start = `${withoutNumber(name)}_dup`;
  let number = 1;
  while (taken.has(start + number)) number += 1;
  return start + number;
}
