/*
 * Keeps which lines are being picked for an exclusive group and for a subtype group, as two modes
 * side by side in one view state. A double click enters through `pickLineForGroup`, which adds to
 * or takes from a mode that is active, or else starts one from the groups in the model. Each
 * change writes a whole new mode for its kind and leaves the other kind as it was. The model
 * itself is only read here.
 */
import { activeModel } from '@/core/state/store';
import { createViewState, useViewState } from '@/diagram/viewState';
import type { DiagramEdge } from '@/model/records/edges';
import { findLine } from '@/model/records/lookups';
import type { ExclusiveGroup, SubtypeGroup } from '@/model/records/model';
import type { AttrMergeInfo } from '@/model/relationships/mergeAttributes';
import type { GroupKind } from '@/model/relationships/relationshipGroups';

/** Lines being picked for a group, in the order they were picked. */
export interface GroupEditState<Group = ExclusiveGroup | SubtypeGroup> {
  active: boolean;
  pendingEdgeIds: string[];
  editingGroup: Group | null;
  /** The attributes that are to become one with the group. */
  mergeInfo?: AttrMergeInfo;
}

interface GroupModes {
  exclusive: GroupEditState<ExclusiveGroup>;
  subtype: GroupEditState<SubtypeGroup>;
}

/**
 * Shared by both kinds and put back on cancelling, so changes must build new objects and lists and
 * not write into this one.
 */
const IDLE = { active: false, pendingEdgeIds: [], editingGroup: null };
const modes = createViewState<GroupModes>({ exclusive: IDLE, subtype: IDLE });

export const useGroupModes = () => useViewState(modes, (both) => both);

export const useIsPendingInGroup = (lineId: string) =>
  useViewState(modes, ({ exclusive, subtype }) =>
    [exclusive, subtype].some(({ pendingEdgeIds }) => pendingEdgeIds.includes(lineId)),
  );

const setMode = <Kind extends GroupKind>(kind: Kind, mode: GroupModes[Kind]): void =>
  modes.set({ ...modes.get(), [kind]: mode });

export const cancelGroupMode = (kind: GroupKind): void => setMode(kind, IDLE);

export const cancelGroupModes = (): void => {
  cancelGroupMode('exclusive');
  cancelGroupMode('subtype');
};

/**
 * Holds no `editingGroup`, so each caller has to add the group, or null for a new one.
 */
const edit = (pendingEdgeIds: string[]) => ({ active: true, pendingEdgeIds });

export const editExclusiveGroup = (group: ExclusiveGroup, added: string[] = []): void =>
  setMode('exclusive', { ...edit([...group.edgeIds, ...added]), editingGroup: group });

export const editSubtypeGroup = (group: SubtypeGroup, added: string[] = []): void =>
  setMode('subtype', { ...edit([...group.edgeIds, ...added]), editingGroup: group });

type MergeRequest = AttrMergeInfo & { sourceEdgeIds: string[]; targetEdgeIds: string[] };

/** Two keys of one entity were given the same name: perhaps only one of their lines holds at a time. */
export function offerGroupForMerge({ sourceEdgeIds, targetEdgeIds, ...mergeInfo }: MergeRequest): void {
  // A line named on both sides counts once: a, b and b, c give a, b, c.
  const ids = [...new Set([...sourceEdgeIds, ...targetEdgeIds])];
  setMode('exclusive', { ...edit(ids), editingGroup: null, mergeInfo });
}

export function removeFromGroup(kind: GroupKind, lineId: string): void {
  const mode = modes.get()[kind];
  // Taking b from a, b leaves a; taking a as well ends the mode, and the group being edited and
  // any `mergeInfo` go with it.
  const left = mode.pendingEdgeIds.filter((id) => id !== lineId);
  if (left.length === 0) cancelGroupMode(kind);
  else setMode(kind, { ...mode, pendingEdgeIds: left } as GroupModes[typeof kind]);
}

function toggle(kind: GroupKind, lineId: string): void {
  const mode = modes.get()[kind];
  if (mode.pendingEdgeIds.includes(lineId)) removeFromGroup(kind, lineId);
  else {
    const pendingEdgeIds = [...mode.pendingEdgeIds, lineId];
    setMode(kind, { ...mode, pendingEdgeIds } as GroupModes[typeof kind]);
  }
}

/** A double click picks a line for a group, or opens the group it belongs to or fits into. */
export function pickLineForGroup(line: DiagramEdge): void {
  const { edges, exclusiveGroups = [], subtypeGroups = [] } = activeModel();
  const holds = (group: { edgeIds: string[] }) => group.edgeIds.includes(line.id);
  // The first line of the group that still exists speaks for all of them. With none left the
  // result is undefined, which matches no entity.
  const memberOf = (group: { edgeIds: string[] }) =>
    group.edgeIds.map((id) => findLine(edges, id)).find((member) => member !== undefined);

  const arc = exclusiveGroups.find(holds);
  const subtypes = subtypeGroups.find(holds);
  // Arcs are matched by the entity where their lines end, subtypes by the one where they start.
  const nearArc = exclusiveGroups.find((group) => memberOf(group)?.target === line.target);
  const nearSubtypes = subtypeGroups.find((group) => memberOf(group)?.source === line.source);

  // An active mode comes before all groups, so a second double click on a line takes it out again
  // instead of reopening its group.
  const { exclusive, subtype } = modes.get();
  if (subtype.active) toggle('subtype', line.id);
  else if (exclusive.active) toggle('exclusive', line.id);
  else if (arc) editExclusiveGroup(arc);
  else if (subtypes) editSubtypeGroup(subtypes);
  else if (nearArc) editExclusiveGroup(nearArc, [line.id]);
  else if (nearSubtypes) editSubtypeGroup(nearSubtypes, [line.id]);
  else setMode('exclusive', { ...edit([line.id]), editingGroup: null });
}
