/*
 * Shows its children followed by the timestamp in Korean format, but only when the result is both
 * completed and stamped.
 */
import type { ReactNode } from 'react';

interface Props {
  result: { completed?: boolean; timestamp?: string };
  children: ReactNode;
}

/** Says what was saved, and when. */
export const SavedNote = ({ result: { completed, timestamp }, children }: Props) =>
  completed &&
  timestamp && (
    <p className="text-quiet">
      {children} ({new Date(timestamp).toLocaleString('ko-KR')})
    </p>
  );
