/*
 * Ties the five steps of the term survey together and opens them in a workflow window. Each step
 * reads the stored results of earlier ones and returns its own: draft rows, rows refined by rules,
 * rows refined by the language model, decided rows and at last the dictionary. Steps 1 and 2 also
 * read their own former result and lay the user's corrections from it over the fresh rows, so a
 * new run doesn't lose them; for step 4 `decideTerms` does the same.
 */
import { Tags } from 'lucide-react';
import { termScopeIn } from '@/analysis/criteria/standard/surveyStart';
import { defineWorkflow } from '@/analysis/workflow/defineWorkflow';
import { WorkflowDialog, type WorkflowWindowProps } from '@/analysis/workflow/WorkflowDialog';
import { UserError } from '@/core/support/UserError';
import { termRulesOf } from '@/model/records/defaultModelConfig';
import { applyTermCandidateRules } from './applyTermCandidateRules';
import { buildTermDictionary } from './buildTermDictionary';
import { decideTerms } from './decideTerms';
import { extractTermCandidates } from './extractTermCandidates';
import { layTermCorrections } from './layTermCorrections';
import type { TermSurvey } from './records';
import { refineTermsWithLlm } from './refineTermsWithLlm';
import { StepTermCandidateDictionary } from './StepTermCandidateDictionary';
import { StepTermDecision } from './StepTermDecision';
import { StepTermDraft } from './StepTermDraft';
import { StepTermLlmRefine } from './StepTermLlmRefine';
import { StepTermRuleRefine } from './StepTermRuleRefine';
import { DRAFT, RULED } from './termSteps';
import '@/analysis/candidates/candidates.css';

/** From the names of attributes to a dictionary of terms. */
const termSurvey = defineWorkflow<TermSurvey>({
  records: 'termCandidateWorkflow',
  eventPrefix: 'TERM_WORKFLOW',
  title: '용어 후보 조사',
  icon: Tags,
  keptFor: 'model',
  modelConfigTab: 'term',
  hasScope: true,
  scopeFrom: termScopeIn,
  // Every question to the language model has a limit of its own; an edited one asks about all rows at once.
  runTimeoutMs: 11 * 60_000,
  steps: {
    step1: {
      label: '1. 초안 도출',
      screen: StepTermDraft,
      busyText: '용어 후보 조사 중...',
      // `step1` is what this step returned the last time, and undefined on a first run.
      async run({ model, targetModels, isProjectScope, results: { step1 }, breathe, say }) {
        if (targetModels.length === 0) throw new UserError('분석할 모델이 없습니다.');
        const draft = await extractTermCandidates(targetModels, breathe);
        const models = isProjectScope ? ` (${targetModels.length}개 모델)` : '';
        say(`${draft.attributeRows.length}개 용어 후보 추출 완료${models}`);
        // The order of the spreads matters: the rows with corrections must replace the plain ones
        // that `draft` brings along.
        return {
          ...draft,
          ...layTermCorrections(draft.attributeRows, step1, DRAFT),
          projectName: isProjectScope ? model.projectNm : undefined,
          modelCount: targetModels.length,
        };
      },
    },
    step2: {
      label: '2. 1차 정제',
      screen: StepTermRuleRefine,
      busyText: '규칙 기반 정제 중...',
      async run({ model, results: { step1, step2 }, breathe, say }) {
        const rules = termRulesOf(model.modelConfig);
        // Without a draft the empty list makes `applyTermCandidateRules` throw its `UserError`, so
        // no empty result is stored.
        const attributeRows = await applyTermCandidateRules(step1?.attributeRows ?? [], rules, breathe);
        // Counted before the corrections are laid on, so the message tells what the rules did and
        // not what the user did.
        say(`${attributeRows.filter((row) => row.wasRefined).length}개 속성이 정제되었습니다.`);
        // With no target the rules had no row to change, and the result then reports 0 applied
        // rules however many are switched on.
        const hadWork = attributeRows.some((row) => row.isRefinementTarget);
        return {
          projectName: step1?.projectName,
          appliedRuleCount: hadWork ? rules.length : 0,
          ...layTermCorrections(attributeRows, step2, RULED),
        };
      },
    },
    step3: {
      label: '3. 2차 정제',
      screen: StepTermLlmRefine,
      busyText: 'LLM 분석 중...',
      run: (job) => refineTermsWithLlm(job),
    },
    step4: {
      label: '4. 후보 결정',
      screen: StepTermDecision,
      // Step 3 may be skipped: `decideTerms` takes the rows of step 2 where there are none from
      // the language model.
      canRun: ({ step2 }) => !!step2,
      run({ results, say }) {
        const decided = decideTerms(results);
        // Former choices of the user are already in these rows, so the number can differ from what
        // the criteria alone would select.
        say(`${decided.attributeRows.filter((row) => row.isSelected).length}개 항목이 선택되었습니다.`);
        return decided;
      },
    },
    step5: {
      label: '5. 사전 생성',
      screen: StepTermCandidateDictionary,
      run({ results: { step4 }, say }) {
        // Rows that aren't selected are dropped inside. Without decided rows this gives an empty
        // dictionary and a message with 0 terms, not an error.
        const dictionary = buildTermDictionary(step4?.attributeRows ?? []);
        say(`용어 후보 사전이 생성되었습니다. (${dictionary.length}개 용어)`);
        return { dictionary };
      },
    },
  },
});

export default function TermCandidateWorkflowDialog(props: WorkflowWindowProps) {
  return <WorkflowDialog workflow={termSurvey} {...props} />;
}
