/*
 * Renders `asElement`, a `div` by default, with the container classes before the caller's and all
 * other props passed on.
 */
import type { ElementType, HTMLAttributes, RefAttributes } from 'react';
import { classNames } from './classNames';

export interface ContainerProps extends HTMLAttributes<HTMLElement>, RefAttributes<HTMLElement> {
  asElement?: ElementType;
}

/** A centred box as wide as a page. */
export function Container({ asElement: Element = 'div', className, ...rest }: ContainerProps) {
  return <Element {...rest} className={classNames('container mx-auto', className)} />;
}
