import type { StepKey, WorkflowMap } from '@/core/state/daExtensionSlice';

/** The dictionary that a survey of this model has built; when there is none, the first that another model has. */
export function findDictionary<Entry>(records: WorkflowMap, step: StepKey, modelKey: string): Entry[] {
  const [found] = [records[modelKey], ...Object.values(records)]
    .map((record) => record?.[step]?.dictionary)
    .filter((dictionary) => Array.isArray(dictionary) && dictionary.length > 0);
  return (found as Entry[] | undefined) ?? [];
}
