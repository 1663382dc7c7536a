import { DEFAULT_LLM_SETTINGS } from '@/analysis/asking/llmModels';
import type {
  LlmSettings,
  RecordPlace,
  StepKey,
  StoredStep,
  WorkflowRecord,
  WorkflowScope,
} from '@/core/state/daExtensionSlice';
import { identityOf, type ModelRecord } from '@/model/records/model';
import type { Workflow } from './defineWorkflow';

/** What a step gave, as the store keeps it. */
export type Stored<Result> = Result & { timestamp: string; completed?: boolean };

export const stepKeysOf = (workflow: Workflow): StepKey[] => Object.keys(workflow.steps) as StepKey[];

/** Where the store keeps a workflow's record for this model. */
export function placeOf(workflow: Workflow, model: ModelRecord): RecordPlace {
  const isShared = workflow.keptFor === 'project' && model.projectNm;
  const modelKey = isShared ? `project_${model.projectNm}` : identityOf(model) || 'default';
  return { workflow: workflow.records, modelKey };
}

/** What the steps gave. A record that was read back from the disk may hold anything. */
export function resultsIn(workflow: Workflow, record: WorkflowRecord | undefined): Record<StepKey, object> {
  const results = stepKeysOf(workflow).map((step) => [step, record?.[step]]);
  return Object.fromEntries(results.filter(([, result]) => typeof result === 'object' && result !== null));
}

export const llmSettingsIn = (record: WorkflowRecord | undefined): LlmSettings => ({
  ...DEFAULT_LLM_SETTINGS,
  ...record?.llmSettings,
});

export const scopeIn = (record: WorkflowRecord | undefined): WorkflowScope => ({
  isProject: false,
  ticked: [],
  ...record?.scope,
});

export function isStepDone(record: WorkflowRecord | undefined, step: StepKey): boolean {
  const result: StoredStep | null | undefined = record?.[step];
  return typeof result?.timestamp === 'string' && result.timestamp !== '' && result.completed !== false;
}

/** Whether what the step was made of is newer than its own result. A step that was left out gave it nothing. */
export function isStepOutdated(
  workflow: Workflow,
  record: WorkflowRecord | undefined,
  step: StepKey,
): boolean {
  const steps = stepKeysOf(workflow);
  const source = steps.slice(0, steps.indexOf(step)).findLast((earlier) => record?.[earlier]);
  const [made, changed] = [record?.[step]?.timestamp, source && record?.[source]?.timestamp];
  return !!made && !!changed && changed > made;
}

/** The first step can always run, every other one once the step before it is done. */
export function canRunStep(workflow: Workflow, record: WorkflowRecord | undefined, step: StepKey): boolean {
  const steps = stepKeysOf(workflow);
  const index = steps.indexOf(step);
  if (index < 0) return false;
  const { canRun } = workflow.steps[step];
  if (canRun) return canRun(resultsIn(workflow, record));
  return index === 0 || isStepDone(record, steps[index - 1]);
}
