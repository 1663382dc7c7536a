/*
 * Shows a number in a tag, green with a rising arrow above zero and red with a falling one below.
 * Zero keeps the tag's plain look without an arrow, and a missing value counts as zero.
 */
import { TrendingDown, TrendingUp } from 'lucide-react';
import type { ReactNode } from 'react';
import { classNames } from './classNames';
import { Tag } from './Tag';

export interface TrendTagProps {
  value?: number;
  showIcon?: boolean;
  prefix?: ReactNode;
  suffix?: ReactNode;
  className?: string;
}

const GROWN = 'bg-emerald-100 text-emerald-700 dark:bg-emerald-500/20 dark:text-emerald-100';
const SHRUNK = 'bg-red-100 text-red-700 dark:bg-red-500/20 dark:text-red-100';

/** A value that has grown or shrunk. */
export function TrendTag({ value = 0, showIcon = true, prefix, suffix, className }: TrendTagProps) {
  // Zero picks the falling arrow here too, but the check before drawing keeps it off the page.
  const Arrow = value > 0 ? TrendingUp : TrendingDown;
  return (
    <Tag
      className={classNames(
        'gap-1',
        value !== 0 && `border-transparent ${value > 0 ? GROWN : SHRUNK}`,
        className,
      )}
    >
      {showIcon && value !== 0 && <Arrow className="size-4" aria-hidden />}
      <span>
        {prefix}
        {value}
        {suffix}
      </span>
    </Tag>
  );
}
