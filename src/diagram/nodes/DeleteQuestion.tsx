import type { SyntheticEvent } from 'react';
import { ConfirmDialog } from '@/ui/kit';

const stop = (event: SyntheticEvent) => event.stopPropagation();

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
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: it only keeps events from the diagram
    <div onClick={stop} onMouseDown={stop} onPointerDown={stop} onDoubleClick={stop}>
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
          onClose();
          onDelete();
        }}
      />
    </div>
  );
}
