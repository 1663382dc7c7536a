/*
 * Draws the chat state as one scrolling column: a typing sign while loading, the open question,
 * the pending calls and then the messages. The state holds messages oldest first, and a reversed
 * copy is drawn.
 */
import { useEffect, useRef } from 'react';
import { useChat } from '@/assistant/chat/chatService';
import { Message } from './Message';
import { PendingCalls } from './PendingCalls';
import { OpenQuestion } from './QuestionCards';

/** What was said, newest first, under what the user has to answer. */
export function Conversation({ isLoading }: { isLoading: boolean }) {
  const messages = useChat((chat) => chat.messages);
  const pendingCalls = useChat((chat) => chat.pendingCalls);
  const card = useChat((chat) => chat.card);
  const scroller = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever is new stands at the top
  useEffect(() => {
    // Runs after mounting and whenever one of the three changes, so a user who had scrolled down
    // to older messages is brought back up.
    scroller.current?.scrollTo({ top: 0, behavior: 'smooth' });
  }, [messages, pendingCalls, card]);

  return (
    <div ref={scroller} className="chat-conversation">
      {isLoading && (
        <div className="chat-typing" role="status" aria-label="답변을 기다리는 중">
          <i />
          <i />
          <i />
        </div>
      )}
      <OpenQuestion />
      <PendingCalls />
      {messages.toReversed().map((message) => (
        <Message key={message.id} message={message} />
      ))}
    </div>
  );
}
