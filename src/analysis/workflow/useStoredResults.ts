import { useAppSelector } from '@/core/state/store';
import type { StepResults, Workflow } from './defineWorkflow';
import { placeOf, resultsIn } from './records';

/** What the steps of a workflow gave for the model on show. */
export function useStoredResults<Results = StepResults>(typed: Workflow<Results>): Partial<Results> {
  // To find a record nobody looks into its results, so their type may be lost here.
  const workflow = typed as unknown as Workflow;
  const record = useAppSelector((state) => {
    const place = placeOf(workflow, state.base.common.modelInfo);
    return state.base.daExtension[place.workflow][place.modelKey];
  });
  return resultsIn(workflow, record) as Partial<Results>;
}
