/*
 * Turns events on the shared bus into calls of the window's `run` and `goTo`. Listeners are added
 * when the component mounts and removed when it unmounts or gets another workflow.
 */
import { useEffect, useEffectEvent } from 'react';
import { EventBus } from '@/core/bus/EventBus';
import type { StepKey } from '@/core/state/daExtensionSlice';
import type { Workflow } from './defineWorkflow';
import { stepKeysOf } from './records';

interface Answers {
  run(step: StepKey): void;
  goTo(step: StepKey): void;
}

/** Hears who asks from outside for a step of this workflow, while its window is open. */
export function useStepRequests(workflow: Workflow, answers: Answers): void {
  // Effect events see the latest answers, so a new `answers` object on each render doesn't
  // subscribe again.
  const run = useEffectEvent(answers.run);
  const goTo = useEffectEvent(answers.goTo);
  useEffect(() => {
    const { eventPrefix } = workflow;
    const showStep = ({ stepKey }: { stepKey: string }) => goTo(stepKey as StepKey);
    const runs = stepKeysOf(workflow).map((step, index) => {
      // Event numbers start at 1: the step at index 0 listens to `_RUN_STEP_1`.
      const name = `${eventPrefix}_RUN_STEP_${index + 1}` as const;
      const start = () => run(step);
      EventBus.on(name, start);
      return () => EventBus.off(name, start);
    });
    EventBus.on(`${eventPrefix}_GO_TO_STEP`, showStep);
    return () => {
      EventBus.off(`${eventPrefix}_GO_TO_STEP`, showStep);
      for (const stopHearing of runs) stopHearing();
    };
  }, [workflow]);
}
