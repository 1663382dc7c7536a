/*
 * Draws a panel at one edge of the page on top of `ModalSurface`, with an optional header and
 * footer around its body. Placement, backdrop and scroll lock are turned into classes for the
 * panel, the overlay and the body of the page; the size goes into the style. Whether it is open is
 * up to the caller.
 */
import type { CSSProperties, MouseEvent, ReactNode } from 'react';
import { CloseButton } from './CloseButton';
import { classNames } from './classNames';
import { type ModalProps, ModalSurface } from './ModalSurface';

export interface DrawerProps extends ModalProps {
  /**
   * For the cross in the header; a press beside the drawer calls `onRequestClose` instead.
   */
  onClose?: (event: MouseEvent) => void;
  closable?: boolean;
  placement?: 'left' | 'right' | 'top' | 'bottom';
  /** Of a drawer on the left or right. */
  width?: CSSProperties['width'];
  height?: CSSProperties['height'];
  title?: ReactNode;
  footer?: ReactNode;
  headerClass?: string;
  bodyClass?: string;
  footerClass?: string;
  /**
   * False only makes the overlay clear: it is still there and takes the presses beside the drawer.
   */
  showBackdrop?: boolean;
  lockScroll?: boolean;
}

/** A panel that slides in from an edge of the page. */
export function Drawer({
  children,
  onClose,
  closable = true,
  placement = 'right',
  width = 400,
  height = '100%',
  closeTimeoutMS = 600,
  title,
  footer,
  headerClass,
  bodyClass,
  footerClass,
  showBackdrop = true,
  lockScroll = true,
  className,
  overlayClassName,
  bodyOpenClassName,
  style,
  ...rest
}: DrawerProps) {
  const isVertical = placement === 'left' || placement === 'right';
  // `closable` is true by default, so a drawer without a title has a header too, for its cross.
  const hasHeader = closable || Boolean(title);
  // `width` and `height` come after the caller's content style and replace it. At the top or
  // bottom `width` is undefined, which also clears one given in `style`.
  return (
    <ModalSurface
      {...rest}
      kind="drawer"
      closeTimeoutMS={closeTimeoutMS}
      className={classNames(`drawer-${placement}`, className)}
      overlayClassName={classNames(!showBackdrop && 'drawer-overlay-clear', overlayClassName)}
      bodyOpenClassName={classNames(lockScroll && 'drawer-lock-scroll', bodyOpenClassName)}
      style={{
        overlay: style?.overlay,
        content: { ...style?.content, width: isVertical ? width : undefined, height },
      }}
    >
      <div className={classNames('drawer-content', isVertical ? 'vertical' : 'horizontal')}>
        {hasHeader && (
          <div className={classNames('drawer-header', headerClass)}>
            {typeof title === 'string' ? <h4>{title}</h4> : (title ?? <span />)}
            {closable && <CloseButton onClick={onClose} />}
          </div>
        )}
        <div className={classNames('drawer-body', bodyClass)}>{children}</div>
        {footer && <div className={classNames('drawer-footer', footerClass)}>{footer}</div>}
      </div>
    </ModalSurface>
  );
}
