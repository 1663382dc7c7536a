/*
 * Runs the steps of a workflow in order through `runStep`, quietly, and sums them up in at most
 * one message at the end. The progress stands in `fullRuns` under the id of the record, where it
 * also keeps out a second full run of that record.
 */
import { progressOf, type WorkflowProgress } from '@/analysis/asking/progress';
import type { RecordPlace } from '@/core/state/daExtensionSlice';
import { tellAbout } from '@/core/state/tellAbout';
import { createViewState } from '@/core/state/viewState';
import type { Workflow } from './defineWorkflow';
import type { RunTargets } from './performStep';
import { placeOf, stepKeysOf } from './records';
import { runMessageOf, runStep } from './runStep';

/** The workflows that run from their first step to the last, and which step each is at. */
export const fullRuns = createViewState<Record<string, WorkflowProgress | undefined>>({});

export const fullRunIdOf = ({ workflow, modelKey }: RecordPlace) => `${workflow} ${modelKey}`;

/** Runs the steps one after another until one fails, and tells the user once how it went. */
export async function runAllSteps(workflow: Workflow, targets: RunTargets): Promise<void> {
  const id = fullRunIdOf(placeOf(workflow, targets.model));
  // Nothing is awaited between this check and the first `show`, so two quick calls can't both get
  // through.
  if (fullRuns.get()[id]) return;
  const show = (progress: WorkflowProgress | undefined) =>
    fullRuns.set({ ...fullRuns.get(), [id]: progress });

  // With 2 this takes step1 and step2; undefined takes all steps.
  const steps = stepKeysOf(workflow).slice(0, workflow.runUntilStep);
  const success = workflow.runUntilStep
    ? `1~${steps.length}단계 실행이 완료되었습니다.`
    : '전체 워크플로우가 완료되었습니다.';
  const left: string[] = [];
  // A function, because `left` fills up only during the loop.
  let end = () =>
    tellAbout(targets.model, left.length === 0 ? success : `전체 실행을 마쳤습니다. ${left.join(' ')}`);
  for (const [index, step] of steps.entries()) {
    show(progressOf(index + 1, steps.length));
    const outcome = await runStep(workflow, step, targets, { isQuiet: true });
    if (outcome.isDone && !outcome.wasStopped) {
      if (outcome.left) left.push(`${workflow.steps[step].label}: ${outcome.left}`);
      continue;
    }
    const error = outcome.isDone ? undefined : outcome.error;
    // A step that was stopped but still gave a result has no error, so the run ends without a
    // message.
    end = () => error && tellAbout(targets.model, runMessageOf(error), 'warning');
    break;
  }
  // An entry left behind would turn away later full runs of this record.
  show(undefined);
  end();
}
