import { CircleCheck, CircleX, Info, TriangleAlert } from 'lucide-react';
import type { MouseEventHandler, ReactNode } from 'react';
import { Button } from './Button';
import { classNames } from './classNames';
import { Dialog, type DialogProps } from './Dialog';

const MARKS = {
  info: { Icon: Info, colors: 'bg-blue-100 text-blue-600 dark:bg-blue-500/20 dark:text-blue-100' },
  success: {
    Icon: CircleCheck,
    colors: 'bg-emerald-100 text-emerald-600 dark:bg-emerald-500/20 dark:text-emerald-100',
  },
  warning: {
    Icon: TriangleAlert,
    colors: 'bg-amber-100 text-amber-600 dark:bg-amber-500/20 dark:text-amber-100',
  },
  danger: { Icon: CircleX, colors: 'bg-red-100 text-red-600 dark:bg-red-500/20 dark:text-red-100' },
};

export interface ConfirmDialogProps extends Omit<DialogProps, 'title'> {
  type?: keyof typeof MARKS;
  title?: ReactNode;
  /** The text under the title, for callers that give no `children`. */
  message?: ReactNode;
  cancelText?: ReactNode;
  confirmText?: ReactNode;
  confirmButtonColor?: string;
  onCancel?: MouseEventHandler;
  onConfirm?: MouseEventHandler;
  extraButton?: { text: ReactNode; onClick?: MouseEventHandler; color?: string };
}

/** Asks before something is done. Its buttons only report: whoever opened the question closes it. */
export function ConfirmDialog({
  type = 'info',
  title,
  message,
  cancelText = 'Cancel',
  confirmText = 'Confirm',
  confirmButtonColor,
  onCancel,
  onConfirm,
  extraButton,
  contentClassName,
  children,
  ...dialog
}: ConfirmDialogProps) {
  const mark = MARKS[type];
  return (
    <Dialog {...dialog} contentClassName={classNames('confirm-dialog', contentClassName)}>
      <div className="confirm-dialog-body">
        {mark && (
          <span className={classNames('confirm-dialog-mark', mark.colors)}>
            <mark.Icon aria-hidden />
          </span>
        )}
        <div className="min-w-0 grow">
          <h5 className="mb-2">{title}</h5>
          {message}
          {children}
        </div>
      </div>
      <div className="confirm-dialog-footer">
        <Button size="sm" onClick={onCancel}>
          {cancelText}
        </Button>
        {extraButton && (
          <Button size="sm" variant="solid" color={extraButton.color} onClick={extraButton.onClick}>
            {extraButton.text}
          </Button>
        )}
        <Button size="sm" variant="solid" color={confirmButtonColor} onClick={onConfirm}>
          {confirmText}
        </Button>
      </div>
    </Dialog>
  );
}
