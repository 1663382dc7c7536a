/*
 * Ties five screens into one workflow that surveys a table: choose the target, choose the rules,
 * run the survey, then look at the summary and the details. The first three steps have a run
 * function whose result is stored for the steps behind them, while the last two just show. The
 * title is made from the stored target and the models that are open now.
 */
import { ClipboardCheck } from 'lucide-react';
import { defineWorkflow } from '@/analysis/workflow/defineWorkflow';
import { useStoredResults } from '@/analysis/workflow/useStoredResults';
import { WorkflowDialog, type WorkflowWindowProps } from '@/analysis/workflow/WorkflowDialog';
import { useAppSelector } from '@/core/state/store';
import { labelModels } from '@/model/records/labelModels';
import type { ModelRecord } from '@/model/records/model';
import { StepDetailData } from './detail/StepDetailData';
import { StepResultSummary } from './summary/StepResultSummary';
import type { QualitySurvey } from './survey/records';
import { saveRuleSelection } from './survey/ruleSelection';
import { runQualityInspection } from './survey/runQualityInspection';
import { StepInspectionRun } from './survey/StepInspectionRun';
import { StepRuleSelection } from './survey/StepRuleSelection';
import { StepTargetSelection } from './survey/StepTargetSelection';
import { surveyedTable } from './survey/surveyedTable';
import { NEW_SELECTION, saveTargetSelection } from './survey/targetSelection';
import './quality.css';

/** From the data of one table to figures about its columns. */
const qualitySurvey = defineWorkflow<QualitySurvey>({
  records: 'qualityInspectionWorkflow',
  eventPrefix: 'QUALITY_INSPECTION_WORKFLOW',
  title: '품질조사',
  icon: ClipboardCheck,
  keptFor: 'model',
  runUntilStep: 3,
  runTimeoutMs: 300_000,
  writesModels: true,
  width: 1400,
  height: 850,
  steps: {
    step1: {
      label: '1. 대상선정',
      screen: StepTargetSelection,
      run: saveTargetSelection,
      busyText: '처리 중...',
    },
    step2: {
      label: '2. 적용조사규칙',
      screen: StepRuleSelection,
      run: saveRuleSelection,
      busyText: '저장 중...',
    },
    step3: {
      label: '3. 조사실행',
      screen: StepInspectionRun,
      run: runQualityInspection,
      // Both selections must have been saved as completed: a result that is merely there isn't
      // enough to start the survey.
      canRun: ({ step1, step2 }) => !!step1?.completed && !!step2?.completed,
      canPause: true,
      busyText: '조사 진행 중...',
    },
    step4: { label: '4. 결과요약', screen: StepResultSummary, busyText: '파일 분석 중...', isLive: true },
    step5: { label: '5. 상세데이터', screen: StepDetailData, isLive: true },
  },
});

/** What is surveyed, as "품질조사 - 고객 / 온라인 쇼핑몰". */
function titleFor(selection: QualitySurvey['step1'], openModels: ModelRecord[]): string {
  // The name stored with the selection serves as a fallback, for a model that is no longer open.
  const { entityName, modelName: ownName } = surveyedTable(selection);
  const key = selection.selectedEntity?.modelKey ?? '';
  // The label among the open models goes first. Without a stored model name the whole part stays
  // empty, even if the key would find a label.
  const modelName = ownName && (labelModels(openModels).get(key) ?? ownName);
  // Empty parts are dropped at both levels, so no separator is left hanging: an entity without a
  // model gives "품질조사 - 고객", and no names at all give "품질조사".
  return ['품질조사', [entityName, modelName].filter(Boolean).join(' / ')].filter(Boolean).join(' - ');
}

export default function QualityInspectionDialog(props: WorkflowWindowProps) {
  // Before anything is stored the default stands in, because titleFor reads fields of the
  // selection without checking that there is one.
  const { step1 = NEW_SELECTION } = useStoredResults(qualitySurvey);
  const openModels = useAppSelector((state) => state.base.common.multiModelData);
  return (
    <WorkflowDialog workflow={qualitySurvey} title={titleFor(step1, Object.values(openModels))} {...props} />
  );
}
