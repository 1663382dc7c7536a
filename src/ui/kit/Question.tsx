import { ConfirmDialog, type ConfirmDialogProps } from './ConfirmDialog';

export interface QuestionProps
  extends Omit<ConfirmDialogProps, 'onClose' | 'onRequestClose' | 'onCancel' | 'onConfirm'> {
  onConfirm: () => void;
  /** The question was answered, either way. */
  onClose: () => void;
}

/** Asks for a yes. Whatever else the user does leaves all as it was. */
export const Question = ({ onConfirm, onClose, ...question }: QuestionProps) => (
  <ConfirmDialog
    cancelText="취소"
    {...question}
    onClose={onClose}
    onRequestClose={onClose}
    onCancel={onClose}
    onConfirm={() => {
      onClose();
      onConfirm();
    }}
  />
);
