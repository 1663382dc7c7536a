import type { QualityResultRow, QualityRunResult } from '@/analysis/quality/survey/records';
import type { WorkflowMap } from '@/core/state/daExtensionSlice';
import type { QualityImportSelection } from './records';

export interface StoredRun extends QualityRunResult {
  key: string;
  timestamp: string;
}

/** The surveys that have results, saved or not. */
export const listStoredRuns = (surveys: WorkflowMap): StoredRun[] =>
  Object.entries(surveys).flatMap(([key, { step3 }]) => {
    const run = step3 as unknown as StoredRun | undefined;
    return run && run.results?.length > 0 ? { ...run, key } : [];
  });

const NO_ROWS: QualityResultRow[] = [];

/** The chosen results, and what they are about: the newest ones, when their survey has run again since. */
export function importedResults(
  selection: QualityImportSelection | undefined,
  surveys: WorkflowMap,
): Partial<StoredRun> & Pick<StoredRun, 'results'> {
  const { selectedWorkflowKey: key, inspectionResults: results = NO_ROWS, target } = selection ?? {};
  const run = key ? listStoredRuns({ [key]: surveys[key] ?? { currentStep: 1 } })[0] : undefined;
  return run ?? { results, target };
}
