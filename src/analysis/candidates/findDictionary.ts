import type { StepKey, WorkflowMap, WorkflowRecord } from '@/core/state/daExtensionSlice';

/** What a step has built. A record may still be without it. */
export function dictionaryIn<Entry>(record: WorkflowRecord | undefined, step: StepKey): Entry[] {
  const dictionary = record?.[step]?.dictionary;
  return Array.isArray(dictionary) ? dictionary : [];
}

/** The dictionary that a survey of this model has built; when there is none, the first that another model has. */
export const findDictionary = <Entry>(records: WorkflowMap, step: StepKey, modelKey: string): Entry[] =>
  [records[modelKey], ...Object.values(records)]
    .map((record) => dictionaryIn<Entry>(record, step))
    .find(({ length }) => length > 0) ?? [];
