import { type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import type { ModelRecord } from '@/model/records/model';
import { canRefer } from '@/model/sql/canRefer';
import { writeType } from '@/model/sql/writeType';
import { carriesLine, findByName, findKey, isCarried, isIdentifying, isMade } from './carriedKeys';
import type { ModelDraft } from './modelDraft';
import { findNamedAfter } from './namedAfter';
import { canShareKey, comesFrom, hasSameColumn, haveTellingName } from './oneColumn';

/** Numbers refer to numbers and texts to texts, as in PostgreSQL. A model may have no types yet. */
const canBeKeyOf = (identifier: AttrItem, item: AttrItem): boolean =>
  !item.dataType ||
  !identifier.dataType ||
  canRefer(writeType(item, 'postgresql'), writeType(identifier, 'postgresql'), 'postgresql');

const onlyOne = (items: AttrItem[]): AttrItem | undefined => (items.length === 1 ? items[0] : undefined);

/** Whether a line brings back only what began in its child: each row would refer to itself. */
export const isLoop = (draft: ModelDraft, { source, target }: DiagramEdge): boolean =>
  draft
    .identifiers(source)
    .every((item) => comesFrom(draft, { entityId: source, item }, draft.items(target)));

/**
 * What a line's child has already that is known to be the key of one of its parent's identifiers: by its name, or by what
 * an earlier line or the suggestion has left.
 */
export function findKeyColumns(
  model: Pick<ModelRecord, 'nodes'>,
  draft: ModelDraft,
  line: DiagramEdge,
): Map<AttrItem, AttrItem> {
  const { source, target, data } = line;
  const items = draft.items(target);
  const identifiers = draft.identifiers(source);
  const isSingle = identifiers.length === 1;
  const found = new Map<AttrItem, AttrItem>();
  if (source === target && !isSingle) return found;

  const search = (find: (identifier: AttrItem, free: AttrItem[]) => AttrItem | undefined) => {
    for (const identifier of identifiers) {
      if (found.has(identifier) || findKey(line, items, identifier)) continue;
      const taken = new Set(found.values());
      const free = items.filter(
        (item) =>
          item.text &&
          !taken.has(item) &&
          !carriesLine(item, line.id) &&
          findByName(items, item.text) === item,
      );
      const column = find(identifier, free);
      if (column) found.set(identifier, column);
    }
  };

  if (!isLoop(draft, line)) {
    search((identifier, free) => {
      const isNamesake = ({ text }: AttrItem) => text === identifier.text;
      const isColumn = (item: AttrItem) => hasSameColumn(item, identifier);
      const telling = free.filter((item) =>
        isCarried(item)
          ? (isNamesake(item) || isColumn(item)) && canShareKey(draft, line, identifier, item)
          : haveTellingName(identifier, item),
      );
      return telling.find((item) => isNamesake(item) && isColumn(item)) ?? telling[0];
    });
  }

  // Of identifiers, a dashed line takes only what a line has made one, and never the last.
  const isLast = draft.identifiers(target).length === 1;
  const canTake = (item: AttrItem) => !item.isIdentifier || isIdentifying(line) || (isMade(item) && !isLast);
  const left = identifiers.length - found.size;
  const suggested = isSingle && data?.matchedAttributeName;
  search((identifier, free) => {
    const own = free.filter(
      (item) =>
        !isCarried(item) &&
        canTake(item) &&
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
    const isOwn = isSingle || !isCarried(identifier);
    return (
      (isOwn ? findNamedAfter(model, line, identifier, [...own, ...brought]) : undefined) ??
      (left === 1 ? onlyOne(own.filter(({ fkRefEntityId }) => fkRefEntityId === source)) : undefined) ??
      own.find(({ text, physicalName }) => suggested && [text, physicalName].includes(suggested)) ??
      onlyOne(own.filter((item) => item.isIdentifier && item.sourceText === identifier.text))
    );
  });
  return found;
}
