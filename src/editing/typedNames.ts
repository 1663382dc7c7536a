import { activeModel, modelAutosave } from '@/core/state/store';
import { withName } from '@/model/attributes/editList';
import { entityFields, patchNodeData, tableFields } from '@/model/records/editNodes';
import { findAttrGroup, findNode } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { type EntityNodeData, isEntity } from '@/model/records/nodes';
import { duplicateName, findNamesakeOf } from '@/model/relationships/carriedKeys';
import { changeAttributes } from '@/model/relationships/changeAttributes';
import { changeColumns } from '@/model/relationships/changeColumns';
import { followIdentifierChange } from '@/model/relationships/followIdentifierChange';
import type { KeyChange, KeyQuestion } from '@/model/relationships/keyChange';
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

type TypedName = [entityId: string, attrId: string, typed: string, isPhysical: boolean];

/** Writes an attribute's name without asking: its keys keep theirs, and a taken name gets a number. */
function writeName(
  model: ModelRecord,
  entityId: string,
  attrId: string,
  typed: string,
  isPhysical: boolean,
): KeyChange & { isTaken: boolean } {
  const items = itemsOfGroup(findAttrGroup(model.attrs, entityId), entityId);
  const item = items.find(({ id }) => id === attrId);
  const isTaken = !!item && !!findNamesakeOf(items, item, typed, isPhysical);
  const name =
    isTaken && !isPhysical
      ? duplicateName(
          typed,
          items.filter((other) => other !== item),
        )
      : typed;
  const next = items.map((each) => (each === item ? withName(each, name, isPhysical) : each));
  return { ...(isPhysical ? changeColumns : changeAttributes)(model, entityId, next), isTaken };
}

/** Keeps an attribute's name as well. */
export const keepTypedAttribute = (...name: TypedName): void =>
  keep((model) => (findAttrGroup(model.attrs, name[0]) ? writeName(model, ...name).model : {}));

/** Whether an attribute can't get this name before the user has said what becomes of other attributes. */
export function raisesQuestion(...name: TypedName): boolean {
  const { model, questions, isTaken } = writeName(activeModel(), ...name);
  const isAsked = (question: KeyQuestion) =>
    question.kind !== 'follow-up' || followIdentifierChange(model, question).questions.length > 0;
  return isTaken || questions.some(isAsked);
}

export const forgetTypedName = (): void => modelAutosave.keepDraft();
