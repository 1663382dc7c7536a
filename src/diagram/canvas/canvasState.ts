import { useSyncExternalStore } from 'react';
import type { Point, Size } from '@/model/records/nodes';

/** A box that is being moved or resized, until its new place is written into the model. */
export interface Draft {
  position?: Point;
  size?: Size;
}

/** What belongs to the view alone. Nodes, lines and attributes are in the store. */
export interface CanvasState {
  selectedNodes: ReadonlySet<string>;
  selectedEdges: ReadonlySet<string>;
  drafts: ReadonlyMap<string, Draft>;
  /** Boxes as wide as their text, as they were drawn. */
  fittedWidths: ReadonlyMap<string, number>;
  isNodeDragging: boolean;
  isViewportMoving: boolean;
  /** The entity under or next to the pointer: the one that offers its handles. */
  nearNode: string | undefined;
  /** The line under the pointer, where lines are only a picture. */
  nearLine: string | undefined;
  /** The only boxes on the page, in view or not, while a picture of them is taken. */
  captured: ReadonlySet<string> | 'all' | undefined;
}

const INITIAL: CanvasState = {
  selectedNodes: new Set(),
  selectedEdges: new Set(),
  drafts: new Map(),
  fittedWidths: new Map(),
  isNodeDragging: false,
  isViewportMoving: false,
  nearNode: undefined,
  nearLine: undefined,
  captured: undefined,
};

let state = INITIAL;
const listeners = new Set<() => void>();

const subscribe = (listener: () => void) => {
  listeners.add(listener);
  return () => listeners.delete(listener);
};

export const canvasState = {
  get: (): CanvasState => state,

  set(patch: Partial<CanvasState>): void {
    const keys = Object.keys(patch) as (keyof CanvasState)[];
    if (keys.every((key) => state[key] === patch[key])) return;
    state = { ...state, ...patch };
    for (const listener of [...listeners]) listener();
  },

  reset: (): void => canvasState.set(INITIAL),
};

/** Follows one value of the view; `select` must give the same value as long as nothing changed. */
export const useCanvasState = <T>(select: (state: CanvasState) => T): T =>
  useSyncExternalStore(subscribe, () => select(state));
