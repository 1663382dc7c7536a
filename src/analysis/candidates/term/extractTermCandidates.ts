import { extractEntitiesWithAttributes } from '@/model/attributes/extractEntitiesWithAttributes';
import { identityOf, type ModelRecord } from '@/model/records/model';
import { detectEntityPrefix } from './detectEntityPrefix';
import type { TermCandidateRow } from './records';
import { hasNoLetters, unmetReasonOf } from './termNames';

/** A draft term for every named attribute of the models. */
export async function extractTermCandidates(
  models: ModelRecord[],
  breathe: () => Promise<void>,
): Promise<{ entityCount: number; attributeRows: TermCandidateRow[] }> {
  const attributeRows: TermCandidateRow[] = [];
  let entityCount = 0;
  for (const model of models) {
    for (const { entity, attributes } of extractEntitiesWithAttributes(model)) {
      await breathe();
      entityCount++;
      const prefix = detectEntityPrefix(attributes.map(({ physicalName = '' }) => physicalName.trim()));
      for (const { id, text, physicalName = '' } of attributes) {
        const attrLogicalName = text.trim();
        const termPhysicalName = physicalName.trim();
        if (!attrLogicalName) continue;
        const termLogicalName = attrLogicalName.replace(/\([^)]*\)/g, '').trim();
        const isOther = hasNoLetters(termLogicalName) && hasNoLetters(termPhysicalName);
        const unmetReason = unmetReasonOf(termLogicalName, termPhysicalName);
        attributeRows.push({
          id: `attr-${attributeRows.length + 1}`,
          origin: JSON.stringify([identityOf(model), entity.id, id, attrLogicalName]),
          modelName: model.modelName || '미지정',
          entityLogicalName: entity.data.entityName,
          entityPhysicalName: entity.data.physicalName ?? '',
          attrLogicalName,
          attrPhysicalName: termPhysicalName,
          termLogicalName,
          termPhysicalName,
          termDescription: attrLogicalName,
          classification: isOther ? '기타' : (prefix ?? '일반'),
          meetsTermCriteria: unmetReason === null,
          unmetReason,
          llmExcluded: isOther || termLogicalName.length < 2 || termPhysicalName.length < 2,
          removedPrefix: prefix,
        });
      }
    }
  }
  return { entityCount, attributeRows };
}
