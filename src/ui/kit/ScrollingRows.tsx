/*
 * Scrolls a list of any length while drawing only the visible rows and ten more on either side. An
 * inner box takes the height of the full list, so the scroll bar is right, and each row is placed
 * in it by its offset.
 */
import { useVirtualizer } from '@tanstack/react-virtual';
import { type ReactNode, useRef } from 'react';

/**
 * Rows are not measured, so the estimate and the drawn height must be this same number: row 10
 * starts at 220.
 */
const ROW_HEIGHT = 22;

interface Props {
  count: number;
  className?: string;
  children: (position: number) => ReactNode;
}

/** Short lines under each other, of which only those in view are drawn. */
export function ScrollingRows({ count, className = '', children }: Props) {
  const scroller = useRef<HTMLDivElement>(null);
  const rows = useVirtualizer({
    count,
    getScrollElement: () => scroller.current,
    estimateSize: () => ROW_HEIGHT,
    overscan: 10,
  });
  return (
    <div ref={scroller} className={`max-h-44 overflow-y-auto ${className}`}>
      <div className="relative" style={{ height: rows.getTotalSize() }}>
        {rows.getVirtualItems().map(({ index, start }) => (
          <div
            key={index}
            className="absolute inset-x-0 flex items-center justify-between gap-3 pe-2"
            style={{ top: start, height: ROW_HEIGHT }}
          >
            {children(index)}
          </div>
        ))}
      </div>
    </div>
  );
}
