import { tellUser } from '@/core/bus/tellUser';
import { diagramOf, type HistoryEntry } from '@/core/history/historyManager';
import { isSameWork } from '@/core/history/isSameWork';
import { newestStep } from '@/core/history/recording';
import { requireCurrentModel } from '@/core/state/requireCurrentModel';
import { activeModel, modelAutosave } from '@/core/state/store';
import { createViewState, useViewState } from '@/core/state/viewState';
import { logWarn } from '@/core/support/logging';
import type { ModelRecord } from '@/model/records/model';
import type { DemotionAction } from '@/model/relationships/demoteIdentifier';
import { followIdentifierChange } from '@/model/relationships/followIdentifierChange';
import type { FollowUp, KeyChange, KeyQuestion } from '@/model/relationships/keyChange';
import type { AttrMergeInfo } from '@/model/relationships/mergeAttributes';
import { type Answer, done, refuse } from './answer';
import { type EditOptions, editModel, holdStep, stepOf } from './editModel';

interface MergeQuestion {
  kind: 'merge';
  mergeInfo: AttrMergeInfo;
}

/** An edit with all questions that it raised and their answers: one undo step, taken back as a whole. */
interface Decision {
  before: ModelRecord;
  /** The model as the decision has left it so far. */
  after: ModelRecord;
  step?: HistoryEntry;
}

type Asked = { id: number; decision: Decision };

/** What stands in a dialog: one question about keys. */
export type Question = (Exclude<KeyQuestion, FollowUp> | MergeQuestion) & Asked;
type Waiting = (KeyQuestion | MergeQuestion) & Asked;
type KeyRule = (model: ModelRecord) => KeyChange;

let waiting: Waiting[] = [];
let lastId = 0;
/** The answer to demotions that the user wants for all of them, as long as the diagram is on show. */
let remembered: DemotionAction | undefined;
let afterwards: { act: () => void; giveUp?: () => void }[] = [];
const shown = createViewState<Question | undefined>(undefined);

/** The question about the model on show. One about another model waits until that is shown again. */
export function openQuestion(): Question | undefined {
  const question = shown.get();
  return question?.decision.after.key === activeModel().key ? question : undefined;
}
export const useQuestion = () => useViewState(shown, (question) => question);

/** Changes the active model by a rule: one write, then what the rule wants told and asked. */
export function runKeyChange(change: KeyRule, options: EditOptions = {}): Answer {
  const model = requireCurrentModel();
  if (!model) return refuse('열린 모델이 없습니다.');
  const lastBefore = lastId;
  const decision: Decision = { before: model, after: model };
  const { messages, warning } = carryOut(change, decision, false, options);
  showNext();
  if (activeModel() !== model || lastId > lastBefore) {
    return done(
      {},
      waiting.some((question) => question.id > lastBefore),
    );
  }
  const reason = messages[0] ?? warning;
  return typeof reason === 'string' ? refuse(reason) : done({});
}

/** Closes the question on show and does what was answered; what follows from it is asked before all others. */
export function answerQuestion(question: Question, change: KeyRule): void {
  if (waiting[0]?.id !== question.id) return;
  waiting = waiting.slice(1);
  try {
    carryOut(change, question.decision, true);
  } finally {
    showNext();
  }
}

/**
 * Closes the question on show and takes the edit back that raised it, with all that was answered since. `undo`
 * takes back only that edit where others have followed it.
 */
export function cancelQuestion(question: Question, undo?: KeyRule): void {
  if (waiting[0]?.id !== question.id) return;
  const { decision } = question;
  waiting = waiting.slice(1);
  const givenUp = afterwards;
  afterwards = [];
  try {
    if (undo && isSameWork(activeModel(), decision.after)) {
      waiting = waiting.filter((other) => other.decision !== decision);
      const amend = isNewest(decision.step);
      editModel(() => diagramOf(decision.before), { amend });
    } else if (undo) {
      carryOut(undo, decision, true);
    }
  } finally {
    showNext();
    for (const { giveUp } of givenUp) giveUp?.();
  }
}

/** `subject`: the answer belongs to the step that this subject has begun, if it is the newest. */
export function askToMerge(mergeInfo: AttrMergeInfo, subject?: string): void {
  const model = activeModel();
  enqueue([{ kind: 'merge', mergeInfo }], { before: model, after: model, step: stepOf(subject) }, false);
  showNext();
}

export function rememberDemotion(action: DemotionAction): void {
  remembered = action;
}

/** Does what comes next only when no question is open, and `giveUp` instead if one is cancelled. */
export function onceAnswered(act: () => void, giveUp?: () => void): void {
  // Questions of a model that has left the screen are none any more.
  showNext();
  if (waiting.length === 0) act();
  else afterwards.push({ act, giveUp });
}

/** The diagram goes, and with it whatever it had to ask. */
export function forgetQuestions(): void {
  waiting = [];
  afterwards = [];
  remembered = undefined;
  showNext();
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
  const answer = change(model);
  const amend = isNewest(decision.step);
  // A line told to be what it is already is written anew by its rule: no step that anybody could see.
  const next = isSameWork(model, answer.model) ? undefined : answer.model;
  if (editModel(() => next, { ...options, amend })) decision.step = newestStep(activeModel());
  decision.after = activeModel();
  enqueue(answer.questions, decision, isFirst);
  if (answer.warning) logWarn(answer.warning);
  for (const text of answer.messages) tellUser(text, 'warning');
  return answer;
}

function enqueue(questions: (KeyQuestion | MergeQuestion)[], decision: Decision, isFirst: boolean): void {
  const added = questions.map((question) => ({ ...question, decision, id: ++lastId }));
  waiting = isFirst ? [...added, ...waiting] : [...waiting, ...added];
}

/** Looks at the changes whose turn has come until one of them is a question for the user. */
function showNext(): void {
  for (let next = waiting[0]; next; next = waiting[0]) {
    const isOfOtherModel = next.decision.after.key !== activeModel().key;
    if (!isOfOtherModel && next.kind !== 'follow-up') break;
    waiting = waiting.slice(1);
    if (isOfOtherModel || next.kind !== 'follow-up') continue;
    const followUp = next;
    carryOut((model) => followIdentifierChange(model, followUp, remembered), next.decision, true);
  }
  const [front] = waiting;
  shown.set(front?.kind === 'follow-up' ? undefined : front);
  holdStep(waiting.find(({ decision }) => isNewest(decision.step))?.decision.step);
  saveUnanswered(front?.decision);
  if (waiting.length > 0) return;
  const acts = afterwards;
  afterwards = [];
  for (const { act } of acts) act();
}

let isHeldBack = false;

/** A program that ends while a question is open must not leave half a change: until the answer none of it is saved. */
function saveUnanswered(decision: Decision | undefined): void {
  if (!decision && !isHeldBack) return;
  isHeldBack = !!decision;
  modelAutosave.keepDraft(
    decision && {
      modelKey: decision.after.key,
      apply: (model) => {
        const { before, after } = decision;
        return isSameWork(model, after) ? { ...model, ...diagramOf(before), changed: before.changed } : model;
      },
    },
  );
}
