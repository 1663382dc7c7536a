import type { LucideIcon } from 'lucide-react';
import type { ComponentType } from 'react';
import type { WorkflowProgress } from '@/analysis/asking/progress';
import type { WorkflowPrefix } from '@/core/bus/events';
import type { LlmSettings, StepKey, WorkflowName, WorkflowScope } from '@/core/state/daExtensionSlice';
import type { ModelConfig, ModelRecord } from '@/model/records/model';

/** What the steps of a workflow give, by step: `{ step1: Targets; step2: Words }`. */
export type StepResults = { [step: StepKey]: object };

/** What one run of a step works with, as it stood when the run began. */
export interface StepJob<Results, Result = unknown> {
  model: ModelRecord;
  /** The key under which the store keeps the record of this workflow. */
  modelKey: string;
  /** The active model, or the chosen ones of its project. */
  targetModels: ModelRecord[];
  /** The user chose to work on the project, also when it has one model only. */
  isProjectScope: boolean;
  /** What the steps have given so far. Replace what is in here, never change it. */
  results: Partial<Results>;
  llm: LlmSettings;
  /** Aborted when the user stops or resets the workflow, and when the run gave no sign of life for too long. */
  signal: AbortSignal;
  /** Aborted when the user asks a step that `endsItself` to come to its end. */
  stopping: AbortSignal;
  /**
   * Await it every few hundred rows of long work: it gives way to the page, waits while the user has paused, and
   * throws once the run is called off. Also a sign of life.
   */
  breathe(): Promise<void>;
  /** Stores what there is so far, as work that is not done: the next run finds it in `results`. */
  keep(result: Result): void;
  /** Shows how far the work is. Also a sign of life. */
  report(progress: WorkflowProgress): void;
  /** Tells the user how it went. While all steps run only what is `left` to do is told, at their end. */
  say(message: string, left?: string): void;
}

export interface WorkflowStep<Results, Result> {
  label: string;
  /** Reads and runs its step with `useStepRun`. It is on the page only while its tab is open. */
  screen: ComponentType;
  /** The step's work. Throws a `UserError` when it cannot be done. */
  run?(job: StepJob<Results, Result>): Result | Promise<Result>;
  /** Whether the step can run, where that takes something else than the result of the step before it. */
  canRun?(results: Partial<Results>): boolean;
  /** Offers to pause the run. It then rests at its next `breathe`. */
  canPause?: boolean;
  /**
   * "중지" only aborts `stopping`. The run finishes what it has begun and gives what there is, with
   * `completed: false`.
   */
  endsItself?: boolean;
  /** Its screen takes over by itself what the earlier steps give: it never has to run again. */
  isLive?: boolean;
  /** Whether its result is out of date for another reason than a newer one of an earlier step. */
  isOutdated?(results: Partial<Results>): boolean;
  /** Shown while the step runs. */
  busyText?: string;
}

/** A multi-step analysis. Its steps are `step1`, `step2` and so on, in order. */
export interface Workflow<Results = StepResults> {
  /** Where the store keeps its records. */
  records: WorkflowName;
  eventPrefix: WorkflowPrefix;
  title: string;
  icon?: LucideIcon;
  /** "project": the models of a project share one record. */
  keptFor: 'model' | 'project';
  /** The settings page of its criteria. */
  modelConfigTab?: string;
  /** Offers to work on all models of the project. */
  hasScope?: boolean;
  /** What the criteria of the model want. What the user chooses in the window goes before. */
  llmFrom?(config: ModelConfig): Partial<LlmSettings>;
  scopeFrom?(config: ModelConfig, projectModels: ModelRecord[]): WorkflowScope;
  /**
   * Names the models that the first step has fixed, where others of the project share the results: the later steps
   * are about those, whatever is on show.
   */
  fixedModels?(results: Partial<Results>, openModels: ModelRecord[]): string[] | undefined;
  /** "전체 실행" stops after this step; 0 leaves the button out. Without it all steps run. */
  runUntilStep?: number;
  /** How long a run may go without a sign of life. */
  runTimeoutMs?: number;
  /** Ctrl+Z in its window takes back what it has done to a model. Elsewhere that would be an edit of the diagram. */
  writesModels?: boolean;
  width?: number;
  height?: number;
  /** In their order. Results are stored by the number of their step, so a new step comes last. */
  steps: { [Step in keyof Results & StepKey]: WorkflowStep<Results, Results[Step]> };
}

/** Checks that every step gives what the later ones read. */
export const defineWorkflow = <Results>(workflow: Workflow<Results>): Workflow<Results> => workflow;
