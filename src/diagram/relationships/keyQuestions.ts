import { EventBus } from '@/core/bus/EventBus';
import { editModel } from '@/core/history/editModel';
import { amendModel, dropDetour, takeSnapshot } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { logWarn } from '@/core/support/logging';
import { createViewState, useViewState } from '@/diagram/viewState';
import type { DiagramEdge } from '@/model/records/edges';
import type { ModelRecord } from '@/model/records/model';
import type { DemotionAction } from '@/model/relationships/demoteIdentifier';
import { followIdentifierChange } from '@/model/relationships/followIdentifierChange';
import type { FollowUp, KeyChange, KeyQuestion } from '@/model/relationships/keyChange';
import type { AttrMergeInfo } from '@/model/relationships/mergeAttributes';

interface MergeQuestion {
  kind: 'merge';
  mergeInfo: AttrMergeInfo;
}

/** Where a question arose: in which model, and with which lines. */
interface Origin {
  id: number;
  modelKey: string;
  edges: DiagramEdge[];
}

/** What stands in a dialog: one question about keys. */
export type Question = (Exclude<KeyQuestion, FollowUp> | MergeQuestion) & Origin;
type Waiting = (KeyQuestion | MergeQuestion) & Origin;

let waiting: Waiting[] = [];
let lastId = 0;
/** The answer to demotions that the user wants for all of them, as long as the diagram is on show. */
let remembered: DemotionAction | undefined;
const shown = createViewState<Question | undefined>(undefined);

export const useQuestion = () => useViewState(shown, (question) => question);

/** Changes the active model by a rule: one write, then what the rule wants told and asked. */
export function runKeyChange(change: (model: ModelRecord) => KeyChange): void {
  apply(change, false);
  showNext();
}

/** As `runKeyChange`, for what the user sets on a line itself: an undo step also where no key changes. */
export function runLineChange(change: (model: ModelRecord) => KeyChange): void {
  runKeyChange((model) => {
    const answer = change(model);
    if (answer.model !== model && answer.model.attrs === model.attrs) takeSnapshot('관계선 변경');
    return answer;
  });
}

/** Closes the question on show and does what was answered; what follows from it is asked before all others. */
export function answerQuestion(question: Question, change?: (model: ModelRecord) => KeyChange): void {
  if (waiting[0]?.id !== question.id) return;
  waiting = waiting.slice(1);
  // A line that had to ask for its keys is drawn with the answer: one undo takes back both.
  const isPartOfStep = question.kind === 'conflict' && activeModel().edges === question.edges;
  try {
    if (change) apply(change, true, isPartOfStep ? amendModel : undefined);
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

function apply(
  change: (model: ModelRecord) => KeyChange,
  isFirst: boolean,
  write = (next: ModelRecord): unknown => editModel(() => next),
): void {
  const model = activeModel();
  const { model: next, messages, questions, warning } = change(model);
  if (next !== model) write(next);
  enqueue(questions, isFirst);
  if (warning) logWarn(warning);
  for (const text of messages) EventBus.emit('SHOW-MSG', text);
}

function enqueue(questions: (KeyQuestion | MergeQuestion)[], isFirst: boolean): void {
  const { key: modelKey, edges } = activeModel();
  const added = questions.map((question) => ({ ...question, id: ++lastId, modelKey, edges }));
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

/**
 * Takes every notice of a changed identifier out of its place in the store, which holds only one, and
 * handles them in turn once the event that wrote them is over. Ends when the returned function is called.
 */
export function followIdentifierNotices(): () => void {
  const unsubscribe = store.subscribe(() => {
    const { identifierChanged: change } = store.getState().base.common;
    if (!change) return;
    store.dispatch(commonActions.setIdentifierChanged(null));
    enqueue([{ kind: 'follow-up', change }], false);
    queueMicrotask(showNext);
  });
  return () => {
    unsubscribe();
    waiting = [];
    remembered = undefined;
    showNext();
  };
}
