import { activeModel } from '@/core/state/store';
import { createViewState, useViewState } from '@/core/state/viewState';
import type { GroupOptions } from '@/editing/groups';
import type { DiagramEdge } from '@/model/records/edges';
import { attributesOf, findLine } from '@/model/records/lookups';
import type { ExclusiveGroup, ModelRecord, SubtypeGroup } from '@/model/records/model';
import { areWhollyMerged, findMergedKey } from '@/model/relationships/exclusiveKeys';
import type { AttrMergeInfo } from '@/model/relationships/mergeAttributes';
import { checkGroup, type GroupKind } from '@/model/relationships/relationshipGroups';

/** A group that is being put together or changed. */
export interface GroupEdit {
  /** Its lines, in the order they were picked. */
  lineIds: string[];
  /** Left out, the user has the choice. */
  kind?: GroupKind;
  /** The group as it stands in the model; a new one has none. */
  group?: ExclusiveGroup | SubtypeGroup;
  /** The attributes that are to become one with the group. */
  mergeInfo?: AttrMergeInfo;
}

export function initialOptions({ group: known, lineIds, mergeInfo }: GroupEdit): GroupOptions {
  const group: Partial<ExclusiveGroup & SubtypeGroup> = known ?? {};
  const model = activeModel();
  return {
    mergeAttributes: !!mergeInfo || !!group.mergeAttributes,
    mergedAttributeName:
      mergeInfo?.newValue ?? findMergedKey(model, known)?.text ?? group.mergedAttributeName ?? '',
    hasArc: !mergeInfo || isChoice(model, lineIds, mergeInfo),
    isExclusive: group.isExclusive ?? true,
    isComplete: group.isComplete ?? false,
    discriminator: group.discriminator ?? '',
  };
}

/** Two lines that only share a part of their keys, such as the number of a tenant, hold side by side. */
function isChoice(model: ModelRecord, lineIds: string[], { entityId, ...merging }: AttrMergeInfo): boolean {
  const lines = lineIds.flatMap((id) => findLine(model.edges, id) ?? []);
  const ids = [merging.sourceItem.id, merging.targetItem.id];
  return (
    checkGroup(model, 'exclusive', lines).valid &&
    areWhollyMerged(lineIds, attributesOf(model, entityId), ids)
  );
}

const edit = createViewState<GroupEdit | undefined>(undefined);

export const useGroupEdit = () => useViewState(edit, (now) => now);

export const useIsPickedForGroup = (lineId: string) =>
  useViewState(edit, (now) => now?.lineIds.includes(lineId) ?? false);

export const cancelGroupEdit = (): void => edit.set(undefined);

export const editGroup = (
  kind: GroupKind,
  group: ExclusiveGroup | SubtypeGroup,
  added: string[] = [],
): void => edit.set({ kind, group, lineIds: [...group.edgeIds, ...added] });

type MergeRequest = AttrMergeInfo & { sourceEdgeIds: string[]; targetEdgeIds: string[] };

/** Two keys of one entity were given the same name: perhaps only one of their lines holds at a time. */
export function offerGroupForMerge({ sourceEdgeIds, targetEdgeIds, ...mergeInfo }: MergeRequest): void {
  const lineIds = [...new Set([...sourceEdgeIds, ...targetEdgeIds])];
  edit.set({ kind: 'exclusive', lineIds, mergeInfo });
}

/** Takes a line into the group in hand, or out of it. One that keeps none of its lines stays, and a new one begins. */
export function toggleInGroup(lineId: string): void {
  const now = edit.get();
  if (!now) return;
  const others = now.lineIds.filter((id) => id !== lineId);
  const lineIds = others.length < now.lineIds.length ? others : [...others, lineId];
  const { edges } = activeModel();
  const isOwn = (id: string) => now.group?.edgeIds.includes(id) && findLine(edges, id);
  if (lineIds.length === 0) edit.set(undefined);
  else edit.set(now.group && !lineIds.some(isOwn) ? { lineIds } : { ...now, lineIds });
}

/** A double click picks a line for a group, or opens the group it belongs to or fits into. */
export function pickLineForGroup(line: DiagramEdge): void {
  const { edges, exclusiveGroups = [], subtypeGroups = [] } = activeModel();
  const holds = (group: { edgeIds: string[] }) => group.edgeIds.includes(line.id);
  const memberOf = (group: { edgeIds: string[] }) =>
    group.edgeIds.map((id) => findLine(edges, id)).find((member) => member !== undefined);

  const arc = exclusiveGroups.find(holds);
  const subtypes = subtypeGroups.find(holds);
  const nearArc = exclusiveGroups.find((group) => memberOf(group)?.target === line.target);
  const nearSubtypes = subtypeGroups.find((group) => memberOf(group)?.source === line.source);

  if (edit.get()) toggleInGroup(line.id);
  else if (arc) editGroup('exclusive', arc);
  else if (subtypes) editGroup('subtype', subtypes);
  else if (nearArc) editGroup('exclusive', nearArc, [line.id]);
  else if (nearSubtypes) editGroup('subtype', nearSubtypes, [line.id]);
  else edit.set({ lineIds: [line.id] });
}
