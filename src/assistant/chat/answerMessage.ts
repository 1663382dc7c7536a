/*
 * Decides who answers a message and hands the turn on. `routeMessage` chooses by the text and by
 * whether a deletion question is open; if it cannot decide, a classification request does. The
 * route then leads to `askLanguageModel` or to an entry of `DIALOGUES`. The model and its newest
 * step are noted before the request, because both may change while it runs.
 */
import { sendClassificationRequest } from '@/assistant/gateway/sendClassificationRequest';
import { emitUndoRedo } from '@/assistant/tools/emitUndoRedo';
import { executeTool } from '@/assistant/tools/executeTool';
import { OTHER_MODEL } from '@/assistant/turn/runRound';
import { newestStep } from '@/core/history/recording';
import { activeModel } from '@/core/state/store';
import { askLanguageModel } from './askLanguageModel';
import { changeChat, chatState } from './chatState';
import { csvIn } from './describeTurn';
import { deleteDuplicates, findDuplicates, keepDuplicates } from './duplicatesDialogue';
import { offerRelationships } from './relationshipsDialogue';
import { classificationPrompt, type Route, readClassification, routeMessage } from './routeMessage';
import type { ChatTurn } from './takeTurn';

/** Answers the newest message: by a dialogue that needs no language model if one fits, else by asking one. */
export async function answerMessage(turn: ChatTurn, text: string, files: File[]): Promise<void> {
  const model = activeModel();
  const lastStep = newestStep(model);
  // The question is taken before the routing, so it lapses even when the message turns out to be
  // about something else.
  let route = routeMessage(text, takeDeletionQuestion());
  if (route === 'classify') {
    const { reply } = await sendClassificationRequest(classificationPrompt(text), turn.signal);
    if (turn.signal.aborted) return;
    // Keys are compared, not records, so an edit of the same model does not count as a change to
    // another one.
    if (activeModel().key !== model.key) return turn.say('system', OTHER_MODEL.message);
    route = readClassification(reply);
    // An undo would now take back a step made after the user asked, not the one he meant. Other
    // routes simply work on the model as it has become.
    if ((route === 'undo' || route === 'redo') && newestStep(model) !== lastStep) {
      return turn.say('system', '요청한 뒤 모델이 수정되어 실행하지 않았습니다. 다시 요청해주세요.');
    }
  }
  await (route === 'language_model' ? askLanguageModel(turn, text, files) : DIALOGUES[route](turn));
}

/** Whether the chat has asked to delete what is there twice. It holds for one message, and for the model it was about. */
function takeDeletionQuestion(): boolean {
  const { dialogue } = chatState.get();
  if (dialogue?.kind !== 'duplicates') return false;
  // Cleared before the keys are compared: a question about another model is dropped as well, and
  // the answer is then false.
  changeChat({ dialogue: undefined });
  return dialogue.modelKey === activeModel().key;
}

/**
 * The type demands an entry for each route but `language_model`, so a new route without a dialogue
 * does not compile.
 */
const DIALOGUES: Record<Exclude<Route, 'language_model'>, (turn: ChatTurn) => Promise<void> | void> = {
  find_duplicates: findDuplicates,
  delete_duplicates: deleteDuplicates,
  keep_duplicates: keepDuplicates,
  undo: (turn) => undoOrRedo(turn, 'undo', '실행 취소'),
  redo: (turn) => undoOrRedo(turn, 'redo', '다시 실행'),
  model_info: showModelInfo,
  infer_relationships: offerRelationships,
};

async function undoOrRedo({ say }: ChatTurn, kind: 'undo' | 'redo', name: string): Promise<void> {
  const { success, actionDescription, isAsking } = await emitUndoRedo(kind);
  if (isAsking) return say('system', `답을 기다리는 질문이 있습니다. 먼저 답한 뒤 ${name}해주세요.`);
  // With a description "A" an undo reads "실행 취소: A", without one "실행 취소되었습니다."
  const done = actionDescription ? `${name}: ${actionDescription}` : `${name}되었습니다.`;
  say('assistant', success ? done : `${name}할 내역이 없습니다.`);
}

async function showModelInfo({ say }: ChatTurn): Promise<void> {
  const result = await executeTool({ name: 'get_model_info', input: {} });
  say('assistant', result.message, { csvData: csvIn(result) });
}
