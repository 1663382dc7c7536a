import type { ReactNode } from 'react';
import { ConfirmDialog } from './ConfirmDialog';

export interface DangerQuestionProps {
  isOpen: boolean;
  title: string;
  message: ReactNode;
  confirmText?: string;
  onConfirm: () => void;
  /** The question was answered, either way. */
  onClose: () => void;
}

/** Asks before something goes. */
export const DangerQuestion = ({
  confirmText = '삭제',
  onConfirm,
  onClose,
  ...question
}: DangerQuestionProps) => (
  <ConfirmDialog
    {...question}
    width={420}
    type="danger"
    cancelText="취소"
    confirmText={confirmText}
    confirmButtonColor="red-600"
    focusConfirm
    onClose={onClose}
    onRequestClose={onClose}
    onCancel={onClose}
    onConfirm={() => {
      onClose();
      onConfirm();
    }}
  />
);
