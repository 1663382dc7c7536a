import { createSlice } from '@reduxjs/toolkit';
import { logInfo } from '@/core/support/logging';
import { reduce } from './reduce';

export type StepKey = `step${number}`;

/** What a step gave. Its own fields are known to the step only. */
export interface StoredStep {
  timestamp?: string;
  /** When the run began that gave it. An edit by hand has none. */
  begunAt?: string;
  /** False for choices, and for work that is not finished yet. */
  completed?: boolean;
  [field: string]: unknown;
}

/** How the steps of an analysis ask the language model. */
export interface LlmSettings {
  /** False lets a step do what it can by itself. */
  useLLM: boolean;
  model: string;
  skipCache: boolean;
  /** How many items a run asks about, where the user can choose it. */
  itemCount?: number | 'all';
}

/** What an analysis looks at: the active model, or the ticked ones of its project. */
export interface WorkflowScope {
  isProject: boolean;
  /** Identities of the ticked models. */
  ticked: string[];
}

/** Where the user stands in one run of a multi-step analysis, and what its steps gave. */
export interface WorkflowRecord {
  /** The step last shown, counted from 1. */
  currentStep: number;
  llmSettings?: LlmSettings;
  scope?: WorkflowScope;
  /** True keeps the record over a restart. */
  persistWorkflow?: boolean;
  /** Earlier runs, oldest first. */
  iterations?: { timestamp: string }[];
  lastUpdated?: string;
  [step: StepKey]: StoredStep | undefined;
}

/** The records of one analysis, by model or project. */
export type WorkflowMap = Record<string, WorkflowRecord>;

const NO_RECORDS = {
  termCandidateWorkflow: {} as WorkflowMap,
  wordCandidateWorkflow: {} as WorkflowMap,
  namingRuleWorkflow: {} as WorkflowMap,
  entityRefineWorkflow: {} as WorkflowMap,
  attributeRefineWorkflow: {} as WorkflowMap,
  qualityInspectionWorkflow: {} as WorkflowMap,
  qualityApplyWorkflow: {} as WorkflowMap,
  standardAnalysisWorkflow: {} as WorkflowMap,
  attributeBatchWorkflow: {} as WorkflowMap,
};

export type WorkflowName = keyof typeof NO_RECORDS;

/** A logical name that a refinement has decided on. */
export interface RefinedName {
  entityId: string;
  /** Missing where the name is the entity's own. */
  attrId?: string;
  /** How the entity is called in lists. */
  entityName: string;
  physicalName: string;
  originalName: string;
  refinedName: string;
}

export interface RefineResult {
  names: RefinedName[];
  timestamp: string;
}

/** The refined names last decided on, by the identity of their model, for whoever applies them. */
interface RefineResults {
  entityRefineResult: Record<string, RefineResult | undefined>;
  attributeRefineResult: Record<string, RefineResult | undefined>;
}

export type RefineResultName = keyof RefineResults;

export type DaExtensionState = Record<WorkflowName, WorkflowMap> & RefineResults;

const initialState: DaExtensionState = {
  ...NO_RECORDS,
  entityRefineResult: {},
  attributeRefineResult: {},
};

/** Names one record. */
export interface RecordPlace {
  workflow: WorkflowName;
  modelKey: string;
}

const now = () => new Date().toISOString();

function withRecord(
  state: DaExtensionState,
  { workflow, modelKey }: RecordPlace,
  record: WorkflowRecord,
): DaExtensionState {
  return { ...state, [workflow]: { ...state[workflow], [modelKey]: record } };
}

/** An action that writes some fields of a record, and makes the record when there is none. */
const write = <Payload extends RecordPlace>(fieldsOf: (payload: Payload) => Partial<WorkflowRecord>) =>
  reduce((state: DaExtensionState, payload: Payload) => {
    const record = state[payload.workflow][payload.modelKey] ?? { currentStep: 1 };
    return withRecord(state, payload, { ...record, ...fieldsOf(payload), lastUpdated: now() });
  });

function init(
  state: DaExtensionState,
  { persist, ...place }: RecordPlace & { persist?: boolean },
): DaExtensionState {
  const old = state[place.workflow][place.modelKey];
  if (place.workflow === 'attributeBatchWorkflow' && (old?.step1 || old?.step2)) {
    // An uploaded file is not to be lost because its window opens again.
    logInfo('[AttributeBatch] Preserving existing workflow data for:', place.modelKey);
    return state;
  }
  return withRecord(state, place, {
    currentStep: 1,
    // It holds what a language model was paid for.
    ...(place.workflow === 'standardAnalysisWorkflow' && { persistWorkflow: persist ?? true }),
    lastUpdated: now(),
  });
}

function clear(
  state: DaExtensionState,
  { workflow, modelKey }: { workflow: WorkflowName; modelKey?: string },
): DaExtensionState {
  if (!modelKey) return { ...state, [workflow]: {} };
  if (!state[workflow][modelKey]) return state;
  const { [modelKey]: _gone, ...others } = state[workflow];
  return { ...state, [workflow]: others };
}

/** The state of every multi-step analysis. What its steps gave stays as it is: replace, never change it. */
const daExtensionSlice = createSlice({
  name: 'base/daExtension',
  initialState,
  reducers: {
    initWorkflow: reduce(init),
    // What is frozen already is not searched for change proxies: a result may hold tens of thousands of rows.
    storeStep: write(
      ({
        step,
        result,
        timestamp = now(),
        begunAt,
      }: RecordPlace & { step: StepKey; result: object; timestamp?: string; begunAt?: string }) => ({
        [step]: Object.freeze({ ...result, timestamp, begunAt }),
      }),
    ),
    setCurrentStep: write(({ step }: RecordPlace & { step: number }) => ({ currentStep: step })),
    setLlmSettings: write(({ settings }: RecordPlace & { settings: LlmSettings }) => ({
      llmSettings: settings,
    })),
    setScope: write(({ scope }: RecordPlace & { scope: WorkflowScope }) => ({ scope })),
    keepWorkflow: write(({ persist }: RecordPlace & { persist: boolean }) => ({ persistWorkflow: persist })),
    /** Records from the disk. One that is there already is newer. */
    restoreRecords: reduce(
      (state: DaExtensionState, { workflow, records }: { workflow: WorkflowName; records: WorkflowMap }) => ({
        ...state,
        [workflow]: { ...records, ...state[workflow] },
      }),
    ),
    /** Its project has another name now. A record that stands there already stays. */
    renameRecord: reduce((state: DaExtensionState, { to, ...from }: RecordPlace & { to: string }) => {
      const record = state[from.workflow][from.modelKey];
      if (!record || state[from.workflow][to]) return state;
      return withRecord(clear(state, from), { ...from, modelKey: to }, record);
    }),
    /** Without a key all records of the workflow go. */
    clearWorkflow: reduce(clear),

    /** Replaces what is known of some models; a model without names is forgotten. */
    storeRefinedNames: reduce(
      (
        state: DaExtensionState,
        { kind, names }: { kind: RefineResultName; names: Record<string, RefinedName[] | undefined> },
      ) => {
        const timestamp = now();
        const results = Object.entries(names).map(([modelKey, list]) => [
          modelKey,
          list && { names: list, timestamp },
        ]);
        return { ...state, [kind]: { ...state[kind], ...Object.fromEntries(results) } };
      },
    ),
    /** Forgets every analysis: the next user sees none of them. */
    resetWorkflows: () => initialState,
  },
});

export const workflowActions = daExtensionSlice.actions;
export default daExtensionSlice.reducer;
