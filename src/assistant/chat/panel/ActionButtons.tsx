import { useState } from 'react';
import { chatService, useChat } from '@/assistant/chat/chatService';
import type { ChatActionButton } from '@/assistant/chat/records';
import { Button, Question } from '@/ui/kit';

const COLORS: Record<ChatActionButton['action'], string> = {
  restore_before_delete: 'amber-700',
  add_inferred_relationships: 'blue',
  start_relationship_review: 'violet',
  review_adjust_position: 'teal-700',
  review_add_direct: 'blue',
  review_skip: 'gray',
};

const HINTS: Partial<Record<ChatActionButton['action'], string>> = {
  restore_before_delete: '변경사항 되돌리기',
};

/** The next steps of a dialogue, below a message. */
export function ActionButtons({ buttons }: { buttons: ChatActionButton[] }) {
  const isLoading = useChat(chatService.isLoading);
  const [asked, setAsked] = useState<ChatActionButton>();
  const run = (button: ChatActionButton) => void chatService.runActionButton(button);
  return (
    <div className="chat-buttons">
      {buttons.map((button) => (
        <Button
          key={button.action}
          size="xs"
          variant="twoTone"
          color={COLORS[button.action]}
          title={HINTS[button.action] ?? button.confirmMessage ?? button.label}
          disabled={isLoading}
          onClick={() => (button.confirmMessage ? setAsked(button) : run(button))}
        >
          {button.label}
        </Button>
      ))}
      <Question
        isOpen={!!asked}
        width={420}
        title={asked?.label}
        message={asked?.confirmMessage}
        confirmText="확인"
        focusConfirm
        onClose={() => setAsked(undefined)}
        onConfirm={() => asked && run(asked)}
      />
    </div>
  );
}
