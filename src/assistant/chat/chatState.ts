import { DEFAULT_MODEL_TYPE } from '@/assistant/gateway/records';
import { createViewState } from '@/core/state/viewState';
import { randomId } from '@/model/records/ids';
import { completePrompts } from './prompts';
import type { ChatMessage, ChatSender, ChatState } from './records';

const initialState = (): ChatState => ({
  sessionId: '',
  messages: [],
  isWorking: false,
  pendingCalls: [],
  modelType: DEFAULT_MODEL_TYPE,
  timeoutMs: 60_000,
  prompts: completePrompts(),
});

/** The conversation of now. Nothing of it is stored. */
export const chatState = createViewState(initialState());

export const changeChat = (fields: Partial<ChatState>): void =>
  chatState.set({ ...chatState.get(), ...fields });

export const forgetChat = (): void => chatState.set(initialState());

export const createMessage = (
  sender: ChatSender,
  text: string,
  extras: Partial<ChatMessage> = {},
): ChatMessage => ({ id: randomId(10), sender, text, timestamp: new Date(), ...extras });

export const addMessage = (sender: ChatSender, text: string, extras?: Partial<ChatMessage>): void =>
  changeChat({ messages: [...chatState.get().messages, createMessage(sender, text, extras)] });
