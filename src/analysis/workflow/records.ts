import { DEFAULT_LLM_SETTINGS } from '@/analysis/asking/llmModels';
import type {
  LlmSettings,
  RecordPlace,
  StepKey,
  StoredStep,
  WorkflowRecord,
  WorkflowScope,
} from '@/core/state/daExtensionSlice';
import { keyOfProject } from '@/core/state/projectKey';
import { identityOf, type ModelRecord } from '@/model/records/model';
import type { Workflow } from './defineWorkflow';

export const OUTDATED_TEXT = '이전 단계가 바뀌었습니다. 다시 실행해주세요';

/** What a step gave, as the store keeps it. */
export type Stored<Result> = Result & { timestamp: string; begunAt?: string; completed?: boolean };

export const stepKeysOf = (workflow: Workflow): StepKey[] => Object.keys(workflow.steps) as StepKey[];

/** Where the store keeps a workflow's record for this model. */
export function placeOf(workflow: Pick<Workflow, 'records' | 'keptFor'>, model: ModelRecord): RecordPlace {
  const sharedBy = workflow.keptFor === 'project' && model.projectNm;
  const modelKey = sharedBy ? keyOfProject(sharedBy) : identityOf(model) || 'default';
  return { workflow: workflow.records, modelKey };
}

/** What the steps gave. A record that was read back from the disk may hold anything. */
export function resultsIn(workflow: Workflow, record: WorkflowRecord | undefined): Record<StepKey, object> {
  const results = stepKeysOf(workflow).map((step) => [step, record?.[step]]);
  return Object.fromEntries(results.filter(([, result]) => typeof result === 'object' && result !== null));
}

export const llmSettingsIn = (
  { llmFrom }: Workflow,
  { modelConfig }: ModelRecord,
  record: WorkflowRecord | undefined,
): LlmSettings => ({
  ...DEFAULT_LLM_SETTINGS,
  ...llmFrom?.(modelConfig),
  ...record?.llmSettings,
});

export const scopeIn = (
  { scopeFrom }: Workflow,
  { modelConfig }: ModelRecord,
  projectModels: ModelRecord[],
  record: WorkflowRecord | undefined,
): WorkflowScope => ({
  isProject: false,
  ticked: [],
  ...scopeFrom?.(modelConfig, projectModels),
  ...record?.scope,
});

export function isStepDone(record: WorkflowRecord | undefined, step: StepKey): boolean {
  const result: StoredStep | null | undefined = record?.[step];
  return typeof result?.timestamp === 'string' && result.timestamp !== '' && result.completed !== false;
}

/** Whether an earlier step has a newer result than the one that the later step began with. */
export const isNewerThan = (earlier: StoredStep, later: StoredStep): boolean => {
  const start = later.begunAt ?? later.timestamp;
  return !!earlier.timestamp && !!start && earlier.timestamp > start;
};

/** Whether the result of a step is out of date, mostly because a step before it has given something newer since. */
export function isStepOutdated(
  workflow: Workflow,
  record: WorkflowRecord | undefined,
  step: StepKey,
): boolean {
  if (!record?.[step] || workflow.steps[step].isLive) return false;
  if (workflow.steps[step].isOutdated?.(resultsIn(workflow, record))) return true;
  const steps = stepKeysOf(workflow);
  // A step that was left out gave nothing to the later ones.
  const given = steps
    .slice(0, steps.indexOf(step) + 1)
    .flatMap<StoredStep>((key) => (record[key]?.timestamp ? record[key] : []));
  return given.some((result, i) => i > 0 && isNewerThan(given[i - 1], result));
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
