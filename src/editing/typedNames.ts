import { activeModel, modelAutosave } from '@/core/state/store';
import { withName } from '@/model/attributes/editList';
import { entityFields, patchNodeData, tableFields } from '@/model/records/editNodes';
import { findAttrGroup, findNode } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { type EntityNodeData, isEntity } from '@/model/records/nodes';
import { duplicateName } from '@/model/relationships/carriedKeys';
import { changeAttributes } from '@/model/relationships/changeAttributes';
import { changeColumns } from '@/model/relationships/changeColumns';
import { itemsOfGroup } from './attributes';
import { isPhysicalWork } from './editModel';

const keep = (change: (model: ModelRecord) => Partial<ModelRecord>): void =>
  modelAutosave.keepDraft({
    modelKey: activeModel().key,
    apply: (model) => ({ ...model, ...change(model), changed: true }),
  });

/** Keeps an entity's name with the saved work while it is typed: a crash must not take it. */
export function keepTypedEntity(entityId: string, fields: Partial<EntityNodeData>): void {
  const change = isPhysicalWork() ? tableFields : entityFields;
  keep(({ nodes }) => {
    const node = findNode(nodes, entityId);
    return node && isEntity(node)
      ? { nodes: patchNodeData(nodes, entityId, change(fields, node.data)) ?? nodes }
      : {};
  });
}

/** Keeps an attribute's name as well. Nothing is asked: its keys keep theirs, and a taken name gets a number. */
export function keepTypedAttribute(
  entityId: string,
  attrId: string,
  typed: string,
  isPhysical: boolean,
): void {
  keep((model) => {
    const group = findAttrGroup(model.attrs, entityId);
    if (!group) return {};
    const items = itemsOfGroup(group, entityId);
    const others = items.filter((item) => item.id !== attrId);
    const isTaken = typed && others.some((item) => item.text === typed);
    const name = isTaken && !isPhysical ? duplicateName(typed, others) : typed;
    const next = items.map((item) => (item.id === attrId ? withName(item, name, isPhysical) : item));
    return (isPhysical ? changeColumns : changeAttributes)(model, entityId, next).model;
  });
}

export const forgetTypedName = (): void => modelAutosave.keepDraft();
