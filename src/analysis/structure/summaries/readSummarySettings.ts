import { readCriteria } from '@/analysis/criteria/analysisCriteria';
import { entitySummaryOf } from '@/model/records/defaultModelConfig';
import type { ModelConfig } from '@/model/records/model';
import type { SummarySettings } from './buildSummaryEntity';

/** How summaries become entities: as the user has set it in the model's criteria, else as the model's file says. */
export function readSummarySettings(modelConfig: ModelConfig): SummarySettings {
  if (!modelConfig.summaryCriteria) return entitySummaryOf(modelConfig);
  const { summaryType, summaryEntity, result } = readCriteria(modelConfig, 'summaryCriteria');
  return {
    summaryType: summaryType.default,
    maxAttributeCount: summaryEntity.maxAttributes,
    entityPrefix: summaryEntity.entityPrefix,
    appendDataType: result.appendDataType,
    groupedUseLogicalName: result.groupedUseLogicalName,
  };
}
