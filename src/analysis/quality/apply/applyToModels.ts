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
 * attributes have it now: what isn't there any more is left out.
 */
export function applyToModels(findings: AttributeFindings[]): number {
  const models = new Map(listModels().map((model) => [model.key, model]));
  const found = findings.filter(({ place: { modelKey, entityId, attrId } }) =>
    findAttrGroup(models.get(modelKey)?.attrs ?? [], entityId)?.items.some(({ id }) => id === attrId),
  );
  let count = 0;
  for (const [modelKey, ofModel] of groupBy(found, ({ place }) => place.modelKey)) {
    const inspected = new Map<string, Map<string, InspectedColumn>>();
    let ofThis = 0;
    for (const [entityId, ofEntity] of groupBy(ofModel, ({ place }) => place.entityId)) {
      const columns = new Map<string, InspectedColumn>();
      for (const [attrId, ofAttribute] of groupBy(ofEntity, ({ place }) => place.attrId)) {
        const results = ofAttribute.flatMap((finding) => finding.results);
        columns.set(attrId, inspectedColumnOf(ofAttribute[0].columnType, results));
      }
      inspected.set(entityId, columns);
      ofThis += columns.size;
    }
    const description = `품질조사 결과 반영 (${ofThis}개 속성)`;
    editOpenModel(modelKey, ({ attrs }) => ({ attrs: applyQuality(attrs, inspected) }), { description });
    count += ofThis;
  }
  return count;
}
