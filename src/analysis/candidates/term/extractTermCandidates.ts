/*
 * Goes through models, entities and attributes and makes a draft row of each attribute that has a
 * logical name. The prefix is sought once for each entity, since it takes all its columns to see
 * one. A second pass then settles which rows the language model needn't be asked about, and it has
 * to wait until the rows of all models are there.
 */
import { extractEntitiesWithAttributes } from '@/model/attributes/extractEntitiesWithAttributes';
import { identityOf, type ModelRecord } from '@/model/records/model';
import { detectEntityPrefix } from './detectEntityPrefix';
import type { TermCandidateRow } from './records';
import { columnNameOf, hasNoLetters, unmetReasonOf } from './termNames';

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
      const prefix = detectEntityPrefix(attributes.map(({ physicalName }) => columnNameOf(physicalName)));
      for (const { id, text, physicalName = '' } of attributes) {
        const attrLogicalName = text.trim();
        const termPhysicalName = columnNameOf(physicalName);
        if (!attrLogicalName) continue;
        // "고객명(한글)" becomes "고객명". A name that stands wholly in parentheses comes out empty here,
        // though the row is kept.
        const termLogicalName = attrLogicalName.replace(/\([^)]*\)/g, '').trim();
        const isOther = hasNoLetters(termLogicalName) && hasNoLetters(termPhysicalName);
        const unmetReason = unmetReasonOf(termLogicalName, termPhysicalName);
        // `id` numbers the rows of this run without gaps, across all models. `origin` is what
        // holds between runs: corrections are found again by it, and as it ends in the logical
        // name, a renamed attribute no longer matches.
        attributeRows.push({
          id: `attr-${attributeRows.length + 1}`,
          origin: JSON.stringify([identityOf(model), entity.id, id, attrLogicalName]),
          modelName: model.modelName || '미지정',
          entityLogicalName: entity.data.entityName,
          entityPhysicalName: entity.data.physicalName ?? '',
          attrLogicalName,
          attrPhysicalName: physicalName.trim(),
          termLogicalName,
          termPhysicalName,
          termDescription: attrLogicalName,
          classification: isOther ? '기타' : (prefix ?? '일반'),
          meetsTermCriteria: unmetReason === null,
          unmetReason,
          llmExcluded: isOther || termLogicalName.length < 2 || termPhysicalName.length === 1,
          removedPrefix: prefix,
        });
      }
    }
  }
  // Where another attribute of that name has a column name, there is nothing to ask.
  const named = new Set(
    attributeRows
      .filter((row) => row.termPhysicalName && !row.llmExcluded)
      .map(({ termLogicalName }) => termLogicalName),
  );
  // If 고객명 has the column CUST_NM in one entity and none in another, the second row is excluded.
  for (const row of attributeRows)
    row.llmExcluded ||= !row.termPhysicalName && named.has(row.termLogicalName);
  return { entityCount, attributeRows };
}
