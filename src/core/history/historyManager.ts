import type { ModelRecord } from '@/model/records/model';

/** One step back or forward: the whole model as the store held it, shared, never copied. */
export interface HistoryEntry {
  state: ModelRecord;
  /** What the step changed, in Korean. */
  action: string;
  timestamp: number;
}

export interface ModelHistory {
  /** Oldest first: the last one is where the next undo goes. */
  past: HistoryEntry[];
  /** Nearest first: the first one is where the next redo goes. */
  future: HistoryEntry[];
}

export type StepResult =
  | { success: false; state: null; history: null }
  | { success: true; state: ModelRecord; history: ModelHistory; action: string | null };

const NO_STEP: StepResult = { success: false, state: null, history: null };

const entry = (state: ModelRecord, action: string): HistoryEntry => ({
  state,
  action,
  timestamp: Date.now(),
});

/** Early stored histories hold bare models. */
export const stateOf = (step: HistoryEntry): ModelRecord => step.state ?? (step as unknown as ModelRecord);

/** The undo and redo steps of every model edited since the start. */
export class HistoryManager {
  readonly histories = new Map<string, ModelHistory>();

  constructor(readonly maxHistorySize = 30) {}

  get(id: string): ModelHistory | null {
    return this.histories.get(id) ?? null;
  }

  init(id: string): ModelHistory {
    return this.get(id) ?? this.keep(id, { past: [], future: [] });
  }

  push(id: string, state: ModelRecord, description?: string): ModelHistory {
    const { past } = this.init(id);
    const kept = past.slice(Math.max(0, past.length + 1 - this.maxHistorySize));
    return this.keep(id, { past: [...kept, entry(state, description || '변경')], future: [] });
  }

  undo(id: string, current: ModelRecord): StepResult {
    const history = this.get(id);
    const step = history?.past.at(-1);
    if (!history || !step) return NO_STEP;
    return {
      success: true,
      state: stateOf(step),
      action: step.action ?? null,
      history: this.keep(id, {
        past: history.past.slice(0, -1),
        future: [entry(current, '되돌리기 전 상태'), ...history.future],
      }),
    };
  }

  redo(id: string, current: ModelRecord): StepResult {
    const history = this.get(id);
    const step = history?.future[0];
    if (!history || !step) return NO_STEP;
    return {
      success: true,
      state: stateOf(step),
      action: step.action ?? null,
      history: this.keep(id, {
        past: [...history.past, entry(current, '다시 실행 전 상태')],
        future: history.future.slice(1),
      }),
    };
  }

  /** Drops the newest `count` undo steps. */
  drop(id: string, count: number): void {
    const history = this.get(id);
    if (history && count > 0) this.keep(id, { ...history, past: history.past.slice(0, -count) });
  }

  canUndo(id: string): boolean {
    return this.getSize(id).past > 0;
  }

  canRedo(id: string): boolean {
    return this.getSize(id).future > 0;
  }

  getSize(id: string): { past: number; future: number } {
    const history = this.get(id);
    return { past: history?.past.length ?? 0, future: history?.future.length ?? 0 };
  }

  restore(id: string, saved: Partial<ModelHistory>): void {
    this.keep(id, { past: saved.past ?? [], future: saved.future ?? [] });
  }

  private keep(id: string, history: ModelHistory): ModelHistory {
    this.histories.set(id, history);
    return history;
  }
}

export const historyManager = new HistoryManager();
