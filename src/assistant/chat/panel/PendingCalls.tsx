/*
 * Draws a card for each pending call, with one button to run it and one to dismiss it. A call is
 * either a single one, shown with its arguments, or a group of attributes for one entity, shown as
 * a numbered list. Both buttons hand the call back to chatService, and the component keeps no
 * state, so a card goes when the service takes its call off the list.
 */
import { chatService, useChat } from '@/assistant/chat/chatService';
import { keyOfCall } from '@/assistant/chat/describeTurn';
import type { PendingToolCall } from '@/assistant/chat/records';
import { textOf } from '@/model/records/names';
import { Button } from '@/ui/kit';
import { ToolArguments } from './QuestionCards';

/**
 * isGroup has to be asked first, because a group's input is an array and a single call's an
 * object. Three attributes for "주문" give "속성 일괄 추가 (3개) - 주문"; a single call of a name not handled
 * here shows that name.
 */
function titleOf(call: PendingToolCall): string {
  if (call.isGroup) return `속성 일괄 추가 (${call.input.length}개) - ${call.entityName}`;
  const { entityName, attributeName } = call.input;
  if (call.name === 'add_entity') return `엔터티: ${textOf(entityName)}`;
  if (call.name === 'add_attribute') return `속성: ${textOf(attributeName)} - ${textOf(entityName)}`;
  return call.name;
}

/** What the assistant proposed without doing it. */
export function PendingCalls() {
  const calls = useChat((chat) => chat.pendingCalls);
  const isLoading = useChat(chatService.isLoading);
  return calls.map((call) => (
    <section key={keyOfCall(call)} className="chat-card">
      <h6>{titleOf(call)}</h6>
      {call.isGroup ? (
        <>
          <p className="text-xs text-quiet">추가할 속성 목록:</p>
          <ol className="chat-card-list">
            {call.input.map(({ attributeName, isIdentifier }, position) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes
              <li key={position} className="flex justify-between gap-3">
                <span>
                  {position + 1}. {textOf(attributeName)}
                </span>
                <span className="text-xs text-quiet">{isIdentifier ? '식별자' : '일반'}</span>
              </li>
            ))}
          </ol>
        </>
      ) : (
        <ToolArguments entries={Object.entries(call.input)} />
      )}
      <div className="chat-buttons">
        <Button
          size="xs"
          variant="solid"
          disabled={isLoading}
          onClick={() => void chatService.executePendingCall(call)}
        >
          실행
        </Button>
        <Button
          size="xs"
          variant="plain"
          disabled={isLoading}
          onClick={() => chatService.dismissPendingCall(call)}
        >
          취소
        </Button>
      </div>
    </section>
  ));
}
