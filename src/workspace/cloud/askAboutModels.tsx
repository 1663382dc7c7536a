import type { ReactNode } from 'react';
import { sessionSignal } from '@/account/client/askServer';
import { Queue } from '@/core/support/queue';
import { Question } from '@/ui/kit';
import { openWindow, type WindowProps } from '@/workspace/commands/openWindow';

interface Asked {
  title: string;
  message: ReactNode;
  confirmText: string;
  focusConfirm?: boolean;
}

interface Props extends WindowProps, Asked {
  onAnswer: (isWanted: boolean) => void;
}

const ModelQuestion = ({ onAnswer, onClose, isOpen, title, message, confirmText, focusConfirm }: Props) => (
  <Question
    isOpen={isOpen}
    type="warning"
    title={title}
    message={message}
    confirmText={confirmText}
    focusConfirm={focusConfirm}
    onConfirm={() => onAnswer(true)}
    onClose={() => {
      onClose();
      // Closing means "no", unless a "yes" has been given by then: only the first answer counts.
      queueMicrotask(() => onAnswer(false));
    }}
  />
);

/** Opening and saving may each have a question. */
const questions = new Queue();

/** A session that ends takes its questions with it: that is a "no". */
function ask(asked: Asked): Promise<boolean> {
  const session = sessionSignal();
  return questions.run(
    () =>
      new Promise<boolean>((onAnswer) => {
        if (session.aborted) return onAnswer(false);
        session.addEventListener('abort', () => onAnswer(false), { once: true });
        openWindow(ModelQuestion, { ...asked, onAnswer }, { startsAfresh: true });
      }),
  );
}

/**
 * Whether an open model with changes may give way to the server's. No undo brings it back once others work on it. What
 * its owner has saved is merged with their work, and a copy never would be; nobody else can save it.
 */
export const askToReplace = (modelName: string, isForGood: boolean, isOwn: boolean): Promise<boolean> =>
  ask({
    title: '모델 대체 확인',
    message: (
      <>
        현재 편집 중인 모델 "{modelName}"을(를) 다시 불러오시겠습니까?
        <br />
        현재 작업 중인 내용은 저장되지 않을 수 있습니다.
        {isForGood && (
          <>
            <br />
            라이브로 열면 되돌릴 수 없습니다. 남기려면 취소하고 먼저 모델을 {isOwn ? '저장' : '복제'}하세요.
          </>
        )}
      </>
    ),
    confirmText: '확인',
    focusConfirm: !isForGood,
  });

/**
 * Whether models of the server that were saved elsewhere since they were opened here may give way to the open ones.
 * Where an answer of the server was lost, it may hold that very save.
 */
export const askToOverwrite = (modelNames: string[], isUnsure: boolean): Promise<boolean> =>
  ask({
    title: '다른 곳에서 저장된 모델',
    message: (
      <>
        {modelNames.map((name) => `"${name}"`).join(', ')} 모델이 다른 창이나 다른 컴퓨터에서 저장되었습니다.
        {isUnsure && ' 서버의 응답을 받지 못한 내 저장일 수도 있습니다.'}
        <br />
        지금 저장하면 그 내용을 덮어씁니다.
        <br />둘 다 남기려면 취소하고 모델을 복제해 저장하세요.
      </>
    ),
    confirmText: '덮어쓰기',
  });
