import type { AttrItem } from '@/model/records/attributes';
import { namedAttributesOf } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { type EntityBox, isEntity } from '@/model/records/nodes';

export interface EntityWithAttributes {
  entity: EntityBox;
  entityId: string;
  entityName: string;
  attributes: AttrItem[];
}

/** The entities of a model with what stands in them, in the model's order; all of them without `entityIds`. */
export function extractEntitiesWithAttributes(
  { nodes, attrs }: Pick<ModelRecord, 'nodes' | 'attrs'>,
  { entityIds = [] }: { entityIds?: string[] } = {},
): EntityWithAttributes[] {
  const wanted = new Set(entityIds);
  return nodes
    .filter(isEntity)
    .filter(({ id }) => wanted.size === 0 || wanted.has(id))
    .map((entity) => ({
      entity,
      entityId: entity.id,
      entityName: entity.data.entityName || '알 수 없음',
      attributes: namedAttributesOf({ attrs }, entity.id),
    }));
}
