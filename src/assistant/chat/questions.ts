/*
 * Links the approval questions of a turn to cards in the conversation. Each callback calls the
 * turn's `ask` with a function that builds the card around its `answer`, and with the reply that
 * stands for calling off. An open card can also be answered by typing: the text is looked up in a
 * map and goes to the same `answer` that the card carries.
 */
import type {
  AmbiguityDecision,
  ChatCallbacks,
  StepApprovalDecision,
  StepApprovalRequest,
} from '@/assistant/turn/records';
import { chatState } from './chatState';
import type { QuestionCard } from './records';
import type { ChatTurn } from './takeTurn';

type Mode = 'batch' | 'individual' | 'cancel';

/** How the tools of a turn ask the user: by cards in the conversation. */
export function askByCards({ ask }: ChatTurn): ChatCallbacks {
  const onStepApproval = async (request: StepApprovalRequest): Promise<StepApprovalDecision> => ({
    action: await ask<StepApprovalDecision['action']>(
      (answer) => ({ kind: 'step', request, answer }),
      'cancelRemaining',
    ),
  });
  return {
    async onToolApprovalNeeded(calls) {
      const mode = await ask<Mode>((answer) => ({ kind: 'approval', calls, answer }), 'cancel');
      // Only individual mode asks again before each step, so the step callback goes along with
      // that mode alone.
      return mode === 'individual' ? { mode, onStepApproval } : { mode };
    },
    onAmbiguityDetected: (request) =>
      ask<AmbiguityDecision>((answer) => ({ kind: 'entity', request, answer }), { action: 'cancel' }),
  };
}

const MODES = new Map<string, Mode>([
  ['일괄처리', 'batch'],
  ['개별처리', 'individual'],
  ['개별실행', 'individual'],
  ['취소', 'cancel'],
]);
const STEPS = new Map<string, StepApprovalDecision['action']>([
  ['실행', 'execute'],
  ['건너뛰기', 'skip'],
  ['나머지취소', 'cancelRemaining'],
]);

/** Answers the open card when `text` is one of its answers, with or without blanks. False when it is none. */
export function answerCardByWords(
  text: string,
  card: QuestionCard | undefined = chatState.get().card,
): boolean {
  // The keys of both maps have no blanks, so "나머지 취소" is found as "나머지취소".
  const word = text.replace(/\s/g, '');
  if (card?.kind === 'approval') return giveAnswer(card.answer, MODES.get(word));
  // An entity card can't be answered by words: the result is false, as it is without a card.
  return card?.kind === 'step' && giveAnswer(card.answer, STEPS.get(word));
}

/**
 * An unknown word arrives as undefined: the card stays open, and false tells the caller that the
 * message was something else.
 */
function giveAnswer<Answer>(answer: (given: Answer) => void, given: Answer | undefined): boolean {
  if (given !== undefined) answer(given);
  return given !== undefined;
}
