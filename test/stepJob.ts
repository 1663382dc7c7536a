import { DEFAULT_LLM_SETTINGS } from '@/analysis/asking/llmModels';
import type { StepJob } from '@/analysis/workflow/defineWorkflow';
import type { ModelRecord } from '@/model/records/model';

/** What a step of an analysis gets to do its work for `model`; `said` and `kept` fill up meanwhile. */
export function stepJob<Results, Result>(model: ModelRecord, results: Partial<Results>) {
  const said: string[] = [];
  const kept: Result[] = [];
  const { signal } = new AbortController();
  const job: StepJob<Results, Result> = {
    model,
    modelKey: model.key,
    targetModels: [model],
    isProjectScope: false,
    results,
    llm: DEFAULT_LLM_SETTINGS,
    signal,
    stopping: signal,
    breathe: async () => {},
    keep: (result) => kept.push(result),
    report: () => {},
    say: (text) => said.push(text),
  };
  return { job, said, kept };
}
