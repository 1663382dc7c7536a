/*
 * Lists the steps of a model as buttons and reports the chosen one to its parent, which owns the
 * selection. Missing and empty lists each get a notice of their own.
 */
import { NotebookPen } from 'lucide-react';
import type { HistoryEntry } from '@/core/history/historyManager';
import { classNames, Spinner } from '@/ui/kit';
import { countBoxes, timeText } from './modelHistory';
import { Notice } from './Notice';

interface Props {
  /** Oldest first; nothing while they are read. */
  past: HistoryEntry[] | undefined;
  /**
   * Counted in `past` from the oldest step; undefined while none is chosen.
   */
  index: number | undefined;
  onChoose: (index: number) => void;
}

/** The changes, newest first. */
export function StepList({ past, index, onChoose }: Props) {
  if (!past) return <Notice icon={<Spinner size={22} />} title="이력을 불러오는 중..." />;
  if (past.length === 0) {
    return (
      <Notice icon={<NotebookPen size={22} />} title="수정이력이 없습니다.">
        모델을 수정하면 이력이 기록됩니다.
      </Notice>
    );
  }
  // The rows are turned round after they are mapped, so `at` remains the position in `past`. Three
  // steps read #3, #2, #1 and a click on the top one reports 2. The reversal works on the new
  // array from map and leaves `past` as it was.
  return (
    <div className="history-list">
      {past
        .map((step, at) => (
          <button
            // biome-ignore lint/suspicious/noArrayIndexKey: the number is what the step is called by
            key={at}
            type="button"
            aria-pressed={at === index}
            className={classNames('history-step', at === index && 'panel-row-active')}
            onClick={() => onChoose(at)}
          >
            <span className="w-7 shrink-0 text-xs text-quiet">#{at + 1}</span>
            <span className="min-w-0 grow truncate" title={step.action}>
              {step.action}{' '}
              <span className="text-gray-600 dark:text-gray-300">({countBoxes(step.state)})</span>
            </span>
            <time className="shrink-0 text-xs text-quiet">{timeText(step.timestamp)}</time>
          </button>
        ))
        .reverse()}
    </div>
  );
}
