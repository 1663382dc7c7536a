import { type AttrItem, neverEmpty } from '@/model/records/attributes';
import { groupBy } from '@/model/records/groupBy';
import { attributesOf, entityNameOf, findNode, getOutgoingEdges } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { findKey, isCarried, isConfirmed } from '@/model/relationships/carriedKeys';
import { type AttributeSummary, entitiesOf, findEntity, summaryOf } from './queries';

interface DuplicateNameGroup {
  /** In lower case and without blanks around it. */
  duplicateName: string;
  count: number;
  attributes: (AttributeSummary & { id: string })[];
}

export interface DuplicateAttributeResult {
  entityId: string;
  entityName: string;
  physicalName: string;
  logicalDuplicates: DuplicateNameGroup[];
  physicalDuplicates: DuplicateNameGroup[];
}

export interface DuplicateSearchOptions {
  checkPhysicalName?: boolean;
  checkLogicalName?: boolean;
  /** Only this entity. */
  entityName?: string;
}

const foldName = (name = ''): string => name.trim().toLowerCase();

function groupByName(
  items: AttrItem[],
  nameOf: (item: AttrItem) => string | undefined,
): DuplicateNameGroup[] {
  return [...groupBy(items, (item) => foldName(nameOf(item)))]
    .filter(([name, group]) => name && group.length > 1)
    .map(([duplicateName, group]) => ({
      duplicateName,
      count: group.length,
      attributes: group.map((item) => ({ id: item.id, ...summaryOf(item) })),
    }));
}

/** The entities in which attributes share a name or a physical name. */
export function findDuplicateAttributes(
  model: Pick<ModelRecord, 'nodes' | 'attrs'>,
  { checkLogicalName = true, checkPhysicalName = true, entityName }: DuplicateSearchOptions = {},
): DuplicateAttributeResult[] {
  const named = entityName ? findEntity(model, entityName) : undefined;
  const nodes = entityName ? (named ? [named] : []) : entitiesOf(model);
  return nodes.flatMap((node) => {
    const items = attributesOf(model, node.id);
    const logicalDuplicates = checkLogicalName ? groupByName(items, (item) => item.text) : [];
    const physicalDuplicates = checkPhysicalName ? groupByName(items, (item) => item.physicalName) : [];
    if (logicalDuplicates.length + physicalDuplicates.length === 0) return [];
    const { entityName, physicalName = '' } = node.data;
    return { entityId: node.id, entityName, physicalName, logicalDuplicates, physicalDuplicates };
  });
}

export interface Removal {
  /** The ids of the attributes that went. */
  gone: ReadonlySet<string>;
  /** Without the attributes that went. */
  attrs: ModelRecord['attrs'];
  deletionLog: { entity: string; attribute: string; reason: string }[];
  /** The attributes that had to stay, as "주문.고객번호". */
  kept: string[];
}

const KINDS = [
  { kind: '논리명', groups: 'logicalDuplicates', nameOf: (item: AttrItem) => item.text },
  { kind: '물리명', groups: 'physicalDuplicates', nameOf: (item: AttrItem) => item.physicalName },
] as const;

/** A line brings the attribute, or keys of other entities are made of it. */
function isNeeded(model: ModelRecord, entityId: string, item: AttrItem): boolean {
  if (isCarried(item) || !item.isIdentifier) return isCarried(item);
  return getOutgoingEdges(model.edges, entityId).some(
    (line) => isConfirmed(line) && !!findKey(line, attributesOf(model, line.target), item),
  );
}

/**
 * Leaves the first of the attributes that share a name. Only what the search found goes, and only while it is
 * still there and still bears that name.
 */
export function removeDuplicates(model: ModelRecord, found: DuplicateAttributeResult[]): Removal {
  const deletionLog: Removal['deletionLog'] = [];
  const kept = new Set<string>();
  const gone = new Set<AttrItem>();
  for (const result of found) {
    const { entityId } = result;
    if (!findNode(model.nodes, entityId)) continue;
    const entity = entityNameOf(model.nodes, entityId);
    for (const { kind, groups, nameOf } of KINDS) {
      for (const { duplicateName, attributes } of result[groups]) {
        const ids = new Set(attributes.map((item) => item.id));
        const members = attributesOf(model, entityId).filter(
          (item) => ids.has(item.id) && !gone.has(item) && foldName(nameOf(item)) === duplicateName,
        );
        const hasInherited = members.some(isCarried);
        for (const item of members.slice(1)) {
          // A table's own identifier is no copy of a key that it inherits: databases call both ID.
          if ((item.isIdentifier && hasInherited) || isNeeded(model, entityId, item)) {
            kept.add(`${entity}.${item.text}`);
            continue;
          }
          gone.add(item);
          deletionLog.push({ entity, attribute: item.text, reason: `${kind} 중복 (${duplicateName})` });
        }
      }
    }
  }
  const attrs = model.attrs.map((group) =>
    group.items.some((item) => gone.has(item))
      ? { ...group, items: neverEmpty(group.items.filter((item) => !gone.has(item))) }
      : group,
  );
  return { gone: new Set([...gone].map(({ id }) => id)), attrs, deletionLog, kept: [...kept] };
}

/** `items` with those of `before` that had `gone`, each behind the one it followed. */
export function withReturned(items: AttrItem[], before: AttrItem[], gone: ReadonlySet<string>): AttrItem[] {
  const present = new Set(items.map(({ id }) => id));
  let next = items;
  for (const [i, item] of before.entries()) {
    if (!gone.has(item.id) || present.has(item.id)) continue;
    const previous = before.slice(0, i).findLast(({ id }) => present.has(id));
    next = next.toSpliced(next.findIndex(({ id }) => id === previous?.id) + 1, 0, item);
    present.add(item.id);
  }
  return next;
}
