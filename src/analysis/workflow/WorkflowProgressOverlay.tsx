/*
 * Shows how far some work is, with its messages, a bar, buttons to pause or stop and, if wanted,
 * the lines of its log. It keeps no state of the work: all of it comes in as props, and the
 * buttons only call back. The look of a log line comes from two tables, where the status goes
 * before the type. The log scrolls to its end when it is handed a new array.
 */
import { CircleStop, Pause, Play } from 'lucide-react';
import { memo, useEffect, useRef } from 'react';
import type { ProgressLogEntry, WorkflowProgress } from '@/analysis/asking/progress';
import { Button, Progress, Spinner } from '@/ui/kit';
import './workflow.css';

/**
 * The keys are also the values that the `size` prop accepts.
 */
const RING_SIZES = { sm: 24, md: 32, lg: 48 };

interface Props {
  isVisible: boolean;
  message?: string;
  progress?: WorkflowProgress;
  showSpinner?: boolean;
  /** Covers the container with the progress; without it the progress stands among the content. */
  overlay?: boolean;
  size?: keyof typeof RING_SIZES;
  logs?: ProgressLogEntry[];
  showLogs?: boolean;
  onStop?: () => void;
  /**
   * The stop button needs this and `onStop` both.
   */
  canStop?: boolean;
  /** The work was asked to stop and is coming to its end. */
  isStopping?: boolean;
  isPaused?: boolean;
  /** Left out where the work can't pause. */
  onTogglePause?: () => void;
}

/** Tells how far some work is, and keeps what it works on out of reach. */
export function WorkflowProgressOverlay({
  isVisible,
  message = '조사 중...',
  progress = {},
  showSpinner = true,
  overlay = true,
  size = 'lg',
  logs = [],
  showLogs = false,
  onStop,
  canStop = false,
  isStopping = false,
  isPaused = false,
  onTogglePause,
}: Props) {
  // This takes the log off the page too, so its scroll position is lost while hidden.
  if (!isVisible) return null;
  // Without a total the bar and the count are left out, and only the messages tell of the work.
  // The percentage is taken as given, not worked out: 3 of 12 without one shows "3 / 12" and a bar
  // at 0.
  const { current = 0, total = 0, percentage = 0 } = progress;
  return (
    <div role="status" className={overlay ? 'progress-cover' : 'progress-inline'}>
      <div className="flex items-center gap-3">
        {showSpinner && !isPaused && <Spinner size={RING_SIZES[size]} />}
        {onTogglePause && (
          <Button
            size="xs"
            variant="twoTone"
            icon={isPaused ? <Play /> : <Pause />}
            disabled={isStopping}
            onClick={onTogglePause}
          >
            {isPaused ? '재개' : '일시정지'}
          </Button>
        )}
        {canStop && onStop && (
          <Button
            size="xs"
            color="amber-700"
            variant="twoTone"
            icon={<CircleStop />}
            disabled={isStopping}
            onClick={onStop}
          >
            {isStopping ? '중지하는 중...' : '중지'}
          </Button>
        )}
      </div>
      <p className="font-medium">{message}</p>
      {progress.message && <p className="progress-detail">{progress.message}</p>}
      {total > 0 && (
        <>
          <Progress size="sm" className="max-w-xs" percent={percentage} showInfo={false} />
          <p className="progress-detail tabular-nums">
            {current} / {total}
            {percentage > 0 && ` (${percentage}%)`}
          </p>
        </>
      )}
      {showLogs && logs.length > 0 && <ProgressLog logs={logs} />}
    </div>
  );
}

/**
 * `running` has no mark, so such a line shows the mark of its type, → for a request, but takes its
 * colour and badge from here.
 */
const STATUSES = {
  completed: { mark: '✓', badge: '완료', look: 'text-green-700 dark:text-green-400' },
  error: { mark: '✗', badge: '오류', look: 'text-red-600 dark:text-red-400' },
  pending: { mark: '○', badge: '대기', look: 'text-quiet' },
  skipped: { mark: '⊘', badge: '건너뜀', look: 'text-yellow-700 dark:text-yellow-400' },
  running: { mark: undefined, badge: '진행중', look: 'animate-pulse text-blue-600 dark:text-blue-400' },
};

/**
 * A line without a status reads its look and mark from here with no further fallback, so each type
 * of entry needs its place in this table.
 */
const TYPES = {
  request: { mark: '→', look: 'text-blue-600 dark:text-blue-400' },
  response: { mark: '←', look: 'text-green-700 dark:text-green-400' },
  error: { mark: '✗', look: 'text-red-600 dark:text-red-400' },
  success: { mark: '✓', look: 'text-emerald-700 dark:text-emerald-400' },
  batch: { mark: '○', look: 'text-quiet' },
  info: { mark: '•', look: 'text-quiet' },
};

function ProgressLog({ logs }: { logs: ProgressLogEntry[] }) {
  const list = useRef<HTMLOListElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: new lines are what it scrolls to
  useEffect(() => {
    // Effects run once the new lines are on the page, so `scrollHeight` already counts them. Lines
    // pushed onto the same array would not set this off.
    list.current?.scrollTo({ top: list.current.scrollHeight, behavior: 'smooth' });
  }, [logs]);
  return (
    <section className="progress-log">
      <header>
        <h6>진행 로그</h6>
        <span>{logs.length}개</span>
      </header>
      <ol ref={list}>
        {logs.map((entry, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: lines are only added
          <LogLine key={index} {...entry} />
        ))}
      </ol>
    </section>
  );
}

/** Keeps a new line from drawing all others again: a long run logs a thousand. */
const LogLine = memo(function LogLine({ time, type, message, status }: ProgressLogEntry) {
  // Stays undefined for an entry without a status, which then gets no badge. As the entry is
  // spread into props, `memo` compares its fields and not the entry object.
  const state = status && STATUSES[status];
  return (
    <li className={(state ?? TYPES[type]).look}>
      <time>{time}</time>
      <span aria-hidden>{state?.mark ?? TYPES[type].mark}</span>
      <span className="min-w-0 grow">{message}</span>
      {state && <span className="progress-badge">{state.badge}</span>}
    </li>
  );
});
