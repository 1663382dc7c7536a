import type { AttrItem } from '@/model/records/attributes';
import type { ModelRecord } from '@/model/records/model';
import { type AttributeSummary, attributesOf, entitiesOf, findEntity, summaryOf } from './queries';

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
  const groups = new Map<string, DuplicateNameGroup>();
  for (const item of items) {
    const duplicateName = foldName(nameOf(item));
    if (!duplicateName) continue;
    const group = groups.get(duplicateName) ?? { duplicateName, count: 0, attributes: [] };
    group.count = group.attributes.push({ id: item.id, ...summaryOf(item) });
    groups.set(duplicateName, group);
  }
  return [...groups.values()].filter((group) => group.count > 1);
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
