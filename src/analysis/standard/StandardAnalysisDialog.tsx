import { BookOpenText } from 'lucide-react';
import { defineWorkflow } from '@/analysis/workflow/defineWorkflow';
import { WorkflowDialog, type WorkflowWindowProps } from '@/analysis/workflow/WorkflowDialog';
import { labelModels } from '@/model/records/labelModels';
import { identityOf } from '@/model/records/model';
import { StepAnalysisCriteria } from './criteria/StepAnalysisCriteria';
import { StepDomainDictionary } from './dictionary/StepDomainDictionary';
import { StepTermDictionary } from './dictionary/StepTermDictionary';
import { StepWordDictionary } from './dictionary/StepWordDictionary';
import { ANSWER_TIMEOUT_MS } from './names/wordNames';
import { STANDARD_RECORDS, type StandardAnalysis } from './records';
import { runFullAnalysis } from './run/runFullAnalysis';
import { StepFullRun } from './run/StepFullRun';
import { analyzeSamples } from './sample/analyzeSamples';
import { StepSampleAnalysis } from './sample/StepSampleAnalysis';
import '@/analysis/candidates/candidates.css';

/** Steps 4 to 6 work with whatever there is, also of a run that isn't done. */
const dictionaryStep = {
  canRun: ({ step3 }: Partial<StandardAnalysis>) => !!step3,
  isLive: true,
  busyText: '파일 읽는 중...',
};

/** From the names in a model to the words, terms and domains of its standard. */
const standardAnalysis = defineWorkflow<StandardAnalysis>({
  ...STANDARD_RECORDS,
  eventPrefix: 'STANDARD_ANALYSIS_WORKFLOW',
  title: '표준 분석',
  icon: BookOpenText,
  modelConfigTab: 'standardAnalysis',
  hasScope: true,
  fixedModels({ step1 }, openModels) {
    if (!step1?.selectedModels?.length) return undefined;
    const labels = labelModels(openModels);
    return step1.selectedModels.map(({ key, name }) => {
      const open = openModels.find((model) => identityOf(model) === key);
      return (open && labels.get(open.key)) ?? name;
    });
  },
  runUntilStep: 0,
  // A single request may take as long as other workflows may go without any sign of life.
  runTimeoutMs: ANSWER_TIMEOUT_MS + 30_000,
  width: 1200,
  height: 760,
  steps: {
    step1: { label: '1. 분석 기준', screen: StepAnalysisCriteria },
    step2: {
      label: '2. 샘플 분석',
      screen: StepSampleAnalysis,
      busyText: '샘플 데이터 분석 중...',
      canRun: () => true,
      run: (job) => analyzeSamples(job),
    },
    step3: {
      label: '3. 전체 실행',
      screen: StepFullRun,
      busyText: '전체 실행 중...',
      endsItself: true,
      // The sample is for the eye: who knows his names can leave it out.
      canRun: () => true,
      run: (job) => runFullAnalysis(job),
    },
    step4: { label: '4. 단어사전', screen: StepWordDictionary, ...dictionaryStep },
    step5: { label: '5. 용어사전', screen: StepTermDictionary, ...dictionaryStep },
    step6: { label: '6. 도메인사전', screen: StepDomainDictionary, ...dictionaryStep },
  },
});

export default function StandardAnalysisDialog(props: WorkflowWindowProps) {
  return <WorkflowDialog workflow={standardAnalysis} {...props} />;
}
