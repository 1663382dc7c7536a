import { type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import { attributesOf, findLine } from '@/model/records/lookups';
import type { ExclusiveGroup, ModelRecord, SubtypeGroup } from '@/model/records/model';
import { carriesLine, findKey, isIdentifying } from './carriedKeys';

/** Whether an exclusive choice leaves this key empty when it falls on a line that doesn't carry it. */
export const isLeftByChoice = (item: AttrItem, groups?: ExclusiveGroup[]): boolean =>
  !item.isIdentifier && isOfOneChoice(item, groups);

/** Whether exclusive choices may leave this key empty, since they all fall on lines that don't carry it. */
export function isOfOneChoice({ edgeId }: AttrItem, groups: ExclusiveGroup[] = []): boolean {
  const lines = toEdgeIdList(edgeId).filter(Boolean);
  const isLeft = (line: string) =>
    groups.some(({ edgeIds }) => edgeIds.includes(line) && edgeIds.some((id) => !lines.includes(id)));
  return lines.length > 0 && lines.every(isLeft);
}

/**
 * Whether another line of an exclusive choice needs all keys of this one: no value of theirs has both parents. An
 * identifying line with only a part of the other's keys, such as the number of a tenant, holds all the same.
 */
export function sharesItsKeys(line: DiagramEdge, items: AttrItem[], groups: ExclusiveGroup[] = []): boolean {
  const keysOf = (id: string) => items.filter((item) => carriesLine(item, id));
  const keys = keysOf(line.id);
  if (keys.length === 0) return false;
  const others = groups.find(({ edgeIds }) => edgeIds.includes(line.id))?.edgeIds ?? [];
  return others.some(
    (id) =>
      id !== line.id &&
      keys.every((key) => carriesLine(key, id)) &&
      (!isIdentifying(line) || keysOf(id).length === keys.length),
  );
}

/** Whether lines share all their keys once those that are `merging` have become one. */
export const areWhollyMerged = (lineIds: string[], items: AttrItem[], merging: string[]): boolean =>
  items.every((item) => {
    const count = lineIds.filter((id) => carriesLine(item, id)).length;
    return count === 0 || count === lineIds.length || merging.includes(item.id);
  });

/** The key that an exclusive choice has made of those of its lines. They may share others, and it may have a new name. */
export function findMergedKey(
  model: Pick<ModelRecord, 'attrs' | 'edges'>,
  group?: ExclusiveGroup | SubtypeGroup,
): AttrItem | undefined {
  if (!group || !('mergeAttributes' in group) || !group.mergeAttributes) return undefined;
  const items = attributesOf(model, group.targetEntityId);
  const shared = items.filter((item) => group.edgeIds.every((id) => carriesLine(item, id)));
  const lines = group.edgeIds.flatMap((id) => findLine(model.edges, id) ?? []);
  const identifiers = lines.map((line) =>
    attributesOf(model, line.source).filter(({ isIdentifier, text }) => isIdentifier && text),
  );
  const namesInParents = (key: AttrItem) =>
    lines.flatMap((line, i) => identifiers[i].find((item) => findKey(line, items, item) === key)?.text ?? []);
  // What is called the same in all parents, such as the number of a tenant, was one key before.
  const isMerged = ({ text }: AttrItem) =>
    !identifiers.every((ofParent) => ofParent.some((item) => item.text === text));
  return (
    shared.find(({ text }) => text === group.mergedAttributeName) ??
    shared.find((key) => new Set(namesInParents(key)).size > 1) ??
    shared.findLast(isMerged)
  );
}
