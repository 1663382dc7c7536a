/*
 * Declares the survey of naming rules as three steps, which derive rules, check names against them
 * and register them in the dictionary, and hands it to the general workflow window. Each step
 * pairs a screen with the function that does its work.
 */
import { PencilLine } from 'lucide-react';
import { wantsLlm } from '@/analysis/criteria/wantsLlm';
import { defineWorkflow } from '@/analysis/workflow/defineWorkflow';
import { WorkflowDialog, type WorkflowWindowProps } from '@/analysis/workflow/WorkflowDialog';
import { extractRules } from './extractRules';
import type { NamingRuleSurvey } from './records';
import { registerNamingRuleDictionary } from './ruleEntries';
import { StepRuleExtraction } from './StepRuleExtraction';
import { StepRuleRegistration } from './StepRuleRegistration';
import { StepRuleValidation } from './StepRuleValidation';
import { isCheckOutdated, validateNames } from './validateNames';
import '@/analysis/candidates/candidates.css';

/** From the names of a model to the rules that they follow. */
const namingRuleSurvey = defineWorkflow<NamingRuleSurvey>({
  records: 'namingRuleWorkflow',
  eventPrefix: 'NAMING_RULE_WORKFLOW',
  title: '명명규칙 조사',
  icon: PencilLine,
  keptFor: 'model',
  hasScope: true,
  modelConfigTab: 'namingRule',
  // The second step has four kinds of names and a search in one row.
  width: 1200,
  // Whether a language model is used at first follows from the settings for standard names.
  llmFrom: (config) => ({ useLLM: wantsLlm(config, 'standardNameCriteria') }),
  steps: {
    step1: {
      label: '1. 규칙 도출',
      screen: StepRuleExtraction,
      busyText: '명명규칙 조사 중...',
      run: extractRules,
    },
    step2: {
      label: '2. 규칙 검증',
      screen: StepRuleValidation,
      busyText: '명명규칙 검증 중...',
      run: validateNames,
      isOutdated: isCheckOutdated,
    },
    step3: {
      label: '3. 사전 등록',
      screen: StepRuleRegistration,
      // Registering needs only the derived rules; the check in the second step may be skipped.
      canRun: ({ step1 }) => !!step1,
      run: registerNamingRuleDictionary,
    },
  },
});

/**
 * The workflow is defined outside the component, so that each render passes the same object.
 */
export default function NamingRuleWorkflowDialog(props: WorkflowWindowProps) {
  return <WorkflowDialog workflow={namingRuleSurvey} {...props} />;
}
