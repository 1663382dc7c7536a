/*
 * Builds the reducers that add, patch and remove the exclusive and subtype groups of the active
 * model, and that keep their line ids right when a line goes or gets another id. Both kinds of
 * group share the same makers, which differ only in the list that they are given. Each change goes
 * through `changeGroups`, which hands the new list to `changeActive` together with `changed:
 * true`. A model may have no list at all: adding makes an empty one first, while the other actions
 * then leave the state as it is.
 */
import { randomId } from '@/model/records/ids';
import type { ExclusiveGroup, SubtypeGroup } from '@/model/records/model';
import { withoutLines } from '@/model/relationships/relationshipGroups';
import { changeActive } from './changeModel';
import type { CommonState } from './commonState';
import { reduce } from './reduce';

type Group = ExclusiveGroup | SubtypeGroup;
type ListName = 'exclusiveGroups' | 'subtypeGroups';

const changeGroups = <G extends Group>(
  state: CommonState,
  name: ListName,
  change: (groups: G[]) => G[],
): CommonState => {
  const groups = state.modelInfo[name] as G[] | undefined;
  // Gives back the same state object, so that a model without such groups doesn't count as
  // changed.
  if (!groups) return state;
  return changeActive(state, { [name]: change(groups), changed: true });
};

/**
 * Fields that the patch lacks stay, but one that it holds as undefined replaces the old value.
 */
const update = <G extends Group>(name: ListName) =>
  reduce((state: CommonState, patch: Partial<G> & { id: string }) =>
    changeGroups<G>(state, name, (groups) =>
      groups.map((group) => (group.id === patch.id ? { ...group, ...patch } : group)),
    ),
  );

const remove = (name: ListName) =>
  reduce((state: CommonState, id: string) =>
    changeGroups(state, name, (groups) => groups.filter((group) => group.id !== id)),
  );

const removeEdge = (name: ListName) =>
  reduce((state: CommonState, edgeId: string) =>
    changeGroups(state, name, (groups) => withoutLines(groups, new Set([edgeId]))),
  );

/**
 * Swaps the id in its place, which keeps the order of the lines: with e1 renamed to e9, ['e1',
 * 'e2'] becomes ['e9', 'e2'].
 */
const renameEdge = (name: ListName) =>
  reduce((state: CommonState, { oldEdgeId, newEdgeId }: { oldEdgeId: string; newEdgeId: string }) =>
    changeGroups(state, name, (groups) =>
      groups.map((group) => ({
        ...group,
        edgeIds: group.edgeIds.map((id) => (id === oldEdgeId ? newEdgeId : id)),
      })),
    ),
  );

/**
 * Without the empty list `changeGroups` would return early, and the first group of a model would
 * be lost.
 */
const withList = (state: CommonState, name: ListName): CommonState =>
  state.modelInfo[name] ? state : { ...state, modelInfo: { ...state.modelInfo, [name]: [] } };

type New<G extends Group, Required extends keyof G> = Pick<G, Required> & Partial<G>;

/**
 * Adding makes `id` and `createdAt` itself, even if they are given. The defaults stand behind
 * `??`, so that a given false or empty text stays.
 */
export const groupReducers = {
  addExclusiveGroup: reduce((state: CommonState, given: New<ExclusiveGroup, 'edgeIds' | 'targetEntityId'>) =>
    changeGroups<ExclusiveGroup>(withList(state, 'exclusiveGroups'), 'exclusiveGroups', (groups) => [
      ...groups,
      {
        id: randomId(10),
        edgeIds: given.edgeIds,
        targetEntityId: given.targetEntityId,
        notation: given.notation ?? 'BARKER',
        mergeAttributes: given.mergeAttributes ?? false,
        mergedAttributeName: given.mergedAttributeName ?? '',
        createdAt: new Date().toISOString(),
      },
    ]),
  ),
  updateExclusiveGroup: update<ExclusiveGroup>('exclusiveGroups'),
  removeExclusiveGroup: remove('exclusiveGroups'),
  removeEdgeFromExclusiveGroups: removeEdge('exclusiveGroups'),
  updateExclusiveGroupEdgeId: renameEdge('exclusiveGroups'),

  addSubtypeGroup: reduce((state: CommonState, given: New<SubtypeGroup, 'edgeIds' | 'sourceEntityId'>) =>
    changeGroups<SubtypeGroup>(withList(state, 'subtypeGroups'), 'subtypeGroups', (groups) => [
      ...groups,
      {
        id: randomId(10),
        edgeIds: given.edgeIds,
        sourceEntityId: given.sourceEntityId,
        notation: given.notation ?? 'BARKER',
        isExclusive: given.isExclusive ?? true,
        isComplete: given.isComplete ?? false,
        discriminator: given.discriminator ?? '',
        createdAt: new Date().toISOString(),
      },
    ]),
  ),
  updateSubtypeGroup: update<SubtypeGroup>('subtypeGroups'),
  removeSubtypeGroup: remove('subtypeGroups'),
  removeEdgeFromSubtypeGroups: removeEdge('subtypeGroups'),
  updateSubtypeGroupEdgeId: renameEdge('subtypeGroups'),
};
