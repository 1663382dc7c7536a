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

/**
 * The identifiers of its parent that a line is still to bring. What a tree's solid line has brought is one as well, and would
 * need the next one without end.
 */
export const identifiersToBring = (draft: ModelDraft, line: DiagramEdge): AttrItem[] =>
  draft
    .identifiers(line.source)
    .filter(
      (identifier) =>
        !(isIdentifying(line) && carriesLine(identifier, line.id)) &&
        !findKey(line, draft.items(line.target), identifier),
    );

/**
 * Whether an identifier is the same in the parent's row and in the child's, and can't tell them apart: it has come from the
 * child, or, in a tree, from above, such as the company.
 */
export const isSameInBoth = (draft: ModelDraft, { source, target }: DiagramEdge, item: AttrItem): boolean =>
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
  free.find((item) => !isCarried(item) && item.text === mappedName(line, identifier.text));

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

/** Of identifiers, a dashed line takes only what another line has made and left. */
const canTake = (line: DiagramEdge, item: AttrItem): boolean =>
  !item.isIdentifier || isIdentifying(line) || isMade(item);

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
    data?.nameMaps?.some((map) => Object.values(map).includes(text));
  const own = free.filter(
    (item) => !isCarried(item) && !wasKeyOfOther(item) && canTake(line, item) && canBeKeyOf(identifier, item),
  );
  // Another line may have brought the same thing by way of a table between: an order's number with its item.
  const brought = free.filter(
    (item) =>
      isCarried(item) &&
      !toEdgeIdList(item.edgeId).some((id) => draft.line(id)?.source === source) &&
      comesFrom(draft, { entityId: target, item }, [identifier]),
  );
  const isSingle = draft.identifiers(source).length === 1;
  const suggested = isSingle && data?.matchedAttributeName;
  const isGiven = isInherited(draft, { entityId: source, item: identifier });
  // In a tree, parent_id is the upper row's own number, though that may not be marked yet, and none of its company.
  const isMeant = (item: AttrItem) => !isGiven || source !== target || hasNameOf(item, identifier);
  const hasBroughtKeys = !!data?.nameMaps?.length;
  return (
    (isSingle || !isGiven
      ? findNamedAfter(draft, line, identifier, [...own, ...brought].filter(isMeant))
      : undefined) ??
    (isLast && !hasBroughtKeys
      ? onlyOne(own.filter(({ fkRefEntityId }) => fkRefEntityId === source))
      : undefined) ??
    own.find(({ text, physicalName }) => suggested && [text, physicalName].includes(suggested)) ??
    own.find((item) => item.isIdentifier && item.sourceText === identifier.text)
  );
}

/** What is only called as the parent's identifier is. As columns, all may be called id. */
const findNamesake = (identifier: AttrItem, free: AttrItem[]): AttrItem | undefined =>
  free.find(({ text }) => text === identifier.text) ?? free.find((item) => hasSameColumn(item, identifier));

/**
 * Whether attributes that are only called as the parent's identifiers were typed to name it: under names that any table may
 * use, all of its key has to stand beside one of the child's own. `keys` are the identifiers whose keys are known.
 */
function isWholeKeyTyped(
  draft: ModelDraft,
  line: DiagramEdge,
  found: ColumnByIdentifier,
  keys: Set<AttrItem>,
): boolean {
  const columns = [...found.values()];
  const hasMade = draft.items(line.target).some((item) => isMade(item) && carriesLine(item, line.id));
  const isOwn = (item: AttrItem) =>
    !columns.includes(item) && !isFromAbove(draft, { entityId: line.target, item });
  return (
    !hasMade &&
    found.size === identifiersToBring(draft, line).length &&
    [...found].every(
      ([identifier, item]) =>
        keys.has(identifier) ||
        (!isCarried(item) &&
          canTake(line, item) &&
          canBeKeyOf(identifier, item) &&
          // The line has had a key of its own beside it.
          [undefined, item.text].includes(mappedName(line, identifier.text))),
    ) &&
    draft.identifiers(line.target).some(isOwn)
  );
}

/**
 * The upper row of a tree is one of the same company: what comes from above is its own key there, as long as the table has
 * something else to tell its rows by.
 */
function findOwnKeys(draft: ModelDraft, line: DiagramEdge, found: ColumnByIdentifier): AttrItem[] {
  const isAbove = (item: AttrItem) => isSameInBoth(draft, line, item);
  if (draft.identifiers(line.source).every((item) => isAbove(item) && !found.has(item))) return [];
  const isFree = (item: AttrItem) => !found.has(item) && !carriesLine(item, line.id);
  // A superior may have got a company of his own in the line's settings.
  return identifiersToBring(draft, line).filter(
    (item) => isAbove(item) && isFree(item) && asKey(line, item) === item,
  );
}

type ColumnByIdentifier = Map<AttrItem, AttrItem>;

/**
 * Which columns the child of `line` has already for the identifiers that the line is still to bring. This alone decides,
 * however the line came about and whatever was there first; only where live work is merged, keys go by their ids.
 */
export function findKeyColumns(draft: ModelDraft, line: DiagramEdge): Map<AttrItem, KeyColumn> {
  const items = draft.items(line.target);
  const open = identifiersToBring(draft, line);
  const found: ColumnByIdentifier = new Map();
  const search = (find: (identifier: AttrItem, free: AttrItem[]) => AttrItem | undefined) => {
    for (const identifier of open) {
      if (found.has(identifier)) continue;
      const taken = [...found.values()];
      // Of two that share a name, lines know one.
      const free = items.filter(
        (item) =>
          item.text &&
          !carriesLine(item, line.id) &&
          !taken.includes(item) &&
          findByName(items, item.text) === item,
      );
      const item = find(identifier, free);
      if (item) found.set(identifier, item);
    }
  };

  search((identifier, free) => findFormer(line, identifier, free));
  const isTree = line.source === line.target;
  const own = isTree ? findOwnKeys(draft, line, found) : [];
  const isOwnKey = (item: AttrItem) => found.get(item) === item || own.includes(item);
  // Where each identifier would be its own key, a row would refer to itself.
  if (draft.identifiers(line.source).every(isOwnKey)) found.clear();
  const isSame = (identifier: AttrItem) => isSameInBoth(draft, line, identifier);
  const isLooping = isTree || draft.identifiers(line.source).every(isSame);
  // Where all of them lead back, names tell no key.
  if (!isLooping) search((identifier, free) => findTelling(draft, line, asKey(line, identifier), free));
  const left = open.filter((identifier) => !found.has(identifier) && !isSame(identifier));
  search((identifier, free) => findMeant(draft, line, identifier, free, onlyOne(left) === identifier));
  if (isTree) for (const item of findOwnKeys(draft, line, found)) found.set(item, item);

  const keys = new Set(found.keys());
  if (!isTree) search(findNamesake);
  const isTyped = isWholeKeyTyped(draft, line, found, keys);
  return new Map(
    [...found].map(([identifier, item]) => [identifier, { item, isKey: keys.has(identifier) || isTyped }]),
  );
}
