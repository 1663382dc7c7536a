import type { ReactNode } from 'react';
import { classNames } from './classNames';
import { Spinner } from './Spinner';

export interface LoadingProps {
  loading?: boolean;
  /** Leaves the content where it is, dimmed under the spinner. */
  isCover?: boolean;
  className?: string;
  children?: ReactNode;
}

/** Turns a spinner in the place of content that is still on its way. */
export function Loading({ loading = false, isCover = false, className, children }: LoadingProps) {
  if (!loading && !isCover) return children;
  return (
    <div className={classNames(isCover ? 'relative' : 'h-full', className)} aria-busy={loading}>
      {isCover && <div className={loading ? 'pointer-events-none opacity-50' : undefined}>{children}</div>}
      {loading && (
        <div
          role="status"
          aria-label="불러오는 중"
          className={classNames(
            'flex items-center justify-center',
            isCover ? 'absolute inset-0' : 'h-full min-h-16',
          )}
        >
          <Spinner size={isCover ? 32 : 40} />
        </div>
      )}
    </div>
  );
}
