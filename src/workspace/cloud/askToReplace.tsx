import { Question } from '@/ui/kit';
import { openWindow, type WindowProps } from '@/workspace/commands/openWindow';

interface Props extends WindowProps {
  modelName: string;
  onAnswer: (isWanted: boolean) => void;
}

const ReplaceQuestion = ({ isOpen, modelName, onAnswer, onClose }: Props) => (
  <Question
    isOpen={isOpen}
    type="warning"
    title="모델 대체 확인"
    message={
      <>
        현재 편집 중인 모델 "{modelName}"을(를) 다시 불러오시겠습니까?
        <br />
        현재 작업 중인 내용은 저장되지 않을 수 있습니다.
      </>
    }
    confirmText="확인"
    focusConfirm
    onConfirm={() => onAnswer(true)}
    onClose={() => {
      onClose();
      // A "yes" has been given by then.
      queueMicrotask(() => onAnswer(false));
    }}
  />
);

/** Whether an open model with changes may give way to the server's. */
export const askToReplace = (modelName: string): Promise<boolean> =>
  new Promise((onAnswer) => openWindow(ReplaceQuestion, { modelName, onAnswer }, { startsAfresh: true }));
