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

const NO_HISTORY: ModelHistory = { past: [], future: [] };

/** The same step from its other side. It keeps what it changed and when, however often it goes and comes. */
const turned = ({ action, timestamp }: HistoryEntry, state: ModelRecord): HistoryEntry => ({
  state,
  action,
  timestamp,
});

/** Early stored histories hold bare models. */
export const stateOf = (step: HistoryEntry): ModelRecord => step.state ?? (step as unknown as ModelRecord);

/** What a step brings back. The model's name, project and settings are no steps of the diagram. */
export const diagramOf = ({ nodes, edges, attrs, exclusiveGroups, subtypeGroups }: ModelRecord) => ({
  nodes,
  edges,
  attrs,
  exclusiveGroups,
  subtypeGroups,
});

/** The undo and redo steps of every model edited since the start. */
export class HistoryManager {
  readonly histories = new Map<string, ModelHistory>();

  constructor(readonly maxHistorySize = 30) {}

  get(id: string): ModelHistory | null {
    return this.histories.get(id) ?? null;
  }

  push(id: string, state: ModelRecord, description?: string): void {
    const { past } = this.get(id) ?? NO_HISTORY;
    const kept = past.slice(Math.max(0, past.length + 1 - this.maxHistorySize));
    const step = { state, action: description || '변경', timestamp: Date.now() };
    this.histories.set(id, { past: [...kept, step], future: [] });
  }

  /** The step that leads back from `current`, if there is one. */
  undo(id: string, current: ModelRecord): HistoryEntry | undefined {
    const { past, future } = this.get(id) ?? NO_HISTORY;
    const step = past.at(-1);
    if (step) {
      this.histories.set(id, { past: past.slice(0, -1), future: [turned(step, current), ...future] });
    }
    return step;
  }

  /** The step that was undone last, if there is one. */
  redo(id: string, current: ModelRecord): HistoryEntry | undefined {
    const { past, future } = this.get(id) ?? NO_HISTORY;
    const [step, ...others] = future;
    if (step) {
      this.histories.set(id, { past: [...past, turned(step, current)], future: others });
    }
    return step;
  }

  dropNewest(id: string): void {
    const history = this.get(id);
    if (history) this.histories.set(id, { ...history, past: history.past.slice(0, -1) });
  }

  canUndo(id: string): boolean {
    return this.getSize(id).past > 0;
  }

  canRedo(id: string): boolean {
    return this.getSize(id).future > 0;
  }

  getSize(id: string): { past: number; future: number } {
    const { past, future } = this.get(id) ?? NO_HISTORY;
    return { past: past.length, future: future.length };
  }

  restore(id: string, saved: Partial<ModelHistory>): void {
    this.histories.set(id, { past: saved.past ?? [], future: saved.future ?? [] });
  }
}

export const historyManager = new HistoryManager();
