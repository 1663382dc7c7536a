import type { ModelRecord } from '@/model/records/model';

/** One step back or forward: the whole model as the store held it, shared, never copied. */
export interface HistoryEntry {
  state: ModelRecord;
  /** What the step changed, in Korean. */
  action: string;
  timestamp: number;
  /** Boxes moved a little: undone by itself, but listed and counted nowhere. */
  isNudge?: boolean;
  /** The server's version took the place of the one that was open. */
  isReload?: boolean;
  /** Tells whoever still holds the step that it was taken back. Redone, it is another record. */
  isUndone?: boolean;
}

export interface ModelHistory {
  /** Oldest first: the last one is where the next undo goes. */
  past: HistoryEntry[];
  /** Nearest first: the first one is where the next redo goes. */
  future: HistoryEntry[];
}

const NO_HISTORY: ModelHistory = { past: [], future: [] };

/** The step that reverses `step` once that is undone or redone. It keeps its name and time, however often it turns. */
const turned = (step: HistoryEntry, state: ModelRecord): HistoryEntry => ({
  state,
  action: step.action,
  timestamp: step.timestamp,
  ...(step.isNudge && { isNudge: true }),
  ...(step.isReload && { isReload: true }),
});

export const isListed = (step: HistoryEntry): boolean => !step.isNudge;

/** The newest steps, with the nudges between them. */
export function newestOf(steps: HistoryEntry[], count: number): HistoryEntry[] {
  const oldest = steps.filter(isListed).at(-count);
  return oldest ? steps.slice(steps.indexOf(oldest)) : steps;
}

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
  /** What could be redone before the newest step of a model: it comes back when that step comes to nothing. */
  private readonly undone = new WeakMap<HistoryEntry, HistoryEntry[]>();

  constructor(readonly maxHistorySize = 30) {}

  get(id: string): ModelHistory | null {
    return this.histories.get(id) ?? null;
  }

  push(id: string, state: ModelRecord, description?: string, isReload = false): void {
    const { past, future } = this.get(id) ?? NO_HISTORY;
    const step = {
      state,
      action: description || '변경',
      timestamp: Date.now(),
      ...(isReload && { isReload }),
    };
    const newest = past.at(-1);
    if (newest) this.undone.delete(newest);
    this.undone.set(step, future);
    this.histories.set(id, { past: newestOf([...past, step], this.maxHistorySize), future: [] });
  }

  /** A nudge takes nothing from what can be redone. */
  pushNudge(id: string, state: ModelRecord): void {
    const { past, future } = this.get(id) ?? NO_HISTORY;
    const step = { state, action: '위치 이동', timestamp: Date.now(), isNudge: true };
    this.histories.set(id, { past: [...past, step], future });
  }

  /** The step that leads back from `current`, if there is one. */
  undo(id: string, current: ModelRecord): HistoryEntry | undefined {
    const { past, future } = this.get(id) ?? NO_HISTORY;
    const step = past.at(-1);
    if (step) {
      step.isUndone = true;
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
    const { past, future } = this.get(id) ?? NO_HISTORY;
    const newest = past.at(-1);
    if (newest) {
      this.histories.set(id, { past: past.slice(0, -1), future: this.undone.get(newest) ?? future });
    }
  }

  canUndo(id: string): boolean {
    return !!this.get(id)?.past.length;
  }

  canRedo(id: string): boolean {
    return !!this.get(id)?.future.length;
  }

  getSize(id: string): { past: number; future: number } {
    const { past, future } = this.get(id) ?? NO_HISTORY;
    return { past: past.filter(isListed).length, future: future.filter(isListed).length };
  }

  restore(id: string, saved: Partial<ModelHistory>): void {
    this.histories.set(id, { past: saved.past ?? [], future: saved.future ?? [] });
  }
}

export const historyManager = new HistoryManager();
