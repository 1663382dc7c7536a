import type { WorkflowProgress } from '@/analysis/asking/progress';
import { EventBus } from '@/core/bus/EventBus';
import type { RecordPlace, StepKey } from '@/core/state/daExtensionSlice';
import { tellAbout } from '@/core/state/tellAbout';
import { createViewState } from '@/core/state/viewState';
import { logError } from '@/core/support/logging';
import { messageFor } from '@/core/support/UserError';
import type { Workflow } from './defineWorkflow';
import { performStep, type RunTargets, STOPPED, type StepWork } from './performStep';
import { placeOf, stepKeysOf } from './records';

/** `left` is what the step could not do. Without an error a run that isn't done was called off. */
export type StepOutcome =
  { isDone: true; left?: string; wasStopped: boolean } | { isDone: false; error?: unknown };

interface StepRun {
  progress: WorkflowProgress;
  isPaused: boolean;
  /** The run was asked to end, and is finishing what it has begun. */
  isStopping: boolean;
  outcome: Promise<StepOutcome>;
  stop(): void;
  /** Pauses the run, or lets it go on. */
  togglePause(): void;
}

/** The steps at work, whatever is on show. */
export const stepRuns = createViewState<Record<string, StepRun | undefined>>({});

export const runIdOf = ({ workflow, modelKey }: RecordPlace, step: StepKey) =>
  `${workflow} ${step} ${modelKey}`;

export const runMessageOf = (error: unknown) => messageFor(error, '실행 중 오류가 발생했습니다.');

/**
 * Runs one step for the model it began with, and tells the user when it fails. A step that runs already is not
 * started again: its outcome counts for both.
 */
export function runStep(
  workflow: Workflow,
  step: StepKey,
  targets: RunTargets,
  { work, isQuiet = false }: { work?: StepWork; isQuiet?: boolean } = {},
): Promise<StepOutcome> {
  const place = placeOf(workflow, targets.model);
  const id = runIdOf(place, step);
  const running = stepRuns.get()[id];
  if (running) return running.outcome;

  const controller = new AbortController();
  const stopping = new AbortController();
  const pause = createPause();
  const change = (run: Partial<StepRun> | undefined) => {
    const runs = stepRuns.get();
    stepRuns.set({ ...runs, [id]: run && ({ ...runs[id], ...run } as StepRun) });
  };

  async function finish(): Promise<StepOutcome> {
    // Waits until the run stands in `stepRuns`, which happens below: its work may report at once.
    await Promise.resolve();
    const number = stepKeysOf(workflow).indexOf(step) + 1;
    const report = (progress: WorkflowProgress) => change({ progress });
    let left: string | undefined;
    const say = (message: string, stillOpen?: string) => {
      left = stillOpen;
      // Who stops a run of all steps hears what became of the step at work.
      if (!isQuiet || stopping.signal.aborted)
        tellAbout(targets.model, [message, left].filter(Boolean).join(' '));
    };
    const request = {
      workflow,
      step,
      place,
      targets,
      work,
      controller,
      stopping: stopping.signal,
      untilResumed: pause.untilResumed,
      report,
      say,
    };
    let result: object;
    try {
      result = await performStep(request);
    } catch (error) {
      change(undefined);
      const isStopped = error === STOPPED;
      if (!isStopped) logError(`[${workflow.title}] ${step}:`, error);
      if (!isStopped && !isQuiet) tellAbout(targets.model, runMessageOf(error), 'warning');
      EventBus.emit(`${workflow.eventPrefix}_STEP_${number}_ERROR`, error);
      return isStopped ? { isDone: false } : { isDone: false, error };
    }
    change(undefined);
    EventBus.emit(`${workflow.eventPrefix}_STEP_${number}_COMPLETE`, result);
    return { isDone: true, left, wasStopped: stopping.signal.aborted };
  }

  const outcome = finish();
  change({
    progress: {},
    isPaused: false,
    isStopping: false,
    outcome,
    stop() {
      stopping.abort(STOPPED);
      if (!workflow.steps[step].endsItself) return controller.abort(STOPPED);
      pause.end();
      change({ isPaused: false, isStopping: true });
    },
    togglePause: () => change({ isPaused: pause.toggle() }),
  });
  return outcome;
}

function createPause() {
  let resume: (() => void) | undefined;
  let resumed: Promise<void> | undefined;
  const end = () => {
    resume?.();
    resumed = undefined;
  };
  return {
    end,
    untilResumed: () => resumed,
    /** Tells whether the run is paused now. */
    toggle() {
      if (resumed) end();
      else {
        resumed = new Promise((resolve) => {
          resume = resolve;
        });
      }
      return !!resumed;
    },
  };
}
