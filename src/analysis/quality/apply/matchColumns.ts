import type { QualityRunResult } from '@/analysis/quality/survey/records';
import { nameKey } from '@/analysis/quality/survey/surveyColumns';
import { extractEntitiesWithAttributes } from '@/model/attributes/extractEntitiesWithAttributes';
import { physicalNameIn } from '@/model/attributes/nameColumns';
import { groupBy } from '@/model/records/groupBy';
import { labelModels } from '@/model/records/labelModels';
import type { ModelRecord } from '@/model/records/model';
import type { QualityColumnMapping } from './records';
import { type SourceColumn, sourceKey } from './sourceColumns';

export interface TargetEntity {
  modelKey: string;
  modelName: string;
  /** The name with what tells the model apart from others of that name. */
  modelLabel: string;
  entityId: string;
  entityName: string;
  physicalName: string;
  attributes: { id: string; text: string; physicalName: string }[];
}

/** All entities that figures can go to. */
export function listTargets(models: ModelRecord[]): TargetEntity[] {
  const labels = labelModels(models);
  return models.flatMap((model) =>
    extractEntitiesWithAttributes(model).map(({ entity, entityId, entityName, attributes }) => ({
      modelKey: model.key,
      modelName: model.modelName || model.key,
      modelLabel: labels.get(model.key) ?? '',
      entityId,
      entityName,
      physicalName: entity.data.physicalName ?? '',
      attributes: attributes.map((item) => ({
        id: item.id,
        text: item.text,
        physicalName: physicalNameIn(attributes, item),
      })),
    })),
  );
}

/** Finds the entity of a mapping among the targets. */
export function targetFinder(targets: TargetEntity[]) {
  const byId = new Map(targets.map((entity) => [sourceKey(entity.modelKey, entity.entityId), entity]));
  return (target: QualityColumnMapping['target']) => {
    const entity = target && byId.get(sourceKey(target.modelKey, target.entityId));
    return { entity, attribute: entity?.attributes.find(({ id }) => id === target?.attrId) };
  };
}

const NO_ENTITY = '엔터티를 찾을 수 없음';

/** What a survey was about, and which model is on show now. */
interface Survey {
  target?: QualityRunResult['target'];
  activeKey?: string;
}

/** Those that fit; all when none does. */
function preferred<Item>(items: Item[], fits: (item: Item) => boolean): Item[] {
  const fitting = items.filter(fits);
  return fitting.length > 0 ? fitting : items;
}

/** Finds the target of a column by its physical names; by the logical ones where there are none, or were none then. */
function matcher(all: TargetEntity[], { target, activeKey }: Survey) {
  // While the surveyed model is open, no other one gets its figures.
  const own = all.filter(({ modelKey }) => modelKey === target?.modelKey);
  const targets = own.length > 0 ? own : all;
  const table = own.find(({ entityId }) => entityId === target?.entityId);
  const byName = groupBy(targets, ({ physicalName, entityName }) => nameKey(physicalName || entityName));
  const byLogicalName = groupBy(targets, ({ entityName }) => nameKey(entityName));
  return ({ tableName, entityName, columnName, results }: SourceColumn): QualityColumnMapping => {
    const mapping = { sourceTable: tableName, sourceColumn: columnName, matchType: 'auto' as const };
    const tableKey = nameKey(tableName);
    const found = (tableKey && (byName.get(tableKey) ?? byLogicalName.get(tableKey))) || [];
    const named = preferred(found, ({ modelName }) => modelName === results[0].modelName);
    // The copy of a table often has its physical name still.
    const likely = preferred(named, (target) => nameKey(target.entityName) === nameKey(entityName));
    const entity = table ?? likely.find(({ modelKey }) => modelKey === activeKey) ?? likely.at(-1);
    if (!entity) return { ...mapping, reason: NO_ENTITY };
    const name = nameKey(columnName);
    const attribute =
      name &&
      (entity.attributes.find(({ physicalName, text }) => nameKey(physicalName || text) === name) ??
        entity.attributes.find(({ text }) => nameKey(text) === name));
    if (!attribute) return { ...mapping, reason: '속성을 찾을 수 없음' };
    const { modelKey, entityId } = entity;
    return { ...mapping, target: { modelKey, entityId, attrId: attribute.id } };
  };
}

/**
 * Where the columns of a survey go. What was decided before holds for columns that are still there, as long as its
 * target is; all others are matched by their names, but no figures move to another model that way.
 */
export function matchColumns(
  columns: SourceColumn[],
  targets: TargetEntity[],
  survey: Survey = {},
  decided: QualityColumnMapping[] = [],
): QualityColumnMapping[] {
  const match = matcher(targets, survey);
  const find = targetFinder(targets);
  const byKey = new Map(
    decided.map((mapping) => [sourceKey(mapping.sourceTable, mapping.sourceColumn), mapping]),
  );
  return columns.map((column) => {
    const old = byKey.get(column.key);
    const stays = old && (old.target?.attrId ? find(old.target).attribute : old.matchType === 'manual');
    if (stays) return old.reason === NO_ENTITY ? { ...old, reason: undefined } : old;
    const found = match(column);
    const isElsewhere = found.target && old?.target && found.target.modelKey !== old.target.modelKey;
    // The column waits for its model, which may be opened again.
    return isElsewhere ? { ...old, reason: NO_ENTITY } : found;
  });
}

/** A mapping whose figures can be written. */
export const isComplete = ({ target, reason }: QualityColumnMapping): boolean => !reason && !!target?.attrId;
