import type { LocationHistoryEntry } from '@/core/state/commonState';
import { physicalNameIn } from '@/model/attributes/nameColumns';
import type { AttrItem } from '@/model/records/attributes';
import { labelModels } from '@/model/records/labelModels';
import type { ModelRecord } from '@/model/records/model';
import { textOf } from '@/model/records/names';
import { isMemo } from '@/model/records/nodes';

/** A place that a search found, in the form in which the way back to it is remembered. */
export interface SearchHit extends Omit<LocationHistoryEntry, 'timestamp'> {
  type: 'model' | 'entity' | 'attribute';
  subText: string;
}

export interface SearchResults {
  models: SearchHit[];
  entities: SearchHit[];
  attributes: SearchHit[];
  total: number;
  /** There are more hits than these. */
  isCut: boolean;
}

export const MIN_SEARCH_LENGTH = 2;
const MAX_HITS = 50;

const withPhysical = (name: string, physicalName = ''): string =>
  physicalName ? `${name} (${physicalName})` : name;

/** In some files the name of an attribute is in another field. */
const nameOf = (item: AttrItem): string => item.text || textOf(item.attributeName);

const namesIn = new WeakMap<AttrItem[], string>();

/** Whether any attribute can have `wanted` in its names. Most lists are done with by this one look. */
function mayHold(items: AttrItem[], wanted: string): boolean {
  let names = namesIn.get(items);
  if (names === undefined) {
    const all = items.flatMap((item) => [nameOf(item), physicalNameIn(items, item)]);
    names = all.join('\n').toLowerCase();
    namesIn.set(items, names);
  }
  return names.includes(wanted);
}

/**
 * Models, entities and attributes whose logical or physical name holds `text`; at most 50 of each kind. `labels` tell
 * apart models of one name.
 */
export function searchModels(
  text: string,
  openModels: ModelRecord[],
  labels = labelModels(openModels),
): SearchResults {
  const wanted = text.trim().toLowerCase();
  const results: SearchResults = { models: [], entities: [], attributes: [], total: 0, isCut: false };
  if (wanted.length < MIN_SEARCH_LENGTH) return results;
  const { models, entities, attributes } = results;
  const matches = (...names: (string | undefined)[]) =>
    names.some((name) => name?.toLowerCase().includes(wanted));

  for (const model of openModels) {
    const { key: modelKey, modelName } = model;
    const label = labels.get(modelKey) ?? modelName;
    const place = { modelKey, modelName, entityId: null, entityName: null, attrId: null, attrName: null };
    if (models.length <= MAX_HITS && matches(modelName)) {
      models.push({ ...place, type: 'model', displayText: label, subText: '' });
    }
    const entityNames = new Map<string, string>();
    for (const node of model.nodes ?? []) {
      if (isMemo(node)) continue;
      const entityName = String(node.data.entityName ?? '');
      const physicalName = String(node.data.physicalName ?? '');
      entityNames.set(node.id, entityName);
      if (entities.length <= MAX_HITS && matches(entityName, physicalName)) {
        const displayText = withPhysical(entityName, physicalName);
        entities.push({
          ...place,
          entityId: node.id,
          entityName,
          type: 'entity',
          displayText,
          subText: label,
        });
      }
    }
    for (const { entityId, items } of model.attrs ?? []) {
      if (attributes.length > MAX_HITS) break;
      const entityName = entityNames.get(entityId);
      if (entityName === undefined || !mayHold(items, wanted)) continue;
      for (const [attrIndex, item] of items.entries()) {
        const attrName = nameOf(item);
        const columnName = physicalNameIn(items, item);
        if (attributes.length > MAX_HITS || !matches(attrName, columnName)) continue;
        attributes.push({
          ...place,
          entityId,
          entityName,
          attrId: item.id,
          attrName,
          attrIndex,
          type: 'attribute',
          displayText: withPhysical(attrName, columnName),
          subText: `${entityName} - ${label}`,
        });
      }
    }
  }
  for (const hits of [models, entities, attributes]) {
    // One hit more than is shown was looked for, only to know whether there are more.
    if (hits.splice(MAX_HITS).length > 0) results.isCut = true;
  }
  results.total = models.length + entities.length + attributes.length;
  return results;
}
