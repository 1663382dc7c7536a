import { type WorkflowRecord, workflowActions } from '@/core/state/daExtensionSlice';
import { store } from '@/core/state/store';

const WORKFLOW = 'standardAnalysisWorkflow';

/** Puts another record in the place of the old one. That one is removed first, which calls off whatever runs on it. */
function renewRecord(modelKey: string, change: (record: WorkflowRecord) => WorkflowRecord): void {
  const record = store.getState().base.daExtension[WORKFLOW][modelKey];
  if (!record) return;
  store.dispatch(workflowActions.clearWorkflow({ workflow: WORKFLOW, modelKey }));
  store.dispatch(workflowActions.restoreRecords({ map: WORKFLOW, records: { [modelKey]: change(record) } }));
}

const withoutSteps = (record: WorkflowRecord): WorkflowRecord => ({
  ...(Object.fromEntries(
    Object.entries(record).filter(([field]) => !/^step\d+$/.test(field)),
  ) as WorkflowRecord),
  currentStep: 1,
  lastUpdated: new Date().toISOString(),
});

/** Forgets what all steps gave: they were made for other models. */
export const forgetResults = (modelKey: string): void => renewRecord(modelKey, withoutSteps);

/** Begins the next analysis. The dictionary stays; of the analysis before it only the time is noted. */
export const startNewAnalysisIteration = (modelKey: string): void =>
  renewRecord(modelKey, (record) => ({
    ...withoutSteps(record),
    iterations: [...(record.iterations ?? []), { timestamp: new Date().toISOString() }],
  }));
