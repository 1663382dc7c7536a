/*
 * Draws an empty box of a given size, pulsing unless told otherwise and hidden from screen
 * readers, as a span or as the element asked for.
 */
import type { CSSProperties, ElementType } from 'react';
import { classNames } from './classNames';

export interface SkeletonProps {
  asElement?: ElementType;
  variant?: 'block' | 'circle';
  animation?: boolean;
  width?: CSSProperties['width'];
  height?: CSSProperties['height'];
  className?: string;
  style?: CSSProperties;
}

/** Holds the place of content that is still loading. */
export function Skeleton({
  asElement: Element = 'span',
  variant = 'block',
  animation = true,
  width,
  height,
  className,
  style,
}: SkeletonProps) {
  // `style` is spread last, so a width or height in it wins over the property of the same name.
  return (
    <Element
      aria-hidden
      className={classNames('skeleton', `skeleton-${variant}`, animation && 'animate-pulse', className)}
      style={{ width, height, ...style }}
    />
  );
}
