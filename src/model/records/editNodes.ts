import { isLogicalOnlyName, withoutControls } from './names';
import { type DiagramNode, type EntityBox, type EntityNodeData, isEntity, type Point } from './nodes';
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

/** What an update changes in an entity. A name in brackets makes it logical only, unless the update says otherwise. */
export function entityFields(payload: Record<string, unknown>): Record<string, unknown> {
  const fields = givenFields(payload, ENTITY_FIELDS as string[]);
  for (const name of ['entityName', 'physicalName']) {
    if (typeof fields[name] === 'string') fields[name] = withoutControls(fields[name]);
  }
  if (typeof fields.entityName === 'string') fields.logicalOnly = isLogicalOnlyName(fields.entityName);
  return { ...fields, ...givenFields(payload, ['logicalOnly']) };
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
  const rename = (node: DiagramNode) =>
    ({
      ...node,
      data: { ...node.data, ...entityFields({ entityName: wanted.get(node.id) }) },
    }) as EntityBox;
  return { renamed, nodes: nodes.map((node) => (renamed.has(node.id) ? rename(node) : node)) };
}
