import type { ComponentProps } from 'react';
import { CloseButton } from './CloseButton';
import { classNames } from './classNames';
import { type Status, StatusIcon } from './StatusIcon';

interface Props extends ComponentProps<'div'> {
  type?: Status;
  showIcon?: boolean;
  /** With it the message can be closed. */
  onClose?: () => void;
}

/** A message that belongs to the screen it stands in. */
export function Alert({ type = 'warning', showIcon = false, onClose, className, children, ...rest }: Props) {
  return (
    <div role="alert" {...rest} className={classNames('alert', `alert-${type}`, className)}>
      {showIcon && <StatusIcon type={type} size={18} inherit />}
      <div className="min-w-0 grow">{children}</div>
      {onClose && <CloseButton className="-my-1 ms-auto" onClick={onClose} />}
    </div>
  );
}
