import { type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import { withoutNumber } from '@/model/records/names';
import { canRefer } from '@/model/sql/canRefer';
import { writeType } from '@/model/sql/writeType';
import {
  carriesLine,
  findByName,
  findKey,
  isCarried,
  isIdentifying,
  isMade,
  mappedName,
} from './carriedKeys';
import type { ModelDraft } from './modelDraft';
import { findNamedAfter, isNamedAfterOther } from './namedAfter';
import {
  type Column,
  comesFrom,
  hasNameOf,
  hasSameColumn,
  haveOneName,
  haveTellingName,
  isInherited,
  isOneColumn,
} from './oneColumn';

/** What the child of a line has for an identifier of its parent: the key, or something else that is only called so. */
export interface KeyColumn {
  item: AttrItem;
  isKey: boolean;
}

/** Numbers refer to numbers and texts to texts, as in PostgreSQL. A model may have no types yet. */
const canBeKeyOf = (identifier: AttrItem, item: AttrItem): boolean =>
  !item.dataType ||
  !identifier.dataType ||
  canRefer(writeType(item, 'postgresql'), writeType(identifier, 'postgresql'), 'postgresql');

const onlyOne = (items: AttrItem[]): AttrItem | undefined => (items.length === 1 ? items[0] : undefined);

/** Whether an identifier is that of another entity, whose line may not be drawn yet. */
export const isFromAbove = (draft: ModelDraft, column: Column): boolean =>
  isInherited(draft, column) || isNamedAfterOther(draft, column.entityId, column.item);

/**
 * Whether `line` can have `key`, which others have brought to its child, as the one of its parent's `identifier`. The key
 * of a tree leads to another row, and so does that of a second line from the same parent: of such lines, only what comes
 * from further up can be one, and only beside a key of the parent's own.
 */
function canShareKey(
  draft: ModelDraft,
  { source, target }: DiagramEdge,
  identifier: AttrItem,
  key: AttrItem,
): boolean {
  const parents = toEdgeIdList(key.edgeId).map((id) => draft.line(id)?.source);
  if (parents.includes(target) && !key.isIdentifier) return false;
  if (parents.includes(source)) {
    const isOwn = (item: AttrItem) => !isInherited(draft, { entityId: source, item });
    if (isOwn(identifier) || !draft.identifiers(source).some(isOwn)) return false;
  }
  return isOneColumn(draft, { entityId: source, item: identifier }, { entityId: target, item: key });
}

/** The identifiers of its parent that a line is still to bring. */
export const missingIdentifiers = (draft: ModelDraft, line: DiagramEdge): AttrItem[] =>
  draft.identifiers(line.source).filter((identifier) => !findKey(line, draft.items(line.target), identifier));

/**
 * Whether an identifier can't tell a row of the parent from that of the child: it has come from there, or, in a tree, from
 * above, such as the company.
 */
export const leadsBack = (draft: ModelDraft, { source, target }: DiagramEdge, item: AttrItem): boolean =>
  source === target
    ? isFromAbove(draft, { entityId: source, item })
    : comesFrom(draft, { entityId: source, item }, draft.items(target));

/** Whether a key has got its name from the program. */
export const isCalledAs = ({ text }: AttrItem, keyName: string): boolean =>
  withoutNumber(keyName) === withoutNumber(text);

/** An identifier under the name that the user has given to its key, if any. */
const asKey = (line: DiagramEdge, identifier: AttrItem): AttrItem => {
  const name = mappedName(line, identifier.text);
  return name && !isCalledAs(identifier, name) ? { ...identifier, text: name } : identifier;
};

/** What was the key of `line` before, such as while its identifier was an ordinary attribute. */
const findFormer = (line: DiagramEdge, identifier: AttrItem, free: AttrItem[]): AttrItem | undefined =>
  free.find(
    (item) => item !== identifier && !isCarried(item) && item.text === mappedName(line, identifier.text),
  );

/** What tells by its name that it is the key, or was brought from the same place by other lines. */
function findTelling(
  draft: ModelDraft,
  line: DiagramEdge,
  identifier: AttrItem,
  free: AttrItem[],
): AttrItem | undefined {
  const telling = free.filter((item) =>
    isCarried(item)
      ? haveOneName(identifier, item) && canShareKey(draft, line, identifier, item)
      : haveTellingName(identifier, item),
  );
  return telling.find(({ text }) => text === identifier.text) ?? telling[0];
}

/** Of identifiers, a dashed line takes only what a line has made one, and never the last. */
const canTake = (draft: ModelDraft, line: DiagramEdge, item: AttrItem): boolean =>
  !item.isIdentifier || isIdentifying(line) || (isMade(item) && draft.identifiers(line.target).length > 1);

/**
 * What is named after the parent, was its foreign key before, or is what a suggestion goes by. `isLast`: all other
 * identifiers have their keys.
 */
function findMeant(
  draft: ModelDraft,
  line: DiagramEdge,
  identifier: AttrItem,
  free: AttrItem[],
  isLast: boolean,
): AttrItem | undefined {
  const { source, target, data } = line;
  const wasKeyOfOther = ({ text }: AttrItem) =>
    data?.nameMaps?.some((map) => !Object.hasOwn(map, identifier.text) && Object.values(map).includes(text));
  const own = free.filter(
    (item) =>
      !isCarried(item) &&
      !wasKeyOfOther(item) &&
      canTake(draft, line, item) &&
      canBeKeyOf(identifier, item) &&
      !comesFrom(draft, { entityId: source, item: identifier }, [item]),
  );
  // Another line may have brought the same thing by way of a table between: an order's number with its item.
  const brought = free.filter(
    (item) =>
      isCarried(item) &&
      !toEdgeIdList(item.edgeId).some((id) => draft.line(id)?.source === source) &&
      comesFrom(draft, { entityId: target, item }, [identifier]),
  );
  const isSingle = draft.identifiers(source).length === 1;
  // A line that has brought keys is no new one: what its suggestion spoke of was another key.
  const isNew = !data?.nameMaps?.length;
  const suggested = isSingle && isNew && data?.matchedAttributeName;
  const isGiven = isInherited(draft, { entityId: source, item: identifier });
  // In a tree, parent_id is the upper row's own number, though that may not be marked yet, and none of its company.
  const isMeant = (item: AttrItem) => !isGiven || source !== target || hasNameOf(item, identifier);
  return (
    (isSingle || !isGiven
      ? findNamedAfter(draft, line, identifier, [...own, ...brought].filter(isMeant))
      : undefined) ??
    (isLast && isNew ? onlyOne(own.filter(({ fkRefEntityId }) => fkRefEntityId === source)) : undefined) ??
    own.find(({ text, physicalName }) => suggested && [text, physicalName].includes(suggested)) ??
    onlyOne(own.filter((item) => item.isIdentifier && item.sourceText === identifier.text))
  );
}

/** The attribute that bears both names of `identifier`, or else one of them: as columns, all may be called id. */
function findNamesake(items: AttrItem[], identifier: AttrItem): AttrItem | undefined {
  const isColumn = (item: AttrItem) => hasSameColumn(item, identifier);
  return (
    items.find((item) => item.text === identifier.text && isColumn(item)) ??
    findByName(items, identifier.text) ??
    items.find(isColumn)
  );
}

/**
 * Whether attributes that are only called as the parent's identifiers were typed to name it: under names that any table may
 * use, all of its key has to stand beside one of the child's own.
 */
function isWholeKeyTyped(
  draft: ModelDraft,
  line: DiagramEdge,
  keys: KeysByIdentifier,
  namesakes: KeysByIdentifier,
): boolean {
  const items = draft.items(line.target);
  const found = [...keys.values(), ...namesakes.values()];
  const hasMade = items.some((item) => isMade(item) && toEdgeIdList(item.edgeId).join() === line.id);
  const isOwn = (item: AttrItem) =>
    !isMade(item) &&
    !found.includes(item) &&
    !isFromAbove(draft, { entityId: line.target, item }) &&
    !draft.identifiers(line.source).some((identifier) => haveTellingName(identifier, item));
  return (
    !hasMade &&
    found.length === missingIdentifiers(draft, line).length &&
    [...namesakes].every(
      ([identifier, item]) =>
        !isCarried(item) &&
        canTake(draft, line, item) &&
        canBeKeyOf(identifier, item) &&
        // The line has had a key of its own beside it.
        [undefined, item.text].includes(mappedName(line, identifier.text)),
    ) &&
    draft.identifiers(line.target).some(isOwn)
  );
}

/**
 * The upper row of a tree is one of the same company: what comes from above is its own key there, as long as the table has
 * something else to tell its rows by.
 */
function findOwnKeys(draft: ModelDraft, line: DiagramEdge, keys: KeysByIdentifier): AttrItem[] {
  const isAbove = (item: AttrItem) => leadsBack(draft, line, item);
  if (draft.identifiers(line.source).every((item) => isAbove(item) && !keys.has(item))) return [];
  const isFree = (item: AttrItem) => !keys.has(item) && !carriesLine(item, line.id);
  // A superior may have got a company of his own in the line's settings.
  return missingIdentifiers(draft, line).filter(
    (item) => isAbove(item) && isFree(item) && asKey(line, item) === item,
  );
}

type KeysByIdentifier = Map<AttrItem, AttrItem>;

/**
 * Which columns the child of `line` has already for the identifiers that the line is still to bring. This alone decides,
 * however the line came about and whatever was there first; only where live work is merged, keys go by their ids.
 */
export function findKeyColumns(draft: ModelDraft, line: DiagramEdge): Map<AttrItem, KeyColumn> {
  const { source, target } = line;
  const items = draft.items(target);
  const open = missingIdentifiers(draft, line);
  const keys: KeysByIdentifier = new Map();
  const isFree = (item: AttrItem) =>
    !!item.text && !carriesLine(item, line.id) && ![...keys.values()].includes(item);
  const search = (find: (identifier: AttrItem, free: AttrItem[]) => AttrItem | undefined) => {
    for (const identifier of open) {
      if (keys.has(identifier)) continue;
      // Of two that share a name, lines know one.
      const free = items.filter((item) => isFree(item) && findByName(items, item.text) === item);
      const key = find(identifier, free);
      if (key) keys.set(identifier, key);
    }
  };

  search((identifier, free) => findFormer(line, identifier, free));
  const isTree = source === target;
  const isBack = (item: AttrItem) => leadsBack(draft, line, item);
  const isLooping = isTree || draft.identifiers(source).every(isBack);
  // Where all names lead back, only one that the user has given tells a key.
  search((identifier, free) => {
    const key = asKey(line, identifier);
    return isLooping && key === identifier ? undefined : findTelling(draft, line, key, free);
  });
  const left = open.filter((item) => !keys.has(item) && !(isTree && isBack(item)));
  search((identifier, free) => findMeant(draft, line, identifier, free, onlyOne(left) === identifier));
  const answer = (found: KeysByIdentifier, isKey: boolean) =>
    [...found].map(([identifier, item]) => [identifier, { item, isKey }] as const);
  if (isTree) {
    for (const item of findOwnKeys(draft, line, keys)) keys.set(item, item);
    return new Map(answer(keys, true));
  }

  const namesakes: KeysByIdentifier = new Map();
  for (const identifier of open) {
    if (keys.has(identifier)) continue;
    const free = items.filter((item) => isFree(item) && ![...namesakes.values()].includes(item));
    const namesake = findNamesake(free, asKey(line, identifier));
    if (namesake) namesakes.set(identifier, namesake);
  }
  const isTyped = !isLooping && isWholeKeyTyped(draft, line, keys, namesakes);
  return new Map([...answer(keys, true), ...answer(namesakes, isTyped)]);
}
