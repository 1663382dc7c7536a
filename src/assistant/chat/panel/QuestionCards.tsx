/*
 * Shows the one question held in the chat state and passes the user's choice to the answer
 * function that the card itself carries. OpenQuestion picks the component by kind: approval of
 * several calls, approval of one step, or the choice between entities found for a name. All three
 * are drawn in the frame of Card. ToolArguments prints strings as they are and other values as
 * JSON, and serves the pending calls as well.
 */
import { Locate, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { useChat } from '@/assistant/chat/chatService';
import type { QuestionCard } from '@/assistant/chat/records';
import { getToolDisplayLabel } from '@/assistant/turn/callNames';
import type { AmbiguityRequest, StepApprovalRequest } from '@/assistant/turn/records';
import { EventBus } from '@/core/bus/EventBus';
import { Button } from '@/ui/kit';

/** The question that the assistant waits on. */
export function OpenQuestion() {
  // A card's fields are spread into props, so each component receives its data and answer
  // directly. Without a card nothing is drawn.
  const card = useChat((chat) => chat.card);
  if (card?.kind === 'approval') return <ApprovalCard {...card} />;
  if (card?.kind === 'step') return <StepCard {...card} />;
  if (card?.kind === 'entity') return <EntityCard {...card} />;
  return null;
}

/**
 * Takes the member with this kind out of the union, so the compiler checks each component's
 * answers against its own kind of question.
 */
type CardOf<Kind extends QuestionCard['kind']> = Extract<QuestionCard, { kind: Kind }>;

/**
 * The status role lets a screen reader announce the question without moving the focus to it.
 */
const Card = ({ title, children }: { title: ReactNode; children: ReactNode }) => (
  <section className="chat-card chat-question" role="status">
    <h6>{title}</h6>
    {children}
  </section>
);

/**
 * Answers with one word for the whole list. Handling calls one by one is offered from two calls
 * up, as a single call leaves nothing to separate.
 */
const ApprovalCard = ({ calls, answer }: CardOf<'approval'>) => (
  <Card title={`${calls.length}개 작업 실행 대기`}>
    <ol className="chat-card-list">
      {calls.map(({ id, displayLabel }, position) => (
        <li key={id}>
          {position + 1}. {displayLabel}
        </li>
      ))}
    </ol>
    <div className="chat-buttons">
      <Button size="xs" variant="solid" onClick={() => answer('batch')}>
        일괄 처리
      </Button>
      {calls.length > 1 && (
        <Button size="xs" onClick={() => answer('individual')}>
          개별 처리
        </Button>
      )}
      <Button size="xs" variant="plain" onClick={() => answer('cancel')}>
        취소
      </Button>
    </div>
  </Card>
);

const StepCard = ({ request, answer }: CardOf<'step'>) => {
  // stepIndex counts from 0: index 1 of 4 steps is shown as "2/4". The number of completed results
  // appears once there is at least one.
  const { toolCall, stepIndex, totalSteps, completedResults }: StepApprovalRequest = request;
  // The tool loop's own additions to a call are none of the user's concern.
  const shown = Object.entries(toolCall.input).filter(([name]) => !name.startsWith('_'));
  return (
    <Card
      title={
        <>
          작업 {stepIndex + 1}/{totalSteps}
          {completedResults.length > 0 && (
            <span className="ms-2 font-normal text-xs text-quiet">완료: {completedResults.length}개</span>
          )}
        </>
      }
    >
      <p className="font-medium">{toolCall.displayLabel}</p>
      <ToolArguments entries={shown} />
      <div className="chat-buttons">
        <Button size="xs" variant="solid" onClick={() => answer('execute')}>
          실행
        </Button>
        <Button size="xs" onClick={() => answer('skip')}>
          건너뛰기
        </Button>
        <Button size="xs" variant="plain" onClick={() => answer('cancelRemaining')}>
          나머지 취소
        </Button>
      </div>
    </Card>
  );
};

const EntityCard = ({ request, answer }: CardOf<'entity'>) => {
  // The answer is an object here, because a selection must carry the id of the chosen entity. end
  // adds a hint for which side to choose: 'source' is the left, another value the right, and
  // without it the hint is left out. isSingle takes away the button that applies the call to all
  // options. The locate button only emits an event and leaves the question open.
  const { entityName, options, toolCall, end, isSingle }: AmbiguityRequest = request;
  return (
    <Card
      title={
        <>
          <TriangleAlert size={16} className="text-amber-500" aria-hidden />"{entityName}" 엔터티가{' '}
          {options.length}개 있습니다
        </>
      }
    >
      <p>
        {getToolDisplayLabel(toolCall)}
        {end && (
          <span className="text-xs text-quiet">
            {' '}
            · {end === 'source' ? '왼쪽' : '오른쪽'} 엔터티를 고르세요
          </span>
        )}
      </p>
      <div className="chat-choices">
        {options.map(({ id, entityName: name, physicalName }) => (
          <div key={id} className="flex gap-1">
            <Button size="sm" className="grow" onClick={() => answer({ action: 'select', selectedId: id })}>
              {name}
              {physicalName && ` (${physicalName})`}
            </Button>
            {/* These entities may differ in nothing but their places. */}
            <Button
              size="sm"
              title="다이어그램에서 보기"
              icon={<Locate />}
              onClick={() => EventBus.emit('NODE_SELECTED_FROM_MENU', id)}
            />
          </div>
        ))}
      </div>
      <div className="chat-buttons">
        {!isSingle && (
          <Button size="xs" onClick={() => answer({ action: 'selectAll' })}>
            모두 적용
          </Button>
        )}
        <Button size="xs" variant="plain" onClick={() => answer({ action: 'cancel' })}>
          취소
        </Button>
      </div>
    </Card>
  );
};

/** What a tool is given, one value a line. */
export const ToolArguments = ({ entries }: { entries: [name: string, value: unknown][] }) => (
  <dl className="chat-arguments">
    {entries.map(([name, value]) => (
      <div key={name}>
        <dt>{name}:</dt>
        <dd>{typeof value === 'string' ? value : JSON.stringify(value)}</dd>
      </div>
    ))}
  </dl>
);
