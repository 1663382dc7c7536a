import type { ElementType, HTMLAttributes } from 'react';
import { classNames } from './classNames';

export interface ContainerProps extends HTMLAttributes<HTMLElement> {
  asElement?: ElementType;
}

/** A centred box as wide as a page. */
export function Container({ asElement: Element = 'div', className, ...rest }: ContainerProps) {
  return <Element {...rest} className={classNames('container mx-auto', className)} />;
}
