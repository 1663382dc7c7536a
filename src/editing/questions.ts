import { EventBus } from '@/core/bus/EventBus';
import type { HistoryEntry } from '@/core/history/historyManager';
import { dropDetour, newestStep } from '@/core/history/recording';
import { requireCurrentModel } from '@/core/state/requireCurrentModel';
import { activeModel } from '@/core/state/store';
import { createViewState, useViewState } from '@/core/state/viewState';
import { logWarn } from '@/core/support/logging';
import type { ModelRecord } from '@/model/records/model';
import type { DemotionAction } from '@/model/relationships/demoteIdentifier';
import { followIdentifierChange } from '@/model/relationships/followIdentifierChange';
import type { FollowUp, KeyChange, KeyQuestion } from '@/model/relationships/keyChange';
import type { AttrMergeInfo } from '@/model/relationships/mergeAttributes';
import { type Answer, done, refuse } from './answer';
import { type EditOptions, editModel } from './editModel';

interface MergeQuestion {
  kind: 'merge';
  mergeInfo: AttrMergeInfo;
}

/** Where a question arose: in which model, and with which undo step. */
interface Origin {
  id: number;
  modelKey: string;
  step: HistoryEntry | undefined;
}

/** What stands in a dialog: one question about keys. */
export type Question = (Exclude<KeyQuestion, FollowUp> | MergeQuestion) & Origin;
type Waiting = (KeyQuestion | MergeQuestion) & Origin;
type KeyRule = (model: ModelRecord) => KeyChange;

let waiting: Waiting[] = [];
let lastId = 0;
/** The answer to demotions that the user wants for all of them, as long as the diagram is on show. */
let remembered: DemotionAction | undefined;
const shown = createViewState<Question | undefined>(undefined);

export const useQuestion = () => useViewState(shown, (question) => question);

/** Changes the active model by a rule: one write, then what the rule wants told and asked. */
export function runKeyChange(change: KeyRule, options?: EditOptions): Answer {
  const model = requireCurrentModel();
  if (!model) return refuse('열린 모델이 없습니다.');
  const lastBefore = lastId;
  const { messages, warning } = apply(change, false, options);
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
export function answerQuestion(question: Question, change?: KeyRule): void {
  if (waiting[0]?.id !== question.id) return;
  waiting = waiting.slice(1);
  // A line that had to ask for its keys is drawn with the answer: one undo takes back both.
  const amend = question.kind === 'conflict' && newestStep(activeModel()) === question.step;
  try {
    if (change) apply(change, true, { amend });
    // A line that was refused or a name that was given back leaves nothing to undo.
    dropDetour(2);
  } finally {
    showNext();
  }
}

export function askToMerge(mergeInfo: AttrMergeInfo): void {
  enqueue([{ kind: 'merge', mergeInfo }], false);
  showNext();
}

export function rememberDemotion(action: DemotionAction): void {
  remembered = action;
}

/** The diagram goes, and with it whatever it had to ask. */
export function forgetQuestions(): void {
  waiting = [];
  remembered = undefined;
  showNext();
}

function apply(change: KeyRule, isFirst: boolean, options?: EditOptions): KeyChange {
  const answer = change(activeModel());
  editModel(() => answer.model, options);
  enqueue(answer.questions, isFirst);
  if (answer.warning) logWarn(answer.warning);
  for (const text of answer.messages) EventBus.emit('SHOW-MSG', text);
  return answer;
}

function enqueue(questions: (KeyQuestion | MergeQuestion)[], isFirst: boolean): void {
  const model = activeModel();
  const origin = { modelKey: model.key, step: newestStep(model) };
  const added = questions.map((question) => ({ ...question, ...origin, id: ++lastId }));
  waiting = isFirst ? [...added, ...waiting] : [...waiting, ...added];
}

/** Looks at the changes whose turn has come until one of them is a question for the user. */
function showNext(): void {
  for (let next = waiting[0]; next; next = waiting[0]) {
    const isOfOtherModel = next.modelKey !== activeModel().key;
    if (!isOfOtherModel && next.kind !== 'follow-up') break;
    waiting = waiting.slice(1);
    if (isOfOtherModel || next.kind !== 'follow-up') continue;
    const { change } = next;
    apply((model) => followIdentifierChange(model, change, remembered), true);
  }
  const [front] = waiting;
  shown.set(front?.kind === 'follow-up' ? undefined : front);
}
