import { activeModel } from '@/core/state/store';
import { logError } from '@/core/support/logging';
import { messageFor } from '@/core/support/UserError';
import { isInView } from '@/editing/visibleArea';
import type { ModelRecord } from '@/model/records/model';
import { isEntity } from '@/model/records/nodes';
import { addMessage, changeChat, chatState } from './chatState';
import type { ChatState, QuestionCard } from './records';

/** What works for the user, from his message or press of a button to its end. */
export interface ChatTurn {
  /** Aborted when the user calls the turn off. From then on it has nothing to say. */
  signal: AbortSignal;
  say: typeof addMessage;
  /** What it has changed so far. The user reads it only when the turn ends before its time. */
  done: string[];
  /** Opens a card. Called off, the turn gets `refusal` for an answer. */
  ask: <Answer>(card: (answer: (given: Answer) => void) => QuestionCard, refusal: Answer) => Promise<Answer>;
}

export const CALLED_OFF = '요청이 취소되었습니다.';

/** Whether the user can only wait, or call the turn off. */
export const isLoading = ({ isWorking, card }: ChatState): boolean => isWorking && !card;

let running: { own: AbortController; turn: ChatTurn } | undefined;

/** Ends what is at work, without a word. False when nothing is. */
export function callOff(): boolean {
  if (!running) return false;
  running.own.abort();
  running = undefined;
  changeChat({ isWorking: false, card: undefined });
  return true;
}

function tellDone({ done, say }: ChatTurn): void {
  if (done.length > 0) say('assistant', done.join('\n\n'));
}

export function cancelRequest(): void {
  if (running) tellDone(running.turn);
  if (callOff()) addMessage('system', CALLED_OFF);
}

/**
 * One turn at a time: nothing starts while another one works, and one that waits for an answer ends first. False when
 * it has failed, or was called off for nothing else.
 */
export async function takeTurn(
  work: (turn: ChatTurn) => Promise<void>,
  describeFailure: (error: unknown) => string = (error) =>
    `작업 중 오류가 발생했습니다: ${messageFor(error, '예상하지 못한 오류입니다.')}`,
): Promise<boolean> {
  if (isLoading(chatState.get())) return true;
  cancelRequest();
  const own = new AbortController();
  const turn = createTurn(own.signal);
  running = { own, turn };
  const before = activeModel();
  changeChat({ isWorking: true, unseenEntityId: undefined });
  let isDone = true;
  try {
    await work(turn);
  } catch (error) {
    isDone = false;
    if (!own.signal.aborted) logError('채팅 처리 오류:', error);
    tellDone(turn);
    turn.say('system', describeFailure(error));
  }
  if (own.signal.aborted) return !!running;
  running = undefined;
  changeChat({ isWorking: false, unseenEntityId: findUnseen(before) });
  return isDone;
}

/** The middle one of the entities that came after `before`, if all of them are out of view. */
function findUnseen(before: ModelRecord): string | undefined {
  const model = activeModel();
  if (model.nodes === before.nodes || model.key !== before.key) return undefined;
  const known = new Set(before.nodes.map(({ id }) => id));
  const added = model.nodes.filter((node) => isEntity(node) && !known.has(node.id));
  return added.some((node) => isInView(node, model)) ? undefined : added[(added.length - 1) >> 1]?.id;
}

const createTurn = (signal: AbortSignal): ChatTurn => ({
  signal,
  done: [],
  say: (...message) => {
    if (!signal.aborted) addMessage(...message);
  },
  ask: (card, refusal) =>
    new Promise((resolve) => {
      if (signal.aborted) return resolve(refusal);
      const answer = (given: typeof refusal) => {
        if (chatState.get().card === opened) changeChat({ card: undefined });
        resolve(given);
      };
      const opened = card(answer);
      signal.addEventListener('abort', () => answer(refusal), { once: true });
      changeChat({ card: opened });
    }),
});
