/*
 * Draws a cross that never submits a form; its label can be replaced, its `type` can't.
 */
import { X } from 'lucide-react';
import type { ComponentProps } from 'react';
import { classNames } from './classNames';

export function CloseButton({ className, ...rest }: ComponentProps<'button'>) {
  return (
    <button aria-label="닫기" {...rest} type="button" className={classNames('close-button', className)}>
      <X size={18} />
    </button>
  );
}
