/*
 * Walks through models, entities and attributes and sorts each name into one of four lists by
 * category. Every name carries its entity and model, so a later result can say where it occurs.
 */
import { extractEntitiesWithAttributes } from '@/model/attributes/extractEntitiesWithAttributes';
import type { ModelRecord } from '@/model/records/model';
import { textOf } from '@/model/records/names';
import { byCategory, type NameCategory, type NameInModel } from './records';

const UNKNOWN = 'Unknown';

/** All names of the models in their order, each as often as it occurs. */
export function collectNames(models: ModelRecord[]): Record<NameCategory, NameInModel[]> {
  const names = byCategory((): NameInModel[] => []);
  for (const model of models) {
    const modelName = model.modelName || UNKNOWN;
    // Names without text are skipped, so a missing physical name leaves no empty row. Entities
    // pass no entityName; attributes pass that of their entity, or Unknown when it has none.
    const add = (type: NameCategory, name: unknown, entityId: string, entityName?: string) => {
      if (textOf(name)) names[type].push({ name: textOf(name), entityId, entityName, modelName, type });
    };
    for (const { entity, attributes } of extractEntitiesWithAttributes(model)) {
      const { entityName, physicalName } = entity.data;
      add('entityLogicalName', entityName, entity.id);
      add('entityPhysicalName', physicalName, entity.id);
      for (const item of attributes) {
        add('attributeLogicalName', item.text, entity.id, entityName || UNKNOWN);
        add('attributePhysicalName', item.physicalName, entity.id, entityName || UNKNOWN);
      }
    }
  }
  return names;
}
