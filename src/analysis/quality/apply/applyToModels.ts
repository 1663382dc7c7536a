/*
 * Sorts findings by model, entity and attribute, has inspectedColumnOf combine the results for
 * each attribute with what it already holds, and writes the outcome through editOpenModel.
 * Findings whose attribute isn't in any listed model drop out first, so the nested loops work only
 * on places that exist. Labels and counts gathered on the way become the remarks that are returned
 * with the number of attributes written.
 */
import type { QualityResultRow } from '@/analysis/quality/survey/records';
import { listModels } from '@/core/state/store';
import { editOpenModel } from '@/editing/editModel';
import { applyQuality, type InspectedColumn } from '@/model/attributes/quality';
import { groupBy } from '@/model/records/groupBy';
import { findAttrGroup } from '@/model/records/lookups';
import { inspectedColumnOf } from './sourceColumns';

export interface AttributePlace {
  modelKey: string;
  entityId: string;
  attrId: string;
}

export interface AttributeFindings {
  place: AttributePlace;
  columnType: string;
  results: QualityResultRow[];
}

/**
 * Writes what was found out about attributes into their models, as one undo step for each model. Answers how many
 * attributes have it now, and what the user has to know of it: what isn't there any more is left out.
 */
export function applyToModels(findings: AttributeFindings[]): { count: number; remarks: string[] } {
  const models = new Map(listModels().map((model) => [model.key, model]));
  const attributeAt = ({ modelKey, entityId, attrId }: AttributePlace) =>
    findAttrGroup(models.get(modelKey)?.attrs ?? [], entityId)?.items.find(({ id }) => id === attrId);
  const found = findings.filter(({ place }) => attributeAt(place));
  const missing = new Set<string>();
  let count = 0;
  let left = 0;
  for (const [modelKey, ofModel] of groupBy(found, ({ place }) => place.modelKey)) {
    const inspected = new Map<string, Map<string, InspectedColumn>>();
    let ofThis = 0;
    for (const [entityId, ofEntity] of groupBy(ofModel, ({ place }) => place.entityId)) {
      const columns = new Map<string, InspectedColumn>();
      for (const [attrId, ofAttribute] of groupBy(ofEntity, ({ place }) => place.attrId)) {
        // Several columns may share an attribute. The type of the first one holds for all, while
        // their results are joined in order, so for a rule that occurs twice the later column
        // wins.
        const [{ place, columnType }] = ofAttribute;
        const results = ofAttribute.flatMap((finding) => finding.results);
        const inspection = inspectedColumnOf(columnType, results, attributeAt(place)?.qualityResult);
        for (const label of inspection.missing) missing.add(label);
        // An attribute without a new column keeps its old figures. It counts as left only when
        // those are about other data, not when no relevant rule was surveyed.
        if (inspection.column) columns.set(attrId, inspection.column);
        else if (inspection.isApart) left++;
      }
      inspected.set(entityId, columns);
      ofThis += columns.size;
    }
    // A model for which nothing was counted gets no edit, and so no undo step.
    if (ofThis === 0) continue;
    const description = `품질조사 결과 반영 (${ofThis}개 속성)`;
    editOpenModel(modelKey, ({ attrs }) => ({ attrs: applyQuality(attrs, inspected) }), { description });
    count += ofThis;
  }
  const remarks = [
    missing.size > 0 && `조사하지 않은 ${[...missing].join('·')}은 반영하지 않았습니다.`,
    left > 0 &&
      `${left}개 속성은 이전 조사와 자료가 달라 이전 결과를 그대로 두었습니다. 빠진 항목도 함께 조사하면 반영됩니다.`,
  ].filter((remark) => remark !== false);
  return { count, remarks };
}
