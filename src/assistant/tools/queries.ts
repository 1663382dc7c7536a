/*
 * Reads entities, attributes, lines and positions out of a model and shapes them into plain
 * records for the tools' answers. The functions get the model as an argument, keep no state and
 * change nothing. Names of entities are resolved by `findEntity`, and attributes that are listed
 * or searched come from `columnsOf`, so that their physical names are the same in every answer.
 * The advice on positions builds on the position lookup.
 */
import { findEntityNodeByName } from '@/model/attributes/attributeCommands';
import { physicalNameIn } from '@/model/attributes/nameColumns';
import { writeSize } from '@/model/attributes/typeText';
import type { Area } from '@/model/layout/area';
import { freePlaceBelow } from '@/model/layout/freePlaces';
import type { AttrItem } from '@/model/records/attributes';
import { entityNameOf, getIncomingEdges, getOutgoingEdges, namedAttributesOf } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { type EntityBox, isEntity, type Point, type Size } from '@/model/records/nodes';
import { isConfirmed, isIdentifying } from '@/model/relationships/carriedKeys';

/**
 * The parts of a model that are read here. Helpers that need less pick less, so they can be called
 * with a smaller object.
 */
type Model = Pick<ModelRecord, 'modelName' | 'modelDescription' | 'nodes' | 'edges' | 'attrs'>;

export interface AttributeSummary {
  attributeName: string;
  physicalName: string;
  dataType: string;
  dataLength: string;
  isIdentifier: boolean;
}

export interface AttributeInfoResult extends AttributeSummary {
  attributeDescription: string;
}

export interface ModelInfoResult {
  modelName: string;
  modelDescription: string;
  entityCount: number;
  relationshipCount: number;
  entities: { id: string; entityName: string; physicalName: string; attributeCount: number }[];
}

export interface EntityListResult {
  modelName: string;
  entityCount: number;
  entities: EntityListItem[];
}

interface EntityListItem {
  entityName: string;
  physicalName: string;
  entityDescription: string;
  attributeCount: number;
  relationshipCount: number;
  /**
   * Missing when attributes were not asked for, and also when the entity has none.
   */
  attributes?: AttributeSummary[];
}

export interface EntityInfoResult {
  id: string;
  entityName: string;
  physicalName: string;
  entityDescription: string;
  attributes: AttributeInfoResult[];
  relationships: {
    relationType: string;
    /** Only of a suggestion. */
    status?: string;
    /**
     * Seen from the entity asked about: outgoing if it is the source of the line.
     */
    direction: 'outgoing' | 'incoming';
    relatedEntity: string;
  }[];
}

export interface AttributeSearchResult {
  entityId: string;
  entityName: string;
  physicalName: string;
  matchedAttributes: AttributeSummary[];
}

export interface EntitySearchResult {
  entityId: string;
  entityName: string;
  physicalName: string;
  attributeCount: number;
  identifierCount: number;
}

export interface EntityPositionsResult {
  success: boolean;
  /**
   * Keyed by the names as they were asked for, not by the entities' own. Two spellings of one
   * entity give two entries, and a name given twice gives one.
   */
  positions: Record<string, { entityId: string } & Point & Size>;
  notFound: string[];
}

export const entitiesOf = ({ nodes }: Pick<Model, 'nodes'>): EntityBox[] => nodes.filter(isEntity);

/** The entity a tool speaks of: the one with exactly this name, else one whose name differs in blanks and case. */
export function findEntity(model: Pick<Model, 'nodes'>, name: string): EntityBox | undefined {
  // A blank name finds nothing, whatever the model holds.
  if (!name.trim()) return undefined;
  const node = findEntityNodeByName(model.nodes, name);
  return node && isEntity(node) ? node : undefined;
}

const namesOf = ({ data }: EntityBox) => ({
  entityName: data.entityName,
  physicalName: data.physicalName ?? '',
});

/**
 * An attribute without a type is shown as `unknownType`. `getEntityList` passes an empty text
 * instead of the default, so that its list leaves the type open.
 */
export const summaryOf = (item: AttrItem, unknownType = 'VARCHAR'): AttributeSummary => ({
  attributeName: item.text,
  physicalName: item.physicalName ?? '',
  dataType: item.dataType || unknownType,
  dataLength: writeSize(item),
  isIdentifier: !!item.isIdentifier,
});

/** The attributes of an entity, called as their columns in scripts. */
function columnsOf(model: Pick<Model, 'attrs'>, entityId: string): AttrItem[] {
  const items = namedAttributesOf(model, entityId);
  // Makes copies, so the physical names filled in here do not get into the model. Each name is
  // worked out against the unchanged list.
  return items.map((item) => ({ ...item, physicalName: physicalNameIn(items, item) }));
}

const infoOf = (item: AttrItem): AttributeInfoResult => ({
  ...summaryOf(item),
  attributeDescription: item.description ?? '',
});

export const modelNameOf = ({ modelName }: Pick<Model, 'modelName'>): string => modelName || '(이름 없음)';

/** Every line that touches the entity; one from it to itself counts once. */
function linesAt({ edges }: Pick<Model, 'edges'>, id: string) {
  // A line from the entity to itself is among the outgoing ones already. With one such line and
  // one from another entity the result has 2 lines, not 3.
  const incoming = getIncomingEdges(edges, id).filter((line) => line.source !== id);
  return [...getOutgoingEdges(edges, id), ...incoming];
}

export function getModelInfo(model: Model): ModelInfoResult {
  const entities = entitiesOf(model);
  return {
    modelName: modelNameOf(model),
    modelDescription: model.modelDescription ?? '',
    entityCount: entities.length,
    relationshipCount: model.edges.length,
    entities: entities.map((node) => ({
      id: node.id,
      ...namesOf(node),
      attributeCount: namedAttributesOf(model, node.id).length,
    })),
  };
}

export function getEntityList(model: Model, includeAttributes = false): EntityListResult {
  const entities = entitiesOf(model).map((node): EntityListItem => {
    const items = columnsOf(model, node.id);
    return {
      ...namesOf(node),
      entityDescription: node.data.entityDescription ?? '',
      attributeCount: items.length,
      relationshipCount: linesAt(model, node.id).length,
      ...(includeAttributes && items.length > 0 && { attributes: items.map((item) => summaryOf(item, '')) }),
    };
  });
  return { modelName: modelNameOf(model), entityCount: entities.length, entities };
}

export function getEntityInfo(model: Model, entityName: string): EntityInfoResult | undefined {
  const node = findEntity(model, entityName);
  if (!node) return undefined;
  // The set only marks the lines; filtering `model.edges` by it below keeps the model's order
  // instead of putting outgoing lines first. This compares objects, so `linesAt` has to return the
  // lines themselves and not copies. A line from the entity to itself is listed once, as outgoing.
  const touching = new Set(linesAt(model, node.id));
  return {
    id: node.id,
    ...namesOf(node),
    entityDescription: node.data.entityDescription ?? '',
    attributes: columnsOf(model, node.id).map(infoOf),
    relationships: model.edges
      .filter((line) => touching.has(line))
      .map((line) => ({
        relationType: isIdentifying(line) ? 'IR' : 'NR',
        ...(!isConfirmed(line) && { status: '미확정' }),
        direction: line.source === node.id ? 'outgoing' : 'incoming',
        relatedEntity: entityNameOf(model.nodes, line.source === node.id ? line.target : line.source),
      })),
  };
}

export function getAttributeInfo(
  model: Model,
  entityName: string,
  attributeName: string,
): AttributeInfoResult | undefined {
  const node = findEntity(model, entityName);
  // An unknown entity gives an empty list, so the caller gets undefined just as for an unknown
  // attribute.
  const items = node ? columnsOf(model, node.id) : [];
  // Only blanks at the ends are ignored here; case counts, unlike in the lookup of entities. The
  // first of several equal names wins.
  const item = items.find(({ text }) => text.trim() === attributeName.trim());
  return item && infoOf(item);
}

export interface SearchOptions {
  exactMatch?: boolean;
  caseSensitive?: boolean;
}

/** Whether one of an object's names is what is looked for, or holds it. */
function matcher(term: string, { exactMatch, caseSensitive }: SearchOptions) {
  // Both sides are folded the same way, so a search ignores case unless `caseSensitive` is set. A
  // missing name counts as empty. An empty term is held by every name, but with `exactMatch` it
  // fits only empty ones.
  const fold = (text: string) => (caseSensitive ? text : text.toLowerCase());
  const wanted = fold(term);
  return (...names: (string | undefined)[]) =>
    names.some((name = '') => (exactMatch ? fold(name) === wanted : fold(name).includes(wanted)));
}

export function searchEntitiesByAttribute(
  model: Model,
  term: string,
  options: SearchOptions = {},
): AttributeSearchResult[] {
  const isWanted = matcher(term, options);
  return entitiesOf(model).flatMap((node) => {
    // Searches the physical names that `columnsOf` works out, so the term can also be a column
    // name as scripts show it.
    const matched = columnsOf(model, node.id).filter((item) => isWanted(item.text, item.physicalName));
    if (matched.length === 0) return [];
    return { entityId: node.id, ...namesOf(node), matchedAttributes: matched.map((item) => summaryOf(item)) };
  });
}

export function searchEntities(
  model: Model,
  term: string,
  options: SearchOptions = {},
): EntitySearchResult[] {
  const isWanted = matcher(term, options);
  return entitiesOf(model)
    .filter(({ data }) => isWanted(data.entityName, data.physicalName))
    .map((node) => {
      const items = namedAttributesOf(model, node.id);
      return {
        entityId: node.id,
        ...namesOf(node),
        attributeCount: items.length,
        identifierCount: items.filter((item) => item.isIdentifier).length,
      };
    });
}

/** Halves go up: -20.5 becomes -20. */
export const roundPoint = ({ x, y }: Point): Point => ({ x: Math.round(x), y: Math.round(y) });

/**
 * Looks up each name and sorts the outcome into places and misses. One miss makes `success` false,
 * yet the places that were found are still returned. An empty list of names succeeds with no
 * positions.
 */
export function getEntityPositions(model: Pick<Model, 'nodes'>, names: string[]): EntityPositionsResult {
  const found = names.map((name) => [name, findEntity(model, name)] as const);
  const notFound = found.flatMap(([name, node]) => (node ? [] : [name]));
  // The size measured on screen comes first, then the one stored on the node, then 200 by 100, so
  // the result always has a width and a height to reckon with.
  return {
    success: notFound.length === 0,
    notFound,
    positions: Object.fromEntries(
      found.flatMap(([name, node]) =>
        node
          ? [
              [
                name,
                {
                  entityId: node.id,
                  ...roundPoint(node.position),
                  width: node.measured?.width ?? node.width ?? 200,
                  height: node.measured?.height ?? node.height ?? 100,
                },
              ],
            ]
          : [],
      ),
    ),
  };
}

/**
 * Check `success` first: the positions exist only if it is true.
 */
export type PositionSuggestionResult =
  | { success: false; message: string }
  | {
      success: true;
      sourcePosition: Point;
      currentTargetPosition: Point;
      suggestedPosition: Point;
      needsMove: boolean;
      message: string;
    };

/** Advises a place right of the parent for its child, below what is `taken` there; nothing moves. */
export function suggestEntityPosition(
  model: Pick<Model, 'nodes'>,
  source: string,
  target: string,
  taken: Area[] = [],
): PositionSuggestionResult {
  // The result is keyed by the given names, so both lookups below are certain once nothing is
  // missing. If both names are unknown, the message speaks of the source.
  const { positions, notFound } = getEntityPositions(model, [source, target]);
  if (notFound.length > 0) return { success: false, message: notFoundMessage(notFound[0]) };
  const { x, y, width } = positions[source];
  const child = positions[target];
  // The gap between the two is 100: a parent at x 0 with a width of 200 puts the child at x 300,
  // starting from the parent's y. `freePlaceBelow` gets the child's box for its size and the taken
  // areas to keep clear of.
  const suggested = freePlaceBelow(child, { x: x + width + 100, y }, taken);
  // Small differences are left alone. With a suggested x of 300, a child at 350 may stay, while
  // one at 351 should move.
  const needsMove = Math.abs(child.x - suggested.x) > 50 || Math.abs(child.y - suggested.y) > 50;
  return {
    success: true,
    sourcePosition: { x, y },
    currentTargetPosition: { x: child.x, y: child.y },
    suggestedPosition: suggested,
    needsMove,
    message: needsMove
      ? `'${target}' 엔터티를 '${source}' 오른쪽으로 이동하는 것을 권장합니다.`
      : `'${target}' 엔터티가 이미 적절한 위치에 있습니다.`,
  };
}

export const notFoundMessage = (entityName: string): string => `'${entityName}' 엔터티를 찾을 수 없습니다.`;
