/*
 * Changes attribute groups, one per entity, in the active model or in the one that a payload names
 * by key. Reducers without a model key go through `changeActive`, the others through
 * `changeModel`; both write the model on show and its entry among the open models together. Edits
 * of one entity's items pass through `changeItems`, which gives back the same state when nothing
 * changed. Only the reducers that name a model set `changed` on it themselves.
 */
import { logError } from '@/core/support/logging';
import { applyQuality, type InspectedColumn } from '@/model/attributes/quality';
import { type AttrGroup, type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import { changeActive, changeModel } from './changeModel';
import type { CommonState } from './commonState';
import { logAction } from './logAction';
import { reduce } from './reduce';

/** Gives one entity new items; an unknown entity, or the same list, changes nothing. */
function changeItems(
  state: CommonState,
  entityId: string,
  change: (items: AttrItem[]) => AttrItem[],
): CommonState {
  const { attrs } = state.modelInfo;
  const index = attrs.findIndex((group) => group.entityId === entityId);
  if (index < 0) return state;
  const group = attrs[index];
  const items = change(group.items);
  // Identity decides, not content: a `change` that has nothing to do must return the list it was
  // given. An equal copy would count as an edit and make a new model record.
  return items === group.items
    ? state
    : changeActive(state, { attrs: attrs.with(index, { ...group, items }) });
}

const addOrReplace = (attrs: AttrGroup[], payload: AttrGroup | AttrGroup[]): AttrGroup[] => {
  // One group or a list of groups is accepted; `flat` makes a list of either.
  const given = [payload].flat();
  const ids = new Set(given.map((group) => group.entityId));
  // Replaced groups lose their place: [A, B, C] with a new B gives [A, C, B].
  return [...attrs.filter((group) => !ids.has(group.entityId)), ...given];
};

export interface EntityItems {
  entityId: string;
  items: AttrItem[];
}

function appendNewItems(items: AttrItem[], given: AttrItem[]): AttrItem[] {
  const known = new Set(items.map((item) => item.id));
  // Items without an id, and those whose id the entity already has, are left out, so existing
  // items are never overwritten here. With known ids 1 and 2, given 2 and 3 adds only 3.
  const fresh = given.filter((item) => item.id && !known.has(item.id));
  return fresh.length > 0 ? [...items, ...fresh] : items;
}

function replaceMultiple(state: CommonState, { updates }: { updates: EntityItems[] }): CommonState {
  if (!Array.isArray(updates)) {
    logError('Invalid updates payload:', updates);
    return state;
  }
  logAction('replaceMultipleAttrItems', updates.length, updates);
  // When an entity is named twice, its last update wins. Updates for entities without a group have
  // no effect, as only existing groups are walked through below.
  const next = new Map(updates.map((update) => [update.entityId, update.items]));
  const attrs = state.modelInfo.attrs.map((group) => {
    const items = next.get(group.entityId);
    // An empty list is truthy, so it does clear the items; only entities without an update keep
    // their group object.
    return items ? { ...group, items } : group;
  });
  return changeActive(state, { attrs });
}

export interface QualityOfModel {
  modelKey: string;
  entityId?: string;
  /** Inspection results by physical attribute name. */
  qualityByAttr: Record<string, InspectedColumn>;
}

function applyQualityResults(state: CommonState, payload: QualityOfModel): CommonState {
  const { modelKey, entityId, qualityByAttr } = payload;
  // The active model is read from the working copy, any other from the open models. A key that
  // fits neither leaves the state as it is.
  const model = state.modelInfo.key === modelKey ? state.modelInfo : state.multiModelData[modelKey];
  if (!model?.attrs) return state;
  return changeModel(state, modelKey, {
    attrs: applyQuality(model.attrs, qualityByAttr, entityId),
    changed: true,
  });
}

/** The actions that change the attributes of the active model, or of the one they name. */
export const attributeReducers = {
  addAttrs: reduce((state: CommonState, given: AttrGroup | AttrGroup[]) =>
    changeActive(state, { attrs: [...state.modelInfo.attrs, ...[given].flat()] }),
  ),

  replaceAttrs: reduce((state: CommonState, attrs: AttrGroup[]) => changeActive(state, { attrs })),

  addOrReplaceAttrs: reduce((state: CommonState, given: AttrGroup | AttrGroup[]) =>
    changeActive(state, { attrs: addOrReplace(state.modelInfo.attrs, given) }),
  ),

  replaceAttrItems: reduce((state: CommonState, { entityId, items }: EntityItems) =>
    changeItems(state, entityId, () => items),
  ),

  mergeItems: reduce((state: CommonState, { entityId, items }: EntityItems) => {
    logAction('mergeItems', items.length, items);
    return changeItems(state, entityId, (old) => appendNewItems(old, items));
  }),

  /** Takes out the attributes that are there for this line alone. */
  removeEdgeItem: reduce((state: CommonState, { entityId, edgeId }: { entityId: string; edgeId: string }) =>
    changeItems(state, entityId, (items) => {
      // The ids are joined with commas and compared as a whole: for edge "e1", an item of "e1"
      // goes, while one of "e1,e2" stays because another line still needs it. An item without ids
      // would match only an empty `edgeId`.
      const left = items.filter((item) => toEdgeIdList(item.edgeId).join() !== edgeId);
      // Handing back the old list when nothing went lets `changeItems` keep the state.
      return left.length < items.length ? left : items;
    }),
  ),

  replaceMultipleAttrItems: reduce(replaceMultiple),

  updateModelAttrsById: reduce(
    (state: CommonState, { modelKey, attrs }: { modelKey: string; attrs: AttrGroup[] }) =>
      changeModel(state, modelKey, { attrs, changed: true }),
  ),

  applyQualityResults: reduce(applyQualityResults),
};
