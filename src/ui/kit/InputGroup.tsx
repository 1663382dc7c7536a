/*
 * Lays out a row whose size reaches the parts through a context, so it need not be repeated on
 * each of them.
 */
import type { ComponentProps } from 'react';
import { classNames } from './classNames';
import { CONTROL_HEIGHTS, type ControlSize } from './kitConstants';
import { InputGroupSizeContext, useControlSize } from './useControlSize';

interface SizedProps extends ComponentProps<'div'> {
  size?: ControlSize;
}

/** Joins fields, addons and buttons into one row of one height. */
export function InputGroup({ size, className, ...rest }: SizedProps) {
  // Without a `size` the context holds undefined, which also hides the size of a group further
  // out.
  return (
    <InputGroupSizeContext value={size}>
      <div {...rest} className={classNames('input-group', className)} />
    </InputGroupSizeContext>
  );
}

function Addon({ size, className, ...rest }: SizedProps) {
  // Resolved once, for both the size class and the height.
  const controlSize = useControlSize(size);
  const own = `input-addon input-addon-${controlSize} h-${CONTROL_HEIGHTS[controlSize]}`;
  return <div {...rest} className={classNames(own, className)} />;
}

InputGroup.Addon = Addon;
