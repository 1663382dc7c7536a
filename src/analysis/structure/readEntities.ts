import {
  type EntityWithAttributes,
  extractEntitiesWithAttributes,
} from '@/model/attributes/extractEntitiesWithAttributes';
import { typeText } from '@/model/attributes/typeText';
import { findAttrGroup } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { textOf } from '@/model/records/names';
import { NEW_ENTITY_NAME } from '@/model/records/nodes';
import { isCarried } from '@/model/relationships/carriedKeys';

/** What the analyses see of an attribute. */
export interface Attribute {
  id: string;
  /** The logical name; empty when there is only a physical one. */
  name: string;
  physicalName: string;
  /** With its length, as "VARCHAR(20)"; empty without a type. */
  dataType: string;
  isIdentifier: boolean;
  isNotNull: boolean;
  /** A relationship brought it. */
  isForeignKey: boolean;
  /** The attribute is a unique key on its own. */
  isUnique: boolean;
}

export interface Entity {
  id: string;
  name: string;
  physicalName: string;
  description: string;
  attributes: Attribute[];
}

type Boxes = Pick<ModelRecord, 'nodes' | 'attrs'>;

/** The entities of a model in its order, without rows that still wait for a name; all of them without `ids`. */
export const readEntities = (model: Boxes, ids?: string[]): Entity[] =>
  extractEntitiesWithAttributes(model, { entityIds: ids }).map((found) => readEntity(model, found));

/** `readEntities` for all of a big model, without a standstill of the page. */
export async function readAllEntities(model: Boxes, breathe: () => Promise<void>): Promise<Entity[]> {
  const entities: Entity[] = [];
  for (const found of extractEntitiesWithAttributes(model)) {
    await breathe();
    entities.push(readEntity(model, found));
  }
  return entities;
}

function readEntity({ attrs }: Boxes, { entity: { id, data }, attributes }: EntityWithAttributes): Entity {
  const uniqueKeys = findAttrGroup(attrs, id)?.uniqueKeys ?? [];
  return {
    id,
    name: textOf(data.entityName).trim(),
    physicalName: textOf(data.physicalName).trim(),
    description: textOf(data.entityDescription),
    attributes: attributes.map((item) => ({
      id: item.id,
      name: item.text.trim(),
      physicalName: textOf(item.physicalName).trim(),
      dataType: item.dataType ? typeText(item) : '',
      isIdentifier: !!item.isIdentifier,
      isNotNull: !!item.isNotNull,
      isForeignKey: isCarried(item),
      isUnique: uniqueKeys.some((key) => key.length === 1 && key[0] === item.id),
    })),
  };
}

/**
 * How an entity is called on the screen and in prompts. Tables that were only ever drawn in the physical view may all
 * bear the name of a new box.
 */
export const nameOf = ({ name, physicalName }: Pick<Entity, 'name' | 'physicalName'>): string =>
  (name === NEW_ENTITY_NAME && physicalName) || name || '알 수 없음';

export const attributeNameOf = ({ name, physicalName }: Attribute): string => name || physicalName;
