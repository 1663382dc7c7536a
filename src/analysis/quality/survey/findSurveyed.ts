import type { AttributeFindings } from '@/analysis/quality/apply/applyToModels';
import { groupByColumn } from '@/analysis/quality/apply/sourceColumns';
import { extractEntitiesWithAttributes } from '@/model/attributes/extractEntitiesWithAttributes';
import { physicalNameIn } from '@/model/attributes/nameColumns';
import type { AttrItem } from '@/model/records/attributes';
import type { ModelRecord } from '@/model/records/model';
import { findFittingTables } from './findFittingTables';
import type { QualityRunResult } from './records';
import { nameKey } from './surveyColumns';

/** Attributes by a name of theirs; empty names name nothing. */
const byName = (attributes: AttrItem[], nameOf: (item: AttrItem) => string | undefined) =>
  new Map(attributes.map((item) => [nameKey(nameOf(item)), item.id] as const).filter(([name]) => name));

/**
 * Where the results of a survey belong in their model: to the table that was surveyed, or to the one that bears the
 * name of the file. Only when there is none do they go to the tables that the file may come from.
 */
export function findSurveyed(model: ModelRecord, { target, results }: QualityRunResult): AttributeFindings[] {
  const columns = groupByColumn(results);
  const entities = extractEntitiesWithAttributes(model);
  const fileName = nameKey(results[0]?.tableName);
  const own = target.entityId
    ? entities.filter(({ entityId }) => entityId === target.entityId)
    : entities.filter(
        ({ entity: { data } }) =>
          fileName && [data.physicalName, data.entityName].some((name) => nameKey(name) === fileName),
      );
  const fileColumns = target.fileColumns ?? columns.map(({ columnName }) => columnName);
  const tables = target.entityId || own.length > 0 ? own : findFittingTables(model, fileColumns, fileName);

  return tables.flatMap(({ entityId, attributes }) => {
    const physical = byName(attributes, (item) => physicalNameIn(attributes, item));
    const logical = byName(attributes, (item) => item.text);
    return columns.flatMap(({ columnName, attributeName, columnType, results: found }) => {
      const attrId =
        physical.get(nameKey(columnName)) ??
        logical.get(nameKey(columnName)) ??
        logical.get(nameKey(attributeName));
      return attrId ? { place: { modelKey: model.key, entityId, attrId }, columnType, results: found } : [];
    });
  });
}
