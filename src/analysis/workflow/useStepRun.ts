import { createContext, useContext } from 'react';
import { type LlmSettings, type StepKey, workflowActions } from '@/core/state/daExtensionSlice';
import { type RootState, store, useAppDispatch, useAppSelector } from '@/core/state/store';
import type { StepJob, Workflow } from './defineWorkflow';
import type { RunTargets, StepWork } from './performStep';
import { canRunStep, llmSettingsIn, OUTDATED_TEXT, placeOf, resultsIn, type Stored } from './records';
import { runStep } from './runStep';

/** What the window tells the screen of the step on show. */
export interface ShownStep extends RunTargets {
  workflow: Workflow;
  step: StepKey;
  /** An earlier step has changed since this one ran. */
  isOutdated: boolean;
  goToStep(step: StepKey): void;
  close(): void;
}

export const ShownStepContext = createContext<ShownStep | null>(null);

/** The step whose screen this is: what it gave, and what can be done with it. */
export function useStepRun<Results, Step extends keyof Results & StepKey>() {
  const shown = useContext(ShownStepContext);
  if (!shown) throw new Error('The screen of a step stands inside its workflow window.');
  const { workflow, step, isOutdated, ...view } = shown;
  const place = placeOf(workflow, shown.model);
  const recordIn = (state: RootState) => state.base.daExtension[place.workflow][place.modelKey];
  const record = useAppSelector(recordIn);
  const dispatch = useAppDispatch();
  const resultsOf = (from: typeof record) =>
    resultsIn(workflow, from) as Partial<{ [Key in keyof Results]: Stored<Results[Key]> }>;
  const results = resultsOf(record);

  const llm = llmSettingsIn(workflow, shown.model, record);
  const canRun = canRunStep(workflow, record, step);
  const outdatedHint = isOutdated && OUTDATED_TEXT;

  const storeResult = (result: object, timestamp?: string) =>
    dispatch(workflowActions.storeStep({ ...place, step, result, timestamp }));

  return {
    ...view,
    /** The key under which the store keeps the record of this workflow. */
    modelKey: place.modelKey,
    /** What all steps gave. */
    results,
    result: results[step as Step],
    /** The result as it is now, for code that has waited: it may have changed since, also in another screen. */
    latestResult: () => resultsOf(recordIn(store.getState()))[step as Step],
    canRun,
    outdatedHint,
    /** What to do before the result can be relied on. */
    hint: canRun ? outdatedHint : '이전 단계를 먼저 완료해주세요',
    llm,
    setLlm: (change: Partial<LlmSettings>) =>
      dispatch(workflowActions.setLlmSettings({ ...place, settings: { ...record?.llmSettings, ...change } })),
    /** Does the step's work, or another one in its place, as with an edited prompt or an uploaded file. */
    run: (work?: (job: StepJob<Results, Results[Step]>) => Results[Step] | Promise<Results[Step]>) =>
      runStep(workflow, step, shown, { work: work as StepWork | undefined }),
    /** Stores an edit made by hand. With `completed: false` the step does not count as done. */
    change: (result: Results[Step] & { completed?: boolean }) => storeResult(result),
    /** Stores what the user wants of the next run. The later steps are not out of date by that. */
    note: (result: Results[Step] & { completed?: boolean }) => storeResult(result, record?.[step]?.timestamp),
  };
}
