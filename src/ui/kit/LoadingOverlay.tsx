import { classNames } from './classNames';
import { Spinner } from './Spinner';

interface Props {
  loading: boolean;
  message: string;
  progress?: { current: number; total: number };
  className?: string;
}

/** Tells that something long is under way, and leaves the page in use. */
export function LoadingOverlay({ loading, message, progress, className }: Props) {
  if (!loading) return null;
  const count = progress && progress.total > 1 ? ` (${progress.current}/${progress.total})` : '';
  return (
    <div role="status" className={classNames('loading-overlay', className)}>
      <Spinner size={24} enableTheme={false} />
      {message + count}
    </div>
  );
}
