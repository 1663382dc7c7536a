import type { ToolInput } from '@/assistant/tools/records';
import { chooseEntity } from '@/assistant/turn/chooseEntity';
import { isInToolLoop } from '@/assistant/turn/handleToolCallsLoop';
import { OTHER_MODEL } from '@/assistant/turn/runRound';
import { runTool } from '@/assistant/turn/runTool';
import type { AppEvents } from '@/core/bus/events';
import { activeModel } from '@/core/state/store';
import { useViewState } from '@/core/state/viewState';
import { browserStorage } from '@/core/storage/browserStorage';
import { forgetBetweenUsers } from '@/core/storage/forgetUser';
import { logInfo } from '@/core/support/logging';
import { messageFor } from '@/core/support/UserError';
import { showModel } from '@/editing/models';
import { randomId } from '@/model/records/ids';
import { textOf } from '@/model/records/names';
import { answerMessage } from './answerMessage';
import { ReplyError } from './askLanguageModel';
import { addMessage, changeChat, chatState, createMessage, forgetChat } from './chatState';
import { describeError, keyOfCall } from './describeTurn';
import { restoreDuplicates } from './duplicatesDialogue';
import {
  completePrompts,
  DEFAULT_COMMON_PROMPT,
  getDefaultModelPrompt,
  readPrompts,
  writePrompts,
} from './prompts';
import { answerCardByWords, askByCards } from './questions';
import type {
  ChatAction,
  ChatActionButton,
  ChatMessage,
  ChatPrompts,
  ChatState,
  PendingToolCall,
} from './records';
import { addAllRelationships, decideReview, startReview } from './relationshipsDialogue';
import { isCancelling } from './routeMessage';
import { CALLED_OFF, type ChatTurn, callOff, cancelRequest, isLoading, takeTurn } from './takeTurn';

/** Follows a part of the conversation. */
export const useChat = <Part>(select: (chat: ChatState) => Part): Part => useViewState(chatState, select);

forgetBetweenUsers('chat', () => {
  callOff();
  forgetChat();
});

// Each save writes all prompts: it has to know what another window has saved.
browserStorage.watch('chat_prompts', () => changeChat({ prompts: readPrompts() }));

function startSession(welcome: ChatMessage): void {
  const sessionId = `session_${Date.now()}_${randomId(10)}`;
  changeChat({ sessionId, messages: [welcome], pendingCalls: [], dialogue: undefined });
  logInfo(`세션 생성: ${sessionId}`);
}

/** Begins the first conversation; later calls do nothing. */
function openSession(): void {
  if (chatState.get().sessionId) return;
  changeChat({ prompts: readPrompts() });
  startSession(createMessage('assistant', '웰컴 메시지', { isWelcome: true }));
}

/** Begins anew. What is at work ends, and changes nothing any more. */
function resetSession(): void {
  callOff();
  startSession(createMessage('system', '채팅이 초기화되었습니다.', { isWelcome: true }));
}

/**
 * Answers the user's message. While another one is being answered it does nothing. False when the user may
 * want to send it again, with its `files`.
 */
async function sendMessage(text: string, files: File[] = []): Promise<boolean> {
  openSession();
  if (chatState.get().card && isCancelling(text)) {
    // Under a question the word means the question, not the last change before it.
    addMessage('user', text);
    cancelRequest();
    return true;
  }
  return takeTurn(
    async (turn) => {
      turn.say('user', text, files.length > 0 ? { files } : undefined);
      await answerMessage(turn, text, files);
    },
    (error) =>
      describeError(
        messageFor(error, '언어 모델에 연결할 수 없습니다.'),
        error instanceof ReplyError ? '오류가 발생했습니다' : '메시지 처리 중 오류가 발생했습니다',
      ),
  );
}

function updatePrompts(given: ChatPrompts): void {
  const prompts = completePrompts(given);
  changeChat({ prompts });
  writePrompts(prompts);
}

const dismissPendingCall = (call: PendingToolCall): void =>
  changeChat({
    pendingCalls: chatState.get().pendingCalls.filter((other) => keyOfCall(other) !== keyOfCall(call)),
  });

/** Has the user say which entity a proposed call means when several bear the name. */
function chooseNamesake({ name, input, ...call }: PendingToolCall, turn: ChatTurn) {
  const attributeName = [input].flat().map((each) => textOf(each.attributeName));
  const common = call.isGroup
    ? { entityName: call.entityName, attributeName: attributeName.join(', ') }
    : input;
  return chooseEntity({ id: '', name, input: common as ToolInput }, askByCards(turn).onAmbiguityDetected);
}

/** Runs a proposed call. One that fails stays, to be tried again. */
const executePendingCall = (call: PendingToolCall): Promise<boolean> =>
  takeTurn(
    async (turn) => {
      const { say } = turn;
      /** False once it is closed: the user may have opened another one before he agreed. */
      const bringModelBack = () => {
        showModel(call.modelKey);
        return call.modelKey === activeModel().key;
      };
      const chosen = bringModelBack() ? await chooseNamesake(call, turn) : {};
      if (!chosen || chosen === 'cancel') return say('system', CALLED_OFF);
      const { success, message } = bringModelBack()
        ? await runTool(
            call.isGroup ? { ...call, chosen, isAttributeBatch: true } : { ...call, input: chosen },
            turn.signal,
          )
        : OTHER_MODEL;
      say(success ? 'assistant' : 'system', message || `도구 '${call.name}'이(가) 실행되었습니다.`);
      if (success) dismissPendingCall(call);
    },
    (error) => `도구 '${call.name}' 실행 중 오류: ${messageFor(error, '예상하지 못한 오류입니다.')}`,
  );

const ACTIONS: Record<ChatAction, (turn: ChatTurn, button: ChatActionButton) => Promise<void> | void> = {
  restore_before_delete: (turn, { backupTimestamp }) => restoreDuplicates(turn, backupTimestamp),
  add_inferred_relationships: (turn, { suggestions }) => addAllRelationships(turn, suggestions),
  start_relationship_review: startReview,
  review_adjust_position: (turn) => decideReview(turn, 'move'),
  review_add_direct: (turn) => decideReview(turn, 'add'),
  review_skip: (turn) => decideReview(turn, 'skip'),
};

/** Does what a button below a message promises. Its `confirmMessage` has been answered by then. */
const runActionButton = (button: ChatActionButton): Promise<boolean> =>
  takeTurn(async (turn) => {
    const { modelKey = activeModel().key } = button;
    if (modelKey !== activeModel().key) return turn.say('system', OTHER_MODEL.message);
    return ACTIONS[button.action](turn, button);
  });

/**
 * Takes up what other parts of the program tell the chat. While tools work, what they did reaches the user through
 * the end of the turn.
 */
function handleChatMessage({ message, sender = 'system' }: AppEvents['CHAT_MESSAGE'][0]): void {
  const chat = chatState.get();
  const isTold = isInToolLoop() && isLoading(chat);
  if (message && chat.sessionId && !isTold) addMessage(sender, message);
}

/** The conversation with the assistant, as its panel drives it. There is one at a time. */
export const chatService = {
  openSession,
  resetSession,
  sendMessage,
  cancelRequest,
  answerCardByWords,
  executePendingCall,
  dismissPendingCall,
  runActionButton,
  handleChatMessage,
  isLoading,
  setModelType: (modelType: string) => changeChat({ modelType }),
  setTimeoutMs: (timeoutMs: number) => changeChat({ timeoutMs }),
  updatePrompts,
  getDefaultCommonPrompt: () => DEFAULT_COMMON_PROMPT,
  getDefaultModelPrompt,
};
