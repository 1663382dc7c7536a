import { Sparkles } from 'lucide-react';
import { type RefObject, useEffect, useReducer, useRef } from 'react';
import { useAttachments } from '@/assistant/chat/attachments/useAttachments';
import { chatService, useChat } from '@/assistant/chat/chatService';
import { EventBus } from '@/core/bus/EventBus';
import { useEvent } from '@/core/bus/useEvent';
import { CloseButton, useIsInUse } from '@/ui/kit';
import { ChatControls } from './ChatControls';
import { Composer } from './Composer';
import { Conversation } from './Conversation';
import { TokenUsage } from './TokenUsage';
import './chat.css';

interface Props {
  isOpen: boolean;
  onClose: () => void;
}

/** The keyboard stays with the panel until the user presses elsewhere. Tells whether it is there. */
function useKeptFocus(
  panel: RefObject<HTMLElement | null>,
  box: RefObject<HTMLElement | null>,
): RefObject<boolean> {
  const isInUse = useIsInUse(panel);
  const chat = useChat((state) => state);
  // biome-ignore lint/correctness/useExhaustiveDependencies: buttons vanish when the conversation goes on
  useEffect(() => {
    if (isInUse.current && document.activeElement === document.body) box.current?.focus();
  }, [chat, box]);
  return isInUse;
}

/** The assistant: what it is asked, what it asks, and what it has said. */
export default function AiChatPanel({ isOpen, onClose }: Props) {
  const panel = useRef<HTMLElement>(null);
  const box = useRef<HTMLTextAreaElement>(null);
  const isLoading = useChat(chatService.isLoading);
  const sessionId = useChat((chat) => chat.sessionId);
  const attachments = useAttachments();
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEvent('CHAT_MESSAGE', chatService.handleChatMessage);
  const isInUse = useKeptFocus(panel, box);
  const unseenEntityId = useChat((chat) => chat.unseenEntityId);
  useEffect(() => {
    // Whoever works in the diagram meanwhile doesn't want it to move.
    if (unseenEntityId && isInUse.current) EventBus.emit('NODE_SELECTED_FROM_MENU', unseenEntityId);
  }, [unseenEntityId, isInUse]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new conversation begins at the text box
  useEffect(() => {
    if (!isOpen) return;
    chatService.openSession();
    // Scrolling to the box would tear the panel into view before it has slid there.
    box.current?.focus({ preventScroll: true });
  }, [isOpen, sessionId]);

  return (
    <section ref={panel} className="chat-panel" aria-label="AI 채팅" tabIndex={-1} data-floating-panel>
      <header className="chat-header">
        <Sparkles size={18} className="title-icon" aria-hidden />
        <h5>AI 채팅</h5>
        <span className="grow text-xs text-quiet">데이터모델링 도우미[실험실]</span>
        <CloseButton onClick={onClose} />
      </header>
      <TokenUsage />
      <ChatControls
        isLoading={isLoading}
        onKeysChange={redraw}
        onModelChange={(modelType) => {
          chatService.setModelType(modelType);
          attachments.prune(modelType);
        }}
      />
      <Composer attachments={attachments} isLoading={isLoading} box={box} />
      <Conversation isLoading={isLoading} />
    </section>
  );
}
