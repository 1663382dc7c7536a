import { type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import type { ExclusiveGroup } from '@/model/records/model';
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
