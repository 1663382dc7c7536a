/*
 * Builds a question out of `Dialog`: a coloured mark, a title with its text, and a row of two or
 * three buttons. It holds no state, so opening, closing and the running state all come from the
 * caller. Props it doesn't know go on to `Dialog`.
 */
import type { MouseEventHandler, ReactNode } from 'react';
import { Avatar } from './Avatar';
import { Button } from './Button';
import { classNames } from './classNames';
import { Dialog, type DialogProps } from './Dialog';
import { type Status, StatusIcon } from './StatusIcon';

const MARK_COLORS: Record<Status, string> = {
  info: 'bg-blue-100 text-blue-600 dark:bg-blue-500/20 dark:text-blue-100',
  success: 'bg-emerald-100 text-emerald-600 dark:bg-emerald-500/20 dark:text-emerald-100',
  warning: 'bg-amber-100 text-amber-600 dark:bg-amber-500/20 dark:text-amber-100',
  danger: 'bg-red-100 text-red-600 dark:bg-red-500/20 dark:text-red-100',
};

/**
 * `title` is left out of the dialog's props because here it is a heading that may be any node.
 */
export interface ConfirmDialogProps extends Omit<DialogProps, 'title'> {
  type?: Status;
  title?: ReactNode;
  /** The text under the title, for callers that give no `children`. */
  message?: ReactNode;
  cancelText?: ReactNode;
  confirmText?: ReactNode;
  /**
   * A colour or hue as `Button` takes it; the confirm button is solid, so it is painted with it.
   */
  confirmButtonColor?: string;
  /** Lets the Enter key confirm. */
  focusConfirm?: boolean;
  /** Lets the Enter key cancel: what is asked about can't be taken back. */
  focusCancel?: boolean;
  /** What was confirmed is being done: the buttons wait for it. */
  isRunning?: boolean;
  /**
   * Called by the cancel button only. The cross in the corner calls `onClose`, which goes to
   * `Dialog` with the other props.
   */
  onCancel?: MouseEventHandler;
  onConfirm?: MouseEventHandler;
  /**
   * With a `color` the button is solid; without one it looks like the cancel button.
   */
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
  focusConfirm = false,
  focusCancel = false,
  isRunning = false,
  onCancel,
  onConfirm,
  extraButton,
  contentClassName,
  children,
  ...dialog
}: ConfirmDialogProps) {
  // While `isRunning`, the confirm button shows a spinner and the other two are disabled, and
  // `Button` drops the clicks of all three. `focusConfirm` goes through `isDefault`, which also
  // brings the focus there; `focusCancel` only sets the focus, so Enter presses the button that
  // has it. `message` and `children` are drawn one after the other, so both may be given.
  return (
    <Dialog {...dialog} contentClassName={classNames('confirm-dialog', contentClassName)}>
      <div className="confirm-dialog-body">
        {MARK_COLORS[type] && (
          <Avatar
            shape="circle"
            className={classNames('shrink-0', MARK_COLORS[type])}
            icon={<StatusIcon type={type} size={24} inherit />}
          />
        )}
        <div className="min-w-0 grow">
          <h5 className="mb-2">{title}</h5>
          {message}
          {children}
        </div>
      </div>
      <div className="confirm-dialog-footer">
        <Button size="sm" disabled={isRunning} autoFocus={focusCancel} onClick={onCancel}>
          {cancelText}
        </Button>
        {extraButton && (
          <Button
            size="sm"
            variant={extraButton.color ? 'solid' : 'default'}
            color={extraButton.color}
            disabled={isRunning}
            onClick={extraButton.onClick}
          >
            {extraButton.text}
          </Button>
        )}
        <Button
          size="sm"
          variant="solid"
          color={confirmButtonColor}
          isDefault={focusConfirm}
          loading={isRunning}
          onClick={onConfirm}
        >
          {confirmText}
        </Button>
      </div>
    </Dialog>
  );
}
