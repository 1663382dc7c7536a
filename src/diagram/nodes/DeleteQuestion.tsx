/*
 * Sets up a confirm dialog in which cancelling and dismissing both end in onClose, and only
 * confirming reaches onDelete.
 */
import { ConfirmDialog } from '@/ui/kit';

interface DeleteQuestionProps {
  isOpen: boolean;
  title: string;
  message: string;
  onDelete: () => void;
  onClose: () => void;
}

/** Asks before a memo or picture goes. */
export function DeleteQuestion({ isOpen, title, message, onDelete, onClose }: DeleteQuestionProps) {
  return (
    <ConfirmDialog
      isOpen={isOpen}
      width={400}
      type="danger"
      title={title}
      message={message}
      cancelText="취소"
      confirmText="삭제"
      confirmButtonColor="red-600"
      onClose={onClose}
      onRequestClose={onClose}
      onCancel={onClose}
      onConfirm={() => {
        // Closing comes first, so the dialog is told to go even if onDelete throws.
        onClose();
        onDelete();
      }}
    />
  );
}
