import { type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import { attributesOf } from '@/model/records/lookups';
import type { ExclusiveGroup, ModelRecord, SubtypeGroup } from '@/model/records/model';
import { carriesLine, isIdentifying } from './carriedKeys';

/** Whether an exclusive choice leaves this key empty when it falls on a line that doesn't carry it. */
export function isLeftByChoice({ edgeId, isIdentifier }: AttrItem, groups: ExclusiveGroup[] = []): boolean {
  const lines = toEdgeIdList(edgeId).filter(Boolean);
  if (isIdentifier || lines.length === 0) return false;
  return groups.some(
    ({ edgeIds }) => lines.every((id) => edgeIds.includes(id)) && edgeIds.some((id) => !lines.includes(id)),
  );
}

/** Whether another line of an exclusive choice needs all keys of this one: no value of theirs has both parents. */
export function sharesItsKeys(line: DiagramEdge, items: AttrItem[], groups: ExclusiveGroup[] = []): boolean {
  const keys = items.filter((item) => carriesLine(item, line.id));
  if (isIdentifying(line) || keys.length === 0) return false;
  const others = groups.find(({ edgeIds }) => edgeIds.includes(line.id))?.edgeIds ?? [];
  return others.some((id) => id !== line.id && keys.every((key) => carriesLine(key, id)));
}

/** Whether lines share all their keys once those that are `merging` have become one. */
export const areWhollyMerged = (lineIds: string[], items: AttrItem[], merging: string[]): boolean =>
  items.every((item) => {
    const count = lineIds.filter((id) => carriesLine(item, id)).length;
    return count === 0 || count === lineIds.length || merging.includes(item.id);
  });

/** The key that an exclusive choice has made of those of its lines. They may share others, and it may have a new name. */
export function findMergedKey(
  model: Pick<ModelRecord, 'attrs'>,
  group?: ExclusiveGroup | SubtypeGroup,
): AttrItem | undefined {
  if (!group || !('mergeAttributes' in group) || !group.mergeAttributes) return undefined;
  const items = attributesOf(model, group.targetEntityId);
  const shared = items.filter((item) => group.edgeIds.every((id) => carriesLine(item, id)));
  return shared.find(({ text }) => text === group.mergedAttributeName) ?? shared.at(-1);
}
