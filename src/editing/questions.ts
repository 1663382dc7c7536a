import { tellUser } from '@/core/bus/tellUser';
import type { HistoryEntry } from '@/core/history/historyManager';
import { isSameWork } from '@/core/history/isSameWork';
import { hasUnsavedWork, newestStep, renameStep } from '@/core/history/recording';
import { requireCurrentModel } from '@/core/state/requireCurrentModel';
import { activeModel, modelAutosave, useAppSelector } from '@/core/state/store';
import { createViewState, useViewState } from '@/core/state/viewState';
import { logWarn } from '@/core/support/logging';
import type { ModelRecord } from '@/model/records/model';
import { applyDemotion, type DemotionAction } from '@/model/relationships/demoteIdentifier';
import { answerPropagation, followIdentifierChange } from '@/model/relationships/followIdentifierChange';
import type { FollowUp, KeyChange, KeyQuestion } from '@/model/relationships/keyChange';
import type { AttrMergeInfo } from '@/model/relationships/mergeAttributes';
import { cancelAttributeConflicts } from '@/model/relationships/resolveAttributeConflicts';
import { type Answer, done, refuse } from './answer';
import { type EditOptions, editModel, holdSteps, stepOf, subjectAtWork } from './editModel';
import { takeOut } from './takeOut';

interface MergeQuestion {
  kind: 'merge';
  mergeInfo: AttrMergeInfo;
}

/** An edit with all questions that it raised and their answers: one undo step, taken back as a whole. */
interface Decision {
  before: ModelRecord;
  /** The model as the decision has left it, as long as it can be told apart from what others have done. */
  after: ModelRecord;
  step?: HistoryEntry;
  /** What the edit belonged to: the answer goes on with the same step, and so does what comes after it. */
  subject?: symbol;
}

type Asked = { id: number; decision: Decision };

/** What stands in a dialog: one question about keys. */
export type Question = (Exclude<KeyQuestion, FollowUp> | MergeQuestion) & Asked;
type Waiting = (KeyQuestion | MergeQuestion) & Asked;
type KeyRule = (model: ModelRecord) => KeyChange;

/** What is to be asked about all open models; each question appears while its model is on show. */
const waiting = createViewState<Waiting[]>([]);
let lastId = 0;
/** The answer to demotions that the user wants for all of them, until he takes it back or the diagram goes. */
let remembered: { action: DemotionAction; decision: Decision } | undefined;
let afterwards: { modelKey: string; act: () => void; giveUp?: () => void }[] = [];

const modelOf = ({ decision }: Asked): string => decision.before.key;
const firstOf = (all: Waiting[], modelKey: string) => all.find((next) => modelOf(next) === modelKey);

function questionOf(all: Waiting[], modelKey: string): Question | undefined {
  const first = firstOf(all, modelKey);
  return first?.kind === 'follow-up' ? undefined : first;
}

/** The question about an open model, by default the one on show. */
export const openQuestion = (modelKey = activeModel().key) => questionOf(waiting.get(), modelKey);

export function useQuestion(): Question | undefined {
  const modelKey = useAppSelector((state) => state.base.common.modelInfo.key);
  return useViewState(waiting, (all) => questionOf(all, modelKey));
}

/** Changes the active model by a rule: one write, then what the rule wants told and asked. */
export function runKeyChange(change: KeyRule, options: EditOptions = {}): Answer {
  const model = requireCurrentModel();
  if (!model) return refuse('열린 모델이 없습니다.');
  const lastBefore = lastId;
  const decision: Decision = { before: model, after: model, subject: subjectAtWork() };
  const { messages, warning } = carryOut(change, decision, false, options);
  showNext();
  if (activeModel() !== model || lastId > lastBefore) {
    return done(
      {},
      waiting.get().some((question) => question.id > lastBefore),
    );
  }
  const reason = messages[0] ?? warning;
  return typeof reason === 'string' ? refuse(reason) : done({});
}

/** Closes the question on show and does what was answered; what follows from it is asked before all others. */
export function answerQuestion(question: Question, change: KeyRule): void {
  if (openQuestion() !== question) return;
  drop((other) => other === question);
  try {
    carryOut(change, question.decision, true);
  } finally {
    showNext();
  }
}

/** What takes back only the edit that raised a question; nothing where the edit may stand without an answer. */
function undoOf(question: Waiting): KeyRule | undefined {
  switch (question.kind) {
    case 'conflict':
      return (model) => cancelAttributeConflicts(model, question);
    case 'propagation':
      // To cancel here only means that no key of the new identifier is wanted: the identifier stays.
      return question.mode === 'add' ? undefined : (model) => answerPropagation(model, question, null);
    case 'demotion':
      return (model) => applyDemotion(model, question.entityId, question.itemId, 'keep');
    case 'merge':
    case 'follow-up':
      return undefined;
  }
}

/**
 * Closes the question on show and takes the edit back that raised it, with all that was answered since; only that edit
 * where others have gone on with what it did.
 */
export function cancelQuestion(question: Question): void {
  if (openQuestion() !== question) return;
  const { decision } = question;
  drop((other) => other === question);
  if (remembered?.decision === decision) remembered = undefined;
  const givenUp = takeAfterwards(modelOf(question));
  const undo = undoOf(question);
  try {
    const without = undo && takeOut(activeModel(), decision.before, decision.after);
    if (without) {
      drop((other) => other.decision === decision);
      const amend = isNewest(decision.step);
      editModel(() => without, { amend, subject: decision.subject });
    } else if (undo) {
      carryOut(undo, decision, true);
    }
    // What is left of the step was done by others.
    if (undo && isNewest(decision.step)) renameStep(activeModel());
  } finally {
    showNext();
    for (const { giveUp } of givenUp) giveUp?.();
  }
}

/** `subject`: the answer belongs to the step that this subject has begun, if it is the newest. */
export function askToMerge(mergeInfo: AttrMergeInfo, subject?: string): void {
  const model = activeModel();
  const decision = { before: model, after: model, step: stepOf(subject), subject: subjectAtWork() };
  enqueue([{ kind: 'merge', mergeInfo }], decision, false);
  showNext();
}

export function rememberDemotion(action: DemotionAction, { decision }: Question): void {
  remembered = { action, decision };
}

/** Does what comes next only when no question about the model is open, and `giveUp` instead if one is cancelled. */
export function onceAnswered(act: () => void, giveUp?: () => void): void {
  if (openQuestion()) afterwards.push({ modelKey: activeModel().key, act, giveUp });
  else act();
}

/** Waits until nothing is left to ask about a model, whatever was answered, or until the model has closed. */
export async function untilAnswered(modelKey: string): Promise<void> {
  while (openQuestion(modelKey)) {
    await new Promise<void>((resolve) => {
      const stop = waiting.subscribe(() => {
        stop();
        resolve();
      });
    });
  }
}

/** Models close or give way to another version, and with them goes whatever there was to ask. */
export function forgetQuestionsOf(modelKeys: string[]): void {
  drop((question) => modelKeys.includes(modelOf(question)));
  for (const key of modelKeys) takeAfterwards(key);
  showNext();
}

/** Forgets the questions about all models when the whole diagram goes. */
export function forgetQuestions(): void {
  remembered = undefined;
  forgetQuestionsOf(waiting.get().map(modelOf));
}

function drop(isOver: (question: Waiting) => boolean): void {
  waiting.set(waiting.get().filter((question) => !isOver(question)));
}

/** Takes out of the list what was put off until the questions about a model are answered. */
function takeAfterwards(modelKey: string): typeof afterwards {
  const taken = afterwards.filter((next) => next.modelKey === modelKey);
  afterwards = afterwards.filter((next) => next.modelKey !== modelKey);
  return taken;
}

const isNewest = (step: HistoryEntry | undefined): boolean => !!step && newestStep(activeModel()) === step;

/** Writes what a rule makes of the model: as part of the decision's undo step, if no other one has followed. */
function carryOut(
  change: KeyRule,
  decision: Decision,
  isFirst: boolean,
  options: EditOptions = {},
): KeyChange {
  const model = activeModel();
  // What others have done meanwhile stays when the rest of the decision is cancelled.
  const before = model === decision.after ? decision.before : takeOut(model, decision.before, decision.after);
  const answer = change(model);
  const amend = isNewest(decision.step);
  // A line told to be what it is already is written anew by its rule: no step that anybody could see.
  const next = isSameWork(model, answer.model) ? undefined : answer.model;
  if (editModel(() => next, { subject: decision.subject, ...options, amend }))
    decision.step = newestStep(activeModel());
  if (before) {
    decision.before = before;
    decision.after = activeModel();
  }
  enqueue(answer.questions, decision, isFirst);
  if (answer.warning) logWarn(answer.warning);
  for (const text of answer.messages) {
    logWarn(text);
    tellUser(text, 'warning');
  }
  return answer;
}

function enqueue(questions: (KeyQuestion | MergeQuestion)[], decision: Decision, isFirst: boolean): void {
  if (questions.length === 0) return;
  const added = questions.map((question) => ({ ...question, decision, id: ++lastId }));
  const others = waiting.get();
  waiting.set(isFirst ? [...added, ...others] : [...others, ...added]);
}

/** Looks at the changes whose turn has come until one of them is a question for the user. */
function showNext(): void {
  const { key } = activeModel();
  for (let next = firstOf(waiting.get(), key); next; next = firstOf(waiting.get(), key)) {
    if (next.kind !== 'follow-up') break;
    const followUp = next;
    drop((other) => other === followUp);
    if (remembered?.decision.step?.isUndone) remembered = undefined;
    carryOut((model) => followIdentifierChange(model, followUp, remembered?.action), followUp.decision, true);
  }
  const unanswered = waiting.get();
  holdSteps(unanswered.flatMap(({ decision }) => decision.step ?? []));
  modelAutosave.leaveOut(unanswered.length > 0 ? withoutUnanswered : undefined);
  if (firstOf(unanswered, key)) return;
  for (const { act } of takeAfterwards(key)) act();
}

/** Models with open questions as they are saved. The same record gives the same object, which isn't written again. */
let settled = new WeakMap<ModelRecord, ModelRecord>();
waiting.subscribe(() => {
  settled = new WeakMap();
});

/** `model` without the changes that wait for an answer: nothing that is saved or exported may hold half a change. */
export function withoutUnanswered(model: ModelRecord): ModelRecord {
  const known = settled.get(model);
  if (known) return known;
  const questions = waiting.get().filter((question) => modelOf(question) === model.key);
  let saved = model;
  // The newest edit goes first, as with undo.
  for (const decision of new Set(questions.map((question) => question.decision).toReversed())) {
    const without = takeOut(saved, decision.before, decision.after);
    if (without) saved = without;
    else {
      const own = questions.filter((question) => question.decision === decision);
      for (const question of own) saved = undoOf(question)?.(saved).model ?? saved;
    }
  }
  if (saved !== model) saved = { ...saved, changed: hasUnsavedWork(saved) };
  settled.set(model, saved);
  return saved;
}
