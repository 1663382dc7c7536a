/*
 * Writes inspection results into attribute groups and sums them up per entity. `applyQuality`
 * finds the results of each group by entity id, `rateGroup` puts them on the matching attributes,
 * and `summariseQuality` then counts over the whole updated list, so results of earlier
 * inspections stay in the sum. Groups without a matching result come back as the same objects.
 */
import type { AttrGroup, AttrItem, QualityResult, QualitySummary } from '@/model/records/attributes';

/** What an inspection reports for one column. */
export type InspectedColumn = Partial<QualityResult> & { inspectedAt?: string };

/** Sums up the inspection results of an entity's present attributes; undefined when none has been inspected. */
export function summariseQuality(items: AttrItem[]): QualitySummary | undefined {
  const columns = items.flatMap(({ qualityResult }) => qualityResult ?? []);
  if (columns.length === 0) return undefined;
  // A field that is missing or not a number counts as 0.
  const sum = (field: 'emptyRatio' | 'nullCount' | 'blankCount' | 'zeroCount' | 'totalCount') =>
    columns.reduce((total, column) => total + (Number(column[field]) || 0), 0);
  const columnTypes: Record<string, number> = { string: 0, number: 0, date: 0 };
  for (const { columnType } of columns) {
    // A type beyond the three preset ones gets a counter of its own.
    if (columnType) columnTypes[columnType] = (columnTypes[columnType] ?? 0) + 1;
  }
  const empty = sum('nullCount') + sum('blankCount') + sum('zeroCount');
  const totalRecordCount = sum('totalCount');
  // The average weighs columns alike, the overall ratio weighs them by records: with 10 of 10 and
  // 0 of 90 values empty, they are 0.5 and 0.1.
  return {
    totalAttributes: items.length,
    attributesWithQuality: columns.length,
    avgEmptyRatio: sum('emptyRatio') / columns.length,
    totalNullCount: columns.some(({ nullCount }) => nullCount !== undefined) ? sum('nullCount') : undefined,
    totalBlankCount: sum('blankCount'),
    totalZeroCount: sum('zeroCount'),
    totalRecordCount,
    columnTypes,
    overallEmptyRatio: totalRecordCount > 0 ? empty / totalRecordCount : 0,
  };
}

/** What an inspection found, by the ids of entities and, in them, of attributes. */
export type InspectedEntities = ReadonlyMap<string, ReadonlyMap<string, InspectedColumn>>;

function rateGroup(group: AttrGroup, columns: ReadonlyMap<string, InspectedColumn> | undefined): AttrGroup {
  if (!columns) return group;
  const found: InspectedColumn[] = [];
  const items = group.items.map((item): AttrItem => {
    const column = columns.get(item.id);
    if (!column) return item;
    found.push(column);
    // The time of inspection is kept on the group, not in the result of each attribute.
    const { inspectedAt: _inspectedAt, ...qualityResult } = column;
    return { ...item, qualityResult: qualityResult as QualityResult };
  });
  if (found.length === 0) return group;
  // Times are compared as text, so the last one is the latest only if all share a format that
  // sorts by time. Without any, the group keeps the time it had.
  const inspectedAt = found
    .map((column) => column.inspectedAt ?? '')
    .sort()
    .at(-1);
  return {
    ...group,
    items,
    qualitySummary: summariseQuality(items),
    ...(inspectedAt ? { inspectedAt } : {}),
  };
}

/** The groups with the results of an inspection. */
export const applyQuality = (attrs: AttrGroup[], inspected: InspectedEntities): AttrGroup[] =>
  attrs.map((group) => rateGroup(group, inspected.get(group.entityId)));
