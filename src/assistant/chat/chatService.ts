import type { ChatHistoryEntry } from '@/assistant/gateway/records';
import { buildModelContextPrompt } from '@/assistant/tools/buildModelContextPrompt';
import { executeTool } from '@/assistant/tools/executeTool';
import { convertSnakeToCamel } from '@/assistant/turn/callNames';
import { sendChatMessage } from '@/assistant/turn/sendChatMessage';
import type { AppEvents } from '@/core/bus/events';
import { activeModel } from '@/core/state/store';
import { useViewState } from '@/core/state/viewState';
import { forgetBetweenUsers } from '@/core/storage/forgetUser';
import { logInfo } from '@/core/support/logging';
import { randomId } from '@/model/records/ids';
import { addMessage, changeChat, chatState, createMessage, forgetChat } from './chatState';
import { describeError, describeTurn, groupProposedCalls, isSameCall } from './describeTurn';
import { completePrompts, DEFAULT_COMMON_PROMPT, getDefaultModelPrompt } from './prompts';
import { answerCardByWords, askByCards } from './questions';
import type { ChatActionButton, ChatMessage, ChatPrompts, ChatState, PendingToolCall } from './records';
import { type ChatTurn, callOff, cancelRequest, isLoading, takeTurn } from './takeTurn';

/** Follows a part of the conversation. */
export const useChat = <Part>(select: (chat: ChatState) => Part): Part => useViewState(chatState, select);

forgetBetweenUsers('chat', () => {
  callOff();
  forgetChat();
});

function startSession(welcome: ChatMessage): void {
  const sessionId = `session_${Date.now()}_${randomId(10)}`;
  changeChat({ sessionId, messages: [welcome], pendingCalls: [], prompts: completePrompts() });
  logInfo(`세션 생성: ${sessionId}`);
}

/** Begins the first conversation; later calls do nothing. */
function openSession(): void {
  if (chatState.get().sessionId) return;
  startSession(createMessage('assistant', '웰컴 메시지', { isWelcome: true }));
}

/** Begins anew. What is at work ends, and changes nothing any more. */
function resetSession(): void {
  callOff();
  startSession(createMessage('system', '채팅이 초기화되었습니다.', { isWelcome: true }));
}

/** Answers the user's message. While another one is being answered it does nothing. */
async function sendMessage(text: string, files: File[] = []): Promise<void> {
  openSession();
  await takeTurn(
    async (turn) => {
      turn.say('user', text, files.length > 0 ? { files } : undefined);
      await askLanguageModel(turn, text, files);
    },
    (reason) => describeError(reason, '메시지 처리 중 오류가 발생했습니다'),
  );
}

async function askLanguageModel(turn: ChatTurn, text: string, files: File[]): Promise<void> {
  const { messages, modelType, timeoutMs, prompts } = chatState.get();
  const history = messages
    .slice(0, -1)
    .flatMap(({ sender, text: content }): ChatHistoryEntry[] =>
      sender === 'system' ? [] : [{ role: sender, content }],
    );
  const settings = {
    common: prompts.common + buildModelContextPrompt(activeModel()),
    modelSpecific: prompts.modelSpecific[modelType] ?? '',
    user: prompts.user,
  };
  let shown = '';
  const onAnalysisText = (words: string) => {
    shown = words;
    turn.say('assistant', words);
  };
  const callbacks = { ...askByCards(turn), onAnalysisText };
  const result = await sendChatMessage(
    text,
    history,
    modelType,
    timeoutMs,
    settings,
    turn.signal,
    files,
    callbacks,
  );
  if (turn.signal.aborted) return;
  const message = describeTurn(result, shown);
  if (message) turn.say(...message);
  if (!result.error) offer(groupProposedCalls(result.toolUse.map((call) => convertSnakeToCamel(call))));
}

function offer(calls: PendingToolCall[]): void {
  const { pendingCalls } = chatState.get();
  const isNew = (call: PendingToolCall) => !pendingCalls.some((other) => isSameCall(call, other));
  changeChat({ pendingCalls: [...pendingCalls, ...calls.filter(isNew)] });
}

const dismissPendingCall = (call: PendingToolCall): void =>
  changeChat({ pendingCalls: chatState.get().pendingCalls.filter((other) => !isSameCall(call, other)) });

/** Runs a proposed call. One that fails stays, to be tried again. */
const executePendingCall = (call: PendingToolCall): Promise<void> =>
  takeTurn(
    async ({ say }) => {
      const { success, message } = await executeTool({ ...call, isAttributeBatch: call.isGroup });
      say(success ? 'assistant' : 'system', message || `도구 '${call.name}'이(가) 실행되었습니다.`);
      if (success) dismissPendingCall(call);
    },
    (reason) => `도구 '${call.name}' 실행 중 오류: ${reason}`,
  );

async function runActionButton(_button: ChatActionButton): Promise<void> {}

/** Takes up what other parts of the program tell the chat. */
function handleChatMessage({ message, sender = 'system' }: AppEvents['CHAT_MESSAGE'][0]): void {
  if (message && chatState.get().sessionId) addMessage(sender, message);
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
  updatePrompts: (prompts: ChatPrompts) => changeChat({ prompts: completePrompts(prompts) }),
  getDefaultCommonPrompt: () => DEFAULT_COMMON_PROMPT,
  getDefaultModelPrompt,
};
