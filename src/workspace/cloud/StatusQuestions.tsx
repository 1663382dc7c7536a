import type { ReactNode } from 'react';
import { Button, Dialog, StatusIcon } from '@/ui/kit';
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
        onCancel={changes.stopDeleting}
        onConfirm={changes.deleteAsked}
      >
        {isChain && (
          <Button disabled={isRunning} onClick={changes.skipAsked}>
            건너뛰기
          </Button>
        )}
      </StatusQuestion>
      <StatusQuestion
        isOpen={!!resetting}
        isRunning={isRunning}
        title="모델 상태 초기화 확인"
        message={`정말로 "${resetting?.modelNm}" 모델의 상태를 정상 상태로 초기화하시겠습니까?`}
        cancelText="취소"
        onCancel={changes.stopResetting}
        onConfirm={changes.resetAsked}
      />
    </>
  );
}

interface QuestionProps {
  isOpen: boolean;
  /** The server is at it: the question stays until it has answered. */
  isRunning: boolean;
  title: string;
  message: string;
  cancelText: string;
  onCancel: () => void;
  onConfirm: () => Promise<void>;
  children?: ReactNode;
}

function StatusQuestion({
  isOpen,
  isRunning,
  title,
  message,
  cancelText,
  onCancel,
  onConfirm,
  children,
}: QuestionProps) {
  const cancel = () => {
    if (!isRunning) onCancel();
  };
  return (
    <Dialog isOpen={isOpen} width={420} onClose={cancel} onRequestClose={cancel}>
      <div className="flex gap-3">
        <StatusIcon type="warning" size={24} />
        <div className="min-w-0 pe-6">
          <h5 className="mb-2">{title}</h5>
          <p className="break-words">{message}</p>
        </div>
      </div>
      <div className="dialog-buttons">
        <Button disabled={isRunning} onClick={cancel}>
          {cancelText}
        </Button>
        {children}
        <Button variant="solid" autoFocus loading={isRunning} onClick={() => void onConfirm()}>
          확인
        </Button>
      </div>
    </Dialog>
  );
}
