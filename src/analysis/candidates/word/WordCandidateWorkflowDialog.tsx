/*
 * Ties the three steps of the word survey into one workflow and exports the dialog that runs it.
 * The first step checks the terms, the second gathers words for them, and the third makes the
 * dictionary from the results of both. Each step pairs a screen with the function that does its
 * work, and they share the records kept under `wordCandidateWorkflow`.
 */
import { WholeWord } from 'lucide-react';
import { wordLlmIn } from '@/analysis/criteria/standard/surveyStart';
import { defineWorkflow } from '@/analysis/workflow/defineWorkflow';
import { WorkflowDialog, type WorkflowWindowProps } from '@/analysis/workflow/WorkflowDialog';
import { buildWordDictionary } from './buildWordDictionary';
import { extractWords } from './extractWords';
import type { WordSurvey } from './records';
import { runTargetCheck } from './runTargetCheck';
import { StepWordCandidateDictionary } from './StepWordCandidateDictionary';
import { StepWordCandidateExtraction } from './StepWordCandidateExtraction';
import { StepWordTargetCheck } from './StepWordTargetCheck';
import '@/analysis/candidates/candidates.css';

/** From terms to a dictionary of the words they are made of. */
const wordSurvey = defineWorkflow<WordSurvey>({
  records: 'wordCandidateWorkflow',
  eventPrefix: 'WORD_WORKFLOW',
  title: '단어 후보 조사',
  icon: WholeWord,
  keptFor: 'model',
  modelConfigTab: 'word',
  llmFrom: wordLlmIn,
  // Every question to the language model has a limit of its own.
  runTimeoutMs: 11 * 60_000,
  steps: {
    step1: {
      label: '1. 대상 확인',
      screen: StepWordTargetCheck,
      busyText: '대상 조사 중...',
      run: runTargetCheck,
    },
    step2: {
      label: '2. 후보 도출',
      screen: StepWordCandidateExtraction,
      busyText: 'LLM 단어 추출 중...',
      // With the language model switched off or no term left to ask about, this returns the
      // existing words without a request, so the third step can still use them.
      run: (job) => extractWords(job),
    },
    step3: {
      label: '3. 사전 생성',
      screen: StepWordCandidateDictionary,
      // Throws a `UserError` when no word is chosen and no earlier dictionary has to be emptied.
      run: (job) => buildWordDictionary(job),
    },
  },
});

export default function WordCandidateWorkflowDialog(props: WorkflowWindowProps) {
  return <WorkflowDialog workflow={wordSurvey} {...props} />;
}
