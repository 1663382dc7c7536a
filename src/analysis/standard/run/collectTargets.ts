import { detectEntityPrefix } from '@/analysis/candidates/term/detectEntityPrefix';
import { distinctLogicalName } from '@/analysis/standard/names/distinctLogicalName';
import { splitName } from '@/analysis/standard/names/splitName';
import type { AnalysisCriteria, AnalysisTarget } from '@/analysis/standard/records';
import { limitsOf } from '@/model/attributes/typeText';
import { type AttrItem, isNamed } from '@/model/records/attributes';
import { groupBy } from '@/model/records/groupBy';
import { attributesOf } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { type EntityBox, isEntity } from '@/model/records/nodes';

/** Whether the logical name of an attribute is missing, or only a copy of the physical one. */
const hasNoLogicalName = ({ text, physicalName }: AttrItem) => !text || text === physicalName;

const withoutPrefix = (name: string, prefix: string) =>
  prefix && name.toLowerCase().startsWith(prefix.toLowerCase()) ? name.slice(prefix.length) : name;

function targetsOf(
  model: ModelRecord,
  { data }: EntityBox,
  items: AttrItem[],
  criteria: AnalysisCriteria,
): AnalysisTarget[] {
  const named = items.filter(isNamed);
  const { wordExclusionRules } = criteria.physical;
  const dropsPrefix =
    criteria.physicalHasPrefix &&
    wordExclusionRules.some(({ type, enabled }) => type === 'prefix' && enabled);
  const prefix = dropsPrefix ? detectEntityPrefix(named.map(({ physicalName = '' }) => physicalName)) : null;
  const chosen = criteria.filterOnlyEmptyOrSameLogicalName ? named.filter(hasNoLogicalName) : named;
  return chosen.map(({ text, physicalName = '', dataType, dataTypeCn, ...sizes }) => {
    const termPhysicalName = withoutPrefix(physicalName, prefix ?? '');
    return {
      modelName: model.modelName,
      entityLogicalName: data.entityName,
      entityPhysicalName: data.physicalName ?? '',
      logicalName: distinctLogicalName(text, physicalName),
      physicalName,
      termPhysicalName,
      extractedWords: splitName(termPhysicalName, criteria.physical.separators),
      dataType: dataType || dataTypeCn || '',
      ...limitsOf(sizes),
    };
  });
}

/** How many attributes have no logical name of their own. */
export const countUnnamed = (models: ModelRecord[]): number =>
  models
    .flatMap(({ attrs }) => attrs)
    .reduce(
      (sum, { items }) => sum + items.filter((item) => isNamed(item) && hasNoLogicalName(item)).length,
      0,
    );

/** The attributes of these models that the criteria let in, in the order of the models. */
export const collectTargets = (models: ModelRecord[], criteria: AnalysisCriteria): AnalysisTarget[] =>
  models.flatMap((model) =>
    model.nodes
      .filter(isEntity)
      .flatMap((node) => targetsOf(model, node, attributesOf(model, node.id), criteria)),
  );

/**
 * Whether a run has seen the columns of all `targets`. Their number doesn't tell: others may have gone since, or got
 * logical names, by which the criteria leave them out.
 */
export function areAnalysed(targets: AnalysisTarget[], analysed: AnalysisTarget[]): boolean {
  const byColumn = (rows: AnalysisTarget[]) => groupBy(rows, ({ physicalName }) => physicalName);
  const known = byColumn(analysed);
  return [...byColumn(targets)].every(([column, rows]) => rows.length <= (known.get(column)?.length ?? 0));
}
