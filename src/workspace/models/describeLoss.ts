import type { RecordMapName } from '@/core/state/daExtensionSlice';
import { mapsThatLose } from '@/core/state/keptPlaces';
import { listModels } from '@/core/state/store';
import { isOnlyHere } from '@/editing/models';
import { labelModels } from '@/model/records/labelModels';
import { isUnsaved, type ModelRecord } from '@/model/records/model';
import { listFirst } from '@/model/records/names';

/** What the records of each map come from, as the menu calls it. */
const ORIGINS: Record<RecordMapName, string> = {
  termCandidateWorkflow: '용어 후보 조사',
  wordCandidateWorkflow: '단어 후보 조사',
  namingRuleWorkflow: '명명규칙 조사',
  entityRefineWorkflow: '엔터티명 정제',
  attributeRefineWorkflow: '속성명 정제',
  qualityInspectionWorkflow: '품질조사',
  qualityApplyWorkflow: '모델반영',
  standardAnalysisWorkflow: '표준분석',
  attributeBatchWorkflow: '속성 일괄 작업',
  coreEntityAnalysis: '핵심엔터티 파악',
  relationshipInference: '관계 추정',
  entityClassification: '엔터티 분류',
  candidateKeyAnalysis: '후보키 찾기',
  domainCandidate: '도메인 후보 조사',
  entitySummary: '엔터티 요약',
  entityRefineResult: '엔터티명 정제',
  attributeRefineResult: '속성명 정제',
};

/** What the analyses of these models gave and closing them takes along; empty when that is nothing. */
export async function describeLostResults(models: ModelRecord[]): Promise<string> {
  const origins = new Set((await mapsThatLose(models)).map((map) => ORIGINS[map]));
  return origins.size > 0 ? `조사·분석 결과도 함께 사라집니다: ${listFirst([...origins], { most: 5 })}.` : '';
}

/** What closing them loses of the models themselves, if anything. */
export function describeLostWork(models: ModelRecord[]): string {
  const unsaved = models.filter(isUnsaved);
  const gone = unsaved.filter(isOnlyHere);
  if (gone.length === 0) return unsaved.length > 0 ? '저장하지 않은 변경 내용이 사라집니다.' : '';
  if (models.length === 1) return '저장한 적이 없어 모델 전체가 사라집니다.';
  const labels = labelModels(listModels());
  const names = listFirst(gone.map(({ key, modelName }) => labels.get(key) ?? modelName));
  const changes = gone.length < unsaved.length ? '\n다른 모델의 저장하지 않은 변경 내용도 사라집니다.' : '';
  return `저장한 적이 없는 모델은 전체가 사라집니다: ${names}.${changes}`;
}
