import type { ComponentProps, CSSProperties, ReactNode } from 'react';
import { classNames, withOverrides } from './classNames';

export interface BadgeProps extends Omit<ComponentProps<'span'>, 'content'> {
  /** A number or a text fills a pill; anything else leaves a dot. */
  content?: ReactNode;
  maxCount?: number;
  badgeStyle?: CSSProperties;
  innerClass?: string;
}

/** A count or a dot on the corner of its children; without children, a label on its own. */
export function Badge({
  content,
  maxCount = 99,
  badgeStyle,
  innerClass,
  className,
  children,
  ...rest
}: BadgeProps) {
  const isPill = typeof content === 'number' || typeof content === 'string';
  const own = isPill ? 'badge bg-red-500 text-white' : 'badge-dot bg-red-500';

  if (!children) {
    return (
      <span {...rest} className={withOverrides(own, classNames(innerClass, className))} style={badgeStyle}>
        {isPill && content}
      </span>
    );
  }
  return (
    <span {...rest} className={classNames('badge-wrapper', className)}>
      <span className={withOverrides(classNames(own, 'badge-corner'), innerClass)} style={badgeStyle}>
        {isPill && (typeof content === 'number' && content > maxCount ? `${maxCount}+` : content)}
      </span>
      {children}
    </span>
  );
}
