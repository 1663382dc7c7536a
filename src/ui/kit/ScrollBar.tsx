import type { ComponentProps } from 'react';
import { classNames } from './classNames';

export interface ScrollBarProps extends ComponentProps<'div'> {
  direction?: 'ltr' | 'rtl';
  /** The thumbs show only while the user points at the area or works in it. */
  autoHide?: boolean;
}

/** An area as large as its parent that scrolls its content, with thin thumbs. */
export function ScrollBar({ direction = 'ltr', autoHide = false, className, ...rest }: ScrollBarProps) {
  return (
    <div
      dir={direction}
      {...rest}
      className={classNames('scroll-bar', autoHide && 'scroll-bar-auto-hide', className)}
    />
  );
}
