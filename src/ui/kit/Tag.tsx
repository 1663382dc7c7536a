import type { ComponentProps, ReactNode } from 'react';
import { classNames } from './classNames';

export interface TagProps extends Omit<ComponentProps<'div'>, 'prefix'> {
  /** Content before the text; `true` for a dot. */
  prefix?: ReactNode;
  /** Content behind the text; `true` for a dot. */
  suffix?: ReactNode;
  prefixClass?: string;
  suffixClass?: string;
}

/** A short word in a pill. */
export function Tag({
  prefix = false,
  suffix = false,
  prefixClass,
  suffixClass,
  className,
  children,
  ...rest
}: TagProps) {
  return (
    <div {...rest} className={classNames('tag', className)}>
      {prefix === true ? <span className={classNames('tag-dot me-1.5', prefixClass)} /> : prefix}
      {children}
      {suffix === true ? <span className={classNames('tag-dot ms-1.5', suffixClass)} /> : suffix}
    </div>
  );
}
