/*
 * Ties three screens into one workflow that takes survey results, maps their columns to attributes
 * and writes the figures into the models. The steps name no run function here: each screen hands
 * its own work to the run it gets from useStepRun. The dialog reads the stored first step just for
 * its title.
 */
import { ListChecks } from 'lucide-react';
import { defineWorkflow } from '@/analysis/workflow/defineWorkflow';
import { useStoredResults } from '@/analysis/workflow/useStoredResults';
import { WorkflowDialog, type WorkflowWindowProps } from '@/analysis/workflow/WorkflowDialog';
import type { QualityApply, QualityImportSelection } from './apply/records';
import { StepModelApply } from './apply/StepModelApply';
import { StepModelMapping } from './apply/StepModelMapping';
import { StepResultImport } from './apply/StepResultImport';
import './quality.css';

/** From the results of surveys to marks in the models. */
const qualityApply = defineWorkflow<QualityApply>({
  records: 'qualityApplyWorkflow',
  eventPrefix: 'QUALITY_APPLY_WORKFLOW',
  title: '모델반영',
  icon: ListChecks,
  keptFor: 'model',
  runUntilStep: 0,
  writesModels: true,
  width: 1200,
  height: 750,
  steps: {
    step1: { label: '1. 결과 가져오기', screen: StepResultImport, busyText: '파일 분석 중...' },
    step2: { label: '2. 모델 매핑', screen: StepModelMapping, busyText: '매핑 처리 중...' },
    step3: { label: '3. 모델 반영', screen: StepModelApply, busyText: '반영 중...' },
  },
});

/**
 * A CSV import is called by its file name. Results taken from a survey have no csvFile and get the
 * general wording.
 */
function titleFor(selection: QualityImportSelection | undefined): string {
  if (!selection) return '모델반영';
  return `모델반영 - ${selection.csvFile?.name ?? '품질조사 결과'}`;
}

export default function QualityApplyDialog(props: WorkflowWindowProps) {
  const { step1 } = useStoredResults(qualityApply);
  return <WorkflowDialog workflow={qualityApply} title={titleFor(step1)} {...props} />;
}
