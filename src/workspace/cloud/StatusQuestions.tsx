import { ConfirmDialog, type ConfirmDialogProps } from '@/ui/kit';
import type { StatusChanges } from './useStatusChanges';

/** Asks before a model is withdrawn or comes back into use. */
export function StatusQuestions({ changes }: { changes: StatusChanges }) {
  const { chain, resetting, isRunning } = changes;
  const total = chain?.models.length ?? 0;
  const isChain = total > 1;
  const number = isChain && chain ? ` (${chain.position + 1}/${total})` : '';
  return (
    <>
      <StatusQuestion
        // Each model of a chain is a question of its own, with the keyboard on its answer.
        key={chain?.position}
        isOpen={!!chain}
        isRunning={isRunning}
        title={`모델 삭제 확인${number}`}
        message={`정말로 "${chain?.models[chain.position].modelNm}" 모델을 삭제하시겠습니까?`}
        cancelText={isChain ? '전체 취소' : '취소'}
        extraButton={isChain ? { text: '건너뛰기', onClick: changes.skipAsked } : undefined}
        onCancel={changes.stopDeleting}
        onConfirm={() => void changes.deleteAsked()}
      />
      <StatusQuestion
        isOpen={!!resetting}
        isRunning={isRunning}
        title="모델 상태 초기화 확인"
        message={`정말로 "${resetting?.modelNm}" 모델의 상태를 정상 상태로 초기화하시겠습니까?`}
        cancelText="취소"
        onCancel={changes.stopResetting}
        onConfirm={() => void changes.resetAsked()}
      />
    </>
  );
}

type QuestionProps = Omit<ConfirmDialogProps, 'onCancel'> & { onCancel: () => void };

/** A question that stays until the server has answered. */
function StatusQuestion({ onCancel, ...question }: QuestionProps) {
  const cancel = () => {
    if (!question.isRunning) onCancel();
  };
  return (
    <ConfirmDialog
      {...question}
      type="warning"
      confirmText="확인"
      focusConfirm
      onCancel={cancel}
      onClose={cancel}
      onRequestClose={cancel}
    />
  );
}
