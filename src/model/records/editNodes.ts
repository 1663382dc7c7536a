import { isLogicalOnlyName, isRepeatedName, physicalNameAfter, textOf, withoutControls } from './names';
import {
  type DiagramNode,
  type EntityBox,
  type EntityNodeData,
  isEntity,
  NEW_ENTITY_NAME,
  type Point,
} from './nodes';
import { takenNames } from './takenNames';

/** The fields of `names` that `payload` gives a value to; an empty text, 0 and false are values. */
export function givenFields(payload: Record<string, unknown>, names: readonly string[]) {
  const given = names.filter((name) => payload[name] !== undefined && payload[name] !== null);
  return Object.fromEntries(given.map((name) => [name, payload[name]]));
}

/** The nodes with `fields` laid over the data of one of them; nothing when that changes nothing. */
export function patchNodeData(
  nodes: DiagramNode[],
  id: string | undefined,
  fields: Record<string, unknown>,
): DiagramNode[] | undefined {
  const index = nodes.findIndex((node) => node.id === id);
  if (index < 0) return undefined;
  const node = nodes[index];
  const data = node.data as Record<string, unknown>;
  if (Object.entries(fields).every(([name, value]) => data[name] === value)) return undefined;
  return nodes.with(index, { ...node, data: { ...node.data, ...fields } } as DiagramNode);
}

export const moveNode = (nodes: DiagramNode[], id: string, position: Point): DiagramNode[] =>
  nodes.map((node) => (node.id === id ? { ...node, position } : node));

const ENTITY_FIELDS: (keyof EntityNodeData)[] = [
  'entityName',
  'physicalName',
  'entityDescription',
  'isStandardCheck',
  'sizeMode',
  'isExpanded',
  'columnCount',
  'lifecycle',
];

/** What an update changes in `data`. A new name in brackets makes it logical only, unless the update says otherwise. */
export function entityFields(
  payload: Record<string, unknown>,
  data?: EntityNodeData,
): Record<string, unknown> {
  const fields = givenFields(payload, ENTITY_FIELDS as string[]);
  for (const name of ['entityName', 'physicalName']) {
    if (typeof fields[name] === 'string') fields[name] = withoutControls(fields[name]);
  }
  if (typeof fields.entityName === 'string' && fields.entityName !== data?.entityName) {
    fields.logicalOnly = isLogicalOnlyName(fields.entityName);
  }
  return { ...fields, ...givenFields(payload, ['logicalOnly']) };
}

/**
 * The same for the physical view, which shows only tables: a hidden name that just repeats the table's, or that each new
 * box has, goes along with it. Brackets then are the table's own. `entered`: the entity as it was when the user began to
 * type.
 */
export function tableFields(
  payload: Record<string, unknown>,
  data: EntityNodeData,
  entered = data,
): Record<string, unknown> {
  const fields = entityFields(payload, data);
  const { entityName = data.entityName, physicalName = data.physicalName } = fields;
  const isHidden =
    entered.entityName === NEW_ENTITY_NAME || isRepeatedName(entered.entityName, entered.physicalName);
  if (!isHidden || entityName !== data.entityName || physicalName === data.physicalName) return fields;
  const name = textOf(physicalName).trim() || entered.entityName;
  return { ...fields, entityName: name, logicalOnly: !!data.logicalOnly };
}

/**
 * Gives entities new names, by their ids. A name that another entity has or gets is left out; the ids of those
 * that were renamed tell what happened.
 */
export function renameEntities(nodes: DiagramNode[], names: ReadonlyMap<string, string>) {
  const entities = nodes.filter(isEntity).map(({ id, data }) => ({ id, name: data.entityName.trim() }));
  const wanted = new Map([...names].map(([id, name]) => [id, withoutControls(name).trim()]));
  const refused = takenNames(entities, wanted);
  const renamed = new Set(
    entities
      .filter(({ id, name }) => wanted.has(id) && wanted.get(id) !== name && !refused.has(id))
      .map(({ id }) => id),
  );
  const rename = (node: EntityBox): EntityBox => {
    const { entityName, physicalName } = node.data;
    const name = wanted.get(node.id) ?? entityName;
    const fields = {
      ...entityFields({ entityName: name }),
      physicalName: physicalNameAfter(entityName, name, physicalName),
    };
    return { ...node, data: { ...node.data, ...fields } };
  };
  return {
    renamed,
    nodes: nodes.map((node) => (isEntity(node) && renamed.has(node.id) ? rename(node) : node)),
  };
}
