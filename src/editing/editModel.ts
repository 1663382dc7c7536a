import { describeChange, isMoreThanMoves } from '@/core/history/describeChange';
import type { HistoryEntry } from '@/core/history/historyManager';
import {
  dropDetour,
  hasUnsavedWork,
  newestStep,
  recordNudge,
  recordStep,
  renameStep,
} from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { requireCurrentModel } from '@/core/state/requireCurrentModel';
import { activeModel, findModel, store } from '@/core/state/store';
import type { ModelRecord } from '@/model/records/model';

/** Gets the newest record and answers with its new parts; with that record, or nothing, when all stays as it is. */
export type Change = (model: ModelRecord) => Partial<ModelRecord> | undefined;

export interface EditOptions {
  /** How the undo history calls a change that it cannot name by itself; else it says "변경". */
  description?: string;
  /** The change finishes what the newest undo step began. */
  amend?: boolean;
  /** Consecutive changes of the same subject, with nothing in between, are one step. */
  subject?: string | symbol;
}

/** The step that a subject began, until another one follows. */
let continued: { subject: string | symbol; step: HistoryEntry } | undefined;

/** Steps with open questions. Until the answer, changes join them: undone by itself, a change would leave the edit. */
let unanswered: HistoryEntry[] = [];

export function holdSteps(steps: HistoryEntry[]): void {
  unanswered = steps;
}

/** What all changes are about while `inOneStep` works. */
let commonSubject: symbol | undefined;

export const subjectAtWork = (): symbol | undefined => commonSubject;

/** Whether a user works in the physical view, which hides logical names. The assistant goes on with those it knows. */
export const isPhysicalWork = (): boolean =>
  store.getState().base.common.diagramMode === 'P' && !commonSubject;

/** Makes several edits one undo step. Later work on the same `subject`, with nothing in between, goes on with it. */
export function inOneStep<Result>(work: () => Result, subject = Symbol()): Result {
  const outer = commonSubject;
  commonSubject = outer ?? subject;
  try {
    return work();
  } finally {
    commonSubject = outer;
  }
}

/** What the undo history calls all changes while `inStepNamed` works. */
let commonName: string | undefined;

/** Names the undo step of an edit after what the user did, whatever it changed. */
export function inStepNamed<Result>(name: string, work: () => Result): Result {
  commonName = name;
  try {
    return work();
  } finally {
    commonName = undefined;
  }
}

/** The step that `subject` began and may still go on with. */
export const stepOf = (subject: string | symbol | undefined): HistoryEntry | undefined =>
  subject && subject === continued?.subject ? continued.step : undefined;

/**
 * Changes the active model: one write and one undo step, whatever parts of it change together. False when
 * nothing changed; while no model is open the user is told to make one.
 */
export function editModel(change: Change, options?: EditOptions): boolean {
  const model = requireCurrentModel();
  return !!model && write(model, change(model), options);
}

/** Changes any open model in the same way: the step waits in that model's own history. */
export function editOpenModel(key: string, change: Change, options?: EditOptions): boolean {
  if (key === activeModel().key) return editModel(change, options);
  const model = findModel(key);
  return !!model && write(model, change(model), options);
}

function write(
  model: ModelRecord,
  patch: Partial<ModelRecord> | undefined,
  { description, amend, subject: ownSubject }: EditOptions = {},
): boolean {
  if (!patch || patch === model) return false;
  const subject = commonSubject ?? ownSubject;
  const next = { ...model, ...patch };
  next.changed = hasUnsavedWork(next);
  const before = newestStep(model);
  const isContinued = amend || (!!before && (unanswered.includes(before) || before === stepOf(subject)));
  const name =
    commonName ?? describeChange(model, next) ?? description ?? (isMoreThanMoves(model, next) ? '변경' : '');
  const step = !isContinued && name;
  const isNudge = !name && model.nodes !== next.nodes;
  if (step) recordStep(model, step);
  else if (isNudge && !isContinued && (subject || !before?.isNudge)) recordNudge(model);
  else if (isContinued && before?.isNudge && name) {
    // A step that began as a small move turns out to be more.
    before.isNudge = false;
    before.action = name;
  } else if (before && before === stepOf(commonSubject) && before.action !== commonName) {
    renameStep(next);
  }
  const own = newestStep(model);
  const isShown = model.key === activeModel().key;
  store.dispatch(isShown ? commonActions.setModelInfo(next) : commonActions.addMultiModelData(next));
  if (step || isContinued || isNudge) dropDetour(next);

  // A step that has come to nothing is gone, and the one before it belongs to something else.
  const isOwn = (step || isNudge || isContinued) && own === newestStep(model);
  continued = subject && own && isOwn ? { subject, step: own } : undefined;
  return true;
}
