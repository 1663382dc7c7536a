/*
 * Lays out a box with an optional header, a body and an optional footer. The header appears when
 * either `header` or `headerExtra` is given.
 */
import type { ComponentProps, ReactNode } from 'react';
import { classNames } from './classNames';
import { useKitConfig } from './kitConfig';

export interface CardProps extends ComponentProps<'div'> {
  header?: ReactNode;
  headerExtra?: ReactNode;
  headerBorder?: boolean;
  footer?: ReactNode;
  footerBorder?: boolean;
  bordered?: boolean;
  /**
   * Changes only the pointer and text selection; the click handler itself comes with the other
   * `div` props.
   */
  clickable?: boolean;
  bodyClass?: string;
  headerClass?: string;
  footerClass?: string;
}

export function Card({
  header,
  headerExtra,
  headerBorder = false,
  footer,
  footerBorder = false,
  bordered,
  clickable = false,
  bodyClass,
  headerClass,
  footerClass,
  className,
  children,
  ...rest
}: CardProps) {
  const { cardBordered } = useKitConfig();
  // An explicit `bordered={false}` wins over the setting of the kit, which counts only when the
  // prop is missing.
  const frame = (bordered ?? cardBordered) ? 'card-border' : 'card-shadow';
  // A plain string becomes a heading. With `headerExtra` alone, an empty `span` holds the place of
  // the header.
  return (
    <div
      {...rest}
      className={classNames('card', frame, clickable && 'cursor-pointer select-none', className)}
    >
      {(header || headerExtra) && (
        <div className={classNames('card-header', headerBorder && 'border-b', headerClass)}>
          {typeof header === 'string' ? <h4>{header}</h4> : (header ?? <span />)}
          {headerExtra}
        </div>
      )}
      <div className={classNames('card-body', bodyClass)}>{children}</div>
      {footer && (
        <div className={classNames('card-footer', footerBorder && 'border-t', footerClass)}>{footer}</div>
      )}
    </div>
  );
}
