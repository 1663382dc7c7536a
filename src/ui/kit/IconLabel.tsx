/*
 * Puts an optional icon before its text, in an inline row with a fixed gap.
 */
import type { ElementType, HTMLAttributes, ReactNode, RefAttributes } from 'react';
import { classNames } from './classNames';

export interface IconLabelProps extends HTMLAttributes<HTMLElement>, RefAttributes<HTMLElement> {
  icon?: ReactNode;
  /**
   * Replaces the outer `span`; it receives the remaining props and the joined class name.
   */
  asElement?: ElementType;
}

/** An icon and its text in one row. */
export function IconLabel({
  icon,
  asElement: Element = 'span',
  className,
  children,
  ...rest
}: IconLabelProps) {
  return (
    <Element {...rest} className={classNames('inline-flex items-center gap-2', className)}>
      {icon}
      <span>{children}</span>
    </Element>
  );
}
