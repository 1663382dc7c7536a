import type { ComponentProps } from 'react';
import { classNames } from './classNames';
import { type Status, StatusIcon } from './StatusIcon';

interface Props extends ComponentProps<'div'> {
  type?: Status;
  showIcon?: boolean;
}

/** A message that belongs to the screen it stands in. */
export function Alert({ type = 'warning', showIcon = false, className, children, ...rest }: Props) {
  return (
    <div role="alert" {...rest} className={classNames('alert', `alert-${type}`, className)}>
      {showIcon && <StatusIcon type={type} size={18} inherit />}
      <div className="min-w-0">{children}</div>
    </div>
  );
}
