import { createSlice } from '@reduxjs/toolkit';
import { logInfo } from '@/core/support/logging';
import { isRecord } from '@/core/support/nested';
import { reduce } from './reduce';
import { replaceKey } from './replaceKey';

export type StepKey = `step${number}`;

/** What a step gave. Its own fields are known to the step only. */
export interface StoredStep {
  timestamp?: string;
  /** When the run began that gave it. What is made of a result by hand is no newer than that run. */
  begunAt?: string;
  /** When the user last changed something in it that leaves the result as new as it was. */
  notedAt?: string;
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
  /** What the language model is told about its part, and how long it may take, where the model's criteria say so. */
  system?: string;
  timeoutMs?: number;
}

/** What an analysis looks at: the active model, or the ticked ones of its project. */
export interface WorkflowScope {
  isProject: boolean;
  /** Identities of the ticked models. */
  ticked: string[];
  /** Models that the user took out. Any other one, such as one that was opened since, counts as ticked. */
  leftOut?: LeftOutModel[];
  /** What earlier versions noted instead: the models that could be ticked then. */
  offered?: string[];
}

/** It has another key once it was closed and opened again out of its file: then tells what lists have called it. */
export interface LeftOutModel {
  key: string;
  name: string;
}

/** Where the user stands in one run of a multi-step analysis, and what its steps gave. */
export interface WorkflowRecord {
  /** The step last shown, counted from 1. */
  currentStep: number;
  /** What the user has chosen himself. */
  llmSettings?: Partial<LlmSettings>;
  scope?: WorkflowScope;
  /** False forgets the record with the end of the program. Only the standard analysis lets the user choose. */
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

export type StoredResult = Record<string, unknown> & { timestamp: string };

type ResultMap = Record<string, StoredResult | undefined>;

/** What the analyses without steps last gave, by the identity of their model. */
const NO_RESULTS = {
  coreEntityAnalysis: {} as ResultMap,
  relationshipInference: {} as ResultMap,
  entityClassification: {} as ResultMap,
  candidateKeyAnalysis: {} as ResultMap,
  domainCandidate: {} as ResultMap,
  entitySummary: {} as ResultMap,
};

export type AnalysisName = keyof typeof NO_RESULTS;

export type DaExtensionState = Record<WorkflowName, WorkflowMap> &
  RefineResults &
  Record<AnalysisName, ResultMap>;

/** The maps of this slice, each of which outlives the page. */
export type RecordMapName = keyof DaExtensionState;

const initialState: DaExtensionState = {
  ...NO_RECORDS,
  ...NO_RESULTS,
  entityRefineResult: {},
  attributeRefineResult: {},
};

export const recordMaps = Object.keys(initialState) as RecordMapName[];

/** Where one record stands: its workflow, and the key of its model or project. */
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
const write = <Payload extends RecordPlace>(
  fieldsOf: (payload: Payload, record: WorkflowRecord) => Partial<WorkflowRecord>,
) =>
  reduce((state: DaExtensionState, payload: Payload) => {
    const record = state[payload.workflow][payload.modelKey] ?? { currentStep: 1 };
    return withRecord(state, payload, { ...record, ...fieldsOf(payload, record), lastUpdated: now() });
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
    ...(persist === false && { persistWorkflow: false }),
    lastUpdated: now(),
  });
}

function clear(
  state: DaExtensionState,
  { workflow, modelKey }: { workflow: RecordMapName; modelKey?: string },
): DaExtensionState {
  if (!modelKey) return { ...state, [workflow]: {} };
  if (!state[workflow][modelKey]) return state;
  const { [modelKey]: _gone, ...others } = state[workflow];
  return { ...state, [workflow]: others };
}

/** Whether there is more in a record than that its window was open. */
export const hasContent = (record: object | undefined): boolean =>
  !!record && Object.keys(record).some((field) => !OPENING_FIELDS.includes(field));

const OPENING_FIELDS = ['currentStep', 'lastUpdated', 'persistWorkflow', 'scope', 'llmSettings'];

/** Whether a step, or the analysis as a whole, has given something after `time`, or the user has corrected it. */
export const isChangedSince = (record: object | undefined, time: string): boolean =>
  [record, ...Object.values(record ?? {})].some(
    (part) =>
      isRecord(part) && [part.timestamp, part.notedAt].some((at) => typeof at === 'string' && at > time),
  );

/** `records` with the one of `from` under the key `to`. If that has one with content already, both stay in place. */
function moveRecord<Value extends object | undefined>(
  records: Record<string, Value>,
  from: string,
  to: string,
  isCopy = false,
): Record<string, Value> {
  const { [from]: record, ...others } = records;
  return !record || hasContent(others[to]) ? records : { ...(isCopy ? records : others), [to]: record };
}

/** The records of every analysis. What its steps gave stays as it is: replace, never change it. */
const daExtensionSlice = createSlice({
  name: 'base/daExtension',
  initialState,
  reducers: {
    initWorkflow: reduce(init),
    // What is frozen already is not searched for change proxies: a result may hold tens of thousands of rows.
    storeStep: write(
      (
        {
          step,
          result,
          timestamp,
          begunAt,
        }: RecordPlace & { step: StepKey; result: object; timestamp?: string; begunAt?: string },
        { [step]: before },
      ) => ({
        [step]: Object.freeze({
          ...result,
          timestamp: timestamp ?? now(),
          notedAt: timestamp && now(),
          begunAt: begunAt ?? before?.begunAt ?? before?.timestamp,
        }),
      }),
    ),
    setCurrentStep: write(({ step }: RecordPlace & { step: number }) => ({ currentStep: step })),
    setLlmSettings: write(({ settings }: RecordPlace & { settings: Partial<LlmSettings> }) => ({
      llmSettings: settings,
    })),
    setScope: write(({ scope }: RecordPlace & { scope?: WorkflowScope }) => ({ scope })),
    keepWorkflow: write(({ persist }: RecordPlace & { persist: boolean }) => ({ persistWorkflow: persist })),
    /** Adds records from the disk. One that the state has already is newer. */
    restoreRecords: reduce(
      (
        state: DaExtensionState,
        { map, records }: { map: RecordMapName; records: Record<string, object> },
      ) => ({
        ...state,
        [map]: { ...records, ...state[map] },
      }),
    ),
    /** Another model or project has the records of some maps from now on; the old one only if this is a copy. */
    moveRecords: reduce(
      (
        state: DaExtensionState,
        { maps, from, to, isCopy }: { maps: RecordMapName[]; from: string; to: string; isCopy?: boolean },
      ) => {
        const moved = maps.map((map) => [map, moveRecord<object | undefined>(state[map], from, to, isCopy)]);
        return { ...state, ...Object.fromEntries(moved) };
      },
    ),
    /** A model is known by another key from now on, also inside the records of others. */
    followModel: reduce((state: DaExtensionState, { from, to }: { from: string; to: string }) => {
      const moved = recordMaps.map((map) => [
        map,
        moveRecord(replaceKey<Record<string, object | undefined>>(state[map], from, to), from, to),
      ]);
      return { ...state, ...Object.fromEntries(moved) };
    }),
    /** Without a key all records of the workflow go. */
    clearWorkflow: reduce(clear),
    forgetModel: reduce((state: DaExtensionState, modelKey: string) =>
      recordMaps.reduce((left, workflow) => clear(left, { workflow, modelKey }), state),
    ),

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
    storeResult: reduce(
      (
        state: DaExtensionState,
        { name, modelKey, result }: { name: AnalysisName; modelKey: string; result: object },
      ) => {
        const stored = Object.freeze({ ...result, timestamp: now() });
        return { ...state, [name]: { ...state[name], [modelKey]: stored } };
      },
    ),
    /** Forgets every analysis: the next user sees none of them. */
    resetWorkflows: () => initialState,
  },
});

export const workflowActions = daExtensionSlice.actions;
export default daExtensionSlice.reducer;
