/*
 * Keeps the latest progress and the growing log of one run, and reports both together after every
 * change, so that a new log entry never drops the progress, nor the other way round.
 */
import { type ProgressLogEntry, progressOf, type WorkflowProgress } from '@/analysis/asking/progress';

const timeNow = () => new Date().toLocaleTimeString('en-GB');

/** Tells how far a run is, and keeps its log. */
export function createRunLog(report: (progress: WorkflowProgress) => void) {
  let logs: ProgressLogEntry[] = [];
  let progress: WorkflowProgress = {};
  const show = () => report({ ...progress, logs });
  return {
    show(current: number, total: number, message: string) {
      progress = progressOf(current, total, message);
      show();
    },
    log(message: string, type: ProgressLogEntry['type'] = 'info', status?: ProgressLogEntry['status']) {
      // A new list each time, so that one reported earlier doesn't change under its reader.
      logs = [...logs, { time: timeNow(), type, message, status }];
      show();
    },
  };
}
