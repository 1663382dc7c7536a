/** How far some work is. */
export interface WorkflowProgress {
  message?: string;
  current?: number;
  total?: number;
  /** Whole, from 0 to 100. */
  percentage?: number;
  /** The running log, for work that keeps one. */
  logs?: ProgressLogEntry[];
}

export interface ProgressLogEntry {
  /** Local time as "09:05:00". */
  time: string;
  type: 'request' | 'response' | 'error' | 'info' | 'success' | 'batch';
  message: string;
  status?: 'completed' | 'error' | 'pending' | 'skipped' | 'running';
}

export const progressOf = (current: number, total: number, message?: string): WorkflowProgress => ({
  current,
  total,
  percentage: total > 0 ? Math.round((current / total) * 100) : 0,
  message,
});
