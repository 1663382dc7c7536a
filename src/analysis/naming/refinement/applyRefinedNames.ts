import type { RefinedName } from '@/core/state/daExtensionSlice';
import type { AttrItem } from '@/model/records/attributes';
import { renameEntities } from '@/model/records/editNodes';
import { findNode } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { directionParticle, physicalNameAfter } from '@/model/records/names';
import { type DiagramNode, type EntityNodeData, isEntity } from '@/model/records/nodes';
import { correctAttributes } from '@/model/relationships/correctAttributes';

/** What the model has beside a new name: that of the table or column, and what a refined one replaced. */
interface Marks {
  physicalName: string | undefined;
  /** The physical name that came with the refinement, and goes with it. */
  keptName?: unknown;
  original: string | undefined;
  /** The name that the refinement gave: where the model has another one, the user has typed it since. */
  refined: string | undefined;
}

interface NewName extends Marks {
  entityId: string;
  attrId?: string;
  /** What messages call the entity or attribute. */
  label: string;
  name: string;
}

export interface Renamed {
  model: ModelRecord;
  entityCount: number;
  attributeCount: number;
  /** Names that could not be given, and why, fit for the user. */
  refused: string[];
}

const entityMarks = ({ physicalName, keptName, original, refined }: Marks) => ({
  physicalName,
  _keptPhysicalName: keptName,
  _originalEntityName: original,
  _refinedEntityName: refined,
});
const attributeMarks = ({ physicalName, keptName, original, refined }: Marks) => ({
  physicalName,
  _keptPhysicalName: keptName,
  _originalAttrName: original,
  _refinedAttrName: refined,
});

/** The name that a refined one has replaced; nothing once the user has given another. */
function originalOf(name: string, original: unknown, refined: unknown): string | undefined {
  // An empty one is a name, too, and has gone from what comes back from a workbook.
  const former = original ?? (refined === undefined ? undefined : '');
  return typeof former === 'string' && (refined ?? name) === name ? former : undefined;
}

const originalEntityName = ({ entityName, _originalEntityName, _refinedEntityName }: EntityNodeData) =>
  originalOf(entityName, _originalEntityName, _refinedEntityName);
const originalAttrName = ({ text, _originalAttrName, _refinedAttrName }: AttrItem) =>
  originalOf(text, _originalAttrName, _refinedAttrName);

const originalPhysicalName = ({ physicalName, _keptPhysicalName }: EntityNodeData | AttrItem) =>
  physicalName && physicalName === _keptPhysicalName ? '' : physicalName;

/** Whether the user has put a name of his own in the place of a refined one. The former name is none. */
const isOwn = (name: string, original: unknown, refined: unknown): boolean =>
  !!name && typeof refined === 'string' && name !== refined && name !== original;

export const hasOwnEntityName = ({ entityName, _originalEntityName, _refinedEntityName }: EntityNodeData) =>
  isOwn(entityName, _originalEntityName, _refinedEntityName);
export const hasOwnAttrName = ({ text, _originalAttrName, _refinedAttrName }: AttrItem) =>
  isOwn(text, _originalAttrName, _refinedAttrName);

/** Gives entities and attributes new names in one go. Lines and keys go on knowing each other. */
function rename(model: ModelRecord, names: NewName[]): Renamed {
  const ofEntities = new Map(
    names.filter(({ attrId }) => attrId === undefined).map((name) => [name.entityId, name]),
  );
  const { nodes, renamed } = renameEntities(
    model.nodes,
    new Map([...ofEntities].map(([id, { name }]) => [id, name])),
  );
  const marked = nodes.map((node) => {
    const given = renamed.has(node.id) && ofEntities.get(node.id);
    return given ? ({ ...node, data: { ...node.data, ...entityMarks(given) } } as DiagramNode) : node;
  });
  const ofAttributes = names.flatMap(({ attrId, ...given }) =>
    attrId === undefined
      ? []
      : [{ ...given, attrId, fields: { text: given.name, ...attributeMarks(given) } }],
  );
  const corrected = correctAttributes(model, ofAttributes);
  const left = [...ofEntities.values()].filter(({ entityId }) => !renamed.has(entityId));
  return {
    model: renamed.size > 0 ? { ...corrected.model, nodes: marked } : corrected.model,
    entityCount: renamed.size,
    attributeCount: ofAttributes.length - corrected.refused.length,
    refused: [
      ...left.map(({ entityId, label, name }) =>
        findNode(model.nodes, entityId)
          ? `${label}: '${name}' 엔터티가 이미 있습니다.`
          : `${label}: 엔터티를 찾을 수 없습니다.`,
      ),
      ...corrected.refused.map(({ correction, reason }) => `${correction.label}: ${reason}`),
    ],
  };
}

/**
 * Writes refined names into the model they belong to. One that is there already changes nothing, one that the user
 * has typed since stays, and the first name of all stays known through several refinements.
 */
export function applyRefinedNames(model: ModelRecord, names: RefinedName[]): Renamed {
  const entities = new Map(model.nodes.filter(isEntity).map(({ id, data }) => [id, data]));
  const items = new Map(
    model.attrs.flatMap((group) => group.items.map((item) => [`${group.entityId} ${item.id}`, item])),
  );
  const typedSince: string[] = [];
  const renamed = rename(
    model,
    names.flatMap(({ entityId, attrId, entityName, originalName, refinedName, ...found }): NewName[] => {
      const data = entities.get(entityId);
      const item = items.get(`${entityId} ${attrId}`);
      const now = attrId === undefined ? data?.entityName : item?.text;
      const name = refinedName.trim();
      if (!name || now === name) return [];
      const earlier =
        attrId === undefined ? data && originalEntityName(data) : item && originalAttrName(item);
      const original = earlier ?? now;
      const known = originalName || found.physicalName;
      const label = attrId === undefined ? known : `${entityName}.${known}`;
      // Its former name counts as typed, too, if he has put that in the place of this very name.
      const isTakenBack = name === (attrId === undefined ? data?._refinedEntityName : item?._refinedAttrName);
      if (now !== undefined && earlier === undefined && (isTakenBack || now !== originalName)) {
        typedSince.push(`${label}: 정제한 뒤 '${now}'${directionParticle(now)} 고친 이름이라 그대로 둡니다.`);
        return [];
      }
      const marks =
        original === name ? { original: undefined, refined: undefined } : { original, refined: name };
      const before = attrId === undefined ? data : item;
      const physicalName = physicalNameAfter(now ?? '', name, before?.physicalName);
      const keptName = physicalName === before?.physicalName ? before?._keptPhysicalName : physicalName;
      return [{ entityId, attrId, label, name, physicalName, keptName, ...marks }];
    }),
  );
  return { ...renamed, refused: [...renamed.refused, ...typedSince] };
}

/** The names that were refined and still stand, with those before them. */
function refinedNamesIn({ nodes, attrs }: ModelRecord): NewName[] {
  const marks = { original: undefined, refined: undefined };
  const entities = nodes.filter(isEntity).flatMap(({ id: entityId, data }): NewName[] => {
    const name = originalEntityName(data);
    const physicalName = originalPhysicalName(data);
    return name === undefined ? [] : [{ entityId, label: data.entityName, name, physicalName, ...marks }];
  });
  const attributes = attrs.flatMap(({ entityId, items }) =>
    items.flatMap((item): NewName[] => {
      const { id: attrId, text: label } = item;
      const name = originalAttrName(item);
      const physicalName = originalPhysicalName(item);
      return name === undefined ? [] : [{ entityId, attrId, label, name, physicalName, ...marks }];
    }),
  );
  return [...entities, ...attributes];
}

export const countRefinedNames = (model: ModelRecord): number => refinedNamesIn(model).length;

/** Puts the names from before the refinement back, except where the user has given others since. */
export const restoreRefinedNames = (model: ModelRecord): Renamed => rename(model, refinedNamesIn(model));
