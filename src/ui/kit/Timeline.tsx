import type { ComponentProps, ReactNode } from 'react';
import { classNames } from './classNames';

/** Events one below the other, joined by a line. */
export function Timeline({ className, ...rest }: ComponentProps<'ul'>) {
  return <ul {...rest} className={classNames('timeline', className)} />;
}

export interface TimelineItemProps extends ComponentProps<'li'> {
  /** A mark in place of the dot. */
  media?: ReactNode;
}

function TimelineItem({ media, className, children, ...rest }: TimelineItemProps) {
  return (
    <li {...rest} className={classNames('timeline-item', className)}>
      <div className="timeline-media">{media ?? <span className="timeline-dot" />}</div>
      <div className="timeline-content">{children}</div>
    </li>
  );
}

Timeline.Item = TimelineItem;
