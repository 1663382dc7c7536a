/*
 * Samples a model's names as pairs, entity by entity. The limits apply after filtering, so nodes
 * that aren't entities and attributes that isNamed rejects use up none of the quota. A missing
 * physical name becomes an empty string.
 */
import { isNamed } from '@/model/records/attributes';
import { attributesOf } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { isEntity } from '@/model/records/nodes';

export interface NamePair {
  logicalName: string;
  physicalName: string;
}

export interface EntityNames extends NamePair {
  attributes: NamePair[];
}

/** The names in a model, as many as a detection looks at. */
export const listNames = (model: ModelRecord, entityCount: number, attributeCount: number): EntityNames[] =>
  model.nodes
    .filter(isEntity)
    .slice(0, entityCount)
    .map(({ id, data }) => ({
      logicalName: data.entityName,
      physicalName: data.physicalName ?? '',
      attributes: attributesOf(model, id)
        .filter(isNamed)
        .slice(0, attributeCount)
        .map(({ text, physicalName = '' }) => ({ logicalName: text, physicalName })),
    }));
