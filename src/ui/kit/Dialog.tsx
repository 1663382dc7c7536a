import type { CSSProperties, MouseEvent } from 'react';
import { CloseButton } from './CloseButton';
import { classNames } from './classNames';
import { type ModalProps, ModalSurface } from './ModalSurface';

export interface DialogProps extends ModalProps {
  onClose?: (event: MouseEvent) => void;
  closable?: boolean;
  width?: CSSProperties['width'];
  height?: CSSProperties['height'];
  /** For the frame that holds the children; `className` is for the box around it. */
  contentClassName?: string;
}

/** A window over the dimmed page. Its heading and its buttons are among its children. */
export function Dialog({
  children,
  onClose,
  closable = true,
  width = 520,
  height,
  closeTimeoutMS = 150,
  contentClassName,
  style,
  ...rest
}: DialogProps) {
  // The style sheet sets the width, since a narrow page overrules it.
  const size = { '--dialog-width': typeof width === 'number' ? `${width}px` : width, height };
  return (
    <ModalSurface
      {...rest}
      kind="dialog"
      closeTimeoutMS={closeTimeoutMS}
      style={{ overlay: style?.overlay, content: { ...style?.content, ...size } }}
    >
      <div className={classNames('dialog-content', contentClassName)}>
        {closable && <CloseButton className="dialog-close" onClick={onClose} />}
        {children}
      </div>
    </ModalSurface>
  );
}
