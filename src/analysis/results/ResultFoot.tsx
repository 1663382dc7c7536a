import type { ReactNode } from 'react';
import './results.css';

interface Props {
  /** What the time is called, such as "조사일시". */
  label: string;
  timestamp: string | undefined;
  children?: ReactNode;
}

/** What else there is to know about a result, and when it was made. */
export const ResultFoot = ({ label, timestamp, children }: Props) => (
  <footer className="result-foot">
    <div>{children}</div>
    {timestamp && (
      <span>
        {label}: {new Date(timestamp).toLocaleString('ko-KR')}
      </span>
    )}
  </footer>
);
