import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

/** Where the user stands in one run of a multi-step analysis, and what its steps gave. */
export interface WorkflowRecord {
  currentStep: number;
  /** True keeps the record over a restart. */
  persistWorkflow?: boolean;
  lastUpdated?: string;
  [otherKey: string]: unknown;
}

export type WorkflowMap = Record<string, WorkflowRecord>;

/** The state of the analyses, by workflow and then by model. */
export interface DaExtensionState {
  standardAnalysisWorkflow: WorkflowMap;
  attributeBatchWorkflow: WorkflowMap;
}

const initialState: DaExtensionState = { standardAnalysisWorkflow: {}, attributeBatchWorkflow: {} };

interface KeepChoice {
  modelKey: string;
  persist: boolean;
}

function keep(map: WorkflowMap, { modelKey, persist }: KeepChoice, fresh: WorkflowRecord): void {
  map[modelKey] = {
    ...(map[modelKey] ?? fresh),
    persistWorkflow: persist,
    lastUpdated: new Date().toISOString(),
  };
}

const daExtensionSlice = createSlice({
  name: 'base/daExtension',
  initialState,
  reducers: {
    setStandardAnalysisPersist(state, { payload }: PayloadAction<KeepChoice>) {
      keep(state.standardAnalysisWorkflow, payload, { currentStep: 1, currentIteration: 1 });
    },
    setAttributeBatchPersist(state, { payload }: PayloadAction<KeepChoice>) {
      keep(state.attributeBatchWorkflow, payload, { currentStep: 1 });
    },
    /** Forgets every analysis: the next user sees none of them. */
    resetWorkflows: () => initialState,
  },
});

export const { setStandardAnalysisPersist, setAttributeBatchPersist, resetWorkflows } =
  daExtensionSlice.actions;
export default daExtensionSlice.reducer;
