import type { WorkflowProgress } from '@/analysis/asking/progress';
import { type RecordPlace, type StepKey, workflowActions } from '@/core/state/daExtensionSlice';
import { findModel, store } from '@/core/state/store';
import { breathe } from '@/core/support/breathe';
import { UserError } from '@/core/support/UserError';
import type { StepJob, StepResults, Workflow } from './defineWorkflow';
import { canRunStep, llmSettingsIn, resultsIn, stepKeysOf } from './records';

const RUN_TIMEOUT_MS = 120_000;

/** Why a run ended that was called off: the user knows it already. */
export const STOPPED = new UserError('작업이 중지되었습니다.');

/** Why a run ended whose record was moved to another key. */
const MOVED = new UserError(
  '프로젝트 이름이 바뀌거나 모델이 닫혀 실행이 중지되었습니다. 다시 실행하면 이어서 진행합니다.',
);

/** The models a run works on. */
export type RunTargets = Pick<StepJob<unknown>, 'model' | 'targetModels' | 'isProjectScope'>;

export type StepWork = (job: StepJob<StepResults, object>) => object | Promise<object>;

export interface StepRequest {
  workflow: Workflow;
  step: StepKey;
  place: RecordPlace;
  targets: RunTargets;
  /** Done in place of the step's own work. The screen that offers it decides when it can be done. */
  work?: StepWork;
  controller: AbortController;
  stopping: AbortSignal;
  /** What to wait for while the user has paused the run. */
  untilResumed(): Promise<void> | undefined;
  report(progress: WorkflowProgress): void;
  say(message: string, left?: string): void;
}

const recordAt = ({ workflow, modelKey }: RecordPlace) =>
  store.getState().base.daExtension[workflow][modelKey];

/** Does the work of one step and stores what it gives. Once it is called off, nothing it does counts any more. */
export async function performStep(request: StepRequest): Promise<object> {
  const { workflow, step, place, targets, controller, report } = request;
  const { signal } = controller;
  signal.throwIfAborted();
  if (!recordAt(place)) store.dispatch(workflowActions.initWorkflow(place));
  const record = recordAt(place);
  // The criteria may have changed since a run of all steps began.
  const model = findModel(targets.model.key) ?? targets.model;
  const begunAt = new Date().toISOString();
  if (!request.work && !canRunStep(workflow, record, step)) {
    throw new UserError('이전 단계를 먼저 완료해주세요.');
  }
  const work = request.work ?? workflow.steps[step].run;
  if (!work) throw new UserError('이 단계에는 실행할 작업이 없습니다.');

  let isOver = false;
  let clock: ReturnType<typeof setTimeout> | undefined;
  const noteLife = () => {
    clearTimeout(clock);
    const tooLate = new UserError(`Step ${stepKeysOf(workflow).indexOf(step) + 1} 실행 시간 초과`);
    clock = setTimeout(() => controller.abort(tooLate), workflow.runTimeoutMs ?? RUN_TIMEOUT_MS);
  };
  const storeResult = (result: object) =>
    store.dispatch(workflowActions.storeStep({ ...place, step, result, begunAt }));
  /** Makes a function that does nothing any more once the run is over, and until then counts as a sign of life. */
  const whileRunning =
    <Args extends unknown[]>(act: (...args: Args) => void) =>
    (...args: Args) => {
      if (signal.aborted || isOver) return;
      noteLife();
      act(...args);
    };

  const calledOff = new Promise<never>((_, reject) => {
    signal.addEventListener('abort', () => reject(signal.reason));
  });
  // When its record goes, the run is called off: the user has reset it or closed its model for good, or it has moved to
  // another key.
  let known = recordAt(place);
  const unsubscribe = store.subscribe(() => {
    const now = recordAt(place);
    if (!now) {
      const records = Object.values(store.getState().base.daExtension[place.workflow]);
      // Found by its time, not by identity: a record holds the key of its model, so a move makes another object of it.
      const isMoved = records.some(({ lastUpdated }) => lastUpdated === known?.lastUpdated);
      controller.abort(isMoved ? MOVED : STOPPED);
    }
    known = now;
  });
  noteLife();
  try {
    const done = work({
      ...targets,
      modelKey: place.modelKey,
      results: resultsIn(workflow, record),
      llm: llmSettingsIn(workflow, model, record),
      signal,
      stopping: request.stopping,
      async breathe() {
        const pause = request.untilResumed();
        if (pause) {
          clearTimeout(clock);
          await Promise.race([pause, calledOff]);
        }
        if (!signal.aborted && !isOver) noteLife();
        await breathe(signal);
      },
      keep: whileRunning((result) => storeResult({ ...result, completed: false })),
      report: whileRunning(report),
      say: whileRunning(request.say),
    });
    const result = await Promise.race([done, calledOff]);
    // Drawing a long result takes its time: the page gets to answer the user before that.
    await breathe(signal);
    storeResult(result);
    return result;
  } finally {
    isOver = true;
    clearTimeout(clock);
    unsubscribe();
  }
}
